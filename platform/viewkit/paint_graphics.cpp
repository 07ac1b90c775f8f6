/*
 * Paints coordinate systems, temporary graphics and overlays of one view onto a canvas.
 * DSS_paint_graphics picks the primitives that belong to the view and orders them by layer;
 * paint() maps their points through the port to pixels, chooses colour and pen, and hands them to
 * the painter for their kind. From there on sizes are in pixels and y goes down. A false result
 * comes from text that couldn't be drawn and is passed up to the caller.
 */
#include <cmath>
#include <numbers>

#include "modelstore/displayable.h"
#include "viewkit/disp_obj.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_prim.h"
#include "viewkit/paint.h"
#include "viewkit/view.h"
#include "viewkit/wcs_display.h"

using namespace QDS;
using Math::Point3;
using Math::Vector3;

// ---- Pens ----
Raster::Colour DSS_ask_paint(int colour) {
    double rgb[3];
    COLOR_ask_color_value(colour, rgb);
    return {rgb[0], rgb[1], rgb[2]};
}

Raster::Pen DSS_make_pen(const Raster::Colour& colour, int font, int width) {
    constexpr double old_widths[] = {1.3, 2.4, 0.7};  // normal, thick, thin
    // Widths 0, 1 and 2 index the table. Others grow by the square root of two for each step, so
    // two steps above RM_normal_width double 1.3 to 2.6.
    const bool is_old = width >= 0 && width < static_cast<int>(std::size(old_widths));
    Raster::Pen pen{
        colour,
        is_old ? old_widths[width]
               : old_widths[0] * std::exp2((std::clamp<int>(width, RM_thinnest, RM_thickest) - RM_normal_width) / 2.0)};
    if (font <= RM_solid_font) return pen;
    constexpr double dashes[] = {6, 14, 10, 1.5, 20, 4, 0, 0, 0, 24, 17, 28, 32};  // by font, from the dashed one on
    // A font beyond the table takes its last entry.
    pen.dash = dashes[std::min<std::size_t>(font - RM_dashed_font, std::size(dashes) - 1)];
    pen.gap = 4;
    return pen;
}

void DSS_paint_cross(Raster::Canvas& canvas, const Point3& at, const Raster::Pen& pen) {
    constexpr double arm = 5;
    for (const Vector3& half : {Vector3{arm, 0, 0}, Vector3{0, arm, 0}})
        canvas.line(std::array{at - half, at + half}, pen);
}

// ---- Primitives ----
int DSS_count_corners(const Raster::Canvas& canvas, double radius) {
    constexpr double most_sag = 0.1;  // in pixels of the picture
    constexpr double least = 8, most = 720;
    // The sides of a polygon with n corners stray from the circle by radius * (1 - cos(pi / n)),
    // solved here for n. Radius 10 at fineness 1 gives 100 sags and 23 corners. At least 1 sag
    // keeps acos within its domain, for radius 0 too, where the lower limit of 8 then applies.
    const double sags = std::max(1., radius * canvas.fineness() / most_sag);
    return static_cast<int>(std::min(most, std::max(least, std::ceil(std::numbers::pi / std::acos(1 - 1 / sags)))));
}
// The vectors are two half axes, and the longer one decides the number of corners.
static void paint_ellipse(Raster::Canvas& canvas, const Point3& at, const Vector3& a, const Vector3& b,
                          const Raster::Colour& colour) {
    std::vector<Point3> outline(DSS_count_corners(canvas, std::max(VEC3_mag(a), VEC3_mag(b))));
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const double angle = 2 * std::numbers::pi * i / outline.size();
        outline[i] = at + (std::cos(angle) * a + std::sin(angle) * b);
    }
    canvas.area(outline, colour);
}
static void paint_disc(Raster::Canvas& canvas, const Point3& at, double radius, const Raster::Colour& colour) {
    paint_ellipse(canvas, at, {radius, 0, 0}, {0, radius, 0}, colour);
}

void DSS_paint_marker(Raster::Canvas& canvas, const Point3& at, int shape, const Raster::Pen& pen, double inches) {
    constexpr double usual_radius = 7, dot = 4 / usual_radius, square = 0.85;
    // A size given in inches is the full width, hence the half. The cross below takes no notice of
    // it.
    const double radius = inches > 0 ? inches * DSS_DVC_pixels_per_inch / 2 : usual_radius;
    if (shape == DSS_dot || shape == DSS_ball)
        return paint_disc(canvas, at, shape == DSS_dot ? dot * radius : radius, pen.colour);
    if (shape != DSS_square) return DSS_paint_cross(canvas, at, pen);
    const Vector3 rising = square * Vector3{radius, -radius, 0}, falling = square * Vector3{radius, radius, 0};
    // The corners go round the square; in another order the outline would cross itself.
    canvas.area(std::array{at - rising, at - falling, at + rising, at + falling}, pen.colour);
}

