// Whether the constraints are enough for the method, and else what the user is asked for next.
#include "src/csys/internal.h"
#include "widgetry/dialogs/message.h"

using namespace csys;
using enum UI_XFORM_constraint_t;
using enum UI_XFORM_csys_cond_t;

namespace {

constexpr char x_point[] = "Specify the X-axis point", y_point[] = "Specify the Y-axis point";
constexpr char x_axis[] = "Specify X-axis", y_axis[] = "Specify Y-axis", z_axis[] = "Specify Z-axis";
constexpr char perpendicular_point[] = "Specify point perpendicular to curve";
constexpr char new_origin[] = "Specify the new CSYS origin by point selection or delta values";
constexpr char origin_vector[] = "Specify a vector to define origin";
constexpr char second_plane[] = "Select second planar object (normal defines Y-axis)";
constexpr char another_curve[] = "Select another edge or curve";

// What both evaluations share. The ways to ask for more all answer that the set is incomplete.
struct Evaluation {
    // The frame has to stay the first member: the initializers below run in declaration order and
    // read through it, and evaluate() fills it by position. The slot types are copied once, so a
    // later change to the frame's slots would not show in a, b or c.
    Frame* const frame;
    const Method method = frame->options.method;
    const Type a = frame->constraint_types[0], b = frame->constraint_types[1], c = frame->constraint_types[2];
    const bool inferred = method == UI_XFORM_METHOD_Inferred;

    // The result can be dropped where just the prompt is wanted, as Classic does for a lone
    // reference_csys, which is complete and still gets one.
    State ask_point(const char* text) const {
        frame->point_prompt = nat110(text);
        return incomplete;
    }
    State ask_vector(const char* text) const {
        frame->vector_prompt = nat110(text);
        return incomplete;
    }
    // Writes to the prompt area at once and then clears show_prompts, whereas ask_point and
    // ask_vector leave that flag as it was.
    State cue(const char* text) const {
        mtPromptArea(nat110(text));
        frame->show_prompts = false;
        return incomplete;
    }
    State keep_prompt(const char* text) const {  // for the dialog to show
        frame->show_prompts = false;
        UI_XFORM__set_prompt(frame, false, nat110(text));
        return incomplete;
    }

    // The order within slots 0 and 1 is free, but slot 2 is not looked at: vector, point matches
    // begins_with(point, vector), while point, none, vector does not.
    bool begins_with(Type one, Type other) const { return (a == one && b == other) || (a == other && b == one); }
    bool begins_with_plane_and_vector() const { return begins_with(vector, plane) || begins_with(vector, planar_face); }
    // Differs from allows() when the user chose some other method: under OriginXY, may_be(CSYS) is
    // false but allows(PlaneVector) is true. Under Inferred both come down to whether the wanted
    // method is enabled.
    bool may_be(Method wanted) const {  // it is the method, or can be inferred
        return method == wanted || (inferred && UI_XFORM__method_is_enabled(frame, wanted));
    }
    // Only what the menu has is inferred.
    bool allows(Method wanted) const { return !inferred || UI_XFORM__method_is_enabled(frame, wanted); }

