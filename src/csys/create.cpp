// From a complete set of constraints to a transform. references.cpp has those that start from a coordinate system.
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "scriptrec/direction.h"
#include "scriptrec/point.h"
#include "scriptrec/scalar.h"
#include "scriptrec/update.h"
#include "scriptrec/xforms.h"
#include "src/csys/internal.h"
#include "widgetry/dialogs/cue.h"
#include "widgetry/dialogs/status.h"

using namespace csys;
using namespace OrvaneOpen;
using QDS::Math::Point3, QDS::Math::Transform;

// ---- What all creations share ----
void UI_XFORM__delete_xform(UI_XFORM_frame_s* frame) {
    // Taken out of the frame before it is deleted, so nothing that runs during the deletion finds
    // it there.
    const tag_t xform = std::exchange(frame->xform, NULL_TAG);
    if (!frame->block_mode) frame->csys = NULL_TAG;
    // The transform under edit is let go by the frame but not deleted, as the coordinate system
    // being edited still uses it.
    if (xform == frame->edited_xform || !TAG_ask_pointer_of_tag(xform)) return;
    JAM_log_failure(Update.AddToDeleteList(xform));
    // Outside block mode the deletion is carried out at once; in block mode the transform stays on
    // the delete list and no update is run here.
    if (!frame->block_mode) JAM_log_failure(UPDATE_do_delete_no_update());
}

tag_t csys::take_input(Frame* frame, int slot) {
    // A reference into the frame, so the assignment below changes the slot itself.
    tag_t& object = frame->constraint_objects[slot];
    const tag_t input = bring_into_part(frame, object);
    // In slot 0 a component's object may give way to its prototype. Whatever looks at the slot
    // later, such as fix_in_work_part, then sees the prototype.
    if (slot == 0 && frame->options.use_component_part && input == OCC_ask_prototype_of_occ(object)) object = input;
    return input;
}

// What is made of nothing was given in the displayed part, and a caller who wants coordinates wants no ties to others.
static void fix_in_work_part(Frame* frame) {
    if (!frame->xform || !CONTEXT_ask_in_context()) return;
    const tag_t first = frame->constraint_objects[0];
    // Counts null objects, not empty slots: absolute and view fill slot 0 with a type alone, so
    // all three objects are null.
    const bool of_nothing = std::ranges::count(frame->constraint_objects, NULL_TAG) == UI_XFORM_NUM_SLOTS;
    // Only the object in slot 0 decides this.
    const bool is_foreign = first && PART_ask_part_of_object(first) != CONTEXT_ask_work_part();
    if (!of_nothing && !(is_foreign && frame->options.associativity == UI_XFORM_coordinates_only)) return;
    // Ties are cut before the place is changed below. A transform made from a foreign object ends
    // here with its ties gone and its place kept.
    if (SO_is_so(frame->xform)) ERROR_raise_if(SmartObject.RemoveParameters.journalled(frame->xform));
    if (!of_nothing) return;
    // Origin and axes both come from this one value, read before the first change, so the second
    // call does not depend on what the first did.
    const Transform place = to_work_space(XFORM_ask_value(frame->xform));
    ERROR_raise_if(Xform.SetOrigin.journalled(frame->xform, place.origin));
    ERROR_raise_if(Xform.SetOrientation.journalled(frame->xform, place.axes));
}

void UI_XFORM__update_after_create(UI_XFORM_frame_s* frame, bool ready) {
    // Set before the callback at the end, which can then rely on the transform being there.
    frame->creation_state = State::created;
    // Comes before the coordinate system is made and the callback is invoked, so both get the
    // final place.
    fix_in_work_part(frame);
    if (frame->block_mode) {
        const Method method = frame->options.method;
        // These two methods show their name alone, even if a status text was given.
        const bool alone = is_any_of(method, UI_XFORM_METHOD_AbsoluteCSYS, UI_XFORM_METHOD_CSYSView);
        const std::string name = ask_method_name(method);
        MT_show_state(alone || frame->creation_text.empty() ? name : qdUIbuildCue(name, frame->creation_text));
        if (ready) show_ready_prompt(frame);
    } else {
        make_csys_and_report_origin(frame);
    }
    UI_XFORM__invoke_csys_callback(frame);
}

