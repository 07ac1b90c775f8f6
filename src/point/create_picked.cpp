// Points that one picked object gives as a whole: itself, its centre, its nearest control point.
#include <cmath>
#include <numbers>

#include "modelaid/px_forms.h"
#include "modelstore/foreign_types.h"
#include "modelstore/object_facts.h"
#include "notework/splarc.h"
#include "numerix/eq.h"
#include "occtree/occ.h"
#include "qdutilsint/point/ui_point.h"
#include "sheetwork/drafting_facts.h"
#include "spacework/foreign_geometry.h"
#include "spacework/geom_functions.h"
#include "src/point/create.h"
#include "tracer/conics.h"
#include "tracer/em.h"
#include "tracer/evc.h"
#include "viewkit/dss_view.h"
#include "widgetry/selection/sel_scope.h"

using namespace QDS;
using Math::Point3;
using OrvaneOpen::PointCollection;
namespace Factory = Geometry::Factory;

// Turns one picked object into a point: the picked point itself or a copy, a port's point, a
// centre, a control point, or whichever of these is inferred. The functions that make a point
// delete the old result, find `frame->point`, and then let `POINT__can_follow` or the frame's
// settings decide between an associative point and a plain one. Associative ones are made on the
// mapped object, which stands for the pick in the work part. The control point and inferring
// functions share the helpers for points, ports, centres and parameters, while
// `POINT_inferred_pt_selection` only finds a place and makes nothing.
static bool is_routing_point(int type) { return type == RM_routing_point || type == RM_routing_anchor; }
// A port belongs to routing but is not a routing point. The difference matters in
// `POINT_existing_pt`, where a port gets a port point and the others a copy.
static bool is_of_routing(int type) { return is_routing_point(type) || type == RM_routing_port; }

static tag_t copy_of(const UI_POINT_frame_s* frame, tag_t point, bool as_point = false) {
    return POINT__make(frame, as_point ? PointCollection.CreatePointFromPoint : PointCollection.CreatePointFromObject,
                       point, NULL_TAG);
}

// ---- Ports ----
tag_t mapPortOccurrenceToWorkPart(tag_t port) {
    // The type is checked only when checking is switched on; otherwise the tag is taken as given.
    if (ERROR_ask_checking_level() && RM_ask_entity_type(port) != RM_routing_port)
        ERROR_assertion_failed(POINT__source, __LINE__, "%s\n%s", "RM_ask_entity_type( portTag ) == RM_route_port_type",
                               "mapPortOccurrenceToWorkPart given a tag that is not a ROUTE_port");
    // Answers the occurrence that belongs to the work part if there is one, null if the port's
    // prototype lies in the work part, and otherwise the port as it came. The caller must handle
    // the null.
    const tag_t work_part = CONTEXT_ask_work_part(), own = SEL_adjust_for_context_scope(port);
    if (OCC_is_occurrence(own) && PART_ask_part_of_object(own) == work_part) return own;
    if (PART_ask_part_of_object(OCC_ask_prototype_of_occ(port)) == work_part) return NULL_TAG;
    const tag_t part = PART_ask_part_of_object(port);
    if (ERROR_ask_checking_level() && part != work_part && OCC_is_descendant(part, work_part))
        ERROR_assertion_failed(
            POINT__source, __LINE__, "%s\n%s", "isUnrelatedPart",
            "Work Part is a parent of the port occurrence's part. The port occurrence needs to be mapped upward.");
    return port;
}

static void create_at_port(UI_POINT_frame_s* frame, tag_t picked) {
    const tag_t port = mapPortOccurrenceToWorkPart(picked);
    // Null means that the prototype is the port to use, as it already lies in the work part.
    frame->pt_tag = POINT__port_point(frame, port ? port : OCC_ask_prototype_of_occ(picked));
    // The place is read back from the new point, so it does not depend on where the pick was made.
    frame->point = ES_ask_coordinates_of_point(frame->pt_tag);
}

// ---- Existing points ----
static bool wants_copy(const UI_POINT_frame_s* frame) {
    // A copy is made whenever it is asked for outright. Where associativity is merely wanted,
    // `cursor_smart_point` must be set too.
    return frame->point_type == UI_POINT_ASSOCIATIVE_COPY ||
           (frame->point_type == UI_POINT_ASSOCIATIVE_WANTED && frame->cursor_smart_point);
}

