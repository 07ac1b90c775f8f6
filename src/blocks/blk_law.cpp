// How a value varies: not at all, from a start to an end, along a spine, by an equation or by a curve.
#include "corebase/error.h"
#include "qdutilsint/blocks/dimensions.h"
#include "qdutilsint/blocks/lists.h"
#include "qdutilsint/blocks/modelling.h"
#include "qdutilsint/blocks/numbers.h"
#include "qdutilsint/blocks/selections.h"
#include "qdutilsint/blocks/specify.h"
#include "qdutilsint/blocks/texts.h"
#include "src/blocks/blk_choice.h"

namespace {

// Each value is one bit, shifted by the number of the law, so that a single integer can hold
// several laws.
const MT_property_option_s law_types[] = {{"Constant", 1 << BLK_Law::constant},
                                          {"Linear", 1 << BLK_Law::linear},
                                          {"Cubic", 1 << BLK_Law::cubic},
                                          {"Value Along Spine - Linear", 1 << BLK_Law::linear_along_spine},
                                          {"Value Along Spine - Cubic", 1 << BLK_Law::cubic_along_spine},
                                          {"By Equation", 1 << BLK_Law::by_equation},
                                          {"By Law Curve", 1 << BLK_Law::by_law_curve},
                                          {}};

BLK_names list_laws() {
    BLK_names names = BLK_names_of(law_types);
    // The index is a law number used as a position, so the table above has to list the laws in the
    // order of their numbers.
    names[BLK_Law::constant] = "##11Constant";
    return names;
}

void log_equation(DLG_cb_data_s*, QDUI_value_cb_s* told) {
    constexpr int keyboard = 0;  // the only source of text
    ERROR_lprintf("add_equation_cb: call_data = &%p, call_data->textSource = %d, call_data->iti_data = &%p\n",
                  static_cast<void*>(told), keyboard, static_cast<void*>(told->text.data()));
    // An empty text is not logged as an equation.
    if (!told->text.empty())
        ERROR_lprintf("Should append equation '%s' to equations set-list component\n", told->text.c_str());
}

// A menu of laws followed by the fields of all of them, of which the chosen law decides what is
// shown. The three plain numbers are held here and bound to their fields; the spine value and the
// equation are kept as initial values of their own blocks.
struct Law final : BLK_choice_record<BLK_Law> {
    BLK_bits types = 0;
    double constant = 0, start = 0, end = 0;
    // Pairs the position of an item with the number it shows. The positions follow from the order
    // in items, where the menu is 0, so a row added before these fields would make the wrong items
    // be read and written. The pointers lead into this very object.
    const std::pair<int, double*> numbers[3] = {{1, &constant}, {2, &start}, {3, &end}};  // by item
    // The first three are bound to the numbers declared above; spine_value has no number here and
    // holds its own.
    BLK_block<BLK_Double> constant_field{&constant}, start_field{&start}, end_field{&end}, spine_value;
    BLK_block<BLK_SpecifyPoint> spine_point;
    BLK_block<BLK_SelectCurve> law_curve, base_line;
    BLK_block<BLK_OnPathDim> arc_length;
    BLK_block<BLK_SetList> spine_values, equations;
    BLK_block<BLK_String> equation;

    Law() : BLK_choice_record("Law Type", list_laws()) {
        constant_field.set(BLK_Double::label, "Value");
        // Just the constant is given a measure here; the other number fields keep the unitless
        // default of their block.
        constant_field.set(BLK_Double::dimensionality, MEASURE_LENGTH);
        start_field.set(BLK_Double::label, "Start Value");
        end_field.set(BLK_Double::label, "End Value");
        spine_value.set(BLK_Double::label, "Value");
        arc_length.set(BLK_OnPathDim::label, "% Arc Length");
        equation.set(BLK_String::initial_value, "x + y = z");
        equations.set(BLK_SetList::column_titles, {"Equations"});
    }

    static BLK_properties<Law> properties() {
        return {{Type::label, "Label", "Presentation", {&Law::menu, BLK_Enumeration::label}},
                {Type::types, "Types", "Law", &Law::types, law_types},
                {Type::value, "Value", "General", &Law::constant},
                {Type::start_value, "Start Value", "General", &Law::start},
                {Type::end_value, "End Value", "General", &Law::end}};
    }
    // The base stores the value first. An open dialog then gets all three numbers again, whichever
    // property was set; without one the fields will read them when they are made.
    void set_property(int id, const void* given) override {
        BLK_choice_record::set_property(id, given);
        if (!dialog()) return;
        for (const auto& [item, number] : numbers) mtSetItemValue(dialog(), item, number);
    }
    // Brings what the user typed back into the block, the reverse of set_property. It needs an
    // open dialog, as it asks the items without testing for one.
    void store() override {
        for (const auto& [item, number] : numbers) mtAskItemValue(dialog(), item, number);
        BLK_keep_entry(spine_value, BLK_Double::initial_value);
        // The equation is looked up by its component and not by a fixed position, since it stands
        // further down among rows that may be rearranged. Its text is kept only if the item gives
        // one.
        if (std::string text; mtAskItemValue(dialog(), MT_find_item(dialog(), equation.component()), &text))
            equation.set(BLK_String::initial_value, text);
    }

    MT_items items() override {
        // The conditions are tied to the law chosen in the menu; the two laws of a pair, such as
        // linear and cubic, share the same fields.
        const BLK_when between_ends = BLK_only(Type::linear, Type::cubic),
                       along_spine = BLK_only(Type::linear_along_spine, Type::cubic_along_spine),
                       by_equation = BLK_only(Type::by_equation), by_curve = BLK_only(Type::by_law_curve);
        const MT_attribute plain(MT_GROUP_FLAG, 0);
        // The first three rows must stay in this order for the positions in numbers. Each group
        // needs its closing item, and the lists inside carry no condition of their own because the
        // row that opens their group has one.
        return menu_and({{constant_field.item(), BLK_only(Type::constant)},
                         {start_field.item(), between_ends},
                         {end_field.item(), between_ends},
                         {spine_point.item(), along_spine},
                         {spine_value.item(), along_spine},
                         {arc_length.item(), along_spine},
                         {{MT_GROUP, "Values along Spine", plain}, along_spine},
                         {spine_values.item()},
                         {MT_item_s(MT_GROUP_END)},
                         {equation.item(MT_on(MT_ACTIVATED, log_equation), pass_on(MT_ACTIVATED)), by_equation},
                         {{MT_GROUP, "Equations", plain}, by_equation},
                         {equations.item()},
                         {MT_item_s(MT_GROUP_END)},
                         {law_curve.item(), by_curve},
                         {base_line.item(), by_curve}});
    }
};
const BLK_definition<Law> definition;

}  // namespace
