// Scalars and expressions, and the points that are made of nothing else.
#include <cstdio>

#include "modelstore/entry_unit.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/update.h"
#include "numerix/wcs.h"
#include "qdutilsint/point/run.h"
#include "scriptrec/expression.h"
#include "scriptrec/scalar.h"
#include "spacework/csystem.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "src/point/create.h"
#include "widgetry/dialogs/status.h"

using namespace QDS;
using Math::Point3;
using OrvaneOpen::PointCollection, OrvaneOpen::ScalarCollection;
using Part::Unit::MeasureRef;

// ---- Scalars ----
tag_t POINT__constant(const UI_POINT_frame_s* frame, double value) {
    // Makes a new scalar on each call; equal values are not shared.
    return POINT__make(frame, ScalarCollection.CreateScalarFromValue, value, SCALAR_no_dimension);
}
tag_t POINT__scalar_of(const UI_POINT_frame_s* frame, tag_t expression) {
    return POINT__make(frame, ScalarCollection.CreateScalarFromExpression, expression, SCALAR_no_dimension);
}
tag_t POINT__converted(const UI_POINT_frame_s* frame, tag_t scalar, double factor) {
    // The factor becomes a scalar of its own first. Both are tags, so if the conversion fails,
    // POINT__make offers both to POINT__drop_number, which spares what is in use.
    return POINT__make(frame, ScalarCollection.CreateConvertedScalar, scalar, POINT__constant(frame, factor),
                       SCALAR_no_dimension);
}

// ---- Expressions ----
std::string POINT__format(double value) {
    // Eleven decimals are always written, so 2.5 gives "2.50000000000". That is 13 characters, and
    // the minimum width of 4 never matters.
    constexpr char format[] = "%4.11f";
    // The first call writes nothing and only returns the length. The second is given one byte
    // more, for the closing zero, which falls on the string's own terminator.
    std::string text(std::snprintf(nullptr, 0, format, value), '\0');
    std::snprintf(text.data(), text.size() + 1, format, value);
    return text;
}

std::string POINT__format(const UI_POINT_frame_s* frame, double value, KQ_UNIT_MEASURE_TYPE_e measure) {
    // The value comes in the part's unit and is converted before it is written, so the text can go
    // into a field that is read in the entry unit.
    return POINT__format(Part::Unit::ToEntryUnit(frame->part, measure, value));
}

void POINT__check_expression_call(int code) {
    // The code is raised together with the text, so callers such as POINT__attempt can still tell
    // errors apart. The line number reported is the one here, not the caller's.
    if (code)
        ERROR_raise(code, POINT__source, __LINE__,
                    UString::format("Error code %d from JA_EXPRESSION call", code).to_locale());
}

// A point must not follow a measurement, which may be of that very point.
static std::string without_measurements(tag_t part, const std::string& formula, Part::Unit::TypeRef unit) {
    std::vector<std::string> names;
    if (EXP_ask_vars_of_exp_str(formula, &names)) return formula;  // to be refused when the expression is made
    // One measurement among the names is enough. A name that the part doesn't know counts as none,
    // so such a formula goes on unchanged.
    const bool measures = std::ranges::any_of(names, [&](const std::string& name) {
        const EXP_generic* used = EXP_generic_ask_exp_of_var(part, name);
        return used && EXP_jq_is_measure_exp(used);
    });
    if (!measures) return formula;
    // The whole formula is frozen, not just the measured name. If a = 2 and a measured b = 3,
    // "a+b" becomes "5.00000000000", and the point no longer follows a either.
    const Formula::Value value = EXP_ask_value_of_exp_str(part, formula, unit);
    const auto* number = std::get_if<Formula::Number>(&value);
    // Only numbers can be frozen; a formula with another kind of value is passed on as it is.
    if (!number) return formula;
    MT_show_state("A point doesn't follow what is measured: " + formula + " stays at " +
                  EXP_format_value(number->value) + ".");
    return POINT__format(number->value);
}

