// The glyphs of hints. Of their pieces, those that are nearer to the user are drawn last.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "numerix/eq.h"
#include "qdutilsint/handles/DisplayUI_HandleHintUtililty.h"
#include "viewkit/disp_obj_pipes.h"
#include "viewkit/dss_view.h"

namespace QDS::DisplayUI {

using Math::Matrix3, Math::Point3, Math::Transform, Math::Vector3;
using std::numbers::pi;

namespace {

constexpr double smaller = 0.1;  // by this much the scale of a point's and a vector's glyph is less

// The members are computed in the order of their declaration, so scale must stay first and arrow
// after shaft and head. A scale of 1 gives a gap of 0.1 and an arrow of 0.35; a scale of 0.9 gives
// 0.09 and 0.315.
struct Sizes {  // in inches
    double scale;
    double gap = 0.1 * scale;  // to the handle, and between two arrows
    double shaft = 0.15 * scale, shaft_radius = 0.05 * scale;
    double head = 0.2 * scale, head_radius = 0.1 * scale;
    double arrow = shaft + head;
};

enum class Order { head_first, shaft_first };

// Turns points and directions of the caller into pipes on the screen. What comes in from outside
// goes through placed() once; the other methods expect the result. The context is held by
// reference and must outlive the painter.
class Painter {
public:
    Painter(const DISP_OBJ_context_s& context, const Transform* transform, double less = 0)
        : size{ask_scale() - less}, m_context(context), m_transform(transform ? *transform : Transform()) {}

    auto placed(const auto& local) const { return m_transform(local); }
    const Matrix3& view() const { return DSS_VIEW_ask_3x3(m_context.view); }
    // Needed for arcs and shifts, which are model lengths. The distances and lengths of straight
    // pipes are handed over in inches.
    double in_model(double inches) const {
        return DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(m_context.view), inches);
    }
    // The tolerance lets a direction that lies in the plane of the view count as facing the user,
    // and its opposite as well.
    bool faces(const Vector3& direction) const { return VEC3_dot(direction, view().z) >= -VEC3_length_tolerance; }
    Vector3 flat(const Vector3& direction) const {  // in the plane of the view, where it can be
        // Takes away the part along the line of sight: with z as that line, (0.6, 0, 0.8) becomes
        // (0.6, 0, 0) and then (1, 0, 0). A direction straight along it leaves nothing to unitize
        // and is returned as it was.
        Vector3 seen = direction - VEC3_dot(direction, view().z) * view().z;
        return VEC3_unitize(seen, EQ_ask_length_tolerance()) ? seen : direction;
    }

    bool draw(const DISP_OBJ_linear_pipe_s& pipe) const {
        return DISP_OBJ_draw_geometry_for_linear_pipe(pipe, m_context);
    }
    bool draw(const DISP_OBJ_angular_pipe_s& pipe) const {
        return DISP_OBJ_draw_geometry_for_angular_pipe(pipe, m_context);
    }
    // The result is that of the piece drawn last. Callers name the pipe type because it cannot be
    // deduced from their braces.
    template <class Pipe> bool draw(const Pipe& shaft, const Pipe& head, Order order) const {
        draw(order == Order::head_first ? head : shaft);
        return draw(order == Order::head_first ? shaft : head);
    }
    // Its tail lies at a distance from the point, which is counted in its direction.
    bool draw_arrow(const Point3& point, const Vector3& direction, double distance, Order order) const {
        // The head begins where the shaft ends and narrows to a radius of 0, which makes it a
        // cone.
        return draw<DISP_OBJ_linear_pipe_s>(
            {{point, direction, distance}, direction, size.shaft, {size.shaft_radius, size.shaft_radius}},
            {{point, direction, distance + size.shaft}, direction, size.head, {size.head_radius, 0}}, order);
    }

    const Sizes size;

private:
    static double ask_scale() {
        HandleHintUtililty::HandleHintSettings_s settings;
        HandleHintUtililty::GetHintSettings(settings);
        return settings.scale;
    }

