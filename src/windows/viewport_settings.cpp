// The dialog in which the user sets the rule for choosing viewports.
#include <algorithm>

#include "corebase/error.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/windows/viewports.h"
#include "widgetry/dialogs/mt.h"

namespace QDS::CaeUtils {

namespace {
using Record = ViewportSettingsRecord;
struct Layout {
    LayoutKind kind;
    const char* picture;
    std::size_t viewports;
    std::vector<int> defaults;  // counted from 1, as the toggles are
};
// The widest layout sets the length of every row of toggles; a layout with more viewports than
// this would run past its row.
constexpr std::size_t layout_count = std::tuple_size_v<decltype(Record::layouts)>, most_viewports = 9;
using Toggles = std::array<std::array<bool, most_viewports>, layout_count>;
}  // namespace

// The index in this table also selects the layout in the record and in the toggles, so all three
// have to keep the same order and length.
static const Layout layouts[layout_count] = {{SideBySide, "layout_view_side_by_side_lc", 2, {2}},
                                             {UpperAndLower, "layout_view_upper_and_lower_lc.bmp", 2, {2}},
                                             {ThreeViews, "layout_view_3_lc", 3, {2}},
                                             {ThreeViewsTurned, "three_view_layout_lc", 3, {2}},
                                             {FourViews, "layout_view_4_lc", 4, {2, 4}},
                                             {SixViews, "layout_view_6_lc", 6, {3, 6}},
                                             {SixViewsTurned, "six_view_layout_lc", 6, {3, 6}},
                                             {NineViews, "layout_view_9_lc", 9, {3, 6, 9}}};
// Converts both ways: load looks up the position of a mode and store reads the mode at a position.
// The order must match the record's options and the rows of the radio box.
static constexpr int modes[] = {WorkViewport, SelectedEachTime, SpecifiedViewports};  // by option
// What was last loaded or accepted. It outlives the dialog, so it still supplies the choices when
// there is no settings object.
static Record record;

// One layout without a chosen viewport is enough to make the whole record incomplete.
static bool is_complete(const Record& of) {
    return std::ranges::all_of(of.layouts, [](const ViewportBits& bits) { return std::ranges::count(bits, true) > 0; });
}

static void load() {
    if (const IViewportSettings* settings = ViewportUtils::GetViewportSettings()) {
        // A mode that is not in the table leaves the option as it was.
        if (const int* mode = std::ranges::find(modes, settings->GetOption()); mode != std::end(modes))
            record.option = static_cast<Record::Option>(mode - modes);
        for (std::size_t i = 0; i < layout_count; ++i) {
            record.layouts[i].clear();
            settings->GetLayoutViewports(layouts[i].kind, record.layouts[i]);
            // Fits the answer to the layout: if six bits come back for nine viewports, the last
            // three are added as not chosen, and surplus bits are dropped.
            record.layouts[i].resize(layouts[i].viewports);
        }
    }
    if (is_complete(record)) return;
    // All layouts go back to their defaults, even if only one was empty. Six views, with defaults
    // 3 and 6, then have the bits at 2 and 5 set.
    for (std::size_t i = 0; i < layout_count; ++i) {
        record.layouts[i].assign(layouts[i].viewports, false);
        for (const int viewport : layouts[i].defaults) record.layouts[i][viewport - 1] = true;
    }
}

// Takes over what was entered, or returns false and changes nothing. Selections are checked only
// for the user specified option, as the other options do not use them.
static bool store(Record::Option option, const Toggles& toggles) {
    Record entered{option, {}};
    // Rows of toggles are nine long; only as many as the layout has viewports are copied.
    for (std::size_t i = 0; i < layout_count; ++i)
        entered.layouts[i].assign(toggles[i].begin(), toggles[i].begin() + layouts[i].viewports);
    if (option == Record::UserSpecified && !is_complete(entered)) {
        mtMessage("Warning", {"No Specified Viewport Selected"});
        return false;
    }
    record = entered;
    IViewportSettings* settings = ViewportUtils::GetViewportSettings();
    // Without a settings object the entries are still accepted and live on in the record alone.
    if (!settings) return true;
    settings->SetOption(modes[option], &record);
    if (option == Record::UserSpecified)
        for (std::size_t i = 0; i < layout_count; ++i) settings->SetLayoutViewports(layouts[i].kind, record.layouts[i]);
    return true;
}

// The items point into the toggles, which are filled from the record here, so the caller must keep
// them alive and in place while the dialog is open.
static MT_items make_layout_items(Toggles& toggles, const MT_shown_if& rule) {
    MT_items items;
    for (std::size_t i = 0; i < layout_count; ++i) {
        items.push_back({MT_SEPARATOR});
        items.push_back({MT_IMAGE, "", MT_attribute(MT_BITMAP, layouts[i].picture)});
        for (std::size_t n = 0; n < layouts[i].viewports; ++n) {
            toggles[i][n] = record.layouts[i][n];
            items.push_back({MT_TOGGLE, std::to_string(n + 1), &toggles[i][n]});
        }
    }
    items.push_back({MT_SEPARATOR});
    for (MT_item_s& item : items) item.shown_if = rule;
    return items;
}

int ViewportUtils::CreateViewportSettingsDialog() try {
    load();
    // The dialog edits copies, so cancelling leaves the record as it was.
    Record::Option option = record.option;
    Toggles toggles{};
    // The rule reads the option by reference, so the layouts come and go as the radio box changes
    // it.
    MT_items items = make_layout_items(toggles, {[&option] { return option == Record::UserSpecified; }});
    const auto apply = [&](auto*, auto*) { return store(option, toggles); };
    const MT_rows options{"Active in Work Viewport", "User Selected Viewport", "User Specified Viewport(s)"};
    // Put in front only now, after the rule was given to the layout items; under that rule the
    // radio box would vanish with them.
    items.insert(items.begin(), MT_item_s{MT_RADIO_BOX, "Viewport Option", &option, options});
    items.insert(items.end(), {{MT_APPLY_CB, apply}, {MT_OK_CB, apply}});

    const HELP_context help("plot_layout_setting");
    return mtDialogExtended("Viewport settings for post-processing and XY-plot displays", "Viewport Settings", items);
} catch (...) { ERROR_rethrow_severe("CaeUtils_ViewportUtils_ViewportSettingsDialog"); }

}  // namespace QDS::CaeUtils