void POINT_create_expression(tag_t* expression, const UString& rhs, const UString& name, MeasureRef measure,
                             tag_t part_object) {
    const tag_t part = PART_ask_part_of_object(part_object);
    // The same unit serves to evaluate a formula with measurements and to create the expression.
    // With two different ones, a frozen number would change its size.
    const Part::Unit::TypeRef unit = GetDefaultType(part, measure);
    std::string text = without_measurements(part, rhs.to_locale(), unit);
    // The name is put in front only now, since without_measurements has to see the bare right-hand
    // side. A suffix "_x" and the text "10" give a system name followed by "=10"; with an empty
    // name the text goes in alone.
    if (!name.empty()) text = EXP_create_system_name(name.to_locale(), part) + "=" + text;
    POINT__check_expression_call(OrvaneOpen::ExpressionCollection.CreateExpression.journalled(
        part, text, OM_ask_object_tag(AskObject(unit)), expression));
}

tag_t POINT__new_expression(const UI_POINT_frame_s* frame, const std::string& formula, const char* suffix,
                            KQ_UNIT_MEASURE_TYPE_e measure) {
    tag_t expression = NULL_TAG;
    // The suffix is passed as the name. With the default "" the expression is made without one.
    POINT_create_expression(&expression, formula, suffix, MeasureRef(measure), frame->part);
    return expression;
}

void POINT__edit_expression(tag_t expression, const std::string& formula) {
    // The expression keeps its tag, so the scalars and points that stand on it remain attached.
    POINT__check_expression_call(OrvaneOpen::Expression.EditFormula.journalled(expression, formula));
}

void POINT__delete_unused_expression(tag_t* tag) {
    const auto* expression = TAG_ask<EXP_generic>(*tag);
    // Spares what is no expression, what the user has named, what is in use, and what is already
    // logged for deletion, which must not be deleted a second time.
    if (!expression || !EXP_is_a_system_exp(expression) || EXP_is_in_use(expression) ||
        UPDATE_is_entity_logged_to_delete(*tag))
        return;
    // Throws on failure, so the caller's tag becomes null only after the expression has really
    // been deleted.
    POINT__check_ja_status(OrvaneOpen::ExpressionCollection.Delete.journalled(PART_ask_part_of_object(*tag), *tag));
    *tag = NULL_TAG;
}

bool POINT__wants_expressions(UI_POINT_frame_s* frame) {
    // Outside the dialog the answer is always false. Inside, a sketch's smart point is enough;
    // otherwise an associative point must be wanted and the cursor's smart point be on.
    return frame->in_dialog && (UI_POINT__is_sketch_smart_point(frame) ||
                                (frame->point_type == UI_POINT_ASSOCIATIVE_WANTED && frame->cursor_smart_point));
}

// ---- The terms of the coordinate fields ----
Point3 POINT_map_abs_to_current(UI_POINT_frame_s* frame, const Point3* absolute) {
    POINT__trace("POINT_map_abs_to_current\n");
    const UI_POINT_reference_t reference = frame->coord_reference;
    // For all other references the coordinates are returned untouched.
    if (reference != UI_POINT_IN_WCS && reference != UI_POINT_IN_DISPLAYED_PART) return *absolute;
    const Point3 displayed = CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space)(*absolute);
    // The origin is subtracted before the axes are turned. With a WCS at (10, 0, 0) and parallel
    // axes, (15, 2, 0) in the displayed part gives (5, 2, 0).
    return reference == UI_POINT_IN_WCS ? Point3() + mapvaw(displayed - wcs.origin) : displayed;
}

Point3 POINT_map_current_to_abs(UI_POINT_frame_s* frame, const Point3* current) {
    POINT__trace("POINT_map_current_to_abs\n");
    // Undoes POINT_map_abs_to_current for the WCS, the displayed part and the work part. Any other
    // reference is treated like the displayed part here, which is why POINT_base_pt_data doesn't
    // call this for a map view.
    if (frame->coord_reference == UI_POINT_IN_WORK_PART) return *current;
    return POINT__in_work_part(frame->coord_reference == UI_POINT_IN_WCS ? map12(*current) : *current);
}

