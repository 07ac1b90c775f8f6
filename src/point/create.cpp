/*
 * Makes points from picked objects through journalled automation calls. A pick is first mapped to
 * an object that the work part can refer to, a creator then makes the point on it, and where the
 * mapping asks for it the point is extracted through an occurrence transform. The result travels
 * in the frame's pt_tag and point, which must agree, and finishing may still replace pt_tag by a
 * point in the selection view or fix it. Failing calls raise through POINT__check_ja_status, and
 * POINT__attempt turns smart object errors into false.
 */
#include "src/point/create.h"

#include "corebase/rdebug.h"
#include "corebase/rdebug_trace.h"
#include "modelaid/picking_facts.h"
#include "modelaid/px.h"
#include "modelstore/collector.h"
#include "modelstore/foreign_types.h"
#include "modelstore/part_facts.h"
#include "occtree/occ.h"
#include "qdutilsint/point/on_curve.h"
#include "scriptrec/part.h"
#include "scriptrec/scalar.h"
#include "scriptrec/section.h"
#include "scriptrec/xforms.h"
#include "spacework/foreign_geometry.h"
#include "toolshelf/rtenv.h"
#include "viewkit/dss_view.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;
using Math::Point3;
using OrvaneOpen::PointCollection;

static const RDEBUG_token traces{"POINT_DEBUG", "Constructors"};
void POINT__trace(const char* format, ...) {
    if (!traces.is_on()) return;
    std::va_list arguments;
    va_start(arguments, format);
    RDEBUG_vtrace(format, arguments);
    va_end(arguments);
}

// ---- Automation calls ----
void POINT__check_ja_status(int code) {
    if (code)
        ERROR_raise(code, POINT__source, __LINE__,
                    UString::format("Error code %s from JA_EXPRESSION call", ERROR_decode(code)).to_locale());
}

tag_t POINT__make_fixed(const UI_POINT_frame_s* frame, const Point3& place) {
    tag_t point = NULL_TAG;
    POINT__check_ja_status(PointCollection.CreateFixedPoint.journalled(frame->part, place, &point));
    return point;
}

// The code is written on failure alone, so a caller that reads it must set it beforehand. An error
// that does not come from a smart object first passes through ERROR_rethrow_severe.
bool POINT__attempt(const std::function<void()>& action, int* code) try {
    action();
    return true;
} catch (const Error::Exception& error) {
    if (!SO_is_an_so_error(error.GetCode())) ERROR_rethrow_severe(POINT__source);
    if (code) *code = error.GetCode();
    return false;
}

// ---- Spaces ----
Point3 POINT__in_work_part(const Point3& in_displayed_part) {
    return CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space)(in_displayed_part);
}

Point3 POINT__in_displayed_part(const Point3& in_work_part) {
    return CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space)(in_work_part);
}

tag_t POINT__ask_view_of_pick(const UI_POINT_frame_s* frame) {
    // The view of the gesture comes first, then that of the selection's gesture, and the work view
    // if neither gives one.
    tag_t view = DISPLAY_ask_tag_of_active_vseq(frame->gesture_vseq);
    if (!view && frame->selection) view = DISPLAY_ask_tag_of_active_vseq(frame->selection->gesture.vseq);
    return view ? view : DSS_VIEW_ask_work_view();
}

// ---- What a point refers to ----
bool POINT__is_acceptable_reference(tag_t object, const UI_POINT_frame_s* frame) {
    // A null object passes, as there is nothing to refer to, and so does everything in copy mode.
    // Direct mode looks at the part if work_part_only is set. Other modes ask the host's test and
    // accept when there is none.
    if (!object || frame->interpart_mode == UI_POINT_INTERPART_COPY) return true;
    if (frame->interpart_mode == UI_POINT_INTERPART_DIRECT)
        return !frame->work_part_only || PART_ask_part_of_object(object) == CONTEXT_ask_work_part();
    return !frame->interpart_test || !frame->interpart_test(frame->selection, object);
}

void POINT__load_fully(tag_t part) {
    if (!PART_is_partially_loaded(part)) return;
    KQ_PART_load_status_s status;
    POINT__check_ja_status(OrvaneOpen::BasePart.LoadFully.journalled(part, &status));
    // A file that fails is reported to the user without stopping the work; a failure of the call
    // itself raises above.
    for (const auto& [file, code, other] : status.entries) UIFW_show_message(file + ": " + ERROR_decode(code));
}

