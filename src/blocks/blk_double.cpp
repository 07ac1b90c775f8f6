// A real number.
#include "src/blocks/blk_measures.h"
#include "src/blocks/blk_number.h"

namespace {

// Adds only a measure to what BLK_number_record holds. Form, label, limits, spin and width all
// live in that base, which the whole-number block shares, so a change there reaches both.
struct Double final : BLK_number_record<BLK_Double> {
    using BLK_number_record::BLK_number_record;
    // Unitless until it is set, so a block that shows a length or an angle must be given its
    // measure.
    KQ_UNIT_MEASURE_TYPE_e dimensionality = MEASURE_UNITLESS;

    // Each limit can be reached in two ways: minimum_text and maximum_text go through the ask and
    // set methods of the base, while minimum and maximum bind straight to the fields. The last
    // three entries carry no title and no group.
    static BLK_properties<Double> properties() {
        return {{Type::form, "Dialog Form", "Presentation", &Double::form, BLK_number_forms},
                {Type::label, "Label", "Presentation", {&Double::label, BLK_Label::label}},
                {Type::bitmap, "Bitmap", "Presentation", {&Double::ask_bitmap, &Double::set_bitmap}},
                {Type::initial_value, "Initial Value", "Value", &Double::initial_value<>},
                {Type::dimensionality, "Dimensionality", "Value", &Double::dimensionality, BLK_list_measures()},
                {Type::minimum_text, "Minimum Value", "Limits", {&Double::ask_minimum, &Double::set_minimum}},
                {Type::include_minimum, "Include Minimum Value", "Limits", &Double::include_minimum},
                {Type::maximum_text, "Maximum Value", "Limits", {&Double::ask_maximum, &Double::set_maximum}},
                {Type::include_maximum, "Include Maximum Value", "Limits", &Double::include_maximum},
                {Type::show_spin, "Show Spin", "Spin", &Double::show_spin},
                {Type::wrap_spin, "Wrap Spin", "Spin", &Double::wrap_spin},
                {Type::increment, "Increment", "Spin", &Double::increment},
                {Type::minimum, &Double::minimum},
                {Type::maximum, &Double::maximum},
                {Type::width, &Double::width}};
    }
};
const BLK_definition<Double> definition;

}  // namespace
