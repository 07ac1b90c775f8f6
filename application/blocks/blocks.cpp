// "Blocks": any one type of block, to be tried out, with what a dialog designer would see of it.
#include <algorithm>
#include <array>
#include <list>
#include <sstream>

#include "application/command.h"
#include "application/links/dialog_links.h"
#include "application/start.h"
#include "corebase/text.h"
#include "qdutilsint/blocks/block.h"
#include "qdutilsint/blocks/selection_step.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "widgetry/dialogs/mt_component_type.h"
#include "widgetry/selection/sel_intent.h"

namespace {

// ---- Properties ----
// One property as a field. A list of texts stands there with commas.
class PropertyField {
public:
    PropertyField(MT_component_s* block, const MT_component_property_s& property);
    PropertyField(const PropertyField&) = delete;
    MT_item_s item() const { return m_item; }
    void apply() const;

private:
    MT_component_s* m_block;
    MT_component_property_s m_property;
    std::string m_text;
    int m_integer = 0;  // of a choice, its row
    double m_real = 0;
    bool m_on = false;
    MT_item_s m_item;
    std::string m_before;

    template <class T> T ask() const { return BLK_take_property<T>(MT_ask_component_property(m_block, m_property.id)); }
    template <class T> void set(const T& value) const { BLK_set_property(m_block, m_property.id, value); }
    MT_item_s make_item();
    MT_rows list_options();
};

std::string join(const BLK_texts& texts) {
    std::string joined;
    for (const std::string& text : texts) joined += (&text == texts.data() ? "" : ", ") + text;
    return joined;
}
BLK_texts split(const std::string& joined) {
    BLK_texts texts;
    std::istringstream in(joined);
    for (std::string text; std::getline(in >> std::ws, text, ',');) texts.push_back(text);
    return texts;
}

PropertyField::PropertyField(MT_component_s* block, const MT_component_property_s& property)
    : m_block(block), m_property(property), m_item(make_item()), m_before(MT_read(m_item.data)) {}

MT_rows PropertyField::list_options() {
    MT_rows rows;
    m_integer = -1;
    for (const MT_property_option_s* option = m_property.options; option->name; ++option) {
        if (option->value == ask<int>()) m_integer = static_cast<int>(rows.size());
        rows.push_back(option->name);
    }
    return rows;
}

MT_item_s PropertyField::make_item() {
    const char* name = m_property.name;
    switch (m_property.type) {
        case MT_prop_text:
            return {MT_TEXT, name, &(m_text = ask<BLK_text>().str())};
        case MT_prop_texts:
            return {MT_TEXT, name, &(m_text = join(ask<BLK_texts>()))};
        case MT_prop_real:
            return {MT_REAL, name, &(m_real = ask<double>())};
        case MT_prop_logical:
            return {MT_TOGGLE, name, &(m_on = ask<bool>())};
        case MT_prop_choice:
            return {MT_OPTION_MENU, name, &m_integer, list_options()};
        default:
            return {MT_INTEGER, name, &(m_integer = ask<int>())};
    }
}

void PropertyField::apply() const {
    if (MT_read(m_item.data) == m_before) return;  // setting one may change others
    switch (m_property.type) {
        case MT_prop_text:
            return set(BLK_text(m_text));
        case MT_prop_texts:
            return set(split(m_text));
        case MT_prop_real:
            return set(m_real);
        case MT_prop_logical:
            return set(m_on);
        case MT_prop_choice:
            return set(m_property.options[m_integer].value);
        default:
            return set(m_integer);
    }
}

void edit_properties(MT_TYPE type, MT_component_s* block) {
    std::list<PropertyField> fields;
    MT_items items;
    for (auto* property = MT_ask_component_type_properties(type); property->type != MT_prop_end; ++property)
        if (property->type != MT_prop_pointer) items.push_back(fields.emplace_back(block, *property).item());
    if (mtDialogExtended(items.empty() ? "It has none." : "", "Properties", items) != MT_OK) return;
    for (const PropertyField& field : fields) field.apply();
}

// ---- The block ----
void print_code(MT_TYPE type, MT_component_s* block) {
    const MT_word_t code =
        MT_call_component_function(type, MT_fn_write_call, {reinterpret_cast<MT_word_t>(block)}).value();
    const std::string text = BLK_take_property<BLK_text>(reinterpret_cast<void*>(code)).str();
    UI_print(text.substr(0, text.find_last_not_of(" \n") + 1));
}

void print_report(DLG_cb_data_s*, QDUI_value_cb_s* told) {
    const char* event = !told->accept ? "rejected" : told->reason == MT_CHANGED ? "changed" : "activated";
    UI_print(QDS::UString::format("The block reports: item %d %s%s%s", told->inner_item, event,
                                  told->text.empty() ? "" : ", ", told->text)
                 .to_locale());
}

// Those that take geometry take that of other parts through links.
void let_link(const std::string& name, const BLK_any_block& block) {
    constexpr std::array collectors{"CurveCollector", "FaceCollector", "SectionBuilder", "SelectCurve", "SuperSection"};
    constexpr std::array of_objects{"SelectBody",   "SelectObject", "SelectSheetBody", "SpecifyCsys",
                                    "SpecifyPlane", "SpecifyPoint", "SpecifyVector"};
    if (std::ranges::count(collectors, name)) DialogLinks::link_collected(BLK_ask_selection(block));
    if (std::ranges::count(of_objects, name)) DialogLinks::link_gestures(BLK_ask_selection(block));
}

// The user chooses from the rules that the block's properties leave.
void add_rule_menus(MT_items& items, const BLK_any_block& block) {
    if (!BLK_has_selection(block)) return;
    SEL_intent& intent = BLK_ask_intent(block);
    for (SEL_rules_s* rules : {&intent.curves, &intent.faces}) items.push_back(SEL_rule_menu(rules));
}

void try_out(const std::string& name) {
    constexpr int wants_properties = 1;
    const MT_TYPE type = BLK_ask_type(name);
    const UNDO_change tried("Blocks", UNDO_hidden);  // nothing of it is kept
    const DialogLinks links;
    const BLK_any_block block(type);
    let_link(name, block);
    const auto show = [&] {
        MT_items items{block.item(MT_on(MT_CHANGED, print_report), MT_on(MT_ACTIVATED, print_report))};
        add_rule_menus(items, block);
        items.push_back({MT_BUTTON, "Properties...",
                         MT_on(MT_ACTIVATED, [](auto* dialog, auto*) { mtEndEventLoop(dialog, wants_properties); })});
        items.push_back(
            {MT_BUTTON, "Code", MT_on(MT_ACTIVATED, [&](auto*, auto*) { print_code(type, block.component()); })});
        return mtDialogExtended("", name, items);
    };
    // Most properties take effect when a dialog is built.
    while (show() == wants_properties) edit_properties(type, block.component());
}

void try_blocks() {
    MT_rows names;
    for (const BLK_type_s& type : BLK_ask_types())
        if (BLK_ask_type(type.name)) names.push_back(type.name);
    std::ranges::sort(names);
    int chosen = 0;
    if (mtDialogExtended("", "Blocks", {{MT_OPTION_MENU, "Type", &chosen, names}}) == MT_OK) try_out(names[chosen]);
}

const SessionStep step{{.name = "blocks", .start = BLK_register_components}};
const Command command{{.name = "Blocks",
                       .menu = "Tools",
                       .help = "Shows a block of the kind that dialogs are made of, to try it out.",
                       .run = try_blocks}};

}  // namespace