// What only yields coordinates may stand on anything, however late that is updated.
static SO_update_option_t ask_update_option(const Frame* frame) {
    const bool has_smart_input =
        std::ranges::any_of(frame->constraint_objects, SO_is_so) || SO_is_so(frame->reference_csys);
    // Both conditions are needed: a caller who keeps associativity gets the option he set, smart
    // inputs or not.
    const bool is_late = frame->options.associativity == UI_XFORM_coordinates_only && has_smart_input;
    return is_late ? SO_after_modeling : frame->options.update_option;
}

void csys::create(Frame* frame, const std::string& status, const std::function<tag_t()>& make_xform, bool ready) {
    if (frame->xform) UI_XFORM__delete_xform(frame);
    frame->creation_state = State::incomplete;
    // The option is swapped in the frame itself for the time of the creation; the new value is
    // worked out before the exchange stores it.
    const SO_update_option_t callers = std::exchange(frame->options.update_option, ask_update_option(frame));
    const int error = ERROR_catch(source, [&] {
        frame->xform = make_xform();
        // Put back before UI_XFORM__update_after_create, so the callback finds the caller's option
        // and not the temporary one.
        frame->options.update_option = callers;
        frame->creation_text = status;
        // A null transform without an error shows no message. The state stays incomplete, from
        // which evaluate_and_create concludes that the pick must go.
        if (frame->xform) UI_XFORM__update_after_create(frame, ready);
        return 0;
    });
    // Needed a second time, for a creation that raised an error before it reached the first.
    frame->options.update_option = callers;
    if (!error) return;
    // The error may have come after the transform was made, for instance from the callback, so
    // there may be something to delete and a created state to take back.
    UI_XFORM__delete_xform(frame);
    frame->creation_state = State::incomplete;
    refuse(nat110("Unable to create CSYS due to error:") + (" " + ERROR_decode(error)));
}

// ---- The creations. Their numbers are slots. ----
namespace {

struct Creations {
    // Each creation hands a function to csys::create, which runs it after the old transform is
    // gone and the update option is swapped. So inputs are fetched inside these functions and not
    // ahead of them.
    Frame* const frame;
    const Method method = frame->options.method;
    const SO_update_option_t& option = frame->options.update_option;  // changes for the time of a creation
    const double scale = frame->dynamic_scale;

    tag_t input(int slot) const { return take_input(frame, slot); }
    tag_t direction(int slot) const {
        // Vectors can be used as they are, but a line has to be made into a direction first, with
        // the sense kept for its slot.
        if (frame->constraint_types[slot] != Type::line) return input(slot);
        tag_t made;
        if (const int error = JAUTL_DIRECTION_COLLECTION_create_direction_linear_object(
                ask_part(frame), input(slot), frame->constraint_senses[slot], option, &made))
            ERROR_raise(error, source, __LINE__, "Error creating dirr");
        return hold(frame, made);
    }

