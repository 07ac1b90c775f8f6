// What the selection waits for: the gestures that all methods share, and each method's kinds of objects.
#include "corebase/env.h"
#include "modelaid/picking_facts.h"
#include "modelstore/foreign_types.h"
#include "src/point/common.h"
#include "widgetry/gestures/git.h"

// ---- For all methods ----
void UI_POINT__set_selection_data(UI_POINT_frame_s* frame, bool arcs_at_center) {
    UI_POINT__trace("UI_POINT__set_selection_data\n");
    // Adds to the options, so it must follow any step that assigns them, as
    // UI_POINT__reset_selection does.
    frame->selection->options |= SEL_EXISTING_MASK;
    frame->selection->arcs_at_centre = arcs_at_center;
}

void UI_POINT__clear_selection(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__clear_selection\n");
    QDUI_selection_s* selection = frame->selection;
    selection->mask = 0;
    // An assignment, not an addition: options left by an earlier method, such as
    // SEL_POSITIONS_TOO, go away here.
    selection->options = SEL_OVERRIDE_VIEW_GLOBAL;
    selection->arcs_at_centre = false;
    SEL_clear_filter(&selection->filter);
    // Puts the common filter back, in case the last method had set a narrower one.
    UI_POINT__set_filter(frame, UI_POINT__filter_cb);
}

// Shared with UI_POINT__sel_cursor_pos, which builds its mask without UI_POINT__set_drag_gestures.
static constexpr int drag_gestures = GIT_GCB_HANDLE_DRAG | GIT_GCB_DETACHED_DRAG;
static constexpr int any_key = GIT_shift | GIT_control | GIT_alt;

void UI_POINT__set_drag_gestures(UI_POINT_frame_s* frame, int* mask) {
    // Bits are only added to `mask`, never taken away. With dragging off, the mask, the drag
    // filter and the modifiers all stay as they were.
    if (!frame->enable_drag) return;
    if (frame->drag_filter_cb) frame->selection->drag_filter = {frame->drag_filter_cb, frame->client_data};
    *mask |= drag_gestures;
    // Dragging with snaps needs all three: the caller's wish, an active toolbar and the inferred
    // method. For another method the plain drag gestures remain.
    if (frame->toolbar_drag && frame->toolbar_active && frame->method == UI_POINT_INFERRED_PT)
        *mask |= GIT_GCB_DRAG_SNAP;
    if (frame->enable_spaceball) *mask |= GIT_GCB_DRAG_PRESEL_NOTIFY;
    frame->selection->drag_modifiers = any_key;
}

static int ask_motion_gestures(const UI_POINT_frame_s* frame) {
    return (frame->extra_gesture ? GIT_GCB_INPUT3D_NOTIFY : 0) | (frame->enable_spaceball ? GIT_GCB_PRESEL_NOTIFY : 0);
}

static void reset_gestures(UI_POINT_frame_s* frame) {
    QDUI_selection_s* selection = frame->selection;
    // Assigns the mask, which drops the gestures of the last method. Everything below adds to it,
    // so this has to come first.
    selection->mask = GIT_GCB_SINGLE_SELECTION | GIT_GCB_SINGLE_DESELECTION | ask_motion_gestures(frame);
    UI_POINT__set_drag_gestures(frame, &selection->mask);
    if (frame->enable_dbclick) {
        selection->mask |= GIT_GCB_DBCLICK;
        if (frame->dbclick_filter_cb) selection->double_click_filter = {frame->dbclick_filter_cb, frame->client_data};
    }
    // Needs both an active toolbar and a method that infers; a method that doesn't infer gets no
    // snap gestures even while the toolbar is up.
    if (frame->toolbar_active && UI_POINT__infers(frame->method)) selection->mask |= UI_POINT__snap_gestures;
    if (frame->rubber_cb) GIT_register_rub_callback(selection, frame->rubber_cb, frame->client_data);
    if (frame->snap_candidate_cb)
        GIT_register_snap_candidate_cb(selection, frame->snap_candidate_cb, frame->client_data);
    if (frame->tcb_callback) GIT_TCB_register_callback(selection, frame->tcb_callback, frame->tcb_data);
}