// Piece by piece: its outline from the side, and the two ends.
static void paint_pipe(Raster::Canvas& canvas, Raster::Points axis, const double inches[2],
                       const Raster::Colour& colour) {
    constexpr double thinnest = 0.5;
    const auto radius = [&](std::size_t i) {
        // The radius changes with the index of the point, not with the length: over three points,
        // 0.1 to 0.3 inches gives 0.2 at the middle one, wherever it lies. A single point has no
        // pieces, so the division by zero isn't reached.
        const double share = static_cast<double>(i) / (axis.size() - 1);
        return std::max(std::lerp(inches[0], inches[1], share) * DSS_DVC_pixels_per_inch, thinnest);
    };
    for (std::size_t i = 1; i < axis.size(); ++i) {
        // Aside is perpendicular to the piece as seen on the canvas. It vanishes for a piece that
        // points straight at the user, where any direction across will do; a piece without length
        // is skipped.
        Vector3 along = axis[i] - axis[i - 1], aside{-along.y, along.x, 0};
        if (!VEC3_unitize(along)) continue;
        if (!VEC3_unitize(aside)) aside = {1, 0, 0};
        const Vector3 start = radius(i - 1) * aside, end = radius(i) * aside;
        canvas.area(std::array{axis[i - 1] - start, axis[i - 1] + start, axis[i] + end, axis[i] - end}, colour);
        // Each end is a circle around the axis, seen at a slant as an ellipse; it also fills the
        // wedge between two pieces at a bend.
        for (const std::size_t at : {i - 1, i})
            paint_ellipse(canvas, axis[at], radius(at) * aside, radius(at) * VEC3_cross(along, aside), colour);
    }
}

static void paint_arrow(Raster::Canvas& canvas, const Point3& from, const Point3& tip, double head,
                        const Raster::Pen& pen) {
    constexpr double usual_length = 14, usual_half_width = 5;
    Vector3 along{tip.x - from.x, tip.y - from.y, 0};
    // A positive head is a share of the arrow's length as seen: 0.2 of 100 pixels makes a head 20
    // long and 5 to each side. Otherwise the size is fixed, however long the arrow.
    const double length = head > 0 ? head * VEC3_mag(along) : usual_length;
    const double half_width = head > 0 ? length / 4 : usual_half_width;
    if (!VEC3_unitize(along, 1e-6)) return paint_disc(canvas, tip, half_width, pen.colour);  // it points at the user
    const Vector3 aside = half_width * Vector3{-along.y, along.x, 0};
    const Point3 base = tip - length * along;
    // The shaft stops at the base of the head, so that a thick pen doesn't blunt the tip.
    canvas.line(std::array{from, base}, pen);
    canvas.area(std::array{tip, base + aside, base - aside}, pen.colour);
}

constexpr double usual_height = 0.14, most_height = 2;  // of texts, in inches

static bool paint_boxed_text(Raster::Canvas& canvas, const Point3& at, const DSS_primitive_s& text,
                             const Raster::Colour& colour) {
    constexpr double pixels = DSS_DVC_pixels_per_inch, base_line = 0.4;  // above the box's edge, in heights
    const double size = std::min(text.height, most_height) * pixels;
    double width, height;
    DSS_PRIM_ask_text_size(text.label, size, &width, &height);
    // Offsets are in inches and count upwards, so the second is negated. The corner is the box's
    // lower left, from which the box and the text rise.
    const Point3 corner = at + pixels * Vector3{text.offset[0], -text.offset[1], 0};
    const Vector3 along{width, 0, 0}, up{0, -height, 0};
    canvas.area(std::array{corner, corner + along, corner + along + up, corner + up}, DSS_ask_paint(text.box_colour));
    const Point3 start = corner + Vector3{0, -base_line * size, 0};
    const bool bold = text.style.width == 1;
    // Bold is the same text drawn again one pixel to the right.
    return canvas.text(start, text.label, {colour, size}) &&
           (!bold || canvas.text(start + Vector3{1, 0, 0}, text.label, {colour, size}));
}

