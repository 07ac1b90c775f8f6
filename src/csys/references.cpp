// Dynamic, Offset CSYS and the angles: what is placed from another coordinate system.
#include "modelstore/exp_text.h"
#include "modelstore/object_facts.h"
#include "modelstore/unmodified.h"
#include "numerix/wcs.h"
#include "scriptrec/offset.h"
#include "scriptrec/xforms.h"
#include "spacework/csystem.h"
#include "src/csys/internal.h"
#include "viewkit/dss_hilt.h"

using namespace csys;
using namespace OrvaneOpen;
using QDS::Math::Point3, QDS::Math::Transform;

// Places a new coordinate system relative to a reference, by a dragged placement, by three angles
// or by an offset point with angles. The reference is either one the user selected or a fixed one
// made here at the WCS or at the absolute origin, and set_reference() records it in the frame.
// Each entry function passes create() a status text and a builder, and the builders get their
// parent from make_parent(). The turned and offset builders also read second_reference and the
// angle scalars, so these must be filled first.
static constexpr int no_intermediate_csys = 670955;

// ---- The reference ----
void csys::set_reference(Frame* frame, tag_t csys) {
    frame->reference_csys = hold(frame, csys);
    // The origin is kept in displayed coordinates, as UI_XFORM__ask_seen_place() gives it.
    // Clearing the reference puts it back to the zero point.
    frame->dynamic_origin = csys ? UI_XFORM__ask_seen_place(csys).origin : Point3();
}

bool csys::has_reference_and_point(const Frame* frame) {
    // Exactly these two constraints count: a third one of another type makes the answer false.
    return frame->num_constraints == 2 && count_slots(frame, Type::reference_csys) &&
           count_slots(frame, Type::offset_point);
}

// The result is in displayed coordinates; without the WCS it is the identity, the absolute origin
// with unturned axes.
static Transform ask_fixed_place(bool at_wcs) { return at_wcs ? Transform{wcs.origin, wcs.axes} : Transform(); }

// Makes the same place twice: once in work space as the reference that the result is built upon,
// and once in the root part, in displayed coordinates, as a temporary object for the user to see.
void UI_XFORM__CreateFixedCsys(UI_XFORM_frame_s* frame, bool at_wcs) {
    const Transform seen = ask_fixed_place(at_wcs), place = to_work_space(seen);
    set_reference(frame, make(frame, CoordinateSystemCollection.CreateFixed, place.origin, place.axes, true));
    // Removes the one shown before. Its tag is about to be overwritten, and after that nothing
    // here could find the object to delete it.
    UI_XFORM__ShowHideHiddenCsys(frame, false);
    const PART_unmodified unmodified(CONTEXT_ask_root_part());
    ERROR_raise_if(
        SO_create_fixed(CONTEXT_ask_root_part(), CSYSTEM_value_s{seen.origin, seen.axes}, &frame->hidden_csys));
    UI_XFORM__ShowHideHiddenCsys(frame, true);
}

void UI_XFORM__ShowHideHiddenCsys(UI_XFORM_frame_s* frame, bool show) {
    // Hiding takes the tag out of the frame before anything else, so that the frame does not keep
    // the tag of a deleted object.
    const tag_t tag = show ? frame->hidden_csys : std::exchange(frame->hidden_csys, NULL_TAG);
    auto* copy = TAG_ask<QDS::CSYSTEM>(tag);
    if (!copy) return;
    const PART_unmodified unmodified(tag);
    RM_facts(tag).transient = true;
    copy->SetInternal(!show);
    copy->SetBlanked(!show);
    if (show) return DSS_HILT_highlight_object(tag);
    DSS_HILT_unhighlight_object(tag);
    OM_delete_object(copy);  // at once: by the next update, that would modify the displayed part
}

// What the user has chosen in place of a selected one goes into the slot, too.
static void choose_reference(Frame* frame, UI_XFORM_reference_t choice) {
    const int slot = find_slot(frame, Type::reference_csys);
    // A fixed choice makes a new reference and stores it in the slot if there is one. A selected
    // one goes the other way, from the slot to the reference, and an empty slot leaves the
    // reference as it was.
    if (choice != UI_XFORM_FROM_SELECTED) {
        UI_XFORM__CreateFixedCsys(frame, choice == UI_XFORM_FROM_WCS);
        if (slot >= 0) frame->constraint_objects[slot] = frame->reference_csys;
    } else if (slot >= 0 && frame->constraint_objects[slot]) {
        set_reference(frame, frame->constraint_objects[slot]);
    }
}

