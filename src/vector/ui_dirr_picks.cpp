// What a pick means for each method.
#include <algorithm>

#include "corebase/interfaces.h"
#include "modelaid/mesh_utilities.h"
#include "modelaid/pick_queries.h"
#include "modelaid/px.h"
#include "modelstore/foreign_types.h"
#include "occtree/as_shown.h"
#include "qdutilsint/vector/ui_util_faces.h"
#include "scriptrec/part.h"
#include "spacework/geom_functions.h"
#include "spacework/point_calc.h"
#include "src/vector/ui_dirr_private.h"
#include "tracer/em.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;
using Frame = UI_DIRR_frame_s;
using Math::Point3;

// ---- The object ----
tag_t UI_DIRR__get_selected_object(const Frame* frame, const QDUI_selection_s* selection, int kind[]) {
    UI_DIRR__trace("UI_DIRR__get_selected_object\n");
    const SEL_list_s& list = selection->selected;
    // kind is not written when there is nothing to return, so callers must test the tag before
    // they read it.
    if (list.empty()) return NULL_TAG;
    // An entry counts as new unless it is the same object as a constraint, compared both as it was
    // picked and as it was mapped. This keeps a first pick that is still in the list from being
    // taken again as the second.
    const auto is_new = [frame](const SEL_selected_object_s& entry) {
        const auto is_entry = [&](tag_t known) { return OCC_is_same_object(known, entry.tag); };
        return std::ranges::none_of(frame->constraint_tag, is_entry) &&
               std::ranges::none_of(frame->occ_constraint_tag, is_entry);
    };
    // Inferred mode looks at the last entry alone; the other modes take the first new one. If A is
    // already a constraint and the list is A, B, both find B; if the list is B, A, inferred mode
    // finds nothing. std::prev is valid because the empty list has returned above.
    const auto entry =
        std::find_if(frame->options.inferred_mode ? std::prev(list.end()) : list.begin(), list.end(), is_new);
    if (entry == list.end()) return NULL_TAG;

    const tag_t object = frame->options.replace_lightweight
                             ? OCC_replace_lw_solid_occ_with_lw_rep_occ_if_required(entry->tag)
                             : entry->tag;
    kind[0] = entry->type;
    kind[1] = entry->subtype;
    // The entry's type and subtype describe what was picked, so they are asked anew when another
    // occurrence has taken its place.
    if (object != entry->tag) SEL_ask_entity_type_and_subtype(object, &kind[0], &kind[1]);
    UI_DIRR__trace("   object = %u\n", object);
    return object;
}

static tag_t ask_picked(const Frame* frame) {
    int kind[2];
    return UI_DIRR__get_selected_object(frame, frame->selection, kind);
}

tag_t UI_DIRR__map_tag(const Frame* frame, tag_t object) {
    UI_DIRR__trace("map_tag\n");
    // What isn't an occurrence passes through unchanged, as does everything when the host doesn't
    // want the component's part.
    if (!OCC_is_occurrence(object) || !frame->options.use_component_part) return object;
    const tag_t prototype = OCC_ask_prototype_of_occ(object);
    if (frame->options.update_option == SO_within_modeling) {
        KQ_PART_load_status_s status;
        // Within modeling the prototype's part must be fully loaded before the prototype is used.
        // A failed load leaves through ERROR_raise_if, before any tag is returned.
        ERROR_raise_if(OrvaneOpen::BasePart.LoadFully.journalled(PART_ask_part_of_object(prototype), &status));
    }
    const QDUI_selection_s* selection = frame->selection ? frame->selection : SEL_ask_current_selection_context();
    // In a shadow view the occurrence itself is kept. Without any selection to ask for a view, the
    // prototype is returned.
    return selection && ES_SHADOW_is_shadow_for_view(DISPLAY_ask_tag_of_active_vseq(selection->gesture.vseq))
               ? object
               : prototype;
}

void UI_DIRR__take_object(Frame* frame, tag_t object) {
    // The two arrays run in parallel: occ_constraint_tag holds the object as picked,
    // constraint_tag what UI_DIRR__map_tag makes of it. Slot 1 is not cleared, and
    // UI_DIRR__create_on_curve_external reads it after this call; num_constraints alone says that
    // one constraint counts.
    frame->occ_constraint_tag[0] = object;
    frame->constraint_tag[0] = UI_DIRR__map_tag(frame, object);
    frame->num_constraints = 1;
    frame->text_entry = false;
    frame->condition = UI_DIRR_SPECIFIED;
}

