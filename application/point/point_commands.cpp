// "Point" and "Edit Point": points that the user keeps.
#include "application/command.h"
#include "application/point/constructed.h"
#include "application/point/formula_field.h"
#include "corebase/error.h"
#include "corebase/raise_if.h"
#include "modelaid/px.h"
#include "modelstore/update.h"
#include "qdutilsint/point/modify_point.h"
#include "qdutilsint/point/ui_point.h"
#include "scriptrec/expression.h"
#include "scriptrec/point.h"
#include "scriptrec/scalar.h"
#include "scriptrec/smart_object.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "tracer/evc.h"
#include "viewkit/dss_temp.h"
#include "widgetry/selection/pscm.h"

// "Point" and "Edit Point" share these options; the second adds the edited point and its filter.
static UI_POINT_options_s make_options() {
    UI_POINT_options_s options;
    UI_POINT_init_options(&options);
    options.cursor_smart_point = options.edit_may_associate = options.keep_journalling = true;
    options.interpart_mode = UI_POINT_INTERPART_BY_TOGGLE;
    options.map_cursor_to_dwg = false;  // nothing of a part lies on its sheets
    return options;
}

// An internal point of the work part, which nobody else has a claim to; none when the user gives up.
static tag_t ask_for_point(UI_POINT_options_s options) {
    bool reset = true;
    int response = MT_CANCEL;
    tag_t point = UI_POINT_construct(&reset, &options, &response);
    // An internal point can be handed on as it is, and so can the edited point, by which the
    // caller sees that nothing changed. Any other point belongs to someone, so a fixed one is made
    // at its place instead.
    if (!point || point == options.point_tag || SO_IsSoInternal(point)) return point;
    if (const int error = SO_create_fixed(options.part, options.point, &point))
        mtErrorDialog("Point", {ERROR_decode(error)});
    return point;
}

static void create_point() {
    UNDO_change change("Point");
    // Without a point the change isn't kept.
    if (const tag_t point = ask_for_point(make_options())) keep_new_construction(change, "Point", point);
}

// ---- Editing ----
static void edit_point() {
    UI_POINT_options_s options = make_options();
    tag_t point = options.point_tag = ask_last_picked(RM_point);
    options.point = ES_ask_coordinates_of_point(point);
    options.filter_data = &point;
    options.filter_cb = refuse_followers;
    // The selection may only be emptied after ask_last_picked has read it. The filter's data is
    // the address of `point`, which lives until the dialog is done.
    PSCM_remove_all_objects(-1);
    UNDO_change change("Edit Point");
    const tag_t definition = ask_for_point(options);
    // The edited point stays the same object and only takes over the new definition, so whatever
    // refers to it still finds it.
    if (definition && definition != point)
        keep_construction(change, "Edit Point",
                          OrvaneOpen::SmartObject.ReplaceParameters.journalled(point, definition));
}

// ---- Sliding ----
// A length is in the unit of the scalar's part.
static void set_scalar(tag_t scalar, double value) {
    const auto check = [](int error) {
        if (error) ERROR_raise(error);
    };
    // A scalar with an expression is moved by editing the formula. The value is first converted to
    // the expression's own unit: 50.8 millimetres become "2" for one in inches. It is then written
    // as unitless, so that it isn't converted again.
    if (const auto* expression = TAG_ask<QDS::EXP_generic>(SCALAR_ask_exp(scalar))) {
        const tag_t part = PART_ask_part_of_object(expression->tag());
        if (const auto unit = expression->GetUnit(); unit.IsValid())
            value = Convert(GetBaseType(part, GetMeasure(unit)), unit, value);
        const std::string formula = write_formula(value, MEASURE_UNITLESS, part);
        return check(OrvaneOpen::Expression.EditFormula.journalled(expression->tag(), formula));
    }
    // Without an expression a new scalar is made, and the old one takes over its parameters. The
    // old one keeps its identity for the point that uses it.
    tag_t moved = NULL_TAG;
    check(OrvaneOpen::ScalarCollection.CreateScalarFromValue.journalled(
        PART_ask_part_of_object(scalar), value, SCALAR_no_dimension, SO_after_modeling, &moved));
    check(OrvaneOpen::SmartObject.ReplaceParameters.journalled(scalar, moved));
}

static QDS::Math::Point3 ask_seen_place(tag_t point) {
    return PX_ask_seen_transform(point)(ES_ask_coordinates_of_point(point));
}

// The place on the curve, as the point's scalar tells it.
static double ask_scalar_value(const POINT_on_curve_parms& point, double parameter) {
    const tag_t curve = point.curve;
    const auto share = EVC_normalize_parameter(curve, parameter);
    // The way starts at the curve's beginning, or at its end for a reversed point (true counts as
    // 1), or at the reference point's share. Reversed, a share of 0.3 gives -(0.3 - 1) = 0.7;
    // forward from a reference at 0.2, a share of 0.5 gives 0.3.
    double from = point.reverse;
    if (point.reference) from = EVC_normalize_parameter(curve, *em17a(curve, ask_seen_place(point.reference)));
    const double way = (point.reverse ? -1 : 1) * (share - from);
    if (point.location == POINT_by_parameter) return way;

    // For the other kinds of location a temporary scalar holds the way, and the definition built
    // on it converts the value. It is deleted once the value is read.
    tag_t scalar = NULL_TAG;
    ERROR_raise_if(SO_create_fixed(PART_ask_part_of_object(point.scalar), way, &scalar));
    const POINT_on_curve_parms there(point.curve, scalar, POINT_by_parameter, point.reverse, point.reference);
    const double value = there.GetAlternateScalarValue(point.location);
    OM_delete_object(TAG_ask_pointer_of_tag(scalar));
    return value;
}