// One of the user's own is never referred to directly, so that it can be exchanged in one place.
static tag_t make_parent(Frame* frame) {
    const bool in_first_slot = frame->constraint_objects[0] == frame->reference_csys;
    const tag_t csys = in_first_slot ? take_input(frame, 0) : bring_into_part(frame, frame->reference_csys);
    // Internal objects serve as the parent directly. For one of the user's own, a relative
    // transform with zero offset, unturned axes and scale 1 is made, and on it an intermediate
    // system that coincides with the user's. Later objects depend on this one alone.
    if (!TAG_ask<QDS::CSYSTEM>(csys) || SO_IsSoInternal(csys)) return csys;
    // An object that is not smart has no update option to pass on, so it gets the one for
    // modeling.
    const SO_update_option_t option = SO_is_so(csys) ? SO_ask_update_option(csys) : SO_within_modeling;
    const tag_t part = ask_part(frame);
    tag_t step = NULL_TAG, intermediate = NULL_TAG;
    // The second creation needs the step from the first and is skipped if that fails; either
    // failure raises the same error.
    if (XformCollection.CreateRelative.journalled(part, csys, {}, {}, option, 1, &step) ||
        CoordinateSystemCollection.CreateCartesian.journalled(part, hold(frame, step), option, &intermediate))
        ERROR_raise(no_intermediate_csys, source, __LINE__,
                    "Intermediate CSYS failed to be created for Dynamic Selected CSYS or Offset Selected CSYS.");
    return hold(frame, intermediate);
}

static std::vector<tag_t> ask_angles(const Frame* frame) {
    return {frame->options.angle_scalars.begin(), frame->options.angle_scalars.end()};
}

// ---- Dynamic ----
static tag_t make_dynamic(Frame* frame) {
    const tag_t part = ask_part(frame), reference = frame->reference_csys;
    const SO_update_option_t option = frame->options.update_option;
    const double scale = frame->dynamic_scale;
    Transform place{frame->placement_origin, frame->placement_matrix};
    tag_t made = NULL_TAG;
    int error;
    // The WCS is not taken as a parent: the result is then placed by plain origin and axes, as
    // without a reference.
    if (reference && reference != wcs.csys) {
        // Expresses the placement in the axes of the reference. With an unturned reference at (10,
        // 0, 0) and a placement at (12, 5, 0), both in work space, the relative origin is (2, 5,
        // 0).
        place = to_work_space(UI_XFORM__ask_seen_place(reference)).inverse()(to_work_space(place));
        error = XformCollection.CreateRelative.journalled(part, make_parent(frame), place.origin, place.axes, option,
                                                          scale, &made);
    } else {
        if (frame->constraint_objects[0]) place = to_work_space(place);  // else that is done after the creation
        error = XformCollection.CreateTransform.journalled(part, place.origin, place.axes.x, place.axes.y, option,
                                                           scale, &made);
    }
    ERROR_check(!error, source, "err == 0");
    return hold(frame, made);
}

int UI_XFORM__create_dynamic_csys(UI_XFORM_frame_s* frame) {
    create(frame, nat110("CSYS defined by dynamics"), [&] { return make_dynamic(frame); });
    return 0;
}

// ---- By angles ----
static tag_t make_turned(Frame* frame) {
    return make(frame, XformCollection.CreateByAngles, make_parent(frame),
                bring_into_part(frame, frame->second_reference), frame->euler_sequence, ask_angles(frame),
                frame->options.update_option, frame->dynamic_scale);
}
static std::string ask_turned_status() {
    return localize("EulerTaitBryanXFormFrameStatus", "CSYS defined by rotation");
}

int UI_XFORM__create_euler_tait_bryan_angles_csys(UI_XFORM_frame_s* frame) {
    create(frame, ask_turned_status(), [&] { return make_turned(frame); });
    return 0;
}

// ---- Offset ----
static tag_t make_offset(Frame* frame) {
    if (!frame->reference_csys) ERROR_internal(source, __LINE__, "Missing reference csys");
    return make(frame, XformCollection.CreateOffset, make_parent(frame), NULL_TAG,
                bring_into_part(frame, frame->second_reference), ask_angles(frame),
                frame->options.offset_rotation_option, frame->options.update_option, frame->dynamic_scale);
}
static std::string ask_offset_status() { return nat110("CSYS origin defined by a point"); }

int UI_XFORM__create_offset_csys(UI_XFORM_frame_s* frame) {
    create(frame, ask_offset_status(), [&] { return make_offset(frame); });
    return 0;
}

static UI_XFORM_reference_t ask_offset_reference(const Frame* frame) {
    // Inferred has its reference among the constraints, so the choice stored for offsets does not
    // apply to it.
    return frame->options.method == UI_XFORM_METHOD_Inferred ? UI_XFORM_FROM_SELECTED : frame->offset_reference;
}