// ---- Where it was picked ----
// The direction leads to the end that was picked; from the middle, it is the curve's own.
void UI_DIRR__set_sense_from_pick(Frame* frame, tag_t curve) {
    const int type = RM_ask_entity_type(curve), subtype = RM_ask_entity_subtype(curve);
    const auto* handler = Geometry::GeomFunctionsFactory::GetEdgeHandlerForTypeAndSubtype(type, subtype);
    const bool of_mesh = !handler && type == RM_mesh_body && subtype == RM_edge;
    std::array<Point3, 2> ends;
    if (handler) {
        // The handler's ends are moved to where the curve is seen, so that they can be compared
        // with the pick point.
        std::ranges::transform(handler->GetEnds(curve), ends.begin(), PX_ask_seen_transform(curve));
    } else if (of_mesh) {
        auto* meshes = System::GetInterface<ModlSubdivUI::IMeshUtilities>();
        // Without the mesh service or its ends, the sense stays as the caller set it.
        if (!meshes || !meshes->AskEnds(curve, &ends[0], &ends[1])) return;
    } else {
        ends = em20(curve);
    }
    constexpr double equally_far = 1e-6;
    // The margin makes a pick near the middle count as the far side. Distances of 2 and 5 flip the
    // sense; 3 and 3, or 3 and 3.0000005, don't.
    const bool near_start = VEC3_mag(frame->pick_point - ends[0]) < VEC3_mag(frame->pick_point - ends[1]) - equally_far;
    // Toggles instead of setting, so a caller that wants the sense of this pick alone must clear
    // reverse first.
    if (near_start) frame->reverse = !frame->reverse;
    // A mesh edge also gets its origin from the nearer end; from the middle that is the second
    // one.
    if (of_mesh) frame->options.origin = ends[near_start ? 0 : 1];
}

void UI_DIRR__process_nonplanar_face(Frame* frame) {
    frame->face_point_face = NULL_TAG;
    // The occurrence is preferred because it is the face as it was picked; the mapped tag serves
    // when there is none.
    const tag_t picked = frame->occ_constraint_tag[0] ? frame->occ_constraint_tag[0] : frame->constraint_tag[0];
    const auto* collector = TAG_ask<SC_collector>(picked);
    // The face is forgotten above before this return, so a flat pick doesn't leave an earlier
    // curved face behind. A collector has no form of its own and goes on.
    if (!collector && UI_DIRR_get_face_type(picked) <= Zelt::a_plane) return;  // flat, a handler's, or none

    frame->face_point_face = picked;
    frame->face_point_curve = NULL_TAG;
    // A given point takes precedence over the place of the pick, so surface_point is left alone.
    if (frame->point_given || UI_DIRR__is_facet_face(picked)) return;
    const tag_t face = collector ? UI_UTIL__get_picked_face_in_collector(*collector, frame->pick_point) : picked;
    const int vseq = DSS_VIEW_ask_active_vseq_of_tag(frame->selection_view);
    // A view number of 0 is replaced by the work view. surface_point changes only if parameters
    // were found along the view.
    if (face && UI_UTIL_ask_face_parms_along_view(face, vseq ? vseq : DSS_VIEW_ask_work_vseq(), frame->pick_point,
                                                  frame->surface_parms))
        frame->surface_point = POINT_calc_surface_point(face, frame->surface_parms[0], frame->surface_parms[1]);
}

// ---- Inferring ----
static void take_point(Frame* frame, tag_t point) {
    // Slot 0 is filled first. Once it is taken, each further point goes into slot 1 and replaces
    // the one there.
    const int slot = frame->constraint_tag[0] ? 1 : 0;
    (slot ? frame->options.second_object : frame->options.first_object) = frame->occ_constraint_tag[slot] = point;
    frame->constraint_tag[slot] = UI_DIRR__map_tag(frame, point);
    frame->num_constraints = slot + 1;
    frame->text_entry = frame->reverse = false;  // the sense of an earlier pick is not that of the points
    if (slot)
        UI_DIRR__create_two_points(frame);
    else
        frame->condition = UI_DIRR_NOTHING_YET;
}