// It counts on the curve as it is now, which may have been cut since.
static void put_on_curve(tag_t place, const POINT_on_curve_parms& point) {
    using OrvaneOpen::PointCollection;
    const tag_t part = PART_ask_part_of_object(place);
    tag_t there = NULL_TAG;
    // A reversed point has a constructor of its own, which takes neither location nor reference.
    // Both reuse the point's scalar, so set_scalar has to come first.
    ERROR_raise_if(point.reverse ? PointCollection.CreatePointOnCurveReversed.journalled(
                                       part, point.curve, point.scalar, SO_after_modeling, true, &there)
                                 : PointCollection.CreatePointOnCurveByLocation.journalled(
                                       part, point.curve, point.scalar, point.location, point.reference,
                                       SO_after_modeling, &there));
    ERROR_raise_if(OrvaneOpen::SmartObject.ReplaceParameters.journalled(place, there));
}

static bool slide_on_curve(tag_t place, const POINT_on_curve_parms& point) {
    // The dialog works with the curve's own parameter, not with shares. It starts from `before`,
    // and getting the same number back means that the point wasn't moved.
    const double before = EVC_unnormalize_parameter(point.curve, point.GetAlternateScalarValue(POINT_by_parameter));
    double parameter = before;
    QDS::UString percentage;
    const int response = UI_UTIL_modify_point_dialog(point.curve, &parameter, &percentage, !point.reverse);
    if (!response) throw QDS::Error::Exception(0, "The point's curve has no length.");
    if (response != MT_OK || parameter == before) return false;
    // Asked before the scalar changes, so that the answer is about the point as it was found.
    const bool counts_as_now = point.CountsAsNow();
    set_scalar(point.scalar, ask_scalar_value(point, parameter));
    if (!counts_as_now) put_on_curve(place, point);
    return true;
}

// What is slid counts on the face as it is now, which may have got longer since. The rest stays as it is defined.
static bool slide_on_face(tag_t point, const POINT_on_surface_parms& on) {
    const auto before = on.ask_present_shares();
    double parameters[] = {before[0], before[1]};
    if (UI_UTIL_modify_point_on_surface_dialog(on.face, true, parameters) != MT_OK) return false;
    const bool in_u = parameters[0] != before[0], in_v = parameters[1] != before[1];
    if (in_u) set_scalar(on.u, parameters[0]);
    if (in_v) set_scalar(on.v, parameters[1]);
    // No new definition is needed if neither direction moved or if the face still has the span
    // that the point was defined with.
    if ((!in_u && !in_v) || on.span == POINT_ask_span(on.face)) return in_u || in_v;

    tag_t there = NULL_TAG;
    ERROR_raise_if(OrvaneOpen::PointCollection.CreatePointOnFace.journalled(PART_ask_part_of_object(point), on.face,
                                                                            on.u, on.v, SO_after_modeling, &there));
    // If only one direction was slid, the new definition takes the other's place from the old
    // point. Where that fails, the scalar of the direction that stayed is set to its present
    // share: after a slide in u that is on.v with before[1], otherwise on.u with before[0].
    if (in_u != in_v && OrvaneOpen::Point.TakePlaceOnFace.journalled(there, point, !in_u, !in_v))
        set_scalar(in_u ? on.v : on.u, before[in_u]);  // the face goes on with another's parameters
    ERROR_raise_if(OrvaneOpen::SmartObject.ReplaceParameters.journalled(point, there));
    return true;
}

static void modify_point() {
    const tag_t point = ask_last_picked(RM_point);
    PSCM_remove_all_objects(-1);
    tell_failure("Modify Point", [=] {
        // The change lives inside the action, so an exception ends it, unkept, before tell_failure
        // shows its message.
        UNDO_change change("Modify Point");
        const auto on_curve = SO_ask_parms<POINT_on_curve_parms>(point);
        const auto on_face = SO_ask_parms<POINT_on_surface_parms>(point);
        // If the point isn't on a curve it must be on a face, or on_face would be empty here.
        // needs_point_that_slides makes sure of that before the command runs.
        if (on_curve ? slide_on_curve(point, *on_curve) : slide_on_face(point, *on_face))
            keep_construction(change, "Modify Point");
    });
    // Outside the action, so that the display is refreshed after giving up or a failure as well.
    DSS_REFRSH_refresh_display();  // the marker has done its work
}

static std::string needs_point_that_slides() {
    const tag_t point = ask_last_picked(RM_point);
    if (SO_ask_parms<POINT_on_curve_parms>(point) || SO_ask_parms<POINT_on_surface_parms>(point)) return "";
    return "Pick a point that was made on a curve, an edge or a face of the work part first.";
}

static const Command commands[] = {
    Command{{.name = "Point",
             .menu = "Insert",
             .help = "Makes a point from coordinates or from objects, which it follows.",
             .obstacle = needs_work_part,
             .run = create_point}},
    Command{{.name = "Edit Point",
             .menu = "Edit",
             .help = "Changes how the picked point is defined.",
             .obstacle =
                 [] {
                     // edit_point relies on this: it reads the coordinates of the picked point
                     // without asking whether there is one.
                     return ask_last_picked(RM_point)
                                ? ""
                                : "Pick a point that was made with \"Point\" in the work part first.";
                 },
             .run = edit_point}},
    Command{{.name = "Modify Point",
             .menu = "Edit",
             .help = "Slides the picked point along its curve or edge, or over its face.",
             .obstacle = needs_point_that_slides,
             .run = modify_point}}};
