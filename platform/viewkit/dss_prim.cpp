/*
 * Turns drawing calls into primitives and appends them to one picture that the whole process
 * shares. Each draw function fills in a primitive and hands it to the local draw, which stamps it
 * with the view and object of the present DSS_canvas. So a display object's canvas must be alive
 * before its first primitive is drawn and until after its last. Arcs and discs become chains of
 * straight pieces here, while arrows, texts, markers and pipes are stored as parameters.
 */
#include "viewkit/dss_prim.h"

#include <algorithm>
#include <cmath>

#include "rasterdrive/font.h"
#include "viewkit/dss_polyline.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;

// While both are null no canvas is alive, and what is drawn then counts as temporary graphics for
// all views.
static tag_t canvas_view = NULL_TAG, canvas_object = NULL_TAG;
static bool plotting = false;

std::vector<DSS_primitive_s> (*DSS_ask_overlay)(tag_t view) = nullptr;

std::vector<DSS_primitive_s>& DSS_ask_picture() {
    // On the heap and never destroyed, so that the picture can still be used while other statics
    // are being destroyed at exit.
    static auto& picture = *new std::vector<DSS_primitive_s>;
    return picture;
}
DSS_canvas::DSS_canvas(tag_t view, tag_t object) { canvas_view = view, canvas_object = object; }
// Canvases don't nest: the end of one clears both tags and doesn't bring back those of an earlier
// one.
DSS_canvas::~DSS_canvas() { canvas_view = canvas_object = NULL_TAG; }

static void draw(DSS_primitive_s primitive) {
    primitive.view = canvas_view;
    primitive.object = canvas_object;
    DSS_ask_picture().push_back(std::move(primitive));
}

void DSS_PRIM_draw_line(const Point3& from, const Point3& to, const DSS_style_s& style) {
    draw({DSS_primitive_s::line, {from, to}, style});
}
void DSS_PRIM_draw_polyline(std::vector<Point3> points, const DSS_style_s& style) {
    draw({DSS_primitive_s::line, std::move(points), style});
}
void DSS_PRIM_draw_facet(const Point3 corners[3], int kind, const DSS_style_s& style) {
    // The three corners are copied, so the caller's array needn't outlive the call.
    draw({.kind = DSS_primitive_s::area, .points{corners, corners + 3}, .style = style, .shape = kind});
}
void DSS_PRIM_draw_conehead(const Point3& from, const Vector3& to_its_tip, const DSS_style_s& style,
                            double head_length) {
    const double length = VEC3_mag(to_its_tip);
    // The head is stored as a share of the arrow, at most all of it: a head of 2 on an arrow of 8
    // gives 0.25, one of 10 gives 1. An arrow without length gets 0, which avoids the division.
    draw({.kind = DSS_primitive_s::arrow,
          .points = {from, from + to_its_tip},
          .style = style,
          .head = length > 0 ? std::min(head_length / length, 1.) : 0});
}
void DSS_PRIM_draw_fixed_size_plane(const Point3& at, const Vector3& length, const Vector3& height,
                                    const DSS_style_s& style) {
    draw({DSS_primitive_s::area, {at, at + length, at + length + height, at + height}, style});
}
void DSS_FACET_triangle(const Point3 corners[3], const DSS_style_s& style) {
    draw({DSS_primitive_s::area, {corners, corners + 3}, style});
}
void DSS_PRIM_draw_offset_marker(const Point3& at, int shape, const DSS_style_s& style, double inches) {
    draw({.kind = DSS_primitive_s::marker, .points = {at}, .style = style, .shape = shape, .height = inches});
}
void DSS_PRIM_draw_pipe(std::vector<Point3> axis, double start_radius, double end_radius, const DSS_style_s& style) {
    draw({.kind = DSS_primitive_s::pipe,
          .points = std::move(axis),
          .style = style,
          .radii = {start_radius, end_radius}});
}
void DSS_PRIM_draw_csys(const Point3& at, const QDS::Math::Matrix3& axes, double length, const char* label,
                        const DSS_style_s& style) {
    // The arrows are as long as asked only if the axes are unit vectors. The label goes into a
    // std::string, so it must not be null.
    for (const Vector3& axis : {axes.x, axes.y, axes.z})
        draw({DSS_primitive_s::arrow, {at, at + length * axis}, style});
    draw({DSS_primitive_s::text, {at}, style, label});
}
void DSS_PRIM_draw_number_box(const std::string& text, const Point3& at, double height, double offset_x,
                              double offset_y, const DSS_style_s& style, int box_colour) {
    // The special reference is what marks this text as standing in a box; the box colour and the
    // offsets have a meaning only together with it.
    draw({.kind = DSS_primitive_s::text,
          .points = {at},
          .style = style,
          .label = text,
          .height = height,
          .reference = DSS_text_in_box,
          .box_colour = box_colour,
          .offset = {offset_x, offset_y}});
}
// The height counts line breaks plus one: two breaks make three line spacings, and an empty text
// still takes up one.
void DSS_PRIM_ask_text_size(const std::string& text, double height, double* box_width, double* box_height) {
    *box_width = QDS::Raster::measure_text(text, height).width;
    *box_height = (std::ranges::count(text, '\n') + 1) * QDS::Raster::line_spacing * height;
}
void DSS_PRIM_ask_char_width_and_line_spacing(double height, double* width, double* spacing) {
    *width = QDS::Raster::letter_width * height;
    *spacing = QDS::Raster::line_spacing * height;
}

static std::vector<Point3> trace(const DSS_arc_s& arc, double radius) {
    // No piece spans more than 0.1 radians: a quarter circle, about 1.571, gets 16 pieces and so
    // 17 points. An arc that runs backwards is divided in the same way, and one without any angle
    // still gets one piece, so that the division below is never by zero.
    const int pieces = std::max(1, static_cast<int>(std::ceil(std::abs(arc.to - arc.from) / 0.1)));
    std::vector<Point3> points;
    for (int i = 0; i <= pieces; ++i) {
        const double angle = arc.from + i * (arc.to - arc.from) / pieces;
        points.push_back(arc.centre + radius * (std::cos(angle) * arc.x + std::sin(angle) * arc.y));
    }
    return points;
}
std::vector<Point3> DSS_PRIM_trace_arc(const DSS_arc_s& arc) { return trace(arc, arc.radius); }
void DSS_PRIM_draw_arc(const DSS_arc_s& arc, const DSS_style_s& style) {
    draw({DSS_primitive_s::line, trace(arc, arc.radius), style});
}
void DISP_OBJ_draw_geometry_for_disc(const DSS_arc_s& rim, double width, const DSS_style_s& style) {
    std::vector<Point3> outline = trace(rim, rim.radius);
    const std::vector<Point3> inner = trace(rim, rim.radius - width);
    // The inner arc is added backwards, so that the outline goes along the rim and returns inside
    // it without crossing itself. A rim of radius 5 with width 2 gives a band between the radii 5
    // and 3.
    outline.insert(outline.end(), inner.rbegin(), inner.rend());
    draw({DSS_primitive_s::area, outline, style});
}

void QDS::Display::Text::DrawText(const std::string& text, const ScreenTextGeometry& geometry,
                                  const DSS_style_s& style) {
    draw({.kind = DSS_primitive_s::text,
          .points = {geometry.at},
          .style = style,
          .label = text,
          .height = geometry.height,
          .reference = geometry.reference});
}

bool MDPCOM_is_MDPPLT() { return plotting; }
void MDPCOM_set_MDPPLT(bool on) { plotting = on; }
