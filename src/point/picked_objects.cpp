// Which objects may be picked, and which object a pick or a snap stands for.
#include "corebase/scope.h"
#include "modelaid/pick_queries.h"
#include "notework/splarc.h"
#include "qdutilsint/drafting/drf_pick.h"
#include "qdutilsint/links/interpart_selection.h"
#include "src/point/common.h"
#include "widgetry/gestures/git.h"
#include "widgetry/selection/sel_scope.h"
#include "widgetry/windows/uipos.h"

using QDS::UI::Comp::InterpartSOUtilities;

// ---- Filters ----
int UI_POINT__filter_cb(tag_t* object, int types[], void* data, QDUI_selection_s* selection) {
    // As_procedure passes the frame through `data`, so every filter handed to it must treat that
    // pointer as a UI_POINT_frame_s.
    auto* frame = static_cast<UI_POINT_frame_s*>(data);
    UI_POINT__trace("UI_POINT__filter_cb\n");
    // Refused before any other test, so neither the interpart filter nor the client's callback
    // sees a display object that the frame doesn't allow.
    if (types[0] == RM_display_object && !frame->allow_display_objects) return 0;
    bool accept = true;
    // The interpart filter can only veto, by setting `accept` to false. An unresolved BY_TOGGLE is
    // treated like COPY here, whatever the toggle says at the moment.
    if (frame->interpart_mode == UI_POINT_INTERPART_BY_TOGGLE || frame->interpart_mode == UI_POINT_INTERPART_COPY)
        InterpartSOUtilities::SelectionFilter(selection, *object, &accept);
    if (!accept) return 0;

    // Exactly 1 means accepted; every other answer is traced and turned into 0. The client's
    // callback therefore runs only on objects that have passed here, so it can narrow the choice
    // but not widen it. Its own answer is returned unchanged, and as it gets the address of the
    // tag, it may put another object in place.
    int status = POINT_filter_object(frame, *object, types);
    if (status != 1) {
        UI_POINT__trace("POINT_filter_object returned %d\n", status);
        status = 0;
    } else if (frame->filter_cb) {
        UI_POINT__trace("invoking filter callback on object %u...\n", *object);
        status = frame->filter_cb(object, types, frame->filter_data, selection);
    } else {
        UI_POINT__trace("fP->options.filter_cb is NULL\n");
    }
    UI_POINT__trace("status: %d\n", status);
    return status;
}

int UI_POINT__center_pt_filter_cb(tag_t* object, int types[], void* frame, QDUI_selection_s* selection) {
    UI_POINT__trace("UI_POINT__center_pt_filter_cb, pF = %p\n", frame);
    const int kind = ANN_SPLARC_ask_curve_type(*object);
    // A true arc passes at once, while a curve that may be an arc needs the further test of
    // drf_Pick_FilterArcs. Being an arc is not enough: the common filter still has the last word,
    // so the frame's own limits hold for centers too.
    const bool is_arc =
        kind == ANN_true_arc || (kind == ANN_maybe_arc && drf_Pick_FilterArcs(object, types, frame, selection));
    return is_arc ? UI_POINT__filter_cb(object, types, frame, selection) : 0;
}

int UI_POINT__intersect_filter_cb(tag_t* object, int types[], void* frame, QDUI_selection_s* selection) {
    // An unassociated object can't take part in an intersection, and is turned away before the
    // common filter runs.
    if (PICKING_facts().unassociated.contains(*object)) return 0;
    return UI_POINT__filter_cb(object, types, frame, selection);
}

static SEL_filter_procedure_t as_procedure(UI_POINT_frame_s* frame, UI_POINT_filter_fn_t filter) {
    // The lambda copies the frame's pointer, not the frame, so the frame must outlive the
    // procedure's use by the selection.
    return [=](SEL_selected_object_s* object, QDUI_selection_s* selection) {
        const tag_t given = object->tag;
        // The filter gets a copy of type and subtype, so what it writes there is lost. What it
        // writes to the tag stays.
        int types[] = {object->type, object->subtype};
        const int answer = filter(&object->tag, types, frame, selection);
        // A filter may swap the object. Type and subtype would then still describe the old one, so
        // they are asked again, even if the answer is a refusal.
        if (object->tag != given) SEL_ask_entity_type_and_subtype(object->tag, &object->type, &object->subtype);
        return answer;
    };
}
void UI_POINT__set_filter(UI_POINT_frame_s* frame, UI_POINT_filter_fn_t filter) {
    // Takes the place of the filter set before, so a method with a filter of its own must call
    // this after UI_POINT__clear_selection, which puts the common filter back.
    frame->selection->filter_procedure = as_procedure(frame, filter);
}
void UI_POINT__filter_snaps(UI_POINT_frame_s* frame) {
    // Snaps get the common filter, whichever filter UI_POINT__set_filter has given to picks.
    frame->selection->snap_client.filter = as_procedure(frame, UI_POINT__filter_cb);
}

// ---- Objects of other parts ----
static UI_POINT_interpart_t resolved(UI_POINT_interpart_t mode) {
    // The toggle is read at each call, so with BY_TOGGLE two calls may answer differently.
    if (mode != UI_POINT_INTERPART_BY_TOGGLE) return mode;
    return SEL__ask_associative_interpart_toggle() ? UI_POINT_INTERPART_COPY : UI_POINT_INTERPART_NONE;
}
void UI_POINT__resolve_interpart_mode(UI_POINT_frame_s* frame) {
    // Freezes the mode: once BY_TOGGLE has become COPY or NONE, a later change of the toggle no
    // longer reaches this frame.
    frame->interpart_mode = resolved(frame->interpart_mode);
}

