// Blocks that are an expression field. Their value is its formula. One that starts with "2 * height" shows the result,
// which the user can change after Make Constant.
#pragma once
#include "numerix/units.h"
#include "qdutilsint/blocks/block.h"

struct BLK_Expression : BLK_type<BLK_Expression> {  // with a menu of units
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
