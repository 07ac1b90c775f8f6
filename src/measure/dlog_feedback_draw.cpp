// The shapes of labels.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "dlog_feedback.h"
#include "modelstore/color.h"
#include "numerix/angles.h"
#include "viewkit/dss_prim.h"

using QDS::Math::degree;
using QDS::Math::Point3;
using QDS::Math::Vector3;
using Label = DLOG__feedback_label_s;
using Kind = DLOG__label_kind;

constexpr int leader_marker = 4, point_marker = 6, thin = 2;

static bool is_finite(const Vector3& vector) {
    constexpr double endless = 1e19;
    return std::abs(vector.x) < endless && std::abs(vector.y) < endless && std::abs(vector.z) < endless;
}

// ---- Arrowheads: as long as suits the line ----
static double ask_arrow_size(tag_t view) { return DLOG__fit_to_view(10, 0.25, {.least = 0.1, .most = 1}, view); }

static double ask_head_of_line(double length, double size) {
    return length > 64 * size ? 2 * size : length > 32 * size ? 1.5 * size : std::min(length / 4, size);
}
static double ask_head_of_round(double length, double size) {
    const double head = ask_head_of_line(length, size);
    return length > 75 * head ? 4 * head : length > 25 * head ? 2 * head : std::min(length / 4, head);
}

namespace {
class Drawing {
public:
    Drawing(Label& label, tag_t view)
        : m_label(label), m_view(view), m_colour(label.highlight_only ? COLOR_system : label.look.line_colour) {}

    void linear() const;
    void round() const;
    void note() const;
    void angle() const;

private:
    void line(const Point3& from, const Point3& to, int font = DSS_solid) const {
        DSS_PRIM_draw_line(from, to, {.colour = m_colour, .font = font, .width = thin});
    }
    void marker(const Point3& at, int shape = point_marker) const {
        DSS_PRIM_draw_offset_marker(at, shape, {.colour = m_colour});
    }
    void arrow(const Point3& from, const Vector3& to_its_tip, double head) const {
        DSS_PRIM_draw_conehead(from, to_its_tip, {.colour = m_colour}, head);
    }
    void extension_lines() const {
        line(m_label.line_end1, m_label.point1, DSS_dashed);
        line(m_label.line_end2, m_label.point2, DSS_dashed);
    }
    void arc(double radius) const;
    void text_as_graphics() const;
    void text_and_leader(const Point3& from) const;

