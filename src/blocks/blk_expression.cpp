// A formula of any measure, with a menu of its units.
#include "src/blocks/blk_dimension.h"
#include "src/blocks/blk_measures.h"

namespace {

struct Expression final : BLK_dimension_record<BLK_Expression> {
    // Must start as the same measure that the constructor hands to the base, since property_set
    // passes it on only when it is set.
    KQ_UNIT_MEASURE_TYPE_e dimensionality = MEASURE_LENGTH;

    // The units get a menu, and the name size of 0 is what property_set gives for a length.
    Expression() : BLK_dimension_record(MEASURE_LENGTH, true) {
        field.set(BLK_field::units_name_size, 0);
        field.set(BLK_field::units_menu, true);
    }

    static BLK_properties<Expression> properties() {
        return {{Type::label, "Label", "General", {&Expression::field, BLK_field::label}},
                {Type::value, "Value", "General", {&Expression::field, BLK_field::value}},
                {Type::dimensionality, "Dimensionality", "General", &Expression::dimensionality, BLK_list_measures()}};
    }
    void property_set(int id) override {
        constexpr int angle_name_size = 3;  // "deg", "rad"
        // Label and value are bound straight to the inner field and need no help; the measure is
        // held here and has to be passed on.
        if (id != Type::dimensionality.number) return;
        field.set(BLK_field::dimensionality, dimensionality);
        // An angle gets 3, any other measure 0, so going from angle to length also resets the
        // size.
        field.set(BLK_field::units_name_size, dimensionality == MEASURE_ANGLE ? angle_name_size : 0);
    }
};
const BLK_definition<Expression> definition;

}  // namespace