    State with_one_curve() const { return may_be(UI_XFORM_METHOD_CSYS) ? complete : ask_point(perpendicular_point); }
    // Shared by both rule sets, and it sets no prompt when the answer is incomplete.
    State with_three() const {
        const int points = count_slots(frame, point);
        // Most of these count types wherever they sit: a point with two vectors, or with two
        // lines, is enough, but point, vector, line counts one of each and stays incomplete. The
        // last two tests depend on slots: a reference must be in slot 0, and planar, vector, point
        // must come in exactly that order.
        const bool enough = points == 3 || count_planar_slots(frame) == 3 ||
                            (points == 1 && (count_slots(frame, vector) == 2 || count_slots(frame, line) == 2)) ||
                            (a == reference_csys && points == 2) || (is_planar(a) && b == vector && c == point);
        return enough ? complete : incomplete;
    }
};

// Nothing here is virtual: evaluate() is instantiated with this type, so its with_one and with_two
// are bound at compile time, while with_one_curve and with_three come from the base.
struct InBlocks : Evaluation {
    State with_one() const {
        // The single constraint need not be in slot 0, so the first filled slot is asked for
        // instead of reading a.
        const Type only = ask_first_type(frame);
        if (is_any_of(only, csys_object, absolute, view, dynamic_csys)) return complete;
        if (only == point) return with_one_point();
        if (only == vector) return with_one_vector();
        if (is_planar(only)) return with_one_plane();
        if (only == curve) return with_one_curve();
        if (only == line)
            return method == UI_XFORM_METHOD_PointCurve ? ask_point(perpendicular_point)
                                                        : keep_prompt("Select a point or another linear edge or curve");
        // An offset_point without its reference also ends here, incomplete and without a new
        // prompt.
        if (only != reference_csys || method == UI_XFORM_METHOD_EulerTaitBryanAngles) return incomplete;
        // A reference is enough by itself unless the offset is to be given by a point, which then
        // is the second constraint.
        return frame->offset_by_point ? ask_point(new_origin) : complete;
    }
    State with_one_point() const {
        if (method == UI_XFORM_METHOD_OriginXY) return ask_point(x_point);
        if (is_any_of(method, UI_XFORM_METHOD_OffsetCSYS, UI_XFORM_METHOD_EulerTaitBryanAngles))
            return cue("Select a coordinate system");
        if (method == UI_XFORM_METHOD_XYOrigin) return ask_vector(x_axis);
        if (method == UI_XFORM_METHOD_ZX) return ask_vector(z_axis);
        // Unlike keep_prompt, this leaves show_prompts alone. Methods not named above, such as
        // ZXOrigin, get no new prompt.
        if (inferred) UI_XFORM__set_prompt(frame, false, nat110("Select a curve, edge, or point"));
        return incomplete;
    }
    State with_one_vector() const {
        if (is_any_of(method, UI_XFORM_METHOD_XY, UI_XFORM_METHOD_XYOrigin)) return ask_vector(y_axis);
        if (method == UI_XFORM_METHOD_PlaneVector) return cue("Select a planar object");
        // ZX can start from either side: a vector first leads to the request for a point, a point
        // first to the one for the Z-axis, and with_two accepts the pair in both orders.
        return method == UI_XFORM_METHOD_ZX ? ask_point(x_point) : incomplete;
    }
    State with_one_plane() const {
        if (method == UI_XFORM_METHOD_PlaneVector) return ask_vector(origin_vector);
        if (method == UI_XFORM_METHOD_ThreePlanes) return cue(second_plane);
        // One planar object completes the set under CSYS, and under Inferred if CSYS is enabled.
        // So the request for another one below is reached only when inferring with CSYS disabled.
        if (may_be(UI_XFORM_METHOD_CSYS)) return complete;
        if (inferred) {
            keep_prompt("Select another planar object");
            // Has to follow keep_prompt, which clears the flag.
            frame->show_prompts = true;
        }
        return incomplete;
    }

    State with_two() const {
        // Reads slots 0 and 1, so the tests here are about position, unlike with_one. A point and
        // a vector are enough for ZX; other methods still need a second axis.
        if (begins_with(point, vector)) return may_be(UI_XFORM_METHOD_ZX) ? complete : ask_vector(y_axis);
        if (begins_with(reference_csys, offset_point)) {
            // The offset fields are filled from the point before the answer is given, except for
            // the Euler method, which is complete without that.
            if (method != UI_XFORM_METHOD_EulerTaitBryanAngles) fill_offset_fields(frame);
            return complete;
        }
        // Two directions give the axes but no origin, so the methods that take an explicit origin
        // wait for it.
        if (begins_with(vector, vector)) return is_origin_with_axes(method) ? incomplete : complete;
        // A plane and a planar face count alike, so a mixed pair gets here too.
        if (count_planar_slots(frame) == 2)
            return keep_prompt("Select third planar object (intersection defines CSYS origin)");
        if (begins_with_plane_and_vector()) {
            // This applies when the planar object is in slot 0. With the vector first, only
            // allows() decides.
            const bool lacks_point = is_planar(a) && is_plane_with_axis(method);
            return !lacks_point && allows(UI_XFORM_METHOD_PlaneVector) ? complete : incomplete;
        }
        if (begins_with(point, point))
            return method == UI_XFORM_METHOD_OriginXY ? ask_point(y_point) : keep_prompt("Specify a third point");
        // When inferring with PointCurve disabled, a point and a line cannot be used as they are,
        // so another curve is requested.
        if (begins_with(point, line)) return allows(UI_XFORM_METHOD_PointCurve) ? complete : keep_prompt(another_curve);
        if (begins_with(point, curve)) return allows(UI_XFORM_METHOD_PointCurve) ? complete : incomplete;
        if (begins_with(line, line)) {
            if (method == UI_XFORM_METHOD_XYOrigin) return incomplete;
            return allows(UI_XFORM_METHOD_XY) ? complete : keep_prompt("Select a point");
        }
        // Two constraints can leave a gap: line, none, point has a count of 2 but matches none of
        // the pairs above, because begins_with does not see slot 2.
        return c == point && is_any_of(line, a, b) ? keep_prompt(another_curve) : cue("Select another point");
    }
};

// Has the same shape as InBlocks but other answers: dynamic_csys is not accepted alone, and a lone
// reference is complete whatever offset_by_point says.
struct Classic : Evaluation {
    State with_one() const {
        const Type only = ask_first_type(frame);
        if (is_any_of(only, csys_object, absolute, view)) return complete;
        if (only == point) return with_one_point();
        if (is_planar(only)) return with_one_plane();
        if (only == curve) return with_one_curve();
        if (only == line)
            return method == UI_XFORM_METHOD_PointCurve ? ask_point(perpendicular_point)
                                                        : cue("Select another linear edge or curve");
        if (only == vector) {
            if (method == UI_XFORM_METHOD_PlaneVector) return cue("Select a planar object");
            return method == UI_XFORM_METHOD_ZX ? ask_point(x_point) : incomplete;
        }
        if (only == reference_csys) {
            // The new origin is optional here, so the prompt is set but its incomplete is dropped.
            ask_point(new_origin);
            return complete;
        }
        if (only == offset_point) {
            frame->prompt = nat110("Select existing CSYS followed by offset point");
            frame->show_prompts = true;
        } else {
            trace("Debug Error \n");
        }
        return incomplete;
    }
    State with_one_point() const {
        if (method == UI_XFORM_METHOD_OriginXY) return ask_point(x_point);
        if (method == UI_XFORM_METHOD_OffsetCSYS) return cue("Select a coordinate system");
        if (method == UI_XFORM_METHOD_XYOrigin) return ask_vector(x_axis);
        // XYOrigin has already returned, so this covers ZXOrigin, ZYOrigin and ZX.
        if (is_origin_with_axes(method) || method == UI_XFORM_METHOD_ZX) return ask_vector(z_axis);
        return cue("Select two more points or a coordinate system");
    }
    State with_one_plane() const {
        // PlaneXPoint asks for the X-axis and PlaneYaxisPoint for the Y-axis; no other method gets
        // here.
        if (is_plane_with_axis(method)) return ask_vector(method == UI_XFORM_METHOD_PlaneXPoint ? x_axis : y_axis);
        if (method == UI_XFORM_METHOD_ThreePlanes) return cue(second_plane);
        if (may_be(UI_XFORM_METHOD_CSYS)) return complete;
        if (method == UI_XFORM_METHOD_PlaneVector) ask_vector(origin_vector);
        UI_XFORM__set_prompt(frame, true, nat110("Specify a vector or select a planar object"));
        return incomplete;
    }