    Label& m_label;
    const tag_t m_view;
    const int m_colour;
};

// ---- Texts ----
void Drawing::text_as_graphics() const {
    const std::vector<std::string> lines = DLOG__ask_label_lines(m_label);
    const double size = DLOG__ask_text_height(m_label);
    const bool on_the_left = DLOG__is_text_on_the_left(m_label, m_view);
    double letter, spacing, width, height;
    DSS_PRIM_ask_char_width_and_line_spacing(size, &letter, &spacing);
    DSS_PRIM_ask_text_size(lines.front() + " ", size, &width, &height);
    double y = static_cast<double>(lines.size() - 1) / 2 * spacing - spacing / 2;
    for (const std::string& one : lines) {
        DSS_PRIM_draw_number_box(
            on_the_left ? one + " " : " " + one, m_label.leader_point, size, on_the_left ? -width : -letter / 2, y,
            {.colour = m_label.status_text_colour, .width = m_label.look.text_style}, m_label.status_box_colour);
        y -= spacing;
    }
}

void Drawing::text_and_leader(const Point3& from) const {
    DLOG__choose_status_colours(m_label);
    DLOG__show_value_of_step(m_label);
    const bool in_widget = m_label.widget && m_label.view == m_view;
    if (in_widget)
        DLOG__show_label_in_widget(m_label);
    else
        text_as_graphics();
    const bool is_elsewhere = in_widget && (DLOG__feedback().view_regeneration || m_label.is_moved_aside);
    line(from, is_elsewhere ? DLOG__from_screen(m_label.screen_x, m_label.screen_y, m_view) : m_label.leader_point);
}

void Drawing::note() const {
    text_and_leader(m_label.point1);
    marker(m_label.point1, leader_marker);
    const MEASURE_label_look_s& look = m_label.look;
    int number = 0;
    for (const Point3& point : m_label.numbered_points)
        DSS_PRIM_draw_number_box(std::to_string(++number), point, look.text_size, look.text_size / 4,
                                 look.text_size / 2, {.colour = look.text_colour}, look.box_colour);
}

// ---- Dimension lines ----
void Drawing::linear() const {
    const Vector3 halves[] = {m_label.line_end1 - m_label.anchor, m_label.line_end2 - m_label.anchor};
    if (!std::ranges::all_of(halves, is_finite)) return;
    extension_lines();
    marker(m_label.point1);
    marker(m_label.point2);
    for (const Vector3& half : halves)
        arrow(m_label.anchor, half, ask_head_of_line(VEC3_mag(halves[1]), ask_arrow_size(m_view)));
    if (m_label.kind == Kind::projected) {
        line(m_label.point2, m_label.point3, DSS_dashed);
        marker(m_label.point3);
    }
    text_and_leader(m_label.anchor);
    marker(m_label.anchor, leader_marker);
}

void Drawing::round() const {
    const Vector3 across = m_label.point1 - m_label.point2;
    if (!is_finite(across)) return;
    extension_lines();
    const double head = ask_head_of_round(VEC3_mag(across), ask_arrow_size(m_view));
    arrow(m_label.line_end2, across, head);
    if (m_label.kind == Kind::diameter) arrow(m_label.line_end1, -across, head);
    text_and_leader(m_label.anchor);
    marker(m_label.point2);
    marker(m_label.point1);
}

// ---- Angles ----
// In steps of a degree. Its ends are arrows where there is room for them.
void Drawing::arc(double radius) const {
    const Point3& vertex = m_label.point2;
    const Vector3 first = m_label.point1 - vertex, second = m_label.point3 - vertex;
    Vector3 x = first;
    if (!VEC3_unitize(x) || radius <= VEC3_length_tolerance) return;
    const double inner = std::abs(VEC3_angle_between(first, second, m_label.normal));
    const double angle = m_label.sense ? 2 * std::numbers::pi - inner : inner;
    const Vector3 y = VEC3_cross(m_label.sense ? -m_label.normal : m_label.normal, x);
    const auto at = [&](double turn) { return vertex + radius * (std::cos(turn) * x + std::sin(turn) * y); };

    const double arrow_steps = std::round(ask_arrow_size(m_view) / (radius * degree));
    const int head = 2 * arrow_steps * degree > angle ? 0 : static_cast<int>(arrow_steps);
    const int steps = static_cast<int>(std::lround(angle / degree));

    if (radius > VEC3_mag(first)) line(m_label.point1, at(0), DSS_dashed);
    Point3 last = at(head * degree);
    const auto head_to = [&](const Point3& tip) { arrow(last, tip - last, VEC3_mag(tip - last)); };
    if (head) head_to(at(0));
    for (int step = head + 1; step <= steps - head; ++step) {
        const Point3 next = at(step * angle / steps);
        line(std::exchange(last, next), next);
    }
    if (head) head_to(at(angle));
    if (radius > VEC3_mag(second)) line(m_label.point3, at(angle), DSS_dashed);
}

void Drawing::angle() const {
    line(m_label.point1, m_label.point2);
    line(m_label.point3, m_label.point2);
    text_and_leader(m_label.anchor);
    arc(VEC3_mag(m_label.label_point - m_label.point2));
    for (const Point3& point : {m_label.point2, m_label.point1, m_label.point3}) marker(point);
    marker(m_label.anchor, leader_marker);
}
}  // namespace

void DLOG__draw_label(Label& label, tag_t view) {
    DLOG__settle_label(label);
    const Drawing drawing(label, view);
    switch (label.kind) {
        case Kind::linear:
        case Kind::projected:
            return drawing.linear();
        case Kind::radius:
        case Kind::diameter:
            return drawing.round();
        case Kind::angle:
            return drawing.angle();
        default:
            return drawing.note();
    }
}
