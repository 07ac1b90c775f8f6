// The numbers that are typed: from values to the fields' texts, from those to expressions, and the steps that take
// them.
#include <cmath>
#include <span>

#include "modelaid/look_facts.h"
#include "modelstore/entry_unit.h"
#include "scriptrec/expression.h"
#include "spacework/geom_functions.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "src/point/common.h"
#include "src/point/create.h"
#include "widgetry/gestures/git.h"

using namespace QDS;
using Geometry::GeomFunctionsFactory;

// ---- Showing ----
tag_t UI_POINT__ask_reference_part(const UI_POINT_frame_s* frame) {
    // The units follow the chosen reference: coordinates in the work part take those of the
    // frame's part, any other reference those of the root part.
    return frame->coord_reference == UI_POINT_IN_WORK_PART ? frame->part : CONTEXT_ask_root_part();
}

std::string UI_POINT__write_typed(const UI_POINT_frame_s* frame, double value, KQ_UNIT_MEASURE_TYPE_e measure) {
    return POINT__format(Part::Unit::ToTypedUnit(UI_POINT__ask_reference_part(frame), measure, value));
}

// Overwrites the caller's value too, so that number and text agree. The text is the expression's
// name, which names() recognises when the field is read back.
static void show_expression(tag_t expression, double* value, std::string* text) {
    *value = SCALAR_ask_value_of_exp(expression);
    *text = OM_ask_user_name(expression);
}

// Also changes values[]: an element gets the expression's value where a name is shown, and 0 where
// it is tiny. A count beyond the number of fields is cut.
void UI_POINT__set_input_coord_values(UI_POINT_frame_s* frame, int count, double values[]) {
    UI_POINT__trace("UI_POINT__set_input_coord_values\n");
    for (int axis = 0; axis < std::min<int>(count, std::ssize(frame->coord_texts)); ++axis) {
        std::string& text = frame->coord_texts[axis];
        // The name shows in the cursor method after a change of the offset mode; otherwise the
        // field gets the plain number even if it has an expression.
        if (frame->method == UI_POINT_CURSOR_PT && frame->offset_mode_changed && frame->coord_field_exp[axis]) {
            show_expression(frame->coord_field_exp[axis], &values[axis], &text);
            continue;
        }
        // Rounding noise or a negative zero would otherwise be written into the field.
        if (std::abs(values[axis]) <= POINT__tiny) values[axis] = 0;
        text = UI_POINT__write_typed(frame, values[axis], MEASURE_LENGTH);
        UI_POINT__trace("printed %s in %d\n", text.c_str(), axis);
    }
}

// An expression wins over *value whatever the method, and *value is set to what it yields. The
// index isn't checked, so it must lie within offset_fields.
void UI_POINT__set_input_offset(UI_POINT_frame_s* frame, int index, double* value) {
    UI_POINT__trace("UI_POINT__set_input_offset\n");
    UI_POINT_offset_field_s& field = frame->offset_fields[index];
    if (field.exp)
        show_expression(field.exp, value, &field.text);
    else
        field.text = POINT__format(frame, *value, field.measure);
}

// values[] counts from 0 while the fields count from first: with first 2 and count 3, values[0] to
// values[2] go to fields 2 to 4.
void UI_POINT__set_input_offset_values(UI_POINT_frame_s* frame, int first, int count, double values[]) {
    UI_POINT__trace("UI_POINT__set_input_offset_values\n");
    for (int i = 0; i < count; ++i) UI_POINT__set_input_offset(frame, first + i, &values[i]);
}

// ---- Reading ----
static bool has_fields(const UI_POINT_frame_s* frame) { return frame->dialog_data && frame->in_dialog; }

// A field that still shows its expression's name must not become that one's formula.
static bool names(const std::string& text, tag_t expression) { return OM_ask_user_name(expression) == text; }
static void take_text(tag_t expression, const std::string& text) {
    if (!names(text, expression)) POINT__edit_expression(expression, text);
}

