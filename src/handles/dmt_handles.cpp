// The kinds of handles: where each stands, where a value puts it, and what the pointer makes of it.
#include <cmath>

#include "dmt_private.h"
#include "numerix/angles.h"
#include "qdutilsint/handles/dmt_rnd.h"
#include "viewkit/dss_view.h"

using QDS::Math::Point3, QDS::Math::Vector3;
using Item = DMT_input_item_s;

// This accessor and the three below cast by the caller's word: the type of the handle must have
// been checked. They give writable data even from a const item, which is how
// DMT__set_handle_location can move one.
static DMT_linear_handle_data_s& linear(const Item& item) {
    return *static_cast<DMT_linear_handle_data_s*>(item.handle_data);
}
static DMT_angular_handle_data_s& angular(const Item& item) {
    return *static_cast<DMT_angular_handle_data_s*>(item.handle_data);
}
static DMT_curve_point_handle_data_s& on_curve(const Item& item) {
    return *static_cast<DMT_curve_point_handle_data_s*>(item.handle_data);
}
static DMT_surface_point_handle_data_s& on_surface(const Item& item) {
    return *static_cast<DMT_surface_point_handle_data_s*>(item.handle_data);
}

// Relies on the linear kinds standing first in the enumeration. Smaller, unknown types would pass
// too, so has_known_handle has to come before it.
static bool is_linear(const Item& item) { return item.handle_type <= DMT_directed_offset; }

// The gate that the shared functions here pass before they touch the handle's data. An item
// without a handle or data is refused silently; an unknown type is also reported, but only while
// checking is on.
static bool has_known_handle(const Item& item, const char* complaint = "Handle type not supported yet\n") {
    if (!item.handle || !item.handle_data) return false;
    const bool is_known = item.handle_type >= DMT_linear_offset && item.handle_type <= DMT_point_on_surface;
    if (!is_known && ERROR_ask_checking_level() > 0) ERROR_internal(DMT__source, __LINE__, "%s", complaint);
    return is_known;
}

// Takes a copy, since VEC3_unitize works in place and the item's own vector must keep its length.
static Vector3 unit(Vector3 vector) {
    VEC3_unitize(vector);
    return vector;
}

// ---- Locations ----
static Point3& ask_anchor(const Item& item) {  // the location, but of DMT_angular_offset the centre
    switch (item.handle_type) {
        case DMT_linear_offset:
            return linear(item).offset_point.origin;
        case DMT_oriented_linear:
            return linear(item).oriented.location;
        case DMT_directed_offset:
            return linear(item).directed.offset_point.origin;
        case DMT_angular:
            return angular(item).location;
        case DMT_angular_offset:
            return angular(item).offset_point->origin;
        case DMT_point_on_curve:
            return on_curve(item).location;
        // Only points on a surface are left here, because has_known_handle has refused the other
        // types.
        default:
            return on_surface(item).location;
    }
}

// When the item is refused, the caller's location keeps what it held.
void DMT__ask_handle_location(const Item& item, Point3* location) {
    if (!has_known_handle(item)) return;
    *location = ask_anchor(item);
    // This kind stores its centre and an arm: a centre at (10, 0, 0) with the arm (0, 5, 0) puts
    // the handle at (10, 5, 0).
    if (item.handle_type == DMT_angular_offset) *location = *location + angular(item).offset_point->offset_vector;
}

// The counterpart of DMT__ask_handle_location. For an angular offset the centre stays and the arm
// is replaced; offset_distance is not touched, and place_at_angle takes its radius from there.
void DMT__set_handle_location(const Item& item, const Point3& location) {
    if (!has_known_handle(item)) return;
    if (item.handle_type == DMT_angular_offset)
        angular(item).offset_point->offset_vector = location - ask_anchor(item);
    else
        ask_anchor(item) = location;
}

// The direction comes in whatever length it was given, so whoever multiplies it by a value must
// unitize it first.
static Vector3 ask_direction(const Item& item) {
    const DMT_linear_handle_data_s& data = linear(item);
    if (item.handle_type == DMT_linear_offset) return data.offset_point.offset_vector;
    return item.handle_type == DMT_oriented_linear ? data.oriented.direction : data.directed.drag_direction;
}