static void infer_from(Frame* frame, tag_t object) {
    const auto units_of = [](tag_t member) { return PART_ask_units(PART_ask_part_of_object(member)); };
    frame->options.first_object = object;
    UI_DIRR__take_object(frame, object);
    // Cleared before UI_DIRR__set_sense_from_pick, which toggles it; otherwise the sense of an
    // earlier pick would carry over.
    frame->reverse = false;
    // Of the work part's own objects, only the prototype can be followed, whatever unit the assembly has.
    const bool is_own = PART_ask_part_of_object(frame->constraint_tag[0]) == CONTEXT_ask_work_part();
    // A prototype from a part in other units than the occurrence's is given up for the occurrence,
    // unless it belongs to the work part.
    if (!is_own && units_of(frame->constraint_tag[0]) != units_of(object)) frame->constraint_tag[0] = object;
    if (UI_DIRR__is_curve_or_edge(object)) UI_DIRR__set_sense_from_pick(frame, object);
    if (RM_ask_entity_type(object) == RM_csys) UI_DIRR__take_axis_from_pick(frame, object);
    UI_DIRR__create_vector(frame);
}

int UI_DIRR__process_selection_external(Frame* frame, tag_t object, const int kind[]) {
    // Picking a solid that isn't loaded loads it and removes its highlight. It does not count as a
    // pick for the direction, so the frame stays unchanged.
    if (kind[0] == RM_drafting_symbol && kind[1] == RM_unloaded_solid) {
        DMV_facet_load_solid(object);
        DSS_HILT_unhighlight_object(object);
        return 0;
    }
    // waits must be worked out before take_point, which fills slot 0 and would make a first point
    // look like a second.
    const bool point = kind[0] == RM_point, waits = point && !frame->constraint_tag[0];
    if (point)
        take_point(frame, object);
    else
        infer_from(frame, object);
    // Once the callback has run, the mask closes: to nothing after a second point, to deselection
    // after another object. A first point leaves it open so that the second can be picked.
    if (!waits && frame->callback_invoked && frame->selection)
        frame->selection->mask = point ? 0 : GIT_GCB_SINGLE_DESELECTION;
    return 0;
}

int UI_DIRR__process_selection(Frame* frame) {
    int kind[2];
    const tag_t object = UI_DIRR__get_selected_object(frame, frame->selection, kind);
    return object ? UI_DIRR__process_selection_external(frame, object, kind) : 0;
}

// ---- The other methods ----
static void end_picking(Frame* frame) {
    // Narrows picking in the dialog alone, where the chosen object can then just be deselected.
    if (frame->toolkit_mode == UI_DIRR_TOOLKIT_DIALOG && frame->selection_active)
        frame->selection->mask = GIT_GCB_SINGLE_DESELECTION;
}

// The shared course of the picking methods: find a new object, trace it, create from it, then end
// picking. No new object means no change and a result of 0; name and before_tag serve the trace
// only.
static int create_from_pick(Frame* frame, const char* name, const char* before_tag, void (*create)(Frame*, tag_t)) {
    const tag_t object = ask_picked(frame);
    UI_DIRR__trace("%s, frame = %p%s %u\n", name, static_cast<void*>(frame), before_tag, object);
    if (!object) return 0;
    create(frame, object);
    end_picking(frame);
    return 0;
}

int UI_DIRR__select_datum_axis(Frame* frame) {
    return create_from_pick(frame, "UI_DIRR__select_datum_axis", "\n daxis =", UI_DIRR__create_datum_axis_external);
}
int UI_DIRR__select_datum_plane(Frame* frame) {
    return create_from_pick(frame, "UI_DIRR__select_datum_plane", "\n dplane =", UI_DIRR__create_datum_plane_external);
}
int UI_DIRR__select_edge_curve_axis(Frame* frame) {
    return create_from_pick(frame, "UI_DIRR__select_edge_curve_axis", ", edge/curve/axis is",
                            UI_DIRR__create_edge_curve_axis_external);
}
int UI_DIRR__select_face_or_plane(Frame* frame) {
    return create_from_pick(frame, "UI_DIRR__select_face_or_plane", "\n tag =", [](Frame* frame, tag_t object) {
        if (!UI_DIRR__is_planar_object(object)) {
            // UI_DIRR__process_nonplanar_face reads the constraint, so the object must be taken
            // first. The creation below takes it once more, but surface_point survives from here.
            UI_DIRR__take_object(frame, object);
            UI_DIRR__process_nonplanar_face(frame);
        }
        UI_DIRR__create_on_face_or_plane_external(frame, object);
    });
}
int UI_DIRR__select_on_curve(Frame* frame) {
    return create_from_pick(frame, "UI_DIRR__select_on_curve", ", curve is", [](Frame* frame, tag_t curve) {
        // Stored before the creation, which may take the curve's parameter from it. The list can't
        // be empty here, since an object was found in it.
        frame->pick_point = frame->selection->selected.back().point;
        UI_DIRR__create_on_curve_external(frame, curve);
    });
}