bool POINT_existing_pt(UI_POINT_frame_s* frame, tag_t object, int type, int* status) {
    POINT__trace("POINT_existing_point\n");
    POINT_delete_old_point(frame);
    // On failure the old point is gone already, and `picked_object` and `pt_tag` are not set to
    // the new pick.
    if (!UI_POINT_ExtractPointFromGeometry(object, type, &frame->point, &frame->pick_point, object)) return false;
    frame->point = POINT__in_work_part(frame->point);
    // The result starts as the pick itself, and each step below may replace it.
    frame->pt_tag = frame->picked_object = object;

    tag_t mapped = object;
    bool must_fix = false;
    // Only these two settings map the pick. With others `mapped` stays equal to `object`, which
    // the later comparisons count on.
    if (frame->types_allowed == UI_POINT_ASSOCIATIVE_ONLY || frame->types_allowed == UI_POINT_ASSOCIATIVE_WANTED) {
        bool needs_extract;
        mapped = POINT__map(frame, object, &needs_extract);
        if (frame->update_option == SO_within_modeling) frame->pt_tag = mapped;
        // A routing object may go without an extract because it is not used directly: the branch
        // below makes a dumb point in its stead.
        const bool can_stand_for_it = !needs_extract || is_of_routing(type);
        if (!wants_copy(frame) && can_stand_for_it) {
            if (is_of_routing(type)) POINT_create_dumb_point(frame, false, status);
        } else {
            // The order of the tests matters. A port always gets a port point, from the pick
            // itself if an extract would be needed; anything else is extracted if necessary and
            // copied if not.
            frame->pt_tag = type == RM_routing_port ? POINT__port_point(frame, needs_extract ? object : mapped)
                            : needs_extract         ? POINT_extract_point(frame, object, mapped)
                                                    : copy_of(frame, mapped, is_routing_point(type));
            must_fix = !POINT__is_acceptable_reference(object, frame);
        }
    }
    if (frame->suppress_temp_display && DSS_VIEW_is_unexpanded_member_view(frame->selection_view)) {
        // An occurrence is swapped for a copy before it is placed in the view, so that the placing
        // does not act on the occurrence.
        if (OCC_is_occurrence(frame->pt_tag)) frame->pt_tag = copy_of(frame, mapped);
        POINT__place_in_selection_view(frame);
        // Adds to the flag without clearing it, so a point that had to be fixed for its reference
        // still is.
        must_fix |= !frame->types_allowed;
    }
    const bool is_the_pick = frame->pt_tag == object || frame->pt_tag == mapped;
    // If no associative types are allowed, a pick that is smart or of routing cannot be handed
    // back as it is and becomes a dumb point. An ordinary point stays the result itself.
    if (is_the_pick && !frame->types_allowed && (is_of_routing(type) || SO_is_so(frame->pt_tag)))
        POINT_create_dumb_point(frame, false, status);
    // Fixing waits until the end because `pt_tag` may have been replaced several times above.
    if (must_fix) POINT__fix(frame);
    return true;
}

void POINT_create_existing(UI_POINT_frame_s* frame) {
    frame->pt_tag = copy_of(frame, frame->picked_object, is_of_routing(RM_ask_entity_type(frame->picked_object)));
}

// What the control and the inferred method make of a point: itself, unless a copy is required or the caller wants one.
static void take_point(UI_POINT_frame_s* frame, tag_t point, bool copies_own) {
    bool needs_extract;
    const tag_t mapped = POINT__map(frame, point, &needs_extract);
    // Expects `frame->point` in displayed coordinates and converts it, so the caller must not have
    // converted it before.
    frame->point = POINT__in_work_part(frame->point);
    frame->pt_tag = point;
    // An associative copy is made whatever `copies_own` says. If the point needs an extract, that
    // takes the place of the copy.
    if (frame->point_type == UI_POINT_ASSOCIATIVE_COPY || copies_own)
        frame->pt_tag = needs_extract ? POINT_extract_point(frame, point, mapped) : copy_of(frame, mapped);
}

// ---- Centres ----
static bool is_drafting(const UI_POINT_frame_s* frame) {
    return frame->arc_centres || Drawing::MemberView::IsLightweight(frame->selection_view);
}

static tag_t centre_in_view(const UI_POINT_frame_s* frame, tag_t curve) {
    tag_t point = NULL_TAG;
    // The point is made in the work part and depends on the view as well as the curve, unlike the
    // centres from `centre_of`.
    POINT__check_ja_status(
        PointCollection.CreateCentreInView.journalled(CONTEXT_ask_work_part(), curve, frame->selection_view, &point));
    return point;
}

