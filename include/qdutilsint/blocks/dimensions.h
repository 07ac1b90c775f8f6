// Blocks that are an expression field. Their value is its formula. One that starts with "2 * height" shows the result,
// which the user can change after Make Constant.
//
// Bare numbers in it are in the unit that the work part prefers, GetDefaultType (modelstore/unit.h), and the label has
// to name that. Only BLK_Expression shows it, and lets the user choose another. Its dialog's OK callback asks for it:
//   DLOG_comp_ask_unit_type(MT_ask_component_dialog_data(block.component()), 0)
#pragma once
#include "numerix/units.h"
#include "qdutilsint/blocks/block.h"

struct BLK_Expression : BLK_type<BLK_Expression> {
    static constexpr const char* name = "Expression";
    static constexpr Id<BLK_text> label{0}, value{4};
    static constexpr Id<KQ_UNIT_MEASURE_TYPE_e> dimensionality{5};
};

struct BLK_AngularDim : BLK_type<BLK_AngularDim> {
    static constexpr const char* name = "AngularDim";
    static constexpr Id<BLK_text> label{0}, value{1};
};

struct BLK_LinearDim : BLK_type<BLK_LinearDim> {
    static constexpr const char* name = "LinearDim";
    static constexpr Id<BLK_text> label{0}, value{2};
    static constexpr Id<bool> show_reverse_direction{1};
};

struct BLK_RadiusDim : BLK_type<BLK_RadiusDim> {
    static constexpr const char* name = "RadiusDim";
    static constexpr Id<BLK_text> label{0};
};

struct BLK_OnPathDim : BLK_type<BLK_OnPathDim> {
    static constexpr const char* name = "OnPathDim";
    static constexpr Id<BLK_text> label{0};
};