// ---- Points ----
using Three = std::array<tag_t, 3>;

static Three scalars_of(const UI_POINT_frame_s* frame, const tag_t expressions[3]) {
    // The braces guarantee evaluation from left to right, so the scalars are made in the order x,
    // y, z.
    return {POINT__scalar_of(frame, expressions[0]), POINT__scalar_of(frame, expressions[1]),
            POINT__scalar_of(frame, expressions[2])};
}
static tag_t point_of(const UI_POINT_frame_s* frame, const Three& scalars) {
    // If the point can't be made, POINT__make drops those of the three scalars that nothing else
    // uses.
    return POINT__make(frame, PointCollection.CreatePointFromScalars, scalars[0], scalars[1], scalars[2]);
}

void POINT_create_dumb_point(UI_POINT_frame_s* frame, bool adjust, int*) {
    POINT__trace("POINT__create_dumb_point\n");
    // With `adjust` the frame's point is taken to be in the displayed part and is overwritten with
    // its place in the work part. Without it, the point must be in the work part already.
    if (adjust) frame->point = POINT__in_work_part(frame->point);
    frame->pt_tag = POINT__make_fixed(frame, frame->point);
}

static Three scalars_of_fields(UI_POINT_frame_s* frame) {
    tag_t expressions[3];
    for (int axis = 0; axis < 3; ++axis) {
        tag_t& of_field = frame->coord_field_exp[axis];
        // A field's expression is reused only while editing; otherwise a new one is made from the
        // field's text.
        expressions[axis] = frame->editing && of_field
                                ? of_field
                                : POINT__new_expression(frame, frame->coord_texts[axis],
                                                        POINT__coordinate_suffixes[axis], MEASURE_LENGTH);
        // The frame learns of a new expression only where the field had none, so a tag that was
        // there is not replaced.
        if (!of_field) of_field = expressions[axis];
    }
    return scalars_of(frame, expressions);
}

void POINT_base_pt_data(UI_POINT_frame_s* frame, int* status) {
    POINT__trace("POINT_base_pt_data\n");
    POINT_delete_old_point(frame);
    const UI_POINT_reference_t reference = frame->coord_reference;
    const bool in_point_view = reference == UI_POINT_IN_WORK_PART && frame->point_view;
    const bool in_map_view = reference == UI_POINT_IN_MAP_VIEW;
    // Scalars would carry the fields' own numbers, which suit only the work part's axes. With a
    // WCS at x = 10, a field of 5 means 15, so such a point is made fixed from the transformed
    // place.
    const bool is_fixed = !POINT__can_follow(frame, frame->picked_object) || reference == UI_POINT_IN_WCS ||
                          (reference == UI_POINT_IN_DISPLAYED_PART && CONTEXT_ask_in_context()) || in_point_view ||
                          (in_map_view && frame->map_view);
    // In a point view or a map view the fields are not read here, and `frame->point` has to be
    // right when this is called.
    if (!in_point_view && !in_map_view) frame->point = POINT_map_current_to_abs(frame, &frame->coord_values);

    if (is_fixed) {
        // `false`, because the place is in the work part by now and must not be transformed again.
        POINT_create_dumb_point(frame, false, status);
    } else {
        const Three scalars = scalars_of_fields(frame);
        frame->pt_tag = point_of(frame, scalars);
        POINT__trace("POINT: First point created is %u, scalars are %u, %u, %u\n", frame->pt_tag, scalars[0],
                     scalars[1], scalars[2]);
    }
    // Works on whichever point was made above, fixed or not, and replaces it in `pt_tag`. A
    // selection view takes precedence and prevents this.
    if (frame->base_point_to_view && frame->point_view && !frame->selection_view &&
        !(frame->offset_mode_changed && in_map_view))
        frame->pt_tag = POINT_extract_view(frame->part, frame->point_view, frame->update_option, frame->pt_tag);
    POINT__trace("POINT: Final point to return is %u\n", frame->pt_tag);
}

