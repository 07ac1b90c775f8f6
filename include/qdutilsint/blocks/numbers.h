// Blocks for numbers. A number beyond the limits stays in its field with the reason; the owner is told of it with
// `accept` cleared, and the dialog takes no OK meanwhile.
#pragma once
#include "numerix/units.h"
#include "qdutilsint/blocks/block.h"

enum BLK_number_form : int { BLK_input_box, BLK_scale, BLK_input_box_and_scale, BLK_combo_box };

// The limits move to hold the value, and the value moves to keep within a new limit. A scale and a spin give limits
// that are unset the values 0 and 5. To change what a dialog shows, set initial_value: mtSetItemValue reaches only the
// input box.
template <class Type, class Number> struct BLK_Number : BLK_type<Type> {
    using Value = Number;
    static constexpr BLK_id<Type, BLK_text> label{0}, bitmap{2};
    static constexpr BLK_id<Type, Number> initial_value{3}, minimum{4}, maximum{5}, increment{6};
    static constexpr BLK_id<Type, bool> show_spin{7}, wrap_spin{8};
    static constexpr BLK_id<Type, BLK_number_form> form{9};
    static constexpr BLK_id<Type, BLK_text> minimum_text{10}, maximum_text{11};  // unset for no limit
};

struct BLK_Integer : BLK_Number<BLK_Integer, int> {
    static constexpr const char* name = "Integer";
    static constexpr Id<int> width{12};
};

struct BLK_Double : BLK_Number<BLK_Double, double> {
    static constexpr const char* name = "Double";
    static constexpr Id<KQ_UNIT_MEASURE_TYPE_e> dimensionality{12};
    static constexpr Id<bool> include_minimum{13}, include_maximum{14};
    static constexpr Id<int> width{15};
};
