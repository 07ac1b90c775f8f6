// The three slots, and what may join those that are filled.
#include "src/csys/internal.h"
#include "viewkit/so_temp.h"

using namespace csys;
using enum UI_XFORM_constraint_t;

// Keeps the three slots of the frame and decides which type of constraint may join those already
// filled. Adding empties the slot first, and emptying a filled one resets its type, object and
// sense, lowers the count and drops a created transform. Whether a type may join is asked
// separately through UI_XFORM__constraint_is_valid, which leaves it to judge to choose a rule by
// method and count. The rules look at the position of a type as well as its presence, so the order
// of the slots matters.
int csys::count_slots(const Frame* frame, Type type) { return std::ranges::count(frame->constraint_types, type); }
int csys::count_planar_slots(const Frame* frame) { return std::ranges::count_if(frame->constraint_types, is_planar); }
// Answers the lowest slot of this type, or -1, which callers must test before using it as an
// index.
int csys::find_slot(const Frame* frame, Type type) {
    for (int slot = 0; slot < UI_XFORM_NUM_SLOTS; ++slot)
        if (frame->constraint_types[slot] == type) return slot;
    return -1;
}
// A lone constraint need not stand in slot 0, so the slots are searched.
Type csys::ask_first_type(const Frame* frame) {
    for (const Type type : frame->constraint_types)
        if (type != none) return type;
    return none;
}
bool csys::is_slot(int index) { return ERROR_check(index >= 0 && index < UI_XFORM_NUM_SLOTS, source, "index < 3"); }

void UI_XFORM__add_constraint(UI_XFORM_frame_s* frame, UI_XFORM_constraint_t type, tag_t object, int index) {
    if (!is_slot(index)) return;
    // Keeps the count right on replacement: with three filled it goes from 3 to 2 and back to 3.
    UI_XFORM__remove_constraint(frame, index);
    // The type marks a slot as filled, since some constraints, such as absolute and view, come
    // with a null object.
    frame->constraint_types[index] = type;
    frame->constraint_objects[index] = hold(frame, object);
    ++frame->num_constraints;
}

void UI_XFORM__remove_constraint(UI_XFORM_frame_s* frame, int index) {
    // An empty slot is left alone, so removing twice lowers the count once and keeps the state.
    if (!is_slot(index) || frame->constraint_types[index] == none) return;
    frame->num_constraints = std::max(frame->num_constraints - 1, 0);
    // Must precede the reset below, which loses the object whose display is to go.
    if (frame->constraint_types[index] == Type::vector) SO_temp_display_delete(frame->constraint_objects[index]);
    frame->constraint_types[index] = none;
    frame->constraint_objects[index] = NULL_TAG;
    frame->constraint_senses[index] = false;
    if (frame->creation_state == State::created) UI_XFORM__delete_xform(frame);
    // Set even if there was no transform to delete, so callers that need the old state save it
    // beforehand.
    frame->creation_state = State::incomplete;
}

// ---- What may join. Point and vector blocks ask when their object stands in its slot already. ----
namespace {
// Both refused and ignored make the answer false, but only refused shows a message.
enum class Verdict { valid, refused, ignored };
}

static Verdict valid_if(bool holds) { return holds ? Verdict::valid : Verdict::refused; }

static Verdict judge_with_one(const Frame* frame, Type t) {
    const auto [a, b, c] = frame->constraint_types;
    const Method method = frame->options.method;
    if (is_any_of(a, csys_object, absolute, view, reference_csys, dynamic_csys) || method == UI_XFORM_METHOD_CSYS ||
        (a == point && is_any_of(t, point, line, vector, curve)) ||
        (is_any_of(point, b, c) && is_any_of(t, point, line)) || (b == point && t == curve) ||
        (a == curve && t == point) || (is_any_of(vector, a, b) && (is_planar(t) || t == vector)))
        return Verdict::valid;
    // A Z-axis with a point on X is a pair for one method only; in the others the pick is turned
    // down silently.
    if ((a == vector && t == point) || (b == point && t == vector))
        return method == UI_XFORM_METHOD_ZX ? Verdict::valid : Verdict::ignored;
    // For example, a line in slot 0 accepts a point or another line, while a vector falls through
    // to refused.
    return valid_if((is_any_of(line, a, b) && is_any_of(t, point, line)) ||
                    (is_any_of(vector, b, c) && is_any_of(t, point, vector)) ||
                    ((is_any_of(offset_point, a, b) || b == point) && t == reference_csys) ||
                    (is_planar(a) && t == vector) || (count_planar_slots(frame) && is_planar(t)));
}

static bool may_join_two(const Frame* frame, Type t) {
    const auto [a, b, c] = frame->constraint_types;
    const bool point_or_vector = is_any_of(t, point, vector), point_or_line = is_any_of(t, point, line);
    // A second vector from its block asks when it is already in slot 1, so two vectors count as
    // filled and this line lets it pass.
    return t == reference_csys || (is_any_of(vector, b, c) && point_or_vector) ||
           (a == vector && b == point && point_or_vector) || (a == line && b == line && point_or_vector) ||
           (a == point && is_any_of(line, b, c) && point_or_line) ||
           (is_any_of(line, a, b) && c == point && point_or_line) ||
           (a == point && is_any_of(b, line, curve) && is_any_of(t, line, curve)) ||
           (b == point && is_any_of(a, line, curve) && is_any_of(t, point, line, curve)) ||
           (a == reference_csys && is_any_of(b, point, offset_point) && t == point) ||
           (is_planar(t) && ((is_planar(a) && b == vector) || count_planar_slots(frame) == 2)) ||
           (t == point && count_slots(frame, point) == 2);
}

static bool may_replace_one_of_three(const Frame* frame, Type t) {
    const int points = count_slots(frame, point);
    // With all slots filled, a type may come only if the set already has it: three points take a
    // point, one point and two vectors take a point or a vector.
    if (points == 3) return t == point;
    if (points == 1 && count_slots(frame, vector) == 2) return is_any_of(t, point, vector);
    if (points == 1 && count_slots(frame, line) == 2) return is_any_of(t, point, line);
    return count_planar_slots(frame) == 3 && is_planar(t);
}

static Verdict judge(const Frame* frame, Type type) {
    if (frame->num_constraints > UI_XFORM_NUM_SLOTS) return Verdict::refused;
    // Here the number of filled slots plays no part, so plane, axis and point may come in whatever
    // order.
    if (is_plane_with_axis(frame->options.method)) return valid_if(is_planar(type) || is_any_of(type, point, vector));
    switch (frame->num_constraints) {
        case 1:
            return judge_with_one(frame, type);
        case 2:
            return valid_if(may_join_two(frame, type));
        case 3:
            return valid_if(may_replace_one_of_three(frame, type));
        default:
            return Verdict::valid;
    }
}

bool UI_XFORM__constraint_is_valid(UI_XFORM_frame_s* frame, UI_XFORM_constraint_t type) {
    const Verdict verdict = judge(frame, type);
    if (verdict == Verdict::refused) refuse("The selected constraint is not valid or supported.");
    return verdict == Verdict::valid;
}