// Turns the zero direction about the rotation vector by the right-hand rule. With zero along X and
// rotation about Z, quarter is Y, so 90 degrees points along Y and 180 along -X.
static Point3 place_at_angle(const Item& item, double degrees) {
    const DMT_angular_handle_data_s& data = angular(item);
    const double angle = degrees * QDS::Math::degree;
    const Vector3 zero = unit(data.zero_direction), quarter = VEC3_cross(unit(data.rotation_vector), zero);
    // Where the zero direction is not square to the rotation vector, quarter is shorter than 1;
    // unitizing the sum keeps the handle at its radius all the same.
    const Vector3 arm = unit(std::cos(angle) * zero + std::sin(angle) * quarter);
    // The radius is measured from where the handle stands now, so a turn keeps its distance from
    // the centre.
    if (item.handle_type == DMT_angular) return data.centre + VEC3_mag(data.location - data.centre) * arm;
    return data.offset_point->origin + data.offset_point->offset_distance * arm;
}

// For a linear kind the value is a distance from the base: base (1, 0, 0), direction (2, 0, 0) and
// value 5 give (6, 0, 0). Kinds that slide return early, and the location stays as it was.
void DMT__calculate_handle_loc(const Item& item, double value, Point3* location) {
    if (!has_known_handle(item) || DMT__slides(item)) return;
    *location = is_linear(item) ? linear(item).base + value * unit(ask_direction(item)) : place_at_angle(item, value);
}

// ---- The pointer ----
static double ask_distance(const Item& item, const QDUI_selection_s* sel) {
    const DMT_linear_handle_data_s& data = linear(item);
    if (item.handle_type == DMT_linear_offset)
        return DMT_get_linear_offset_drag_distance(sel, &data.offset_point, &data.base);
    if (item.handle_type == DMT_oriented_linear)
        return DMT_get_oriented_linear_drag_distance(sel, &data.oriented, &data.base);
    return DMT__get_directed_offset_drag_distance(sel, &data.directed, &data.base);
}

// The result is taken as degrees by place_at_angle, and round_value rounds it to whole ones.
static double ask_angle(const Item& item, const QDUI_selection_s* sel) {
    const DMT_angular_handle_data_s& data = angular(item);
    if (item.handle_type == DMT_angular)
        return DMT_get_angular_drag_distance(sel, &data.location, &data.rotation_vector, &data.centre,
                                             &data.zero_direction);
    return DMT__get_angular_offset_drag_distance(sel, data.offset_point, &data.rotation_vector, &data.zero_direction);
}

// A distance is rounded to a step that depends on the view, an angle to a whole degree, whatever
// the zoom.
static void round_value(const Item& item, tag_t view, DMT__dragged_s* dragged) {
    if (is_linear(item)) {
        const Point3& base = linear(item).base;
        // Only the direction between the two points counts, as the rounding compares the vector's
        // length with how long it looks; it need not be unitized.
        const DMT_RND_data_s along{DMT_RND_VEC_ARBITRARY_ABS_DP, base, base + ask_direction(item)};
        dragged->value = DMT_RND_round_value(&along, view, dragged->value, &dragged->precision);
    } else {
        // 44.6 becomes 45. A small negative angle such as -0.3 rounds to -0, which adding 0.0
        // turns into plain 0.
        dragged->value = std::round(dragged->value) + 0.0;  // never -0
        dragged->precision = 0;
    }
}

// Reads the gesture and changes nothing in the item. Kinds that slide give a location and leave
// the value at 0; the others give a value and the location that belongs to it. An unknown handle
// gives the defaults.
DMT__dragged_s DMT__follow_pointer(const Item& item, const QDUI_selection_s* sel) {
    DMT__dragged_s dragged;
    if (!has_known_handle(item, "Unsupported handle type")) return dragged;
    const SEL_gesture_s& gesture = sel->gesture;
    if (item.handle_type == DMT_point_on_curve) {
        const double cursor[] = {gesture.position.x, gesture.position.y, gesture.position.z};
        DMT_evaluate_pt_on_crv_handle_loc(cursor, gesture.vseq, on_curve(item).curve, &dragged.location);
    } else if (item.handle_type == DMT_point_on_surface) {
        DMT__ask_pt_on_srf_handle_loc(sel, on_surface(item).surface, &dragged.location);
    } else {
        dragged.value = is_linear(item) ? ask_distance(item, sel) : ask_angle(item, sel);
        // The first field decides for the whole item. Without rounding the precision stays -1.
        if (!item.fields.empty() && item.fields[0].round)
            round_value(item, DISPLAY_ask_tag_of_active_vseq(gesture.vseq), &dragged);
        // Calculated from the value after rounding, so the handle stands where its value says and
        // not quite under the pointer.
        DMT__calculate_handle_loc(item, dragged.value, &dragged.location);
    }
    return dragged;
}
