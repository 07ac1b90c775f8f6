// One of several options: as a menu, as radio buttons or as a palette.
#include <algorithm>

#include "corebase/error.h"
#include "qdutilsint/blocks/enumeration.h"
#include "src/blocks/blk_definition.h"

namespace {

constexpr const char *source = "blk_enumeration", *blank = "blank_sc.bmp";
// With the automatic form, two options become radio buttons and three or more become a menu.
constexpr int least_options = 2, least_for_a_menu = 3;
const BLK_string_array_desc_s named_options{BLK_string_array_desc_s::unbounded, BLK_string_array_desc_s::unbounded,
                                            "Option %d"};
// The empty entry at the end is the stop mark: code that walks such a table goes on until it meets
// a null name.
const MT_property_option_s forms[] = {{"Automatic", BLK_Enumeration::automatic},
                                      {"Option Menu", BLK_Enumeration::option_menu},
                                      {"Radio", BLK_Enumeration::radio},
                                      {"Tool Palette", BLK_Enumeration::tool_palette},
                                      {}};

// A single item whose kind depends on the form and on the number of options. Labels, bitmaps and
// sensitivity are parallel lists, so their lengths may change only through resize, or in a setter
// that restores n_options entries.
struct Enumeration final : BLK_record<BLK_Enumeration> {
    Type::Form form = Type::automatic;
    BLK_text label = "<Label>";
    bool show_bitmaps = false, show_text_with_bitmaps = false, horizontal = false, show_border = true;
    int columns = -1;
    int n_options = 0;  // the length of the next three
    BLK_string_array_s labels{&named_options};
    BLK_texts bitmaps;
    std::vector<bool> sensitive;

    // Starts with three sensitive options, "Option 1" to "Option 3", each with the blank bitmap,
    // so that the lists agree with n_options before any property is set.
    explicit Enumeration(Value* value) : BLK_record(value) { resize(least_for_a_menu); }

    static BLK_properties<Enumeration> properties() {
        using E = Enumeration;
        return {{Type::label, "Label", "Presentation", &E::label},
                {Type::form, "Dialog Form", "Presentation", &E::form, forms},
                {Type::show_bitmaps, "Show Bitmaps", "Presentation", &E::show_bitmaps},
                {Type::show_text_with_bitmaps, "Show Text With Bitmaps", "Presentation", &E::show_text_with_bitmaps},
                {Type::show_border, "Show Border", "Presentation", &E::show_border},
                {Type::initial_value, "Initial Value", "Enumeration", &E::initial_value<>},
                {Type::option_labels, "Option Labels", "Enumeration", {&E::ask_labels, &E::set_labels}},
                {Type::option_bitmaps, "Option Bitmaps", "Enumeration", {&E::bitmaps, &E::set_bitmaps}},
                {Type::horizontal, "Horizontal Layout", "Radio", &E::horizontal},
                {Type::columns, "Number Of Columns", "Radio", &E::columns},
                {Type::option_count, {&E::n_options, &E::set_count}}};
    }
    // Keeps three properties consistent after one of them has been stored; the one set last wins.
    // Choosing the radio form drops the text beside bitmaps, while asking for that text turns the
    // form back into a menu and switches the bitmaps on.
    void property_set(int id) override {
        if (id == Type::form.number && form != Type::option_menu) show_text_with_bitmaps = false;
        if (id == Type::show_text_with_bitmaps.number && show_text_with_bitmaps) {
            form = Type::option_menu;
            show_bitmaps = true;
        }
        // The record may have a new value from the property just set, so an open dialog gets it
        // again. Before there is a dialog, the item reads the value when it is made.
        if (dialog()) mtSetItemValue(dialog(), 0, value);
    }

    // ---- Options ----
    void resize(int count) {
        // All three lists and the count change together, because the loops over options run to
        // n_options and index each list without a further test.
        BLK_resize_string_array(&labels, count);
        // New options repeat the last bitmap: "a", "b" grown to four gives "a", "b", "b", "b". An
        // empty list is filled with the blank one.
        bitmaps.resize(count, bitmaps.empty() ? blank : std::string(bitmaps.back()));
        sensitive.resize(count, true);
        n_options = count;
    }
    void set_count(int count) {
        // A count of 0 or 1 is ignored and the present options stay.
        if (count >= least_options) resize(count);
    }
    const BLK_texts& ask_labels() const { return labels.strings; }
    void set_labels(const BLK_texts& texts) {
        if (std::ssize(texts) < least_options) return;
        // The resize comes first so that bitmaps and sensitivity follow the new number of labels;
        // the labels it makes up are then replaced as a whole.
        resize(static_cast<int>(texts.size()));
        labels.strings = texts;
    }
    void set_bitmaps(const BLK_texts& names) {
        bitmaps = names;
        // Bitmaps never change the number of options. With three options, one name is used for all
        // three, five names lose the last two, and an empty list gives three blanks.
        bitmaps.resize(n_options, names.empty() ? blank : names.back());
    }