    const DISP_OBJ_context_s& m_context;
    const Transform m_transform;
};

// The inner piece lies between the handle and the outer one.
bool draw_from_behind(bool outer_is_nearer, auto inner, auto outer) {
    // The inner piece must point at the handle and the outer one away from it, with their tails
    // side by side. Going outwards then meets inner head, inner shaft, outer shaft and outer head;
    // going inwards meets them in reverse.
    if (outer_is_nearer) {
        inner(Order::head_first);
        return outer(Order::shaft_first);
    }
    outer(Order::head_first);
    return inner(Order::shaft_first);
}

}  // namespace

// A linear handle reaches its full length from its location, while others lie around it and reach
// half their size: 0.5 inches gives 0.25. The result is in inches, as are the offsets of the
// hints.
double HandleHintUtililty::ComputeHintOffset(int handle_subtype, int size) {
    return DISP_OBJ_is_linear_shape(handle_subtype) ? DISP_OBJ_GetLinearHandleLengthInInches(size)
                                                    : DISP_OBJ_GetHandleSizeInInches(size) / 2;
}

bool HandleHintUtililty::DrawLinearHint(const DISP_OBJ_context_s& context, const Transform* transform,
                                        const Point3& location, const Vector3& direction, double offset) {
    const Painter painter(context, transform);
    const Point3 at = painter.placed(location);
    const Vector3 along = painter.flat(painter.placed(direction));
    // Here the inner arrow has its tail. With a scale of 1 and an offset of 0.5 this is 0.95: the
    // inner arrow runs back from there to 0.6, the outer one from 1.05 out to 1.4.
    const double tail = painter.size.gap + offset + painter.size.arrow;
    return draw_from_behind(
        painter.faces(painter.placed(direction)),
        [&](Order order) { return painter.draw_arrow(at, -along, -tail, order); },
        [&](Order order) { return painter.draw_arrow(at, along, tail + painter.size.gap, order); });
}

bool HandleHintUtililty::DrawPointOnPathHint(const DISP_OBJ_context_s& context, const Transform* transform,
                                             const Point3& location, const Vector3& direction, double offset) {
    const Painter painter(context, transform);
    const Vector3 along = painter.placed(direction);
    // The side is chosen by the direction before it is flattened. Once flat, it has no part along
    // the line of sight and would count as facing the user either way.
    const Vector3 nearer = painter.flat(painter.faces(along) ? along : -along);
    painter.draw_arrow(painter.placed(location), -nearer, painter.size.gap + offset, Order::head_first);
    return painter.draw_arrow(painter.placed(location), nearer, painter.size.gap + offset, Order::shaft_first);
}

bool HandleHintUtililty::DrawPointHint(const DISP_OBJ_context_s& context, const Transform* transform,
                                       const Point3& location, const Vector3& first, const Vector3&, double offset) {
    const Painter painter(context, transform, smaller);
    const auto draw = [&](const Vector3& direction, Order order) {
        return painter.draw_arrow(painter.placed(location), direction, painter.size.gap + offset, order);
    };
    // The second pair is built from the first and the line of sight, so it lies in the plane of
    // the view. Neither of its arrows is nearer than the other, and their order follows the first
    // pair.
    const Vector3 along = painter.flat(painter.placed(first)), across = VEC3_cross(along, painter.view().z);
    const Vector3 nearer = painter.faces(painter.placed(first)) ? along : -along;
    draw(-nearer, Order::head_first);
    draw(-across, Order::head_first);
    draw(nearer, Order::shaft_first);
    return draw(across, Order::shaft_first);
}