    State with_two() const {
        if (begins_with(point, vector)) {
            if (may_be(UI_XFORM_METHOD_ZX)) return complete;
            ask_vector(method == UI_XFORM_METHOD_ZXOrigin ? x_axis : y_axis);
            if (!is_origin_with_axes(method) && method != UI_XFORM_METHOD_XY) return incomplete;
        }
        if (begins_with(reference_csys, offset_point)) {
            fill_offset_fields(frame);
            return complete;
        }
        // The method is not consulted for these pairs, whereas InBlocks holds back two vectors for
        // the methods with an explicit origin.
        if (begins_with(vector, vector) || begins_with(point, line)) return complete;
        if (count_planar_slots(frame) == 2)
            return cue("Select third planar object (intersection will define CSYS origin)");
        if (begins_with_plane_and_vector()) {
            // The plane gives the normal and the vector an axis, so what remains is the origin.
            // This asks for it only if the planar object is in slot 0.
            if (is_planar(a) && is_plane_with_axis(method)) return ask_point("Specify point to project as origin");
            return allows(UI_XFORM_METHOD_PlaneVector) ? complete : incomplete;
        }
        if (begins_with(point, point))
            return method == UI_XFORM_METHOD_OriginXY ? ask_point(y_point) : cue("Specify a third point");
        if (begins_with(point, curve)) return allows(UI_XFORM_METHOD_PointCurve) ? complete : incomplete;
        // Two lines give directions, and the methods with an explicit origin still need a point.
        if (begins_with(line, line)) return is_origin_with_axes(method) ? ask_point("Specify CSYS origin") : complete;
        return cue("Select another point");
    }
};

// A count of 0 must be handled by the caller, since anything other than 1 or 2 goes to with_three.
template <class Rules> State evaluate(Frame* frame) {
    // The inner braces initialize the Evaluation base, whose remaining members then derive from
    // the frame.
    const Rules rules{{frame}};
    if (frame->num_constraints == 1) return rules.with_one();
    return frame->num_constraints == 2 ? rules.with_two() : rules.with_three();
}

}  // namespace

UI_XFORM_csys_cond_t UI_XFORM__evaluate_block_constraints(UI_XFORM_frame_s* frame) {
    if (frame->num_constraints) return evaluate<InBlocks>(frame);
    // With nothing selected there is no rule to run, so just the prompts are switched off.
    frame->show_prompts = false;
    return incomplete;
}

UI_XFORM_csys_cond_t UI_XFORM__evaluate_constraints(UI_XFORM_frame_s* frame) {
    if (frame->num_constraints) return evaluate<Classic>(frame);
    // With nothing selected, the frame's general prompt is put up again.
    mtPromptArea(frame->prompt);
    return incomplete;
}
