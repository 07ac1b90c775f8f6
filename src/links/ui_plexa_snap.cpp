// Points that follow what the user has snapped to.
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "modelaid/px.h"
#include "modelstore/exp_edit.h"
#include "modelstore/object_facts.h"
#include "modelstore/unit.h"
#include "qdutilsint/links/ui_plexa_utils.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "src/links/prototype.h"
#include "tracer/evc.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/gestures/infer_pt.h"

using namespace QDS;

// Named in the messages of ERROR_check below.
static const char source[] = "ui_plexa_utils";
constexpr int crossing_in_view = 19;  // a snap type beside INFER_PT_crossing

// ---- Smart objects in the work part ----
static tag_t following(const auto& method) {
    tag_t object = NULL_TAG;
    ERROR_raise_if(SO_create(CONTEXT_ask_work_part(), method, SO_after_modeling, &object));
    return object;
}

static tag_t fixed(const auto& value) {
    tag_t object = NULL_TAG;
    ERROR_raise_if(SO_create_fixed(CONTEXT_ask_work_part(), value, &object));
    return object;
}

// Writes the value as a formula, so the scalar depends on an expression instead of holding a
// number. Fifteen significant digits are kept: a third becomes 0.333333333333333. Shares pass no
// unit, coordinates pass a length.
static tag_t in_expression(double value, Part::Unit::TypeRef unit = {}) {
    EXP_generic* expression = nullptr;
    const UString formula = UString::format("%.15g", value);
    ERROR_raise_if(EXP_create_sys_exp_with_units(CONTEXT_ask_work_part(), formula.to_locale(), unit, &expression));
    return following(SCALAR_exp_parms{expression->tag()});
}

// The scalar is an argument, so it exists before the curve is tested. When the curve is null the
// scalar is left without a point, and the undo change of the caller has to remove it.
static tag_t on_curve(tag_t curve, tag_t scalar) {
    if (!ERROR_check(curve, source, "curve_tag != NULL_TAG")) return NULL_TAG;
    return following(POINT_on_curve_parms{curve, scalar});
}

// ---- Where the snap is. Parameters are those of the object as it is seen, so they are taken as shares. ----
static double share(double value, double from, double to) { return from == to ? 0 : (value - from) / (to - from); }

// Falls back to 0, the start of the curve, when there is no parameter or the limits cannot be had.
static double share_of_curve(tag_t curve, std::optional<double> parameter) {
    double limits[2];
    return parameter && !EVC_ask_curve_limits(curve, limits) ? share(*parameter, limits[0], limits[1]) : 0;
}

static Math::Point3 place_in_part(const INFER_PT_data_s& snap) {
    // The point is picked where the object is seen, so the inverse of that transform takes it back
    // to the object's own part.
    return PX_ask_seen_transform(snap.objects[0]).inverse()(snap.point);
}

static bool may_use_location() {
    // Lives as long as the process, so one answer of OK Always silences the question for later
    // snaps too.
    static bool always = false;
    if (always) return true;
    const int answer = mtMessage(nat110("Non-modeling object selected"),
                                 {nat110("Can not associate to selected object, OK to continue with point location")},
                                 {{"OK"}, {nat110("OK Always")}, {"Cancel"}});
    // The second button, OK Always, comes back as MT_BACK.
    always = answer == MT_BACK;
    return always || answer == MT_OK;
}

static tag_t at_location(const INFER_PT_data_s& snap) {
    // Asked before anything is created, because the point made below follows its three expressions
    // and not the selected object.
    if (!may_use_location()) return NULL_TAG;
    const Math::Point3 at = place_in_part(snap);
    const auto unit = Part::Unit::GetBaseType(CONTEXT_ask_work_part(), Part::Unit::MeasureRef(MEASURE_LENGTH));
    return following(
        POINT_three_scalars_parms{{in_expression(at.x, unit), in_expression(at.y, unit), in_expression(at.z, unit)}});
}

