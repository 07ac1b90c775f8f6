// Dragging objects and handles, and drawing strokes. The pointer owns the drag: each step goes to the selection whose
// turn it is then.
#include <cmath>

#include "application/window/drop.h"
#include "application/window/sentence.h"
#include "numerix/angles.h"
#include "viewkit/disp_obj.h"
#include "viewkit/dss_view.h"
#include "widgetry/session/answer.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;

namespace {
struct Drag {
    Manner manner;
    SEL_gesture_s begin;
    Place last;
};
}  // namespace
static std::optional<Drag> held;

static void take_hold(const Manner& manner, const SEL_gesture_s& begin, const Point3& at) {
    if (held && held->begin.object.tag && !TAG_ask_pointer_of_tag(held->begin.object.tag)) held.reset();  // it is gone
    if (held) throw UI_refused("The pointer still holds something; \"release\" lets it go.");
    deliver(begin);
    held = Drag{manner, begin, {at}};
}
static void take_hold(const Manner& manner, const SEL_selected_object_s& object) {
    const SEL_gesture_s begin = manner.gesture(SEL_DRAG_BEGIN, object);
    take_hold(manner, begin, begin.object.point);
}

static SEL_gesture_s step(const Drag& drag, int code, const Place& place) {
    SEL_gesture_s gesture = drag.manner.gesture(code, place);
    gesture.start = drag.begin.start;
    gesture.object = drag.begin.object;
    return gesture;
}
static void need_hold() {
    if (!held) throw UI_refused("The pointer holds nothing; \"hold\" takes an object or a handle.");
}
static void move_to(const Place& place) {
    deliver(step(*held, SEL_DRAG_MOVE, place));
    if (held) held->last = place;
}
static void let_go() {
    need_hold();
    const Drag drag = *std::exchange(held, std::nullopt);
    deliver(step(drag, SEL_DRAG_END, drag.last));
}

// A drag in one go ends where it has come to, also when a step is refused.
static void follow(const std::vector<Place>& path) {
    try {
        for (const Place& place : path)
            if (held) move_to(place);
    } catch (...) {
        if (const auto drag = std::exchange(held, std::nullopt))
            static_cast<void>(
                SEL_deliver(step(*drag, SEL_DRAG_END, drag->last)));  // the first refusal is the one to tell
        throw;
    }
    let_go();
}

// Owners measure how far the pointer has gone round the centre on the screen, whatever side they are seen from. They
// follow it from step to step, and would take the shorter way round after a long one.
static std::vector<Place> trace_arc(tag_t ball, tag_t view, double degrees) {
    constexpr double longest_step = 45;
    const Point3 centre = DISP_OBJ_ask_object(ball).place->origin;
    const Vector3 sight = DSS_VIEW_ask_3x3(view).z, offset = DISP_OBJ_ask_location_for_handle(ball, view) - centre;
    const Vector3 arm = offset - VEC3_dot(offset, sight) * sight;
    if (VEC3_mag(arm) <= VEC3_length_tolerance)
        throw UI_refused(OM_ask_user_name(ball) + " is seen in its centre; turn the view first.");
    const bool is_seen_from_behind = VEC3_dot(DISP_OBJ_ask_direction_for_handle(ball, view), sight) < 0;
    const Vector3 quarter = VEC3_cross(is_seen_from_behind ? -sight : sight, arm);
    const int steps = std::max(1, static_cast<int>(std::ceil(std::abs(degrees) / longest_step)));
    std::vector<Place> path;
    for (int i = 1; i <= steps; ++i) {
        const double angle = degrees * i / steps * QDS::Math::degree;
        path.push_back({centre + std::cos(angle) * arm + std::sin(angle) * quarter});
    }
    return path;
}
static std::vector<Place> trace_handle(tag_t handle, tag_t view, double amount) {
    const Vector3 direction = DISP_OBJ_ask_direction_for_handle(handle, view);
    if (direction == Vector3() || (DISP_OBJ_is_ball(handle) && !DISP_OBJ_ask_object(handle).place))
        throw UI_refused(OM_ask_user_name(handle) + " has no direction of its own; drag it \"to\" a place.");
    if (DISP_OBJ_is_ball(handle)) return trace_arc(handle, view, amount);
    constexpr double within_five_degrees = 0.9962;
    if (std::abs(VEC3_dot(direction, DSS_VIEW_ask_3x3(view).z)) >= within_five_degrees)
        throw UI_refused(OM_ask_user_name(handle) +
                         " is seen from its end; turn the view first, as by \"view isometric\".");
    return {{DISP_OBJ_ask_location_for_handle(handle, view) + amount * direction}};
}

// A handle may keep to its axis, or to a plane.
static void tell_where_it_went(tag_t handle, const Manner& manner, const Point3& wanted) {
    if (!TAG_ask_pointer_of_tag(handle) || !DISP_OBJ_is_handle(handle)) return;
    const std::string place = UI_write_place(DISP_OBJ_ask_location_for_handle(handle, manner.view));
    if (place != UI_write_place(wanted)) UI_print(OM_ask_user_name(handle) + " went to " + place + ".");
}