static tag_t centre_of(const UI_POINT_frame_s* frame, tag_t object) {
    return POINT__make(
        frame, Factory::IsFace(object) ? PointCollection.CreateFaceCentre : PointCollection.CreateCentrePoint, object);
}

static std::optional<Point3> find_centre(const UI_POINT_frame_s* frame, tag_t object) {
    // In drafting the centre is sought as the shape appears along the view's z direction. Both
    // curve routes can come back empty when there is no centre, but a face always answers with its
    // point.
    if (is_drafting(frame))
        return CONIC_centre_as_seen(PX_ask_seen_shape(object), DSS_VIEW_ask_3x3(frame->selection_view).z);
    return Factory::IsFace(object) ? PX_face_ask_data(object).point : CONIC_centre(PX_ask_seen_shape(object));
}

void POINT_center_pt_selection(UI_POINT_frame_s* frame, tag_t object, const int[2], int*) {
    POINT__trace("POINT_center_pt_selection\n");
    POINT_delete_old_point(frame);
    const auto centre = find_centre(frame, object);
    // Without a centre the tag is cleared before the error is reported, so the frame does not keep
    // an earlier result.
    if (!centre) {
        frame->pt_tag = NULL_TAG;
        return ERROR_assertion_failed(POINT__source, __LINE__, "%u is not a solid curve with centre", object);
    }
    frame->point = *centre;
    POINT__trace("POINT_center_pt_selection, base point = %f, %f, %f\n", centre->x, centre->y, centre->z);
    frame->picked_object = object;
    POINT__create_at_pick(frame, object, POINT__can_follow(frame, object), [&](tag_t mapped) {
        POINT__trace("center point option, tag = %u, mapped_tag = %u, mapped is %s\n", object, mapped,
                     mapped != object ? "true" : "false");
        // The curve type is asked of the pick, while the point is built on the mapped object. Only
        // a possible arc in drafting takes the centre from the view.
        const bool as_seen = is_drafting(frame) && ANN_SPLARC_ask_curve_type(object) == ANN_maybe_arc;
        return as_seen ? centre_in_view(frame, mapped) : centre_of(frame, mapped);
    });
}

void POINT_create_center_pt(UI_POINT_frame_s* frame) { frame->pt_tag = centre_of(frame, frame->picked_object); }

// ---- Control points ----
static bool is_full_turn(tag_t curve) {
    const int type = EVC_ask_curve_type(curve);
    double limits[2] = {};
    // The limits are read before they are compared, and a non-zero status counts as no full turn.
    // Limits of 0 and 2 pi differ from a full turn by 0 and pass; a half circle from 0 to pi
    // misses by about 3.14 and fails.
    return (type == EVC_circle || type == EVC_ellipse) && !EVC_ask_curve_limits(curve, limits) &&
           std::abs(limits[1] - limits[0] - 2 * std::numbers::pi) <= EQ_ask_length_tolerance();
}

// Needs `frame->point` on or near the curve beforehand. The closest point is judged in the
// orientation of the view of the pick, and the parameter found there is normalized, as the point
// operations take it.
static double parameter_at_point(const UI_POINT_frame_s* frame, tag_t curve) {
    const tag_t view = POINT__ask_view_of_pick(frame);
    ERROR_check(view, POINT__source, "viewTag != NULL_TAG");
    double parameter = 0;
    POINT__check_ja_status(
        EVC_ask_parm_of_closest_point_in_view(curve, DSS_VIEW_ask_3x3(view), frame->point, &parameter));
    return EVC_normalize_parameter(curve, parameter);
}

static void create_at_parameter(UI_POINT_frame_s* frame, tag_t curve, double parameter) {
    POINT__create_on(frame, curve, [&](tag_t mapped) {
        return POINT__make(frame, PointCollection.CreatePointOnCurve, mapped, POINT__constant(frame, parameter));
    });
}
static void create_at_centre(UI_POINT_frame_s* frame, tag_t object) {
    POINT__create_on(frame, object,
                     [&](tag_t mapped) { return POINT__make(frame, PointCollection.CreateCentrePoint, mapped); });
}