static tag_t on_face(const INFER_PT_data_s& snap) {
    const tag_t face = OCC_ask_original(snap.objects[0]);
    // Such a facet body gets a point by location, as the surface point below needs a face with
    // parameters.
    if (RM_ask_entity_type(face) == RM_facet_body && RM_ask_entity_subtype(face) == 0) return at_location(snap);
    // The limits come from the shape as seen, which is what snap.u and snap.v refer to, while the
    // point is tied to the original face. With u0 = 1 and u1 = 5, a u of 3 is stored as 0.5.
    const Zelt::Form seen = *Zelt::form(PX_ask_seen_shape(snap.objects[0]));
    return following(POINT_on_surface_parms{face, in_expression(share(snap.u, seen.u0, seen.u1)),
                                            in_expression(share(snap.v, seen.v0, seen.v1))});
}

// Tells which of several crossings is meant. An endless axis has no shares to follow.
static tag_t help_on(tag_t seen_curve, std::optional<double> parameter, const INFER_PT_data_s& snap) {
    if (Zelt::form(PX_ask_seen_shape(seen_curve))->endless) return fixed(place_in_part(snap));
    // The parameter is measured on the seen curve, but the helping point must lie on the original,
    // and a share carries over between the two.
    return on_curve(OCC_ask_original(seen_curve), in_expression(share_of_curve(seen_curve, parameter)));
}

// Of a curve with another one, or with a face or a plane. Two components cross only as they are placed now.
static tag_t at_crossing(const INFER_PT_data_s& snap) {
    const auto [curve, other] = snap.objects;
    if (OCC_ask_part_occurrence(curve) != OCC_ask_part_occurrence(other)) return at_location(snap);
    const tag_t first = OCC_ask_original(curve), second = OCC_ask_original(other);
    // A curve type other than zero means two curves, and the helping point lies on the second at
    // snap.u. Otherwise the second object is the surface, and the helping point lies on the first
    // curve, at the parameter em17a gives for the picked point.
    if (EVC_ask_curve_type(other))
        return following(POINT_two_curves_parms{first, second, NULL_TAG, help_on(other, snap.u, snap)});
    return following(
        POINT_surface_curve_parms{second, first, NULL_TAG, help_on(curve, em17a(curve, snap.point), snap)});
}

static tag_t create_point(const INFER_PT_data_s& snap) {
    const tag_t first = OCC_ask_original(snap.objects[0]);
    // A lambda, so that the parameter is worked out just for the snap types that use it.
    const auto picked_share = [&] { return share_of_curve(snap.objects[0], em17a(snap.objects[0], snap.point)); };
    switch (snap.type) {
        case INFER_PT_start:
            return on_curve(first, fixed(0.0));
        case INFER_PT_end:
            return on_curve(first, fixed(1.0));
        case INFER_PT_middle:
            if (RM_ask_entity_type(first) == RM_routing_port)
                return following(POINT_route_port_parms{first, fixed(0.0)});
            return on_curve(first, fixed(0.5));
        // The share goes into an expression here, whereas a quadrant below gets a fixed scalar
        // with the same share.
        case INFER_PT_knot:
        case INFER_PT_on_curve:
            return on_curve(first, in_expression(picked_share()));
        case INFER_PT_centre:
            return following(POINT_center_of_conic_parms{first});
        case INFER_PT_existing:
            return following(POINT_extract_parms{first});
        case INFER_PT_quadrant:
            return on_curve(first, fixed(picked_share()));
        case INFER_PT_crossing:
        case crossing_in_view:
            return at_crossing(snap);
        case INFER_PT_on_face:
            return on_face(snap);
        case INFER_PT_control:
            return fixed(Math::Point3());
        // A null tag makes the caller drop the undo change.
        default:
            return NULL_TAG;
    }
}

tag_t ui_plexa_create_point_from_snap(INFER_PT_data_s* snap) {
    if (INFER_PT_ask_snap_type(snap) == INFER_PT_no_snap) return NULL_TAG;
    // Comes before the undo change is opened, so that loading is no part of what is taken back
    // when no point results.
    UI_PLEXA_ensure_part_loaded(part_of_prototype(snap->objects[0]));
    UNDO_change change("Point", UNDO_hidden);  // no scalar or expression stays without its point
    const tag_t point = create_point(*snap);
    if (point) change.keep();
    return point;
}