int UI_DIRR__select_surface(Frame* frame) {
    const tag_t face = ask_picked(frame);
    UI_DIRR__trace("UI_DIRR__select_surface, frame = %p\n face tag = %u\n", static_cast<void*>(frame), face);
    if (!face) return 0;
    // Works on a copy that starts from the last u and v, so a failed check leaves the frame's
    // values as they were.
    double parms[] = {frame->u, frame->v};
    try {
        UI_UTIL_ask_face_parms_of_last_selection(frame, parms);
    } catch (const Error::Exception& error) {
        // A surface that fails its checks is explained to the user and its code is returned,
        // before the face is taken. Other errors go on to the caller.
        if (error.GetCode() != UI_UTIL_surface_fails_checks) throw;
        UIFW_show_message(error.what());
        return error.GetCode();
    }
    frame->u = parms[0];
    frame->v = parms[1];
    UI_DIRR__take_object(frame, face);
    UI_DIRR__create_on_surface(frame);
    // Picking goes on when no vector resulted, unlike in create_from_pick, which ends it in any
    // case.
    if (frame->vector) end_picking(frame);
    return 0;
}

// ---- Objects that the host has had picked ----
void UI_DIRR__create_datum_axis_external(Frame* frame, tag_t axis) {
    UI_DIRR__take_object(frame, axis);
    frame->face_point_face = frame->face_point_curve = NULL_TAG;
    // An axis has no alternatives. With both at 0, stepping to the next or previous solution stays
    // at 0.
    frame->num_solutions = frame->solution = 0;
    frame->reverse = false;
    UI_DIRR__create_datum_axis(frame);
}

void UI_DIRR__create_datum_plane_external(Frame* frame, tag_t plane) {
    UI_DIRR__take_object(frame, plane);
    frame->face_point_face = frame->face_point_curve = NULL_TAG;
    UI_DIRR__create_datum_plane(frame);
}

void UI_DIRR__create_edge_curve_axis_external(Frame* frame, tag_t object) {
    // Axis objects have no picked end that could set the sense, so they leave before that step.
    if (UI_DIRR__is_axis_object(object)) return UI_DIRR__create_datum_axis_external(frame, object);
    UI_DIRR__take_object(frame, object);
    frame->face_point_curve = object;
    frame->reverse = false;
    UI_DIRR__set_sense_from_pick(frame, object);
    UI_DIRR__create_edge_curve(frame);
}

void UI_DIRR__create_on_curve_external(Frame* frame, tag_t curve) {
    UI_DIRR__take_object(frame, curve);
    frame->reverse = false;
    frame->curve_index = 0;
    // With an object in slot 1 the pick does not set the curve parameter.
    if (!frame->constraint_tag[1]) UI_DIRR__take_curve_parameter_from_pick(frame);
    UI_DIRR__create_on_curve(frame);
}

void UI_DIRR__create_on_face_external(Frame* frame, tag_t face) {
    UI_DIRR__take_object(frame, face);
    frame->face_point_face = face;
    frame->face_point_curve = NULL_TAG;
    // Comes after UI_DIRR__take_object, which sets the number of constraints to one and would undo
    // the addition.
    if (frame->point_given && frame->given_point) UI_DIRR__take_second(frame, frame->given_point);
    UI_DIRR__create_face(frame);
}

void UI_DIRR__create_on_face_or_plane_external(Frame* frame, tag_t object) {
    (UI_DIRR__is_planar_object(object) ? UI_DIRR__create_datum_plane_external : UI_DIRR__create_on_face_external)(
        frame, object);
}