// An analysis refers to its own components, even where they are picked in the assembly above it.
static tag_t map_into_analysis(tag_t occurrence) {
    // The prototype serves if it lies in the work part. Otherwise the occurrence is looked up
    // again under the work part's own root, and a null answer sends map_object on to the
    // prototype.
    const tag_t work_part = CONTEXT_ask_work_part(), prototype = OCC_ask_prototype_of_occ(occurrence);
    if (PART_ask_part_of_object(prototype) == work_part) return prototype;
    return OCC_remap_occurrence(CONTEXT_ask_work_occ(), OCC_ask_root_of_occ_part(work_part), occurrence);
}

// Finds what a creator may refer to and whether its point must then be extracted. An object that
// is no occurrence stays itself and needs extraction if it belongs to the root part while another
// part is worked on in context. An occurrence stays itself too, unless it is outside or the
// component's part is wanted; then its prototype is used, with extraction if it comes from another
// occurrence than the work one.
static tag_t map_object(bool use_component_part, tag_t object, bool* needs_extract) {
    const bool is_outside = CONTEXT_ask_in_context() && PART_ask_part_of_object(object) == CONTEXT_ask_root_part();
    *needs_extract = false;
    if (!OCC_is_occurrence(object)) {
        *needs_extract = is_outside;
        return object;
    }
    if (!use_component_part && !is_outside) return object;
    if (!use_component_part && PART_is_cae_part(CONTEXT_ask_work_part()))
        if (const tag_t own = map_into_analysis(object)) return own;

    const tag_t prototype = OCC_ask_prototype_of_occ(object);
    // An occurrence without a prototype has nothing to refer to, so this raises.
    if (!prototype) POINT__check_ja_status(SO_parent_missing);
    // The prototype's part is loaded fully before use, except for facet bodies.
    if (RM_ask_entity_type(object) != RM_facet_body) POINT__load_fully(PART_ask_part_of_object(prototype));
    *needs_extract = OCC_ask_part_occurrence(object) != CONTEXT_ask_work_occ();
    return prototype;
}

tag_t map_tag(tag_t view, bool use_component_part, tag_t object, Point3* place, bool* needs_extract) {
    POINT__trace("map_tag\n");
    // The object's counterpart in the view is preferred; without one the pick itself is mapped.
    if (const tag_t in_view = view ? ES_ask_object_for_view(object, view) : NULL_TAG) object = in_view;
    const tag_t mapped = map_object(use_component_part, object, needs_extract);
    // The place goes back through the transform under which the object was seen, then forward
    // through that of the mapped one. Seen with a shift of (100, 0, 0), a pick at (105, 0, 0)
    // becomes (5, 0, 0) if the mapped object has no shift.
    if (place) *place = OCC_ask_transform_of_occurrence(mapped)(PX_ask_seen_transform(object).inverse()(*place));
    return mapped;
}

tag_t POINT_extract_point(const UI_POINT_frame_s* frame, tag_t picked, tag_t point) {
    POINT__trace("POINT_extract_point\n");
    tag_t source = NULL_TAG, transform = NULL_TAG;
    POINT__check_ja_status(OrvaneOpen::XformCollection.CreateOccurrenceTransform.journalled(
        frame->part, picked, frame->update_option, false, &source, &transform));
    // Without a transform there is nothing to carry over, and the point is returned as it came.
    if (!transform) return point;
    // The new point takes the colour and layer of its source, unless it is the source itself.
    if (RM_is_valid_displayable_entity(source) && source != point) {
        ES_write_color(point, ES_ask_entity_color(source));
        ES_layer_move_entity(point, ES_ask_entity_layer(source));
    }
    const int type = RM_ask_entity_type(point);
    // Routing points and anchors are entity types of their own and need the creator that starts
    // from a point.
    const bool is_routing = type == RM_routing_point || type == RM_routing_anchor;
    return POINT__make(frame, is_routing ? PointCollection.CreatePointFromPoint : PointCollection.CreatePointFromObject,
                       point, transform);
}

tag_t POINT__bring_in(const UI_POINT_frame_s* frame, tag_t point) {
    bool needs_extract;
    const tag_t mapped = POINT__map(frame, point, &needs_extract);
    return needs_extract ? POINT_extract_point(frame, point, mapped) : mapped;
}