    void three_points() const {
        if (method != UI_XFORM_METHOD_PQR)
            return create(frame, nat110("CSYS through three points"), [&] {
                return make(frame, XformCollection.CreateThroughPoints, input(0), input(1), input(2), option, scale);
            });
        create(frame, localize("PQRXFormFrameStatus", "CSYS through pqr"), [&] {
            // Packs both choices into one number from 0 to 5: axis 1 for q with r set gives 2 * 1
            // + 1 = 3. The loader for editing takes it apart again by division and remainder, 3 /
            // 2 = 1 and 3 % 2 = 1.
            const int q = std::clamp(frame->pqr_q_axis, 0, 2), order = 2 * q + frame->pqr_r_axis[q];
            return make(frame, XformCollection.CreatePQR, input(0), input(1), input(2), order, option, scale);
        });
    }
    void three_planes() const {
        create(frame, nat110("CSYS through the normal vectors of two planes/faces"), [&] {
            const auto plane = [&](int slot) { return UI_XFORM__make_plane(frame, input(slot), false); };
            // Declared one after the other, which fixes the order in which the planes are made;
            // C++ leaves the order of evaluating function arguments open.
            const tag_t x = plane(0), y = plane(1), third = plane(2);
            return make(frame, XformCollection.CreateFromThreePlanes, x, y, third, option, scale);
        });
    }
    // With a Z-axis, that is the first of the two.
    void point_and_two_directions(int origin) const {
        // The two slots beside the origin, in rising order: 1 and 2 for origin 0, 0 and 2 for
        // origin 1, 0 and 1 for origin 2.
        const int first = origin == 0 ? 1 : 0, second = origin == 2 ? 1 : 2;
        const auto by = [&](const auto& operation, const char* status, int one, int other) {
            create(frame, nat110(status), [&] {
                return make(frame, operation, input(origin), direction(one), direction(other), option, scale);
            });
        };
        // Both methods with a Z-axis hand over the slots swapped, as their operations are given X
        // or Y before Z.
        if (method == UI_XFORM_METHOD_ZXOrigin)
            by(XformCollection.CreateFromOriginXZ, "CSYS through a point and Z,X direction", second, first);
        else if (method == UI_XFORM_METHOD_ZYOrigin)
            by(XformCollection.CreateFromOriginYZ, "CSYS through a point and Z,Y direction", second, first);
        else
            by(XformCollection.CreateFromOriginXY, "CSYS through a point and X,Y direction", first, second);
    }
    void plane_direction_and_point() const {
        create(frame, nat110("CSYS on plane with X-direction and projected origin"), [&] {
            const bool with_x = method == UI_XFORM_METHOD_PlaneXPoint;
            // The two flips cancel each other: the normal is reversed if exactly one of them is
            // set.
            return make(frame, with_x ? XformCollection.CreateOnPlaneWithX : XformCollection.CreateOnPlaneWithY,
                        input(0), input(1), input(2), frame->reverse_normal != frame->plane_flipped, option, scale);
        });
    }

    void two_directions() const {
        create(frame, nat110("CSYS through X,Y direction"), [&] {
            return make(frame, XformCollection.CreateFromDirections, direction(0), direction(1), option, scale);
        });
    }
    void plane_and_direction(int vector) const {
        create(frame, nat110("CSYS through a plane and a direction"), [&] {
            // The pair stands in slots 0 and 1, so the partner of either is 1 minus its slot. This
            // holds because of_two turns away anything in slot 2.
            return make(frame, XformCollection.CreateFromPlaneAndDirection, input(1 - vector), input(vector), option,
                        scale);
        });
    }
    void z_axis_and_x_point(int point) const {
        create(frame, "", [&] {
            return make(frame, XformCollection.CreateFromXPointAndZ, input(point), input(1 - point), option);
        });
    }
    void perpendicular_to_curve(int point) const {
        create(frame, "", [&] {
            // The pick was kept as seen on the screen and is taken to work space before a point is
            // made of it.
            const Point3 near = to_work_space({frame->pick_position}).origin;
            const auto scalar = [&](double value) {
                return make(frame, ScalarCollection.CreateScalarFromValue, value, SCALAR_no_dimension, option);
            };
            // The scalars are made in the order z, y, x, whatever order the point takes them in.
            const tag_t z = scalar(near.z), y = scalar(near.y), x = scalar(near.x);
            const tag_t help = make(frame, PointCollection.CreatePointFromScalars, x, y, z, option);
            return make(frame, XformCollection.CreatePerpendicularToCurve, input(point), help, input(1 - point),
                        option);
        });
    }