bool POINT_create_smart_pt_3_exp(UI_POINT_frame_s* frame) {
    // Everything happens inside the attempt, so an error of the smart objects gives false. The old
    // point has been deleted by then even so.
    return POINT__attempt([&] {
        POINT_delete_old_point(frame);
        // Has to come before the coordinates are read, since the expressions are to hold values of
        // the work part.
        frame->point = POINT__in_work_part(frame->point);
        const double coordinates[] = {frame->point.x, frame->point.y, frame->point.z};
        tag_t expressions[3];
        for (int axis = 0; axis < 3; ++axis) {
            // The formula's text counts in the entry unit, so the part's value must be converted
            // before it is written.
            const double value = Part::Unit::ToEntryUnit(frame->part, MEASURE_LENGTH, coordinates[axis]);
            expressions[axis] =
                POINT__new_expression(frame, EXP_format_value(value), POINT__coordinate_suffixes[axis], MEASURE_LENGTH);
        }
        frame->pt_tag = point_of(frame, scalars_of(frame, expressions));
        POINT__place_if_smart(frame);
    });
}

static void create_in_csys(UI_POINT_frame_s* frame) {
    POINT_csys_3_scalars_parms method{{}, frame->reference_object};
    // All three fields need an expression, since none is made here, unlike in scalars_of_fields. A
    // single null among them raises the error before anything is created.
    if (std::ranges::count(frame->coord_field_exp, NULL_TAG))
        ERROR_internal(POINT__source, __LINE__, "Can't create point by csys 3 scalars without expressions");
    // The scalars come first because the method carries their tags into the creation of the point.
    for (int axis = 0; axis < 3; ++axis)
        POINT__check_ja_status(SO_create(frame->part, SCALAR_exp_parms{frame->coord_field_exp[axis]},
                                         frame->update_option, &method.scalars[axis]));
    POINT__check_ja_status(SO_create(frame->part, method, frame->update_option, &frame->pt_tag));
    POINT__trace("UI_POINT: First point created is %u, scalars are %u, %u, %u\n", frame->pt_tag, method.scalars[0],
                 method.scalars[1], method.scalars[2]);
}

void POINT_csys_base_pt_data(UI_POINT_frame_s* frame, int*) {
    POINT__trace("POINT_csys_base_pt_data\n");
    // The result of the attempt isn't used: after an error of the smart objects the method just
    // returns, and `frame->point` keeps the place if that was computed.
    POINT__attempt([&] {
        POINT_delete_old_point(frame);
        frame->point = v6062(frame->reference_object)(frame->coord_values);
        // For other settings only the place is computed from the fields, and no point is made
        // here.
        if (frame->types_allowed == UI_POINT_ASSOCIATIVE_ONLY) create_in_csys(frame);
    });
    POINT__trace("UI_POINT: Final point to return is %u\n", frame->pt_tag);
}

void POINT_point_expression(UI_POINT_frame_s* frame) {
    POINT__trace("POINT_point_expression\n");
    POINT_delete_old_point(frame);
    POINT_create_point_expression(frame);
    // Read back from the new point, since the expression alone decides where it lies.
    frame->point = ES_ask_coordinates_of_point(frame->pt_tag);
    // Comes last: until then the point follows its expression, and with no types allowed it loses
    // that link but stays where it is.
    if (!frame->types_allowed) POINT__fix(frame);
}

void POINT_create_from_expressions(UI_POINT_frame_s* frame) {
    // Uses the fields' expressions as they stand and makes none, so the caller must have filled in
    // all three. `frame->point` is not updated.
    frame->pt_tag = point_of(frame, scalars_of(frame, frame->coord_field_exp));
}
void POINT_create_point_expression(UI_POINT_frame_s* frame) {
    // A single expression gives the whole point here, so no scalars are made.
    frame->pt_tag = POINT__make(frame, PointCollection.CreatePointFromExpression, frame->point_exp);
}