// Draws an arrow that points at the handle, with its tail bent round into a hook. The arrow is the
// inner piece and the hook the outer one.
bool HandleHintUtililty::DrawVectorHint(const DISP_OBJ_context_s& context, const Transform* transform,
                                        const Point3& location, const Vector3& direction, double offset) {
    const Painter painter(context, transform, smaller);
    const Sizes& size = painter.size;
    const Point3 at = painter.placed(location);
    const Vector3 back = -painter.flat(painter.placed(direction)), across = VEC3_cross(back, painter.view().z);
    const double tail = -(size.gap + offset + size.arrow);
    const auto draw_hook = [&](Order) {
        // The bend's radius of 0.65 diameters puts the leg 1.3 diameters beside the shaft, which
        // leaves 0.3 of a diameter free between them.
        const double diameter = 2 * size.shaft_radius, bend = painter.in_model(0.65 * diameter), leg = 0.4 * size.shaft;
        const Point3 centre = at + (bend * across + painter.in_model(tail) * back);
        // The half circle starts beside the arrow at the leg, turns away from the handle and ends
        // at the arrow's tail, since its angles count from back towards across.
        painter.draw(DISP_OBJ_angular_pipe_s{{centre, back, across, bend, pi / 2, 3 * pi / 2}, {diameter, diameter}});
        return painter.draw(DISP_OBJ_linear_pipe_s{
            {at + 2 * bend * across, back, tail}, back, leg, {size.shaft_radius, size.shaft_radius}});
    };
    return draw_from_behind(
        painter.faces(painter.placed(direction)),
        [&](Order order) { return painter.draw_arrow(at, back, tail, order); }, draw_hook);
}

// Arcs of a circle that is seen nearly from its side would hide behind the handle, so they step aside.
static Vector3 ask_shift(const Painter& painter, const Vector3& axis, const Vector3& radial) {
    // The sine of 30 degrees is 0.5, so arcs step aside while the plane of their circle is within
    // 30 degrees of the line of sight.
    const double steepest = std::sin(pi / 6), inches = 0.2 * painter.size.scale;
    if (std::abs(VEC3_dot(axis, painter.view().z)) > steepest) return {};
    const auto rises = [&](const Vector3& direction) {
        return VEC3_dot(direction, painter.view().y) > VEC3_length_tolerance;
    };
    const Vector3 aside = painter.flat(axis);
    // The sign is chosen so that the arcs move up if the handle lies above the centre, and
    // otherwise not up.
    return painter.in_model(rises(aside) == rises(radial) ? inches : -inches) * aside;
}

bool HandleHintUtililty::DrawAngularHint(const DISP_OBJ_context_s& context, const Transform* transform,
                                         const Matrix3& orientation, const Point3& centre, const Point3& location,
                                         const Vector3& tangent, double angle) {
    const Painter painter(context, transform);
    const Sizes& size = painter.size;
    const Matrix3 axes = painter.placed(orientation);
    Vector3 radial = painter.placed(location) - painter.placed(centre);
    // The lower limit keeps the division in sweep valid when the location is the centre itself. In
    // that case radial has no direction, and the y axis takes its place in the next line.
    const double distance = VEC3_unitize(radial), radius = std::max(distance, painter.in_model(2 * size.gap));
    const Point3 middle = painter.placed(centre) + ask_shift(painter, axes.z, distance > 0 ? radial : axes.y);

    // Each length becomes an angle below 90 degrees however small the circle is. At the smallest
    // radius the tip lies at atan 0.5 + atan 0.75 + atan 1, about 108 degrees, so the two sides do
    // not meet.
    const auto sweep = [&](double inches) { return std::atan(painter.in_model(inches) / radius); };
    const double tail = sweep(size.gap), neck = tail + sweep(size.shaft), tip = neck + sweep(size.head);
    // Angular pipes take diameters, where the straight ones take radii.
    const double shaft_diameter = 2 * size.shaft_radius, head_diameter = 0.25 * size.scale,
                 tip_diameter = 0.015 * size.scale;
    const auto draw_side = [&](double sense, Order order) {
        const auto arc = [&](double from, double to) {
            // With a sense of -1 the end angle is less than the start, so the head still narrows
            // away from the handle.
            return DSS_arc_s{middle, axes.x, axes.y, radius, angle + sense * from, angle + sense * to};
        };
        return painter.draw<DISP_OBJ_angular_pipe_s>({arc(tail, neck), {shaft_diameter, shaft_diameter}},
                                                     {arc(neck, tip), {head_diameter, tip_diameter}}, order);
    };
    const double nearer = painter.faces(painter.placed(tangent)) ? 1 : -1;
    draw_side(-nearer, Order::head_first);
    return draw_side(nearer, Order::shaft_first);
}

}  // namespace QDS::DisplayUI