    void from_object(int slot) const {
        create(frame, "", [&] { return create_xform_of_object(frame, frame->constraint_objects[slot]); });
    }
    void from_nothing(const ScaledXformCreator<>& operation, const char* prompt) const {
        // The last argument holds back the ready prompt, since a prompt of its own follows.
        create(
            frame, "", [&] { return make(frame, operation, option, scale); }, false);
        // Only after success, so a failure does not invite the user to use something that was not
        // made.
        if (frame->xform) UI_XFORM__set_prompt(frame, true, nat110(prompt));
    }

    // ---- Which of them ----
    void of_three() const {
        const auto [a, b, c] = frame->constraint_types;
        const int points = count_slots(frame, Type::point);
        if (points == 3) return three_points();
        if (count_planar_slots(frame) == 3) return three_planes();
        // Two of a kind are required: a point with one vector and one line matches nothing, and
        // the state then stays as it was.
        if (points == 1 && (count_slots(frame, Type::vector) == 2 || count_slots(frame, Type::line) == 2))
            return point_and_two_directions(find_slot(frame, Type::point));
        // The one set of three tied to fixed slots: plane, vector, point.
        if (is_planar(a) && b == Type::vector && c == Type::point) plane_direction_and_point();
    }
    void of_two() const {
        const auto [a, b, c] = frame->constraint_types;
        // A pair must fill slots 0 and 1; with one of them in slot 2 nothing is made.
        if (c != Type::none) return;
        const int point = find_slot(frame, Type::point), vector = find_slot(frame, Type::vector);
        if (a == b && is_any_of(a, Type::vector, Type::line)) return two_directions();
        // In the methods with an axis, plane and vector are not enough and wait for the point as
        // the third.
        if (vector >= 0 && count_planar_slots(frame) && !is_plane_with_axis(method)) return plane_and_direction(vector);
        if (has_reference_and_point(frame)) return create_from_reference_and_point(frame);
        if (point >= 0 && vector >= 0) return z_axis_and_x_point(point);
        // The partner of the point: with the point in slot 1 it is a, with the point in slot 0 it
        // is b.
        if (point >= 0 && is_any_of(point ? a : b, Type::line, Type::curve)) perpendicular_to_curve(point);
    }
    void of_one() const {
        // Read once, before a creation can change the slots. A lone point, vector or line matches
        // none of the branches and makes nothing.
        const Type only = ask_first_type(frame);
        if (is_planar(only) || is_any_of(only, Type::csys_object, Type::curve)) from_object(find_slot(frame, only));
        if (only == Type::absolute) from_nothing(XformCollection.CreateAbsolute, "Use absolute CSYS");
        if (only == Type::view) from_nothing(XformCollection.CreateFromCurrentView, "Use CSYS of the current view");
        if (only == Type::dynamic_csys) UI_XFORM__create_dynamic_csys(frame);
        if (only == Type::reference_csys) create_from_reference(frame);
    }
};

}  // namespace

void UI_XFORM__construct_xform_elem(UI_XFORM_frame_s* frame) {
    trace("UI_XFORM__construct_xform_elem\n");
    // A standing transform is not built again. Callers that want a new one first bring the state
    // back, by evaluating or by removing a constraint.
    if (frame->creation_state == State::created) return;
    const Creations creations{frame};
    if (frame->num_constraints == 1)
        creations.of_one();
    else if (frame->num_constraints == 2)
        creations.of_two();
    else if (frame->num_constraints == 3)
        creations.of_three();
}

static void construct_of_nothing(Frame* frame, Type type) {
    UI_XFORM__add_constraint(frame, type, NULL_TAG, 0);
    // remove_constraint deletes a transform only in the created state; this also covers one that
    // was loaded for editing.
    if (frame->xform) UI_XFORM__delete_xform(frame);
    // Leads to of_one only if slot 0 is the one filled slot.
    UI_XFORM__construct_xform_elem(frame);
    if (frame->xform) show_ready_prompt(frame);
}
void UI_XFORM__absolute_csys_option(UI_XFORM_frame_s* frame) { construct_of_nothing(frame, Type::absolute); }
void UI_XFORM__csys_of_curview_option(UI_XFORM_frame_s* frame) { construct_of_nothing(frame, Type::view); }