void UI_POINT__reset_selection(UI_POINT_frame_s* frame) {
    QDUI_selection_s* selection = frame->selection;
    // The common start of a method. It rebuilds mask, filter and options, so whatever a method
    // wants beyond that has to be set after this call and would be lost before it.
    reset_gestures(frame);
    if (frame->allow_display_objects) selection->objects = SEL_SELECT_OBJECTS_BOTH;
    (frame->in_dialog || frame->in_point_block ? SEL_disable_all_types : SEL_clear_filter)(&selection->filter);
    selection->options = SEL_OVERRIDE_VIEW_GLOBAL;
    // The default scope is set only if the caller uses no component part and hasn't asked to keep
    // the scope it has.
    if (!frame->use_component_part && !frame->keep_scope)
        SEL_set_default_scope(PICKING_facts().within_part_module ? SEL_SCOPE_WORK_PART : SEL_SCOPE_ANY_PART);
    // Writes to the same filter that was just emptied, so it can't move above that step.
    SEL_set_facet_face_edge_selection(&selection->filter, frame->facet_selection);
    // These snap options are added to those already present. A bit set by an earlier method is not
    // cleared by this line.
    selection->snap_client.options |= (PICKING_facts().subdividing ? INFER_PT_with_subdivision : 0) |
                                      (frame->arc_centres ? INFER_PT_with_arc_centres : 0) | frame->extra_infer_options;
    if (!frame->in_dialog && frame->update_option == SO_after_modeling) selection->after_modeling = true;
    // Must follow the assignment of the options above. It also turns arcs_at_centre off; the
    // methods that want it turn it on again afterwards.
    UI_POINT__set_selection_data(frame, false);
}

// ---- Kinds of objects ----
void UI_POINT__enable_subtype_94(SEL_filter_s* filter) { SEL_enable_rm_subtypes(filter, {SEL_unloaded_solids}); }

// Of a method that takes curves or surfaces. Section edges and segments count only where the caller has no objection.
static void enable(const UI_POINT_frame_s* frame, SEL_filter_s* filter, std::vector<int> types,
                   const std::vector<int>& subtypes = {}) {
    // `types` is taken by value, so erasing touches no caller's list. With narrow_types, the three
    // kinds of enable_arcs shrink to RM_arc and RM_silhouette.
    if (frame->narrow_types)
        std::erase_if(types, [](int type) { return type == RM_section_edge || type == RM_section_segment; });
    SEL_enable_rm_types(filter, types);
    SEL_enable_rm_subtypes(filter, subtypes);
    // Applies even when both lists are empty, which is why some methods call this with no kinds at
    // all: it lets unloaded solids be picked if facet representations load on selection.
    if (DMV_facet_ask_load_DMV_facet_rep_solid_on_selection()) UI_POINT__enable_subtype_94(filter);
}
static void enable_arcs(const UI_POINT_frame_s* frame, SEL_filter_s* filter, SEL_subtype_e edges) {
    // `edges` is the one difference between the methods for arcs: round edges for centers,
    // SEL_edges for angles and circular edges for quadrants.
    enable(frame, filter, {RM_arc, RM_silhouette, RM_section_edge}, {SEL_ellipses, edges, SEL_cae_edges});
}
static void enable_curves(const UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    enable(frame, filter, {RM_line, RM_arc, RM_conic, RM_spline, RM_silhouette, RM_section_edge},
           {SEL_edges, SEL_cae_edges});
}
static void enable_facet_edges(const UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    if (frame->facet_modeling) SEL_enable_named_filter(filter, "Orvane_FE_FACET_EDGE");
}
static void enable_points(const UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    // An analysis part has its own set and gets none of the routing or motion kinds below.
    if (UI_POINT__is_analysis_part()) return SEL_enable_rm_types(filter, {RM_non_database, RM_point, RM_node});
    SEL_enable_rm_types(filter, {RM_point, RM_routing_point, RM_routing_port});
    // Joints and markers are offered only when the caller has put no limit on the types, that is,
    // when types_allowed is zero.
    if (!frame->types_allowed) SEL_enable_rm_types(filter, {RM_motion_joint, RM_motion_marker});
}

// ---- Each method ----
static void begin(UI_POINT_frame_s* frame, const char* cue, UI_POINT_step_t step) {
    UI_POINT__set_prompt(frame, nat110(cue));
    // The reset has to come before the caller enables its kinds, since it empties the filter and
    // sets the mask anew.
    UI_POINT__reset_selection(frame);
    frame->selection_cb = step;
}

void UI_POINT__sel_inferred_point(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    // Read once, at the first call. A change of the variable during the session has no effect.
    static const bool measures_workpieces = ENV_translate_variable("QDII_CAM_IPW_ENABLE_MEASURING");
    begin(frame,
          frame->in_dialog && !frame->object_required
              ? "Select object to infer point or use OK to specify point at Coordinates location"
              : "Select object to infer point",
          UI_POINT__inferred_pt_selection);
    // Bare positions are accepted besides objects only if the frame allows the cursor. The option
    // is added after begin, which would otherwise wipe it.
    if (UI_POINT__allows_cursor(frame)) {
        frame->selection->options |= SEL_POSITIONS_TOO;
        frame->position_cb = UI_POINT__cursor_pt_position;
    }
    // No kinds are named here; the call is for the unloaded solids that `enable` may add. It is
    // left out when the mask asks for plain positions and nothing else.
    if (frame->snap_mask != INFER_PT_plain_positions) enable(frame, filter, {});
    if (frame->snap_mask & INFER_PT_existing_points) enable_points(frame, filter);
    if (measures_workpieces) SEL_enable_named_filter(filter, "Orvane_FE_IN_PROCESS_WORKPIECE");
    // Overrides the false that the reset in begin has just set.
    UI_POINT__set_selection_data(frame, true);
    GIT_hide_snap_tb_methods(frame->selection, INFER_PT_constructor_button);
}