    // ---- Items ----
    int main_item() override { return 0; }
    MT_items items() override {
        MT_item_s options = make_options();
        // A palette gets its bitmaps whatever show_bitmaps says, as it is made of them.
        if (show_bitmaps || form == Type::tool_palette) options.row_bitmaps = bitmaps;
        // Sensitivity may be set before there is a dialog to show it, so the stored states are
        // applied when the dialog starts. Later changes go straight to the item in
        // BLK_set_enumeration_option_sensitivity.
        const auto show_sensitivity = [this](DLG_cb_data_s* part, auto*) {
            for (int option = 0; option < n_options; ++option)
                mtChangeSensWithinItem(part, 0, option, sensitive[option]);
        };
        return {options, {MT_START_CB, show_sensitivity}};
    }

    MT_item_s make_options() {
        const MT_attribute grid(MT_ROWS_OR_COLUMNS, columns), border(MT_BORDER, show_border ? -1 : 0);
        // The automatic form is decided here from the present count, each time items are made, and
        // form itself stays automatic.
        if (form == Type::radio || (form == Type::automatic && n_options < least_for_a_menu))
            return make(MT_RADIO_BOX, MT_CHANGED, MT_attribute(MT_HORIZONTAL, horizontal), grid, border);
        if (form == Type::tool_palette) return make(MT_TOOL_PALETTE, MT_CHANGED, grid, border);
        // Radio and palette have returned by now, so just the two menu forms may remain. The check
        // does not stop the method: a menu is made for other values too.
        ERROR_check(form == Type::automatic || form == Type::option_menu, source, "false");
        // Both flags are tested because show_bitmaps can be switched off later without clearing
        // the other one.
        if (show_text_with_bitmaps && show_bitmaps)
            return make(MT_OPTION_MENU, MT_ACTIVATED, MT_attribute(MT_WIDTH, MT_FULL_WIDTH),
                        MT_attribute(MT_TEXT_WITH_BITMAPS));
        return make(MT_OPTION_MENU, MT_ACTIVATED,
                    MT_attribute(MT_WIDTH, show_bitmaps ? MT_DEFAULT_WIDTH : MT_FULL_WIDTH));
    }

    // Bound to the value record itself, since the blocks around it read their option there.
    MT_item_s make(MT_item_kind kind, MT_reason chosen, auto... attributes) {
        // Menus tell of a choice as MT_ACTIVATED, the other kinds as MT_CHANGED. Both are passed
        // on as MT_CHANGED, so the code around the block has one reason to handle.
        const auto report = [this](auto*, auto* told) {
            return MT_dispatch_component_callback(this, MT_CHANGED, told);
        };
        return {kind,       label.str(),  value, labels.strings, MT_on(chosen, report), BLK_no_margin(),
                BLK_fill(), attributes...};
    }
};
const BLK_definition<Enumeration> definition;

}  // namespace

// Calls resize and not set_count, so 0 or 1 options are accepted here, unlike through the
// properties. Each list that is given must hold at least count texts; a null list leaves what
// resize kept or filled in.
void BLK_set_enumeration_options(MT_component_s* enumeration, int count, const char* const* labels,
                                 const char* const* bitmaps) {
    // The cast gives null both for a null pointer and for a block of another kind, and the check
    // then refuses either.
    auto* comp = dynamic_cast<Enumeration*>(enumeration);
    if (!ERROR_check(comp, source, "comp != NULL") || !ERROR_check(count >= 0, source, "size >= 0")) return;
    // Must come before the copying, which writes over existing entries and does not add any.
    comp->resize(count);
    const auto copy = [](const char* text) { return BLK_text(text).str(); };
    if (labels) std::transform(labels, labels + count, comp->labels.strings.begin(), copy);
    if (bitmaps) std::transform(bitmaps, bitmaps + count, comp->bitmaps.begin(), copy);
}

void BLK_set_enumeration_option_sensitivity(MT_component_s* enumeration, int index, bool sensitive) {
    auto* comp = dynamic_cast<Enumeration*>(enumeration);
    if (!ERROR_check(comp, source, "comp != NULL") ||
        !ERROR_check(index >= 0 && index < comp->n_options, source, "index >= 0 && index < comp->n_options"))
        return;
    // Stored even when the dialog is open, since the start callback reads it again if the items
    // are shown anew.
    comp->sensitive[index] = sensitive;
    if (comp->dialog()) mtChangeSensWithinItem(comp->dialog(), 0, index, sensitive);
}
