// Dialogs as the user sees them: as text.
#include <cmath>
#include <ranges>
#include <sstream>
#include <utility>

#include "corebase/text.h"
#include "numerix/acom.h"
#include "widgetry/user_rows.h"

static std::string describe_step(const std::string& label, const QDUI_selection_s* step) {
    const std::string count = std::to_string(step->selected.size()) + " selected";
    if (label.empty()) return count;
    return label + ": " + count + (step == SEL_ask_current_selection_context() ? " (takes the picks)" : "");
}

static std::string describe(const UI_spot& spot) {
    const MT_item_s& item = spot.item();
    std::string text = UI_name_of(item);
    if (item.kind == MT_BUTTON)
        text = "<" + text + ">";
    else if (item.kind == MT_PULLDOWN)
        text = "<" + text + (item.tooltip.empty() ? ">" : ": " + item.tooltip + ">");
    else if (item.kind == MT_TOGGLE)
        text = (item.shown == "1" ? "[x] " : "[ ] ") + text;
    else if (item.kind == MT_SELECTION)
        text = describe_step(text, std::get<QDUI_selection_s*>(item.data));
    else if (item.data.index() && item.rows.empty())
        text += ": " + item.shown;
    for (const auto& [row, choice] : UI_choices_of(item)) {
        const bool chosen = std::to_string(row) == item.shown;
        if (chosen || (item.editable && !item.beside)) text += chosen ? " [" + choice + "]" : " " + choice;
    }
    if (text.empty()) return "";
    return "  " + text + (!spot.sensitive ? "  (not now)" : !item.editable ? "  (read only)" : "");
}

static std::string describe_below(const MT_item_s& item) {
    std::string text;
    std::istringstream tooltip(item.kind == MT_PULLDOWN ? "" : item.tooltip);
    for (std::string line; std::getline(tooltip, line);) text += "      (" + line + ")\n";
    for (const std::string& option : item.editing.options) text += "      " + option + "\n";
    return text;
}

static std::string describe_all(const std::vector<UI_spot>& spots) {
    std::string text, beside;
    for (const UI_spot& spot : spots) {
        const MT_item_s& item = spot.item();
        if (item.tree)
            text += UI_describe_tree(*item.tree);
        else if (item.beside)
            beside = describe(spot) + beside;
        else if (const std::string line = describe(spot) + std::exchange(beside, ""); !line.empty())
            text += line + "\n" + describe_below(item);
    }
    return text;
}

std::vector<std::string> UI_show() {
    std::vector<std::string> texts;
    for (const auto& dialog : MT_dialogs_in_reach() | std::views::reverse) {
        std::string& text = texts.emplace_back("== " + dialog->title + " ==\n");
        if (!dialog->cue.empty()) text += "  " + dialog->cue + "\n";
        text += describe_all(UI_find_spots({dialog}));
        if (!dialog->modal) continue;
        for (int b = 0; b < 4; ++b)
            if (dialog->buttons[b]) text += std::string("  <") + UI_nav_labels[b] + ">";
        if (!text.ends_with('\n')) text += "\n";
    }
    return texts;
}

std::string UI_write_point(const QDS::Math::Point3& point) {
    const double places = std::pow(10, acom.decimal_places);
    const auto round = [places](double number) { return std::round(number * places) / places + 0.0; };  // never "-0"
    return QDS::UString::format("(%.15g, %.15g, %.15g)", round(point.x), round(point.y), round(point.z)).to_locale();
}

static void show(const UI_dialogs&, const UI_words&) {
    for (const std::string& text : UI_show()) UI_print(text);
}
static const UI_verb show_verb{{.name = "show", .help = "Prints the open dialogs and panels whole.", .run = show}};
