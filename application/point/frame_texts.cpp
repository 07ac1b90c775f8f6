/*
 * Fills the texts of the point dialog, first with the frame's numbers and then, for an edited
 * point, with the formulas behind them. The small functions at the top read and write the formula
 * of one expression and leave a text alone where there is none. show_formulas builds on that: it
 * has to run after show_parameters, which would overwrite the formulas with values.
 */
#include "application/point/frame_texts.h"

#include "application/point/formula_field.h"
#include "corebase/raise_if.h"
#include "qdutilsint/point/on_curve.h"
#include "scriptrec/expression.h"
#include "spacework/geom_functions.h"

using QDS::UI::Comp::OnCurveSOUtilities;

// A missing expression leaves the text unchanged, so several calls in a row can fill one text, and
// the last expression found wins.
void show_formula(std::string& text, tag_t expression) {
    if (const auto* found = TAG_ask<QDS::EXP_generic>(expression)) text = found->GetFormula();
}
std::string ask_formula(tag_t expression) {
    std::string formula;
    show_formula(formula, expression);
    return formula;
}
void set_formula(tag_t expression, const std::string& formula) {
    if (!expression) return;
    ERROR_raise_if(OrvaneOpen::Expression.EditFormula.journalled(expression, formula));
}

// Between two points the user types a percentage, and the expression holds the fraction.
static constexpr std::string_view fraction_begins = "(", fraction_ends = ")/100";
// "30" becomes "(30)/100". The brackets hold a sum together: "10+20" gives 0.3.
std::string as_fraction(const std::string& percentage) {
    return std::string(fraction_begins).append(percentage).append(fraction_ends);
}
static void show_percentage(std::string& text, tag_t expression) {
    std::string fraction;
    show_formula(fraction, expression);
    // Takes off just what as_fraction puts on: of the 8 characters of "(30)/100" the 2 in the
    // middle remain. A fraction written in another way is not shown, and the text keeps what it
    // had.
    if (fraction.starts_with(fraction_begins) && fraction.ends_with(fraction_ends))
        text = fraction.substr(fraction_begins.size(), fraction.size() - fraction_begins.size() - fraction_ends.size());
}

// A place on a face that has been cut since has other numbers now.
static void show_share(std::string& text, tag_t expression, double present) {
    const auto* found = TAG_ask<QDS::EXP_generic>(expression);
    const auto* number = found ? std::get_if<QDS::Formula::Number>(&found->GetValue()) : nullptr;
    // The formula appears only while its value is exactly the present share. Otherwise the text
    // keeps the number that was there, which tells where the point lies now. A formula whose value
    // is no number is shown as it is.
    if (!number || number->value == present) show_formula(text, expression);
}

void show_formulas(UI_POINT_frame_s& frame) {
    for (UI_POINT_offset_field_s& field : frame.offset_fields) show_formula(field.text, field.exp);
    // Angle, curve parameter, u and percentage share the one text parm_text, since a method uses
    // only its own expression.
    for (const tag_t expression : {frame.parm_exp, frame.angle_exp}) show_formula(frame.parm_text, expression);
    show_share(frame.parm_text, frame.u_exp, frame.parms[0]);
    show_share(frame.v_text, frame.v_exp, frame.parms[1]);
    show_percentage(frame.parm_text, frame.percent_exp);
}

// They work with shares of the length, but with percentages on an edge that has a handler.
double ask_unit_of_percentage(const UI_POINT_frame_s& frame) {
    return frame.parm_mode == UI_POINT_PERCENT_OF_LENGTH &&
                   QDS::Geometry::GeomFunctionsFactory::GetEdgeHandlerForTag(frame.picked_object)
               ? 1
               : percent;
}

void show_parameters(UI_POINT_frame_s& frame, UI_POINT_base_method_t method) {
    double first = method == UI_POINT_ANGLE_PT ? frame.angle : frame.parms[0];
    KQ_UNIT_MEASURE_TYPE_e measure = method == UI_POINT_ANGLE_PT ? MEASURE_ANGLE : MEASURE_UNITLESS;
    if (method == UI_POINT_ON_CURVE_PT) {
        const bool by_length = frame.parm_mode == UI_POINT_ARC_LENGTH;
        if (by_length) measure = MEASURE_LENGTH;
        // The frame holds a share of the curve, which is converted to what the chosen mode counts
        // in.
        if (frame.picked_object)
            first = OnCurveSOUtilities::ConvertCurveParamTo(frame.picked_object, first, true, frame.parm_mode);
        else if (by_length)
            first = 0;  // the last point's share is of a curve that is still to be picked
        // Where the unit is 100, a share of 0.25 is written as 25; where it is 1, the converted
        // number stands as it is.
        if (!by_length) first *= ask_unit_of_percentage(frame);
    }
    frame.parm_text = write_formula(first, measure, frame.part);
    frame.v_text = write_formula(frame.parms[1], MEASURE_UNITLESS, frame.part);
}

QDS::Part::Unit::TypeRef ask_unit_of_formulas(const UI_POINT_frame_s& frame, KQ_UNIT_MEASURE_TYPE_e measure) {
    std::vector<tag_t> expressions{frame.angle_exp};
    if (measure == MEASURE_LENGTH) {
        // For lengths this replaces the angle's expression, which was put in for the other
        // measures.
        expressions.assign(std::begin(frame.coord_field_exp), std::end(frame.coord_field_exp));
        if (frame.parm_mode == UI_POINT_ARC_LENGTH) expressions.push_back(frame.parm_exp);
    }
    for (const UI_POINT_offset_field_s& field : frame.offset_fields)
        if (field.measure == measure) expressions.push_back(field.exp);
    for (const tag_t expression : expressions)
        if (const auto* found = TAG_ask<QDS::EXP_generic>(expression))
            return found->GetUnit().IsValid() ? found->GetUnit() : QDS::Part::Unit::GetBaseType(frame.part, measure);
    return {};
}