void UI_POINT__sel_cursor_pos(UI_POINT_frame_s* frame) {
    UI_POINT__set_prompt(
        frame,
        nat110(frame->in_dialog ? "Specify location with cursor or use OK to specify point at Coordinates location"
                                : "Specify location with cursor"));
    UI_POINT__reset_selection(frame);
    // Replaces the mask that the reset built, so the gestures for picking objects, double clicks
    // and snaps are gone and a single position is awaited. The drag filter and the modifiers from
    // the reset stay in force.
    frame->selection->mask =
        GIT_GCB_SINGLE_POSITION | (frame->enable_drag ? drag_gestures : 0) | ask_motion_gestures(frame);
    // Answers come as positions, so this sets position_cb, not selection_cb as begin does.
    frame->position_cb = UI_POINT__cursor_pt_position;
}

void UI_POINT__sel_existing_point(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin(frame, "Select existing point", UI_POINT__exist_pt_selection);
    enable_points(frame, filter);
}

void UI_POINT__sel_end_point(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin(frame, "Select curve near end point", UI_POINT__end_pt_selection);
    enable_curves(frame, filter);
    // Goes through `enable` so that narrow_types can strike segments out again.
    enable(frame, filter, {RM_section_segment});
    // Routing segments are left out when the caller accepts associative points only.
    if (frame->types_allowed != UI_POINT_ASSOCIATIVE_ONLY) SEL_enable_rm_types(filter, {RM_routing_segment});
    enable_facet_edges(frame, filter);
}

void UI_POINT__sel_control_point(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin(frame, "Select curve near control point", UI_POINT__control_pt_selection);
    enable_curves(frame, filter);
    // Adds to the curves the kinds that have control points of their own. RM_section_segment drops
    // out again under narrow_types.
    enable(frame, filter, {RM_point, RM_routing_port, RM_pattern, RM_section_segment});
    // These kinds are withheld where the point must be associative. RM_routing_port stays
    // available in both cases.
    if (frame->types_allowed != UI_POINT_ASSOCIATIVE_ONLY)
        SEL_enable_rm_types(filter, {RM_csys, RM_plane, RM_routing_point, RM_routing_segment});
}

void UI_POINT__sel_center_point(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin(frame, "Select arc, ellipse or sphere for center point", UI_POINT__center_pt_selection);
    enable_arcs(frame, filter, SEL_round_edges);
    SEL_enable_rm_subtypes(filter, {SEL_cae_faces});
    // With arc_centres, splines, conics and edges of any form may be picked. Otherwise a solid
    // offers its elliptical and circular edges and its spherical faces.
    if (frame->arc_centres)
        SEL_enable_filter_triples(filter, {{RM_spline}, {RM_conic}, {RM_solid, RM_body, SEL_any_edge}});
    else
        SEL_enable_filter_triples(filter, {{RM_solid, RM_body, SEL_elliptical_edge},
                                           {RM_solid, RM_body, SEL_circular_edge},
                                           {RM_solid, RM_body, SEL_spherical_face}});
    // Comes after begin, whose reset has turned arcs_at_centre off.
    UI_POINT__set_selection_data(frame, true);
}

void UI_POINT__sel_at_angle(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin(frame, "Select arc or ellipse for angle reference", UI_POINT__angle_pt_selection);
    enable_arcs(frame, filter, SEL_edges);
}

void UI_POINT__sel_quad_point(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin(frame, "Select arc or ellipse near quadrant point", UI_POINT__quad_pt_selection);
    enable_arcs(frame, filter, SEL_circular_edges);
    // The edge list passed above names circular edges, so elliptical edges of solids need this
    // separate entry.
    SEL_enable_filter_triples(filter, {{RM_solid, RM_edge, SEL_elliptical_edge}});
}

void UI_POINT__sel_on_curve(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin(frame, "Select curve at point location", UI_POINT__on_curve_selection);
    SEL_enable_all_wires_and_edges(filter);
    // Silhouettes and section edges are added apart from the wires and edges above, so that
    // narrow_types can still keep section edges out.
    enable(frame, filter, {RM_silhouette, RM_section_edge});
    enable_facet_edges(frame, filter);
}