static bool paint_text(Raster::Canvas& canvas, const Point3& at, const DSS_primitive_s& text,
                       const Raster::Colour& colour) {
    if (text.reference == DSS_text_in_box) return paint_boxed_text(canvas, at, text, colour);
    const double inches = text.height > 0 ? std::min(text.height, most_height) : usual_height;
    Raster::Lettering lettering{colour, inches * DSS_DVC_pixels_per_inch};
    if (text.reference != DSS_text_start) {
        lettering.across = 0.5;
        lettering.up = text.reference == DSS_text_top ? 1 : 0.5;
    }
    return canvas.text(at, text.label, lettering);
}

// A handle under the pointer stands out from its object, which is lit as well.
static Raster::Colour ask_colour(const DSS_primitive_s& one) {
    // Must come before the test for lit objects, which holds for a preselected handle as well and
    // would give it the selection colour.
    if (one.object && one.object == DSS_HILT_ask_preselected() && DISP_OBJ_is_handle(one.object))
        return DSS_ask_paint(DISPLAY_handle_settings().preselection_colour);
    const bool is_lit = one.object && (DSS_HILT_is_highlighted(one.object) || one.object == DSS_HILT_ask_preselected());
    return is_lit ? DSS_selected_colour : DSS_ask_paint(one.style.colour);
}

static bool paint(Raster::Canvas& canvas, const DSS_port_s& port, const DSS_primitive_s& one) {
    std::vector<Point3> points;
    for (const Point3& point : one.points) points.push_back(port(point));
    // Nothing to draw is no failure, and the calls of front() and back() below need a point.
    if (points.empty()) return true;
    const Raster::Pen pen = DSS_make_pen(ask_colour(one), one.style.font, one.style.width);
    if (one.kind == DSS_primitive_s::line) canvas.line(points, pen);
    if (one.kind == DSS_primitive_s::arrow) paint_arrow(canvas, points.front(), points.back(), one.head, pen);
    if (one.kind == DSS_primitive_s::marker) DSS_paint_marker(canvas, points.front(), one.shape, pen, one.height);
    if (one.kind == DSS_primitive_s::pipe) paint_pipe(canvas, points, one.radii, pen.colour);
    // Translucency is in percent: 30 leaves an opacity of 0.7.
    if (one.kind == DSS_primitive_s::area) canvas.area(points, pen.colour, 1 - one.style.translucency / 100.0);
    return one.kind != DSS_primitive_s::text || paint_text(canvas, points.front(), one, pen.colour);
}

namespace {
enum class Layer { areas, lines, handles, overlay };  // from the bottom
}
static Layer ask_layer(const DSS_primitive_s& one) {
    // Overlay is asked first, so a handle whose object is on the overlay goes there and not among
    // the handles.
    return DISP_OBJ_ask_object(one.object).overlay ? Layer::overlay
           : DISP_OBJ_is_handle(one.object)        ? Layer::handles
           : one.kind == DSS_primitive_s::area     ? Layer::areas
                                                   : Layer::lines;
}

// Temporary graphics lie in the model, of which a sheet shows nothing.
bool DSS_paint_graphics(Raster::Canvas& canvas, const DSS_port_s& port) {
    // This applies to primitives that name no view. Those that name one, such as the lines of
    // OGP_polyline, appear in that view alone, whatever its part or type.
    const bool shows_temporary =
        PART_ask_part_of_object(port.view) == CONTEXT_ask_root_part() && VIEW_ask_type(port.view) != VIEW_sheet;
    bool good = true;
    // Painted first, so everything else lies on top. The &= doesn't cut the loop short: after one
    // failed text the rest is still painted.
    for (const DSS_primitive_s& one : WCS_draw(port.view)) good &= paint(canvas, port, one);
    // One pass over the picture for each layer keeps the primitives within a layer in the order in
    // which they were added.
    for (const Layer layer : {Layer::areas, Layer::lines, Layer::handles, Layer::overlay})
        for (const DSS_primitive_s& one : DSS_ask_picture())
            if (ask_layer(one) == layer && (one.view ? one.view == port.view : shows_temporary))
                good &= paint(canvas, port, one);
    // May be unset, in which case there is nothing to add; otherwise its primitives cover all the
    // layers.
    if (DSS_ask_overlay)
        for (const DSS_primitive_s& one : DSS_ask_overlay(port.view)) good &= paint(canvas, port, one);
    return good;
}