void POINT__promote_lightweight(tag_t part_object, tag_t first, tag_t second) {
    // Objects in the same part as part_object are left alone.
    for (const tag_t object : {first, second})
        if (PART_ask_part_of_object(object) != PART_ask_part_of_object(part_object)) OCC_promote_lwo(object);
}

// Gives a curve for a section or a collector and returns other objects unchanged. With
// keep_collector a collector is returned as it is.
tag_t POINT__curve_of_selection(tag_t object, SO_update_option_t option, bool keep_collector) {
    tag_t curve = object;
    if (SC_is_section(object))
        curve = UI::Comp::OnCurveSOUtilities::ConvertSectionToSmartCompositeCurve(object, option);
    else if (TAG_ask<SC_collector>(object) && !keep_collector)
        POINT__check_ja_status(OrvaneOpen::ScCollector.CreateCollectorCurve.journalled(object, option, &curve));
    // A curve made here needs its display updated; the caller's own object does not.
    if (curve && curve != object) POINT__check_ja_status(OrvaneOpen::DisplayableObject.UpdateDisplay.journalled(curve));
    return curve;
}

// ---- The result ----
void POINT__create_on(UI_POINT_frame_s* frame, tag_t object, const std::function<tag_t(tag_t)>& create) {
    bool needs_extract;
    const tag_t point = create(POINT__map(frame, object, &needs_extract));
    frame->pt_tag = point && needs_extract ? POINT_extract_point(frame, object, point) : point;
    // Read from the final point, so that an extracted one gives its own coordinates. If nothing
    // was made, pt_tag becomes null and the former place stays.
    if (frame->pt_tag) frame->point = ES_ask_coordinates_of_point(frame->pt_tag);
}

void POINT__create_at_pick(UI_POINT_frame_s* frame, tag_t object, bool associative,
                           const std::function<tag_t(tag_t)>& create) {
    // Both branches leave their result in the frame for POINT__finish.
    if (associative)
        POINT__create_on(frame, object, create);
    else
        POINT_create_dumb_point(frame, true, nullptr);
    POINT__finish(frame, associative);
}

void POINT__finish(UI_POINT_frame_s* frame, bool associative) {
    // Placing comes before fixing, as it may put another point into pt_tag and the fix must reach
    // that one.
    if (frame->pt_tag && frame->suppress_temp_display) POINT__place_in_selection_view(frame);
    if (!associative) POINT__fix(frame);
}

// Moves the result into the selection view. True means that pt_tag now holds another point than
// before.
bool POINT__place_in_selection_view(UI_POINT_frame_s* frame) {
    const auto update_display = [&] {
        POINT__check_ja_status(OrvaneOpen::DisplayableObject.UpdateDisplay.journalled(frame->pt_tag));
    };
    const tag_t in_model = frame->pt_tag;
    // The user's picked object is already displayed, so only a point made for the frame is
    // updated.
    if (in_model != frame->picked_object) update_display();
    frame->pt_tag = POINT_extract_view(frame->part, frame->selection_view, frame->update_option, in_model);
    if (frame->pt_tag == in_model) return false;
    // In drafting, with types_allowed zero, the point is flattened: (3, 4, 7) becomes (3, 4, 0).
    // It is fixed before the coordinates are written, since an associative point takes its place
    // from its definition.
    if (!frame->types_allowed && RTENV_ask_env() == RTENV_drafting) {
        frame->point = ES_ask_coordinates_of_point(frame->pt_tag);
        frame->point.z = 0;
        POINT__fix(frame);
        POINT__check_ja_status(OrvaneOpen::Point.SetCoordinates.journalled(frame->pt_tag, frame->point));
    }
    update_display();
    return true;
}

void POINT__place_if_smart(UI_POINT_frame_s* frame) {
    if (frame->suppress_temp_display && SO_is_so(frame->pt_tag)) POINT__place_in_selection_view(frame);
}

// The point is defined by a distance from the port, here a scalar of zero length.
tag_t POINT__port_point(const UI_POINT_frame_s* frame, tag_t port) {
    const tag_t distance =
        POINT__make(frame, OrvaneOpen::ScalarCollection.CreateScalarFromValue, 0.0, SCALAR_length_dimension);
    tag_t point = NULL_TAG;
    POINT__check_ja_status(
        PointCollection.CreatePortPoint.journalled(frame->part, frame->update_option, port, distance, &point));
    return point;
}