void UI_POINT__sel_on_curve_section(UI_POINT_frame_s* frame) {
    // No begin here: prompt, filter and options stay as the host set them. This only adds drag
    // gestures to the existing mask and changes the step.
    UI_POINT__set_drag_gestures(frame, &frame->selection->mask);
    frame->selection_cb = UI_POINT__on_curve_section_selection;
}

void UI_POINT__sel_on_surface(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin(frame, "Select face at point location", UI_POINT__on_surf_selection);
    enable(frame, filter, {}, {SEL_faces, SEL_surfaces, SEL_cae_faces});
    // Facet faces count only while facet modeling is on, as facet edges do in enable_facet_edges.
    if (frame->facet_modeling) SEL_enable_named_filter(filter, "Orvane_FE_FACET_FACE");
}

void UI_POINT__sel_curve_offset(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin(frame, "Select curve for offset along curve", UI_POINT__curve_offset_selection);
    enable_curves(frame, filter);
}

// The plain steps and those with selection intent share these cues, so a change of wording reaches
// both.
static constexpr const char* first_to_intersect = "Select curve, surface, or datum plane to intersect";
static constexpr const char* second_to_intersect = "Select curve to intersect";

void UI_POINT__sel_intersect_obj1(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin(frame, first_to_intersect, UI_POINT__intersect_1st_selection);
    enable_curves(frame, filter);
    // The first object may also be a plane or a face. The second step offers curves and edges
    // alone, so the pair always includes a curve.
    enable(frame, filter, {RM_plane, RM_datum_plane, RM_surface}, {SEL_faces, SEL_cae_faces});
    enable_facet_edges(frame, filter);
    // Data input belongs to another step; a callback left here could answer in this one.
    frame->data_input_cb = nullptr;
}

void UI_POINT__sel_intersect_obj2(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin(frame, second_to_intersect, UI_POINT__intersect_2nd_selection);
    enable_curves(frame, filter);
    enable_facet_edges(frame, filter);
    frame->data_input_cb = nullptr;
}

// With selection intent the selection is a collector's, which has its own gestures and kinds already.
static void begin_with_intent(UI_POINT_frame_s* frame, const char* cue, UI_POINT_step_t step) {
    // UI_POINT__reset_selection is deliberately absent: it would assign the mask and empty the
    // filter, and the collector's gestures and kinds would be lost. Everything here adds to the
    // selection or sets callbacks.
    UI_POINT__set_prompt(frame, nat110(cue));
    UI_POINT__set_drag_gestures(frame, &frame->selection->mask);
    frame->selection->mask |= GIT_GCB_SINGLE_POSITION;
    UI_POINT__set_selection_data(frame, false);
    frame->data_input_cb = nullptr;
    frame->selection_cb = step;
}

void UI_POINT__sel_intent_intersect_obj1(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin_with_intent(frame, first_to_intersect, UI_POINT__intersect_1st_selection_intent);
    enable(frame, filter, {RM_plane, RM_datum_plane, RM_silhouette, RM_section_edge});
    // The collector's filter may already hold facet faces, and as nothing was reset they have to
    // be switched off by name.
    SEL_disable_named_filter(filter, "Orvane_FE_FACET_FACE");
}

void UI_POINT__sel_intent_intersect_obj2(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin_with_intent(frame, second_to_intersect, UI_POINT__intersect_2nd_selection_intent);
    enable(frame, filter, {});
    if (frame->narrow_types) SEL_enable_rm_types(filter, {RM_section_edge});
}

void UI_POINT__sel_project_obj1(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin(frame, "Select surface", UI_POINT__project_1st_selection);
    enable(frame, filter, {}, {SEL_cae_faces});
}

void UI_POINT__sel_project_obj2(UI_POINT_frame_s* frame) {
    begin(frame, "Select point", UI_POINT__project_2nd_selection);
    // This step gets no filter argument, so it reaches the selection's own. It must follow begin,
    // which empties that filter.
    SEL_enable_rm_types(&frame->selection->filter, {RM_point});
}

void UI_POINT__SetupSplinePoleSelection(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    // The localized text is a temporary that lives until begin returns, so begin may use the
    // pointer but must not store it.
    begin(frame, UI_POINT__localize("SelectSplinePoleString", "Select spline").c_str(), UI_POINT__SplinePoleSelection);
    enable(frame, filter, {RM_spline});
}

void UI_POINT__SetupSplineDefptSelection(UI_POINT_frame_s* frame, SEL_filter_s* filter) {
    begin(frame, UI_POINT__localize("SelectSplineDefptString", "Select spline").c_str(),
          UI_POINT__SplineDefptSelection);
    enable(frame, filter, {RM_spline});
}
