// Picks that can't define anything: points on one line, parallel vectors, planes that don't meet.
#include <cmath>

#include "numerix/eq.h"
#include "spacework/csystem.h"
#include "spacework/xform_methods.h"
#include "src/csys/internal.h"

using namespace csys;
using QDS::Math::Point3;

// Tells whether picked points, planes and vectors can define a coordinate system together with
// those in the other slots. Each object is first taken through its own ask_way_to_seen, and only
// the results are compared. The point and vector checks refuse with a message of their own, while
// the two checks against planes answer a Finding that their callers put into words with ask_text.
// The slots are only read here; taking out a bad pick is up to the caller.
static Point3 ask_seen_point(tag_t point) { return ask_way_to_seen(point)(ES_ask_coordinates_of_point(point)); }
static PLANE_value_s ask_seen_plane(tag_t planar) {
    const auto [origin, normal] = DatumGetPlanarObjectData(planar);
    return {ask_way_to_seen(planar)(origin), ask_way_to_seen(planar)(normal)};
}
static DIRR_value_s ask_seen_line(tag_t direction) {
    const auto [origin, vector] = XFORM_ask_line_of(direction);
    return {ask_way_to_seen(direction)(origin), ask_way_to_seen(direction)(vector)};
}

static std::vector<tag_t> ask_others(const Frame* frame, int index, bool (*is_wanted)(Type)) {
    std::vector<tag_t> others;
    // The slot under test is left out, as its object is often stored already and would be compared
    // with itself. A type without an object is skipped too. The result keeps the order of the
    // slots.
    for (int slot = 0; slot < UI_XFORM_NUM_SLOTS; ++slot)
        if (slot != index && is_wanted(frame->constraint_types[slot]) && frame->constraint_objects[slot])
            others.push_back(frame->constraint_objects[slot]);
    return others;
}

const char* csys::ask_text(Finding finding) {
    // Indexed by the value of Finding, so the texts must stay in the order of that enumeration.
    constexpr const char* texts[] = {"",
                                     "Parallel planes are selected.",
                                     "No intersection found.",
                                     "No intersection found. Vector is parallel to plane/face.",
                                     "The vector and the normal direction of the plane are coincident.",
                                     "No intersection found. Vector is on plane/face."};
    return texts[static_cast<int>(finding)];
}

// ---- Points ----
static bool is_point(Type type) { return type == Type::point; }

bool csys::is_new_point(const Frame* frame, tag_t point, int index) {
    for (const tag_t other : ask_others(frame, index, is_point))
        if (h302(ask_seen_point(point), ask_seen_point(other))) return refuse("Coincident points selected.");
    return true;
}

bool UI_XFORM__validate_point(UI_XFORM_frame_s* frame, tag_t point, int index) {
    // Coincident points are refused before the test below, where they would give a difference of
    // zero length that has no direction.
    if (!point || !UI_XFORM__constraint_is_valid(frame, Type::point) || !is_new_point(frame, point, index))
        return false;
    const std::vector<tag_t> others = ask_others(frame, index, is_point);
    if (others.size() != 2) return true;
    const Point3 at = ask_seen_point(point);
    // Seen from (0,0,0), the points (1,0,0) and (3,0,0) give parallel differences and are refused;
    // with (0,1,0) in place of the second they pass.
    return !VEC3_is_parallel(ask_seen_point(others[0]) - at, ask_seen_point(others[1]) - at, tolerance) ||
           refuse("Colinear points selected.");
}

// ---- Planes ----
Finding csys::check_against_planes(const Frame* frame, tag_t plane, int index) {
    const PLANE_value_s given = ask_seen_plane(plane);
    std::vector<PLANE_value_s> others;
    for (const tag_t other : ask_others(frame, index, is_planar)) {
        others.push_back(ask_seen_plane(other));
        if (VEC3_is_parallel(others.back().normal, given.normal, tolerance)) return Finding::parallel_planes;
    }
    // Planes may be parallel to none of the others and still share no single point, as with the
    // normals (1,0,0), (0,1,0) and (1,1,0). So a third plane needs this test as well.
    return others.size() == 2 && !PLANE_intersect(others[0], others[1], given) ? Finding::no_intersection
                                                                               : Finding::fine;
}

// ---- Vectors ----
Finding csys::check_vector_with_plane(const Frame* frame, tag_t vector, tag_t plane) {
    const DIRR_value_s line = ask_seen_line(vector);
    const auto [origin, normal] = ask_seen_plane(plane);
    if (VEC3_is_parallel(line.vector, normal, tolerance)) return Finding::vector_is_normal;
    // With a plane and an axis, a vector along the plane is just what is wanted. Otherwise it has
    // to pierce the plane, that is, not be perpendicular to the normal.
    if (is_plane_with_axis(frame->options.method) || !VEC3_is_perpendicular(line.vector, normal, tolerance))
        return Finding::fine;
    // The distance of the line from the plane, measured along the normal. For a plane through
    // (0,0,0) with normal (0,0,1), a line starting at (5,2,0) lies in it and one starting at
    // (5,2,3) is merely parallel.
    const bool in_plane = std::abs(VEC3_dot(line.origin - origin, normal)) <= EQ_ask_length_tolerance();
    return in_plane ? Finding::vector_in_plane : Finding::vector_parallel;
}

static std::string ask_block_label(Method method, bool from_plane_block) {
    if (from_plane_block) return localize("CollectorxAxisMsgPlane", "Plane for Z-axis");
    if (method == UI_XFORM_METHOD_PlaneXPoint) return localize("CollectorxAxisMsgX", "X-axis on Plane");
    return method == UI_XFORM_METHOD_PlaneYaxisPoint ? localize("CollectoryAxisMsgY", "Y-axis on Plane") : "";
}

bool csys::validate_vector(Frame* frame, tag_t direction, int index, bool from_plane_block) {
    if (!direction || !UI_XFORM__constraint_is_valid(frame, Type::vector)) return false;
    const Method method = frame->options.method;
    // A plane in slot 0 decides alone; other vectors are then not looked at.
    if (is_planar(frame->constraint_types[0])) {
        const Finding finding = check_vector_with_plane(frame, direction, frame->constraint_objects[0]);
        if (finding == Finding::fine) return true;
        const std::string label = finding == Finding::vector_in_plane ? "" : ask_block_label(method, from_plane_block);
        return refuse(label.empty() ? ask_text(finding) : label + ": " + nat110(ask_text(finding)));
    }
    const std::vector<tag_t> others = ask_others(frame, index, [](Type type) { return type == Type::vector; });
    // Without a plane yet, the methods with an axis accept the vector here, and the plane block
    // calls again when the plane arrives. Otherwise the vector is compared with the one in the
    // highest other slot.
    return is_plane_with_axis(method) || others.empty() ||
           !VEC3_is_parallel(ask_seen_line(others.back()).vector, ask_seen_line(direction).vector, tolerance) ||
           refuse("Parallel vectors are selected.");
}