// Finds the expression behind one coordinate of point_tag. NULL_TAG makes the caller create one:
// the point isn't made of three scalars, or an associative point is wanted from a cursor smart
// point and point_tag is neither a sketch smart point nor known to a handler.
static tag_t ask_own_coordinate(UI_POINT_frame_s* frame, int axis) {
    const auto parms = SO_ask_parms<POINT_three_scalars_parms>(frame->point_tag);
    const bool makes_new = frame->point_type == UI_POINT_ASSOCIATIVE_WANTED && frame->cursor_smart_point;
    const bool reuses = UI_POINT__is_sketch_smart_point(frame) || !makes_new ||
                        GeomFunctionsFactory::GetPointHandlerForTag(frame->point_tag);
    return parms && reuses ? SCALAR_ask_exp(parms->scalars[axis]) : NULL_TAG;
}

// Each field tries three sources in turn: its own expression, the one behind that coordinate of
// point_tag, and a new one. The new one is stored in coord_field_exp; the point's own is edited
// without being stored there.
void UI_POINT__get_coord_input_values(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__get_coord_input_values\n");
    if (!has_fields(frame) || frame->state == UI_POINT_COMPLETE) return;
    for (int axis = 0; axis < std::ssize(frame->coord_texts); ++axis) {
        tag_t& of_field = frame->coord_field_exp[axis];
        const std::string& text = frame->coord_texts[axis];
        if (const tag_t expression = of_field ? of_field : ask_own_coordinate(frame, axis))
            take_text(expression, text);
        else
            of_field = POINT__new_expression(frame, text, POINT__coordinate_suffixes[axis], MEASURE_LENGTH);
    }
}

void UI_POINT__get_offset_input_values(UI_POINT_frame_s* frame, int first, int count) {
    UI_POINT__trace("UI_POINT__get_offset_input_values\n");
    if (!frame->editing || !has_fields(frame)) return;
    // No expression is made here, so a field without one is passed over. first and count must lie
    // within offset_fields, because subspan doesn't check them.
    for (const UI_POINT_offset_field_s& field : std::span(frame->offset_fields).subspan(first, count))
        if (field.exp) take_text(field.exp, field.text);
}

// Which fields the point so far was made from.
static UI_POINT_field_kind_t ask_field_kind(UI_POINT_frame_s* frame, tag_t point) {
    // point_tag itself counts as having no fields, so UI_POINT__get_parm_input_values makes new
    // expressions for it instead of editing old ones.
    if (!point || point == frame->point_tag) return UI_POINT_NO_FIELDS;
    switch (POINT_get_point_type(point)) {
        case POINT_AT_ANGLE:
            return UI_POINT_ANGLE_FIELD;
        case POINT_ON_CURVE:
            return UI_POINT_CURVE_FIELD;
        case POINT_ON_SURFACE:
            return UI_POINT_FACE_FIELDS;
        case POINT_BETWEEN:
            return UI_POINT_BETWEEN_FIELD;
        case POINT_IN_CSYS:
            // Besides answering, this puts the loaded expressions back into the coordinate fields,
            // replacing those that were there.
            std::ranges::copy(frame->loaded_coord_exp, frame->coord_field_exp);
            return UI_POINT_CSYS_FIELDS;
        default:
            return UI_POINT_NO_FIELDS;
    }
}

// False: the expression can't take that formula, but a new one can.
static bool edit_in_place(tag_t expression, const std::string& text) {
    constexpr int wrong_dimensions = 3270094;
    // Text equal to the name counts as success without a call, so an untouched field adds no
    // journalled edit.
    const int code = names(text, expression) ? 0 : OrvaneOpen::Expression.EditFormula.journalled(expression, text);
    // Wrong dimensions are left to the caller, which makes a new expression; any other code goes
    // to the common check.
    if (code != wrong_dimensions) POINT__check_expression_call(code);
    return !code;
}

// An angle in degrees is kept as a plain number.
static KQ_UNIT_MEASURE_TYPE_e ask_parm_measure(const UI_POINT_frame_s* frame, int kind) {
    if (frame->method == UI_POINT_ON_CURVE_PT && frame->parm_mode == UI_POINT_ARC_LENGTH) return MEASURE_LENGTH;
    const bool needs_unit = kind == UI_POINT_ANGLE_FIELD && Part::Unit::PrefersAnotherType(frame->part, MEASURE_ANGLE);
    return needs_unit ? MEASURE_ANGLE : MEASURE_UNITLESS;
}

