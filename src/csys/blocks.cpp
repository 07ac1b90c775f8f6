// What the dialog's plane, point and vector blocks hand in, and starting afresh.
#include "scriptrec/update.h"
#include "spacework/csystem.h"
#include "src/csys/internal.h"
#include "viewkit/dss_temp.h"
#include "viewkit/so_temp.h"

using namespace csys;

// Turns what is picked in the plane, point and vector blocks into constraints in the frame's three
// slots and, once these suffice, into a transform. The block handlers share one path: an empty
// pick clears the slot, another is stored and checked, and what passes reaches
// evaluate_and_create. A stored pick that fails its check is taken out again by give_up. The steps
// talk through creation_state in the frame, so its old value must be read before a constraint is
// removed.
static bool is_within_slots(int index) { return index >= 0 && index < UI_XFORM_NUM_SLOTS; }

static void tell_that_it_is_gone(Frame* frame, State before) {
    if (!frame->block_mode && before != State::incomplete) UI_XFORM__invoke_csys_callback(frame);
}
static bool clear_slot(Frame* frame, int index) {
    // Read first, since removing a filled slot sets the state to incomplete and the callback would
    // then not be told.
    const State before = frame->creation_state;
    UI_XFORM__remove_constraint(frame, index);
    tell_that_it_is_gone(frame, before);
    return true;
}
static bool give_up(Frame* frame, int index) {
    UI_XFORM__remove_constraint(frame, index);
    // Removing a filled slot has already dropped a created transform; this covers an empty slot,
    // where remove_constraint returns early.
    if (frame->creation_state == State::created) UI_XFORM__delete_xform(frame);
    frame->creation_state = State::incomplete;
    return false;
}

// The same object again makes the transform anew, since it may have been turned over meanwhile.
static bool evaluate_and_create(Frame* frame, int index, bool changed) {
    frame->creation_state = UI_XFORM__evaluate_block_constraints(frame);
    // Too few constraints are no failure: the pick stays in its slot and the answer is true.
    if (frame->creation_state != State::complete) return true;
    // For an unchanged object the old transform is only taken out of the frame here, so the next
    // line finds nothing to delete and the old one goes on the delete list after its successor is
    // built.
    const tag_t previous = changed ? NULL_TAG : std::exchange(frame->xform, NULL_TAG);
    if (frame->xform) UI_XFORM__delete_xform(frame);
    UI_XFORM__construct_xform_elem(frame);
    if (previous && previous != frame->edited_xform)
        JAM_log_failure(OrvaneOpen::Update.AddToDeleteList.journalled(previous));
    // A creation that fails leaves the state incomplete, and then the pick that led to it is
    // removed.
    return frame->creation_state != State::incomplete || give_up(frame, index);
}

bool UI_XFORM_ProcessPlaneBlock(UI_XFORM_frame_s* frame, tag_t plane, int index, UI_XFORM_base_method_t method) {
    if (!frame || !is_within_slots(index)) return false;
    if (!plane) return clear_slot(frame, index);
    // Asked before the plane is stored, so a refusal leaves the slots as they were.
    if (!UI_XFORM__constraint_is_valid(frame, Type::plane)) return false;
    const bool changed = plane != frame->constraint_objects[index];
    if (changed) UI_XFORM__add_constraint(frame, Type::plane, plane, index);

    if (method == UI_XFORM_METHOD_ThreePlanes)
        if (const Finding finding = check_against_planes(frame, plane, index); finding != Finding::fine) {
            const char* key = finding == Finding::parallel_planes ? "ValidateForThreePlanesData_Para"
                                                                  : "ValidateForThreePlanesData_Intersection";
            refuse(
                QDS::System::L10N::Localize("ui_xform_block", key, ask_text(finding), "Edit-Datum CSYS").to_locale());
            return give_up(frame, index);
        }
    // Slot 1 holds the axis in these methods. A new plane may rule out an axis chosen earlier, so
    // the axis is checked again, but it is the plane that is given up.
    const tag_t axis = frame->constraint_objects[1];
    if (is_plane_with_axis(method) && frame->num_constraints > 1 && axis && !validate_vector(frame, axis, 1, true))
        return give_up(frame, index);
    return evaluate_and_create(frame, index, changed);
}