static double ask_way(tag_t arrow, tag_t view, const Point3& from, const Point3& wanted, double amount) {
    return VEC3_dot(DISP_OBJ_ask_location_for_handle(arrow, view) - from, 1 / amount * (wanted - from));
}
static double ask_turn(tag_t ball, tag_t view, const Point3& from, double degrees) {
    const Point3 centre = DISP_OBJ_ask_object(ball).place->origin;
    const Vector3 before = from - centre, after = DISP_OBJ_ask_location_for_handle(ball, view) - centre;
    const double sine = VEC3_dot(VEC3_cross(before, after), DISP_OBJ_ask_direction_for_handle(ball, view));
    const double turn = std::atan2(sine, VEC3_dot(before, after)) / QDS::Math::degree;
    return degrees + std::remainder(turn - degrees, 360);  // with the whole turns that the place doesn't show
}

// A drag goes in steps that suit the size on the screen, and some handles have limits.
static void tell_how_far_it_went(tag_t handle, tag_t view, const Point3& from, const Point3& wanted, double amount) {
    if (!amount || !TAG_ask_pointer_of_tag(handle) || !DISP_OBJ_is_handle(handle)) return;
    const bool is_ball = DISP_OBJ_is_ball(handle);
    const std::string went =
        UI_write_number(is_ball ? ask_turn(handle, view, from, amount) : ask_way(handle, view, from, wanted, amount));
    if (went != UI_write_number(amount))
        UI_print(OM_ask_user_name(handle) + (is_ball ? " turned by " : " went by ") + went +
                 ": a drag keeps to steps and limits. Its field takes exact numbers.");
}

static std::vector<Place> read_path(Sentence& sentence) {
    std::vector<Place> path;
    sentence.expect("to");
    do { path.push_back(sentence.place()); } while (sentence.take("to") || sentence.has_more());
    return path;
}

// Before the drag begins, so that a bad place changes nothing.
static void check(const Manner& manner, const std::vector<Place>& path) {
    for (const Place& place : path) manner.need_shown(place);
}

static void stroke(Sentence& sentence) {
    const Place from = sentence.place();
    const std::vector<Place> path = read_path(sentence);
    const Manner manner = sentence.manner();
    manner.need_shown(from);
    check(manner, path);
    take_hold(manner, manner.gesture(SEL_DRAG_BEGIN, Place{from.point}), from.point);
    follow(path);
}

static void drag(const UI_dialogs& dialogs, const UI_words& words) {
    if (drag_entry(dialogs, words)) return;
    Sentence sentence(words);
    if (sentence.take("from")) return stroke(sentence);
    const SEL_selected_object_s object = sentence.picked();
    const auto amount = sentence.take("by") ? std::optional(sentence.number()) : std::nullopt;
    std::vector<Place> path = amount ? std::vector<Place>() : read_path(sentence);
    const Manner manner = sentence.manner();
    if (amount) path = trace_handle(object.tag, manner.view, *amount);
    check(manner, path);
    const Point3 from = amount ? DISP_OBJ_ask_location_for_handle(object.tag, manner.view) : Point3();
    take_hold(manner, object);
    follow(path);
    if (amount)
        tell_how_far_it_went(object.tag, manner.view, from, path.back().point, *amount);
    else
        tell_where_it_went(object.tag, manner, path.back().point);
}

static void hold(const UI_dialogs&, const UI_words& words) {
    Sentence sentence(words);
    const SEL_selected_object_s object = sentence.picked();
    take_hold(sentence.manner(), object);
}

static void move(const UI_dialogs&, const UI_words& words) {
    need_hold();
    Sentence sentence(words);
    sentence.expect("to");
    const Place place = sentence.place();
    held->manner.modifier = sentence.manner().modifier;
    move_to(place);
    if (held) tell_where_it_went(held->begin.object.tag, held->manner, place.point);
}

static void list_handles(const UI_dialogs&, const UI_words&) {
    const tag_t view = DSS_VIEW_ask_work_view();
    const std::vector<tag_t> views = DSS_LYT_is_drawing() ? std::vector{view} : DSS_LYT_ask_views();
    std::vector<tag_t> handles = DISP_OBJ_ask_handles();
    std::erase_if(handles, [&](tag_t handle) {
        return std::ranges::none_of(views, [=](tag_t one) { return DISP_OBJ_is_shown(handle, one); });
    });
    if (handles.empty()) UI_print("There are no handles.");
    for (const tag_t handle : handles) {
        const std::string purpose = DISP_OBJ_ask_type_name(handle);
        UI_print("  " + OM_ask_user_name(handle) + " at " +
                 UI_write_point(DISP_OBJ_ask_location_for_handle(handle, view)) +
                 (purpose.empty() ? "" : ": " + purpose));
    }
}

static const UI_verb verbs[] = {
    UI_verb{{.name = "drag",
             .usage = "OBJECT to PLACE | HANDLE by AMOUNT | from PLACE to PLACE... | ENTRY to OBJECT",
             .help = "Drags an object, a handle or an entry of a palette, or draws a stroke.",
             .more = std::string("An arrow goes by a length, a ball by degrees. An entry falls on an object, or on a "
                                 "place; without a part, on the \"canvas\".\n") +
                     about_places,
             .run = drag,
             .offers = offer_what_is_dragged}},
    UI_verb{{.name = "hold",
             .usage = "OBJECT",
             .help = "Begins a drag that goes on with \"move\" and ends with \"release\".",
             .run = hold,
             .offers = offer_objects}},
    UI_verb{{.name = "move", .usage = "to PLACE", .help = "Moves what is held.", .more = about_places, .run = move}},
    UI_verb{{.name = "release", .help = "Lets go of what is held.", .run = [](auto&, auto&) { let_go(); }}},
    UI_verb{{.name = "handles", .help = "Lists the handles that can be dragged.", .run = list_handles}}};
