// The scalars behind the fields of offsets and angles.
#include "modelstore/exp_text.h"
#include "modelstore/unit.h"
#include "scriptrec/expression.h"
#include "scriptrec/scalar.h"
#include "spacework/scalar_methods.h"
#include "src/csys/internal.h"

using namespace csys;
using namespace OrvaneOpen;

// Turns the delta and angle fields of the dialog into scalar objects, which the frame's options
// keep by axis. A slot without a scalar gets a new one, made from the caller's expression if there
// is one and otherwise from the field's value. A slot that has one is updated in place, so objects
// built on it keep their parent. The text arrays hold pointers into the options, so writing
// through them changes the frame.
std::array<std::string*, 3> csys::ask_delta_texts(Frame* frame) {
    return {&frame->options.delta_x, &frame->options.delta_y, &frame->options.delta_z};
}
std::array<std::string*, 3> csys::ask_angle_texts(Frame* frame) {
    return {&frame->options.angle_x, &frame->options.angle_y, &frame->options.angle_z};
}

// Returns 0 on success or when nothing has to change, otherwise an error code; a tag that is no
// expression gives SO_parent_missing.
int csys::set_formula(tag_t tag, const std::string& formula) {
    const auto* expression = TAG_ask<QDS::EXP_generic>(tag);
    if (!expression) return SO_parent_missing;
    if (EXP_GetRhsString(expression) == formula) return 0;  // it may be locked
    // The edit passes the expression's present unit along, so that only the formula changes.
    const tag_t unit = OM_ask_object_tag(AskObject(expression->GetUnit()));
    return ExpressionCollection.Edit.journalled(tag, unit, formula);
}

static tag_t make_scalar(Frame* frame, tag_t expression, double value, SCALAR_dimensionality_e dimension) {
    const SO_update_option_t option = frame->options.update_option;
    return expression ? make(frame, ScalarCollection.CreateScalarFromExpression, expression, dimension, option)
                      : make(frame, ScalarCollection.CreateScalarFromValue, value, dimension, option);
}

static void update_scalar(tag_t scalar, const UI_XFORM_field* field, double value) {
    const tag_t expression = SCALAR_ask_exp(scalar);
    // Without an expression the number goes straight into the scalar. With one, the field's text
    // becomes its right-hand side, so formulas survive.
    if (!expression) return SO_put(*TAG_ask<QDS::RM_entity>(scalar), value);
    if (!field) return;
    if (const int error = set_formula(expression, field->AskText()))
        ERROR_raise(error, "ui_xform_dialog", __LINE__,
                    "Error code " + std::to_string(error) + " from JA_EXPRESSION_set_right_hand_side");
    // The scalar still has the value from before the edit, and what follows reads it.
    SO_parms::Of(scalar)->Evaluate();
}

static double ask_value(const UI_XFORM_field* field) { return field ? field->AskValue() : 0; }

static void make_or_update(Frame* frame, tag_t& scalar, const UI_XFORM_field* field, double value, tag_t expression,
                           SCALAR_dimensionality_e dimension) {
    if (TAG_ask<SO_scalar>(scalar))
        update_scalar(scalar, field, value);
    else
        scalar = make_scalar(frame, expression, value, dimension);
}

void csys::update_offset_scalars(Frame* frame) {
    for (int axis = 0; axis < 3; ++axis) {
        const UI_XFORM_field* field = frame->delta_fields[axis];
        // When a point gives the offset, the value passed is 0, so that the deltas do not add to
        // it.
        make_or_update(frame, frame->options.delta_scalars[axis], field, frame->offset_by_point ? 0 : ask_value(field),
                       frame->delta_expressions[axis], SCALAR_length_dimension);
    }
}

void UI_XFORM__get_rotation_scalars(UI_XFORM_frame_s* frame) {
    for (int axis = 0; axis < 3; ++axis) {
        const UI_XFORM_field* field = frame->angle_fields[axis];
        make_or_update(frame, frame->options.angle_scalars[axis], field, ask_value(field),
                       frame->angle_expressions[axis], SCALAR_angle_dimension);
    }
}

void UI_XFORM__get_euler_rotation_scalars(UI_XFORM_frame_s* frame) {
    for (int axis = 0; axis < 3; ++axis)
        if (tag_t& scalar = frame->options.angle_scalars[axis]; !TAG_ask<SO_scalar>(scalar))
            scalar = make_scalar(frame, frame->angle_expressions[axis], ask_value(frame->angle_fields[axis]),
                                 SCALAR_angle_dimension);
}