bool UI_XFORM__process_point_block(UI_XFORM_frame_s* frame, tag_t point, int index) {
    // An index out of range moves to the nearest slot, 5 to 2 and -1 to 0, where the other two
    // blocks answer false.
    index = std::clamp(index, 0, UI_XFORM_NUM_SLOTS - 1);
    if (!point) return clear_slot(frame, index);
    UI_XFORM__add_constraint(frame, Type::point, point, index);
    if (!UI_XFORM__validate_point(frame, point, index)) return give_up(frame, index);
    // Done after the check, which knows it as a plain point, and before the evaluation, which sees
    // the new type.
    if (frame->num_constraints == 2 && frame->constraint_types[0] == Type::reference_csys)
        frame->constraint_types[index] = Type::offset_point;
    return evaluate_and_create(frame, index, true);
}

bool UI_XFORM__process_vector_block(UI_XFORM_frame_s* frame, tag_t direction, int index) {
    if (!is_slot(index)) return false;
    if (!direction) return clear_slot(frame, index);
    const bool changed = direction != frame->constraint_objects[index];
    if (changed) UI_XFORM__add_constraint(frame, Type::vector, direction, index);
    if (!validate_vector(frame, direction, index, false)) return give_up(frame, index);
    // remove_constraint takes this display away when the slot is emptied.
    if (frame->options.method == UI_XFORM_METHOD_Inferred) UI_XFORM__display_temp_dirr(direction, true);
    return evaluate_and_create(frame, index, changed);
}

void UI_XFORM__process_deselection(UI_XFORM_frame_s* frame, tag_t object) {
    const State before = frame->creation_state;
    const auto& objects = frame->constraint_objects;
    if (const auto found = std::ranges::find(objects, object); found != objects.end())
        UI_XFORM__remove_constraint(frame, static_cast<int>(found - objects.begin()));
    if (object == frame->reference_csys) frame->reference_csys = NULL_TAG;
    // What remains may still suffice: without its point, a set of two vectors and a point leaves
    // two directions.
    frame->creation_state = UI_XFORM__evaluate_block_constraints(frame);
    if (frame->creation_state == State::complete)
        UI_XFORM__construct_xform_elem(frame);
    else
        tell_that_it_is_gone(frame, before);
}

int UI_XFORM__display_temp_dirr(tag_t direction, bool display) {
    const int label = DSS_TEMP_new_label(), type = RM_ask_entity_type(direction);
    if (!is_any_of(type, int{RM_direction}, int{RM_axis}, int{RM_datum_axis}))
        ERROR_internal(source, __LINE__, "Invalid class %d for object %u\n", type, direction);
    const DSS_TEMP_label labelled(label);
    if (!display)
        SO_temp_display_delete(direction);
    else if (type == RM_direction)
        UI_DIRR_display_temp_dirr(direction, NULL_TAG);
    else
        AXIS_temp_display(direction);
    return label;
}

// ---- Starting afresh. Transform and coordinate system are let go, not deleted: they may be a result of Apply. ----
static void forget(Frame* frame) {
    frame->temp_group_label = 0;
    // Cleared ahead of the loop, because remove_constraint deletes a created transform that the
    // frame still names.
    frame->xform = frame->csys = frame->reference_csys = frame->second_reference = NULL_TAG;
    for (int slot = 0; slot < UI_XFORM_NUM_SLOTS; ++slot) UI_XFORM__remove_constraint(frame, slot);
    frame->options.delta_scalars = frame->options.angle_scalars = {};
    frame->creation_state = State::incomplete;
    frame->dynamic_origin = {};
}

void UI_XFORM__reinit_block_data(UI_XFORM_frame_s* frame) {
    forget(frame);
    if (frame->block_mode && frame->reset_dialog) frame->reset_dialog();
}

void UI_XFORM__reinitialize_data(UI_XFORM_frame_s* frame) {
    if (frame->block_mode) return UI_XFORM__reinit_block_data(frame);
    forget(frame);
    UI_XFORM__ShowHideHiddenCsys(frame, false);
}