// Brings expressions[] in line with the typed texts. An old expression is edited in place if the
// point was made from the same kind of field, the frame is editing and the dimensions fit;
// otherwise a new one takes its place in the array.
bool UI_POINT__get_parm_input_values(UI_POINT_frame_s* frame, int count, double[], tag_t expressions[], int kind) {
    UI_POINT__trace("UI_POINT__get_parm_input_values\n");
    const tag_t point = frame->pt_tag ? frame->pt_tag : frame->point_tag;
    if (!has_fields(frame) || !(POINT__wants_expressions(frame) || GeomFunctionsFactory::GetPointHandlerForTag(point)))
        return true;
    // ask_field_kind stands before the test of editing, so its copying for a point in a CSYS
    // happens either way.
    const bool reuses = ask_field_kind(frame, point) == kind && frame->editing;
    const std::string texts[] = {frame->parm_text, frame->v_text};
    // With count 1 just parm_text is used; a count above 2 is cut to the two texts.
    for (int i = 0; i < std::min<int>(count, std::ssize(texts)); ++i)
        if (!reuses || !expressions[i] || !edit_in_place(expressions[i], texts[i]))
            expressions[i] = POINT__new_expression(frame, texts[i], "", ask_parm_measure(frame, kind));
    return true;
}

// ---- The steps ----
UI_POINT_response_t UI_POINT__base_pt_data_input(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__base_pt_data_input\n");
    // Taken before the creation, because the choice of method below asks whether there was a point
    // on entry.
    const bool had_point = frame->pt_tag;
    if (frame->offset_mode_changed) UI_POINT__get_coord_input_values(frame);
    frame->data_input_cb = nullptr;
    int status = 0;
    UI_POINT__create_guarded(frame, [&] { POINT_base_pt_data(frame, &status); });
    UI_POINT__tell_status(frame);
    const bool has_snap = frame->selection && GIT_ask_snap_data(frame->selection);
    // A first point with no snap data, no offset and no cursor method puts the method back to the
    // first enabled one.
    if (!has_snap && !had_point && !frame->offset_method && frame->method != UI_POINT_CURSOR_PT)
        frame->method = UI_POINT_FIRST_ENABLED_PT;
    return UI_POINT_DONE;
}

UI_POINT_response_t UI_POINT__csys_base_pt_data_input(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__csys_base_pt_data_input\n");
    if (!LOOK_session_facts().active_sketch)
        ERROR_internal("ui_point", __LINE__, "Points by CSYS method can't be created without an active sketch");
    // Read on each call, unlike in the base point step, which takes the coordinates just after a
    // change of the offset mode.
    UI_POINT__get_coord_input_values(frame);
    int status = 0;
    POINT_csys_base_pt_data(frame, &status);
    return UI_POINT_DONE;
}

UI_POINT_response_t UI_POINT__angle_data_input(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__angle_data_input\n");
    if (!UI_POINT__get_parm_input_values(frame, 1, &frame->angle, &frame->angle_exp, UI_POINT_ANGLE_FIELD))
        return UI_POINT_CONTINUE;
    int status = 0;
    // A handler that knows the picked edge makes the point itself; otherwise the common creation
    // runs under the guard. The angle's expression has to be in place before either.
    if (auto* handler = GeomFunctionsFactory::GetEdgeHandlerForTag(frame->picked_object))
        handler->MakePoint(UI_POINT_ANGLE_PT, frame, frame->picked_object, NULL_TAG, &status);
    else
        UI_POINT__create_guarded(frame, [&] { POINT_angle_data(frame, &status); });
    return UI_POINT__end_input(frame);
}

UI_POINT_response_t UI_POINT__create_point_expression(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__create_point_expression called\n");
    // Both callbacks go before the creation, so neither this step nor a rejection can be started
    // through the frame while it runs.
    frame->data_input_cb = nullptr;
    frame->reject_cb = nullptr;
    POINT_point_expression(frame);
    UI_POINT__set_status(frame, UI_POINT_EXPRESSION_STATUS);
    UI_POINT__next_state(frame);
    UI_POINT__tell_status(frame);
    return UI_POINT_DONE;
}