// Replaces the texts in the options by the evaluated values of the scalars, so a formula typed by
// the user comes back as a number.
static void write_values_back(Frame* frame) {
    for (int axis = 0; axis < 3; ++axis) {
        *ask_delta_texts(frame)[axis] = EXP_format_value(SCALAR_ask_double(frame->options.delta_scalars[axis]));
        *ask_angle_texts(frame)[axis] = EXP_format_value(SCALAR_ask_double(frame->options.angle_scalars[axis]));
    }
}

void UI_XFORM__create_offset_csys_from_deltas(UI_XFORM_frame_s* frame) {
    const UI_XFORM_reference_t choice = ask_offset_reference(frame);
    if (choice == UI_XFORM_FROM_SELECTED && !frame->reference_csys) return;
    // The order matters: the reference first, then the scalars, then the point made from the
    // deltas, because make_offset() reads all of them from the frame.
    create(frame, ask_offset_status(), [&] {
        if (choice != UI_XFORM_FROM_SELECTED) choose_reference(frame, choice);
        update_offset_scalars(frame);
        UI_XFORM__get_rotation_scalars(frame);
        const auto [x, y, z] = frame->options.delta_scalars;
        frame->second_reference =
            make(frame, OffsetCollection.CreateRectangularOffset, x, y, z, frame->options.update_option);
        // If the first constraint is the offset point, it now has to name the point just made, not
        // the earlier one.
        if (frame->constraint_types[0] == Type::offset_point) frame->constraint_objects[0] = frame->second_reference;

        const tag_t xform = make_offset(frame);
        if (frame->options.method == UI_XFORM_METHOD_OffsetCSYS) write_values_back(frame);
        // A result placed from the WCS is cut off from its parameters after creation; results from
        // the other two choices keep theirs.
        if (choice == UI_XFORM_FROM_WCS) ERROR_raise_if(SmartObject.RemoveParameters.journalled(xform));
        return xform;
    });
}

// ---- From the constraints ----
void csys::create_from_reference(Frame* frame) {
    choose_reference(frame, UI_XFORM_FROM_SELECTED);
    const Method method = frame->options.method;
    // In block mode the delta fields already give the offset, so the system can be made at once.
    // Inferred and the angles method still need a point from the user, as does every method
    // outside block mode.
    if (frame->block_mode && !is_any_of(method, UI_XFORM_METHOD_Inferred, UI_XFORM_METHOD_EulerTaitBryanAngles))
        UI_XFORM__create_offset_csys_from_deltas(frame);
    else
        UI_XFORM__set_prompt(frame, false, nat110("Specify offset point"));
}

void csys::create_from_reference_and_point(Frame* frame) {
    const bool turned = frame->options.method == UI_XFORM_METHOD_EulerTaitBryanAngles;
    // The angles method has a reference choice of its own. For the others the stored choice counts
    // in block mode, and outside it the selected system is used.
    const UI_XFORM_reference_t choice = turned              ? frame->euler_reference
                                        : frame->block_mode ? ask_offset_reference(frame)
                                                            : UI_XFORM_FROM_SELECTED;
    create(frame, turned ? ask_turned_status() : ask_offset_status(), [&] {
        choose_reference(frame, choice);
        // Requires a constraint of type offset_point, because the slot is used as an index without
        // a test.
        frame->second_reference = frame->constraint_objects[find_slot(frame, Type::offset_point)];
        if (!turned) return make_offset(frame);
        // Fills in missing angle scalars and leaves existing ones alone; make_turned() passes all
        // three on.
        UI_XFORM__get_euler_rotation_scalars(frame);
        return make_turned(frame);
    });
}

// Shows the picked point as deltas along the axes of the reference. For a reference at (1, 0, 0)
// turned by 90 degrees about Z, a point at (1, 3, 0) lies 3 along its X axis, so the fields get 3,
// 0 and 0. Both constraint types must have a slot.
void csys::fill_offset_fields(Frame* frame) {
    const tag_t point = frame->constraint_objects[find_slot(frame, Type::offset_point)];
    const tag_t selected = frame->constraint_objects[find_slot(frame, Type::reference_csys)];
    const UI_XFORM_reference_t choice = frame->offset_reference;
    // Other kinds of object may stand in the point's slot; the fields are then left as they are.
    if (!frame->block_mode || RM_ask_entity_type(point) != RM_point) return;
    if (choice == UI_XFORM_FROM_SELECTED && !selected) return;
    const Transform from = choice == UI_XFORM_FROM_SELECTED ? UI_XFORM__ask_seen_place(selected)
                                                            : ask_fixed_place(choice == UI_XFORM_FROM_WCS);
    const Point3 local = to_work_space(from).inverse()(ask_work_point(point));
    const double deltas[] = {local.x, local.y, local.z};
    for (int axis = 0; axis < 3; ++axis)
        if (UI_XFORM_field* field = frame->delta_fields[axis]) field->SetText(std::to_string(deltas[axis]));
}