tag_t UI_POINT__interpart_copy(UI_POINT_frame_s* frame, tag_t object) {
    // The object itself comes back when there is nothing to copy, and ask_stand_in recognizes this
    // by comparing tags.
    if (!frame->selection || frame->in_dialog || resolved(frame->interpart_mode) != UI_POINT_INTERPART_COPY ||
        !InterpartSOUtilities::IsInterpartTag(frame->selection, object))
        return object;
    // `lent` must be built before the assignment below, while application_data still holds the
    // host's value.
    const QDS::Meanwhile lent(frame->selection->application_data);
    if (frame->in_point_block) frame->selection->application_data = frame;  // where it is the host's
    return InterpartSOUtilities::DoInterPartCopy(frame->selection, frame, object, true, false);
}

static tag_t ask_stand_in(UI_POINT_frame_s* frame, tag_t picked) {
    if (!picked) return NULL_TAG;
    // The order matters: the scope is adjusted first, because the interpart test and the
    // lightweight replacement must work on the adjusted object. A copy is returned as it is,
    // without the lightweight step.
    const tag_t object = SEL_adjust_for_context_scope(picked);
    if (const tag_t copy = UI_POINT__interpart_copy(frame, object); copy != object) return copy;
    return frame->replace_lightweight ? OCC_replace_lw_solid_occ_with_lw_rep_occ_if_required(object) : object;
}

// ---- Picks ----
tag_t UI_POINT__get_selection_object(UI_POINT_frame_s* frame, SEL_selected_object_s* type_out) {
    UI_POINT__trace("UI_POINT__get_selection_object\n");
    const bool any = frame->selection && !frame->selection->selected.empty();
    // The latest pick counts. With no selection or an empty one this is a default object, whose
    // tag goes through ask_stand_in like any other.
    SEL_selected_object_s picked = any ? frame->selection->selected.back() : SEL_selected_object_s();
    if (const tag_t object = ask_stand_in(frame, picked.tag); object != picked.tag) {
        picked.tag = object;
        SEL_ask_entity_type_and_subtype(object, &picked.type, &picked.subtype);
    }
    if (type_out) *type_out = picked;
    UI_POINT__trace("UI_POINT__get_selection_object, object = %u\n", picked.tag);
    return picked.tag;
}

// ---- Snaps ----
// The place is found again on the stand-ins, which may be more exact than what the user saw.
static const INFER_PT_data_s* replace_snap_objects(UI_POINT_frame_s* frame, int count) {
    if (!frame->selection || !GIT_ask_snap_data(frame->selection)) return nullptr;
    // Works on a copy and stores it at the end, so the selection's snap changes in one go.
    INFER_PT_data_s snap = frame->selection->gesture.snap;
    bool replaced = false;
    for (int i = 0; i < std::ssize(snap.objects); ++i) {
        const tag_t seen = SEL_adjust_for_context_scope(snap.objects[i]);
        snap.objects[i] = i < count ? ask_stand_in(frame, seen) : seen;
        // Compared with `seen`, not with the original tag, so a mere change of scope doesn't cause
        // a new snap.
        replaced |= snap.objects[i] != seen;
    }
    const auto type = static_cast<INFER_PT_type_e>(snap.type);
    if (const auto again =
            replaced ? INFER_PT_snap(type, snap.objects[0], snap.point, snap.objects[1]) : std::nullopt) {
        snap.point = again->point;
        snap.u = again->u;
        snap.v = again->v;
        // Derived from the point, so it has to follow the new point or the two would disagree.
        snap.position = MAP_abs_to_vdc(snap.vseq, snap.point);
    }
    // The answer points into the selection's own gesture, so it is not the caller's to free, and
    // the next snap overwrites it.
    return &(frame->selection->gesture.snap = snap);
}

static SEL_selected_object_s describe(const INFER_PT_data_s* snap, int which) {
    // No snap and an empty slot both give a default object, so callers need no test of their own.
    return snap && snap->objects[which] ? SEL_make_selected_object(snap->objects[which]) : SEL_selected_object_s();
}

tag_t UI_POINT__get_toolbar_infer_object(UI_POINT_frame_s* frame, SEL_selected_object_s* type_out,
                                         const INFER_PT_data_s** snap_data) {
    const INFER_PT_data_s* snap = replace_snap_objects(frame, 1);
    const SEL_selected_object_s object = describe(snap, 0);
    if (type_out) *type_out = object;
    if (snap_data) *snap_data = snap;
    UI_POINT__trace("UI_POINT__get_toolbar_infer_object, object = %u\n", object.tag);
    return object.tag;
}

void UI_POINT__get_toolbar_infer_2objects(UI_POINT_frame_s* frame, tag_t objects[2], SEL_selected_object_s types_out[2],
                                          const INFER_PT_data_s** snap_data) {
    const INFER_PT_data_s* snap = replace_snap_objects(frame, 2);
    // Both entries of `objects` are written, even when the snap has one object or there is no
    // snap. `types_out` and `snap_data` may be null.
    for (const int which : {0, 1}) {
        const SEL_selected_object_s object = describe(snap, which);
        objects[which] = object.tag;
        if (types_out) types_out[which] = object;
        UI_POINT__trace("UI_POINT__get_toolbar_infer_2objects, object = %u\n", object.tag);
    }
    if (snap_data) *snap_data = snap;
}

void UI_POINT__refresh_toolbar_infer_object(UI_POINT_frame_s* frame) {
    UI_POINT__get_toolbar_infer_object(frame, nullptr, nullptr);
}
