// Blocks for what many modelling commands ask. Most are a menu, with the items that its option needs; mtAskItemValue
// gives the option.
#pragma once
#include "numerix/units.h"
#include "qdutilsint/blocks/block.h"

// ---- Options ----
struct BLK_BodyType : BLK_type<BLK_BodyType> {
    static constexpr const char* name = "BodyType";
    static constexpr Id<BLK_text> label{0};
};

struct BLK_BooleanBody : BLK_type<BLK_BooleanBody> {
    static constexpr const char* name = "BooleanBody";
    // With sew last, the other options are 0 to 3 whether or not show_sew is set.
    enum Option : int { none, unite, subtract, intersect, sew };
    static constexpr Id<BLK_text> label{0};
    // As an Id of int it takes an Option by implicit conversion: subtract is passed on as 2.
    static constexpr Id<int> initial_option{1};
    static constexpr Id<bool> show_sew{2};
};

struct BLK_FlowDirection : BLK_type<BLK_FlowDirection> {
    static constexpr const char* name = "FlowDirection";
    static constexpr Id<BLK_text> label{0};
};

struct BLK_ProjectionDirection : BLK_type<BLK_ProjectionDirection> {
    static constexpr const char* name = "ProjectionDirection";
    enum Option : int { normal_to_face, normal_to_curve_plane, along_vector };
    static constexpr Id<BLK_text> label{0};
};

struct BLK_Tolerance : BLK_type<BLK_Tolerance> {  // above zero; starts as the modelling tolerance
    static constexpr const char* name = "Tolerance";
    static constexpr Id<BLK_text> label{0}, bitmap{2};
    static constexpr Id<KQ_UNIT_MEASURE_TYPE_e> dimensionality{3};  // length or angle
};

// ---- Curves ----
struct BLK_CurveFit : BLK_type<BLK_CurveFit> {
    static constexpr const char* name = "CurveFit";
    enum Option : int { cubic, quintic, advanced };
    // Plain numbers for the owner's own checks, not properties: ask and set accept only a BLK_id.
    static constexpr int least_degree = 3, usual_degree = 7, most_degree = 24, most_segments = 999;
};

struct BLK_CurveJoin : BLK_type<BLK_CurveJoin> {
    static constexpr const char* name = "CurveJoin";
    // Not the numbering of BLK_CurveFit: quintic is 3 here and 1 there, cubic is 1 here and 0
    // there, so an answer must be compared with the enumerators of its own block.
    enum Option : int { no, cubic, general, quintic };
};

struct BLK_CurveFitAndJoin : BLK_type<BLK_CurveFitAndJoin> {  // obsolete: use the two above
    static constexpr const char* name = "CurveFitAndJoin";
    enum Form : int { fit, join, fit_and_join };
    static constexpr Id<BLK_text> label{0};
    // Its type is Form, so set refuses a bare number such as 2 and needs
    // BLK_CurveFitAndJoin::fit_and_join.
    static constexpr Id<Form> form{3};
};

struct BLK_InputCurves : BLK_type<BLK_InputCurves> {  // what becomes of them
    static constexpr const char* name = "InputCurves";
    enum Option : int { keep, hide, remove, replace };
    // These are a callback's inner_item, not answers: option_item and the option hide are both 1.
    enum { associative_item, option_item };
    static constexpr Id<BLK_text> label{0};
};

struct BLK_Law : BLK_type<BLK_Law> {  // how a value varies
    static constexpr const char* name = "Law";
    enum Option : int { constant, linear, cubic, linear_along_spine, cubic_along_spine, by_equation, by_law_curve };
    static constexpr Id<BLK_text> label{0};
    static constexpr Id<BLK_bits> types{3};                              // only kept: the menu offers all
    // The type comes from the Id alone, so set(value, 5) converts to 5.0 before its address is
    // passed on; without that the component would read an int's bytes as a double.
    static constexpr Id<double> value{4}, start_value{5}, end_value{6};  // they follow the user's entries
};

// ---- Limits and offsets ----
struct BLK_AngularLimit : BLK_type<BLK_AngularLimit> {
    static constexpr const char* name = "AngularLimit";
    enum Option : int { by_value, until_selected };
    // The value is a text, so write "0" for zero: a literal 0 converts to a null pointer, which
    // leaves the text unset.
    static constexpr Id<BLK_text> label{0}, initial_value{5};
    static constexpr Id<int> initial_option{4};
};

struct BLK_LinearLimit : BLK_type<BLK_LinearLimit> {
    static constexpr const char* name = "LinearLimit";
    // until_selected is 3 here but 1 in BLK_AngularLimit, and the property numbers differ too, so
    // code for one limit can't serve the other by number.
    enum Option : int { by_value, symmetric_value, until_next, until_selected, until_extended, through_all };
    static constexpr Id<BLK_text> label{2}, initial_value{1};
    static constexpr Id<int> initial_option{0};
};

struct BLK_PlanarOffset : BLK_type<BLK_PlanarOffset> {
    static constexpr const char* name = "PlanarOffset";
    enum Option : int { none, single_sided, two_sided, symmetric };
    // What a callback gets as inner_item; end_item is 2, as is the option two_sided, but they
    // answer different questions.
    enum { option_item, start_item, end_item };
    static constexpr Id<BLK_text> label{0};
};

struct BLK_Micropositioning : BLK_type<BLK_Micropositioning> {
    static constexpr const char* name = "Micropositioning";
    // Counted from 1, so rate_item is 2; a callback that tests for 0 meets neither.
    enum { enable_item = 1, rate_item };
    static constexpr Id<BLK_text> label{0};
};

// ---- Sheet metal. They start from the customer defaults of the moment they are made ----
struct BLK_SmBendParams : BLK_type<BLK_SmBendParams> {
    // The name is all that BLK_block needs to make one; with no Id declared, there is nothing to
    // pass to ask or set.
    static constexpr const char* name = "SmBendParams";
};
struct BLK_SmBendRelief : BLK_type<BLK_SmBendRelief> {
    static constexpr const char* name = "SmBendRelief";
    enum Option : int { none, square, round };
};
struct BLK_SmCornerRelief : BLK_type<BLK_SmCornerRelief> {
    static constexpr const char* name = "SmCornerRelief";
    // Only none has a counterpart of the same meaning in BLK_SmBendRelief; 1 and 2 mean other
    // things there.
    enum Option : int { none, bend_only, bend_and_face, bend_and_face_chain };
};