void POINT_control_point(UI_POINT_frame_s* frame, tag_t picked, bool at_middle, int* status) {
    POINT__trace("POINT_control_point\n");
    POINT_delete_old_point(frame);
    // In context a pick that is no occurrence stays as it is. Otherwise a section segment gives
    // way to its curve.
    const tag_t object =
        CONTEXT_ask_in_context() && !OCC_is_occurrence(picked) ? picked : POINT__curve_of_segment(picked);
    const int type = RM_ask_entity_type(object);
    // Must come first, since `parameter_at_point` and `take_point` read this place.
    frame->point = b405(object, frame->pick_point);

    // These picks get no associative control point. A point goes through the full handling of
    // existing points, and the rest are created at the pick with an empty creator, as there is
    // nothing to build on.
    if (!POINT__can_follow(frame, object) || type == RM_csys || type == RM_pattern || FACET_is_subbody(object)) {
        if (type == RM_point)
            POINT_existing_pt(frame, object, type, status);
        else
            POINT__create_at_pick(frame, object, false, {});
        return;
    }
    if (type == RM_routing_port) return create_at_port(frame, object);
    if (type == RM_point)
        take_point(frame, object, wants_copy(frame));
    else if (is_full_turn(object) && !ModlUtils::DoesInputTagHaveZSM(object))
        create_at_centre(frame, object);
    else
        create_at_parameter(frame, object, at_middle ? 0.5 : parameter_at_point(frame, object));
    POINT__place_if_smart(frame);
}

// ---- Inferring ----
void POINT_inferred_pt_selection(UI_POINT_frame_s* frame, tag_t object, const int types[2], bool use_centre,
                                 bool* centre_found, bool* on_face) {
    // Sets the flags only to true and never clears them, so the caller must start them at false.
    POINT__trace("POINT_inferred_pt_data\n");
    if (Factory::IsFace(object)) {
        frame->point = PX_face_ask_data(object).point;
        *centre_found = true;
        if (!use_centre) *on_face = true;
    } else if (!use_centre) {
        // On a facet body the picked place itself is used, unless an edge was picked.
        const bool is_facets = types[0] == RM_facet_body && !Factory::IsEdge(object);
        frame->point = is_facets ? frame->pick_point : b405(object, frame->pick_point);
    } else if (types[0] != RM_solid || Factory::IsEdge(object)) {
        const auto& anchor = GEOM_ask_facts(object).conic_anchor;
        // The anchor is held in the object's own space and has to be moved to where the object is
        // seen. A solid picked as a whole does not get here, and its `frame->point` is left alone.
        frame->point = anchor ? PX_ask_seen_transform(object)(*anchor) : em0210(object);
        *centre_found = true;
    }
}

static void infer_on_curve(UI_POINT_frame_s* frame, tag_t curve, bool* use_centre, bool skip_parameter,
                           bool drafting_centre) {
    // `use_centre` works both ways: it brings in the caller's wish and tells the caller afterwards
    // that a centre was chosen.
    if (!skip_parameter && is_full_turn(curve)) *use_centre = true;
    if (is_drafting(frame) && drafting_centre) {
        // A possible arc returns at once with the centre as the view shows it. Other curves fall
        // back to the ordinary centre.
        if (ANN_SPLARC_ask_curve_type(curve) == ANN_maybe_arc)
            return POINT__create_on(frame, curve, [&](tag_t mapped) { return centre_in_view(frame, mapped); });
        *use_centre = true;
    }
    if (*use_centre) return create_at_centre(frame, curve);
    // A skipped parameter means 0, the start of the curve, and saves asking for the view.
    create_at_parameter(frame, curve, skip_parameter ? 0 : parameter_at_point(frame, curve));
    POINT__place_if_smart(frame);
}

void POINT_inferred_pt(UI_POINT_frame_s* frame, tag_t object, const int types[2], bool* use_centre, bool skip_parameter,
                       int drafting_centre, int* status) {
    POINT_delete_old_point(frame);
    const bool associative = POINT__can_follow(frame, object);
    if (types[0] == RM_point && associative) {
        take_point(frame, object, false);
    } else if (types[0] == RM_point) {
        frame->pt_tag = object;
        // A point that cannot be followed is used directly. Its place still has to be brought into
        // the work part, which `take_point` does on the other route.
        frame->point = POINT__in_work_part(frame->point);
    } else if (!associative) {
        return POINT__create_at_pick(frame, object, false, {});
    } else if (types[0] == RM_routing_port) {
        create_at_port(frame, object);
    } else if (types[0] == RM_facet_body && !Factory::IsEdgeOrFace(object)) {
        return POINT_create_dumb_point(frame, true, status);
    } else {
        // Curves return here because `infer_on_curve` places its own points where needed. Only
        // points and ports reach the placing below.
        return infer_on_curve(frame, object, use_centre, skip_parameter, drafting_centre);
    }
    POINT__place_if_smart(frame);
}
