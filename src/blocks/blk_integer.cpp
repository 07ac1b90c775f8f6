// A whole number.
#include "src/blocks/blk_number.h"

namespace {

// The whole-number form of BLK_number_record, which holds all its fields and methods; nothing is
// added but the table of properties.
struct Integer final : BLK_number_record<BLK_Integer> {
    using BLK_number_record::BLK_number_record;

    // Unlike the block for real numbers, it offers no measure and no switches for including the
    // limits. The limits can still be set both as text, through the ask and set methods, and as
    // numbers. The entries without a title at the end are bound directly to fields of the base.
    static BLK_properties<Integer> properties() {
        return {{Type::form, "Dialog Form", "Presentation", &Integer::form, BLK_number_forms},
                {Type::label, "Label", "Presentation", {&Integer::label, BLK_Label::label}},
                {Type::bitmap, "Bitmap", "Presentation", {&Integer::ask_bitmap, &Integer::set_bitmap}},
                {Type::initial_value, "Initial Value", "Value", &Integer::initial_value<>},
                {Type::minimum_text, "Minimum Value", "Limits", {&Integer::ask_minimum, &Integer::set_minimum}},
                {Type::maximum_text, "Maximum Value", "Limits", {&Integer::ask_maximum, &Integer::set_maximum}},
                {Type::show_spin, "Show Spin", "Spin", &Integer::show_spin},
                {Type::wrap_spin, "Wrap Spin", "Spin", &Integer::wrap_spin},
                {Type::increment, "Increment", "Spin", &Integer::increment},
                {Type::minimum, &Integer::minimum},
                {Type::maximum, &Integer::maximum},
                {Type::width, &Integer::width}};
    }
};
const BLK_definition<Integer> definition;

}  // namespace
