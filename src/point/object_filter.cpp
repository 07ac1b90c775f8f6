// Which objects a method can use, and where those of other applications lie.
#include "modelaid/px.h"
#include "modelstore/foreign_types.h"
#include "numerix/to_zelt.h"
#include "occtree/original.h"
#include "qdutilsint/point/on_curve.h"
#include "qdutilsint/point/ui_point.h"
#include "spacework/foreign_geometry.h"
#include "spacework/geom_functions.h"
#include "src/point/create.h"
#include "tracer/em.h"
#include "widgetry/selection/sel_refusal.h"

using namespace QDS;
using Geometry::GeomFunctionsFactory;

// Decides whether an object may be picked for a frame's point method, and finds the place of
// point-like objects from other applications. POINT_filter_object first applies the tests that
// hold for any method, then asks the filter of the chosen one; 1 accepts and other answers refuse.
// Motion joints and markers are handled through their locator, which stands for them both in the
// filter and when the place is read.
static bool is_of_motion(int type) { return type == RM_motion_joint || type == RM_motion_marker; }

// A closed curve has no ends, so a closed edge, arc or conic is refused. A closed spline still
// passes if it has unique knot points. Curves of other types are not tested for closure.
static bool has_control_points(tag_t object, int type) {
    if (const auto edge = Geometry::Factory::GetEdge(object)) return !edge->closed;
    if ((type != RM_arc && type != RM_conic && type != RM_spline) || em05(object) != EM_closed) return true;
    return type == RM_spline && !BCEV_eval_unique_knot_points(object).empty();
}

static int ask_round_filter(const UI_POINT_frame_s* frame, tag_t object, const int types[2]) {
    // A face handler is looked for first, then an edge handler, and the one found decides on the
    // original object rather than its occurrence. Without a handler just one case is refused: a
    // sketch conic for the centre method.
    const Geometry::IHandler* handler = GeomFunctionsFactory::GetFaceHandlerForTypeAndSubtype(types[0], types[1]);
    if (!handler) handler = GeomFunctionsFactory::GetEdgeHandlerForTypeAndSubtype(types[0], types[1]);
    if (handler) return handler->Filter(OCC_ask_original(object));
    return frame->method != UI_POINT_CENTER_PT || !SKET_is_object_conic(object);
}

static int ask_method_filter(const UI_POINT_frame_s* frame, tag_t object, const int types[2]) {
    constexpr int cannot_be_followed[] = {RM_pattern, RM_csys, RM_plane, RM_routing_point, RM_routing_segment};
    // False for a loose line picked outside the constructor's dialog, which then serves neither as
    // an end point nor as a control point.
    const bool may_be_loose = frame->in_dialog || types[0] != RM_line || types[1] != POINT__loose_line;
    switch (frame->method) {
        case UI_POINT_CENTER_PT:
        case UI_POINT_ANGLE_PT:
            return ask_round_filter(frame, object, types);
        case UI_POINT_INFERRED_PT:
        case UI_POINT_FIXED_PT:
            // An associative copy has to follow its object, so the listed types are refused for
            // it. Other point types accept them.
            return frame->point_type != UI_POINT_ASSOCIATIVE_COPY || !std::ranges::count(cannot_be_followed, types[0]);
        case UI_POINT_CONTROL_PT:
            return may_be_loose && has_control_points(object, types[0]);
        case UI_POINT_END_PT:
            return may_be_loose;
        default:
            return 1;
    }
}

int POINT_filter_object(UI_POINT_frame_s* frame, tag_t object, const int types[2]) {
    POINT__trace("POINT_filter_\n");
    // Comes first because the tests below query the object in the database, and these objects are
    // not in it.
    if (types[0] == RM_non_database || types[1] == RM_non_database) return 1;
    if (SO_is_out_of_date(OCC_ask_original(object))) return SEL_refuse("it is out of date");
    if (is_of_motion(types[0]) && GEOM_ask_facts(frame->part).motion_part) {
        // From here on the tests look at the locator, but types still describes the motion object.
        // Without a locator there is no place to use, so the pick is refused.
        object = GEOM_ask_facts(object).locator;
        if (!object) return 0;
    }
    if (Drawing::ZSMUtility::IsInvalidPointTypeForDraftingMeshvaneCurve(object, frame->method)) return 0;
    // Matters just for points that stay tied to a smart object. An answer other than 1 is passed
    // on unchanged, so its meaning reaches the caller.
    if (frame->point_type != UI_POINT_NON_ASSOCIATIVE && SO_is_so(object))
        if (const int answer = SO_check_update_option(frame->update_option, object); answer != 1) return answer;
    return ask_method_filter(frame, object, types);
}

bool UI_POINT_UseSelectionIntent(UI_POINT_frame_s* frame) {
    return !frame->no_selection_intent && UI::Comp::OnCurveSOUtilities::DoesCurrentApplicationSupportSection();
}

// False means that the type is not handled here. result is set in any case: to the object itself,
// or to its locator where there is one and the place is read.
bool UI_POINT_ExtractPointFromGeometry(tag_t object, int type, Math::Point3* point, Math::Point3*, tag_t& result) {
    constexpr int sign = 106, owned_by_point = 103, module_missing = 641139;
    constexpr int places[] = {RM_point, RM_routing_point, RM_routing_port, RM_routing_anchor};
    result = object;
    if (is_of_motion(type)) {
        if (!GEOM_ask_facts(CONTEXT_ask_work_part()).motion_part)
            ERROR_raise(module_missing, "ui_point", __LINE__, "warning : expected module not found");
    } else if (type == sign) {
        // Such a sign is recognized, but point is left as the caller had it; true alone does not
        // show that a place was written.
        if (RM_ask_entity_subtype(object) != owned_by_point) return true;
    } else if (!std::ranges::count(places, type)) {
        return false;
    }
    // The locator is put in before the shape is read, so the place and the returned tag belong to
    // the same object.
    if (const tag_t locator = GEOM_ask_facts(object).locator) result = locator;
    *point = Math::to_point(Zelt::form(PX_ask_seen_shape(result))->at.origin);
    return true;
}
