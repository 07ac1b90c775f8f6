#include "rasterdrive/aw2d.h"

#include <algorithm>

using namespace QDS;

Pixelio::Image AW2D_create_image(const AW2D_window_s& window) {
    Raster::Canvas canvas(window.width, window.height, window.background);
    canvas.begin_view({0, static_cast<double>(window.width), 0, static_cast<double>(window.height)});
    for (const auto& [from, to, colour, width] : window.lines) {
        const Math::Point3 ends[] = {{from.x, from.y, 0}, {to.x, to.y, 0}};
        canvas.line(ends, {colour, width});
    }
    return canvas.image();
}

AW2D__context_s::AW2D__context_s(AW2D_window_s* window, const AW2D_attributes_s& attributes)
    : m_window(window), m_colour(attributes.foreground) {
    window->background = attributes.background;
}
void AW2D__context_s::start() { m_window->lines.clear(); }
void AW2D__context_s::stop() {
    if (m_window->painted) m_window->painted();
}

void AW2D__context_s::draw_line(AW2D_point_s from, AW2D_point_s to, double width) {
    double first = 0, last = 1;  // the shares of the line between which it is inside
    const auto clip = [&](double a, double b, int size) {
        if (a == b) return a >= 0 && a <= size;
        const double at_0 = -a / (b - a), at_size = (size - a) / (b - a);
        first = std::max(first, std::min(at_0, at_size));
        last = std::min(last, std::max(at_0, at_size));
        return first <= last;
    };
    const auto at = [&](double share) {
        return AW2D_point_s{from.x + share * (to.x - from.x), from.y + share * (to.y - from.y)};
    };
    if (clip(from.x, to.x, m_window->width) && clip(from.y, to.y, m_window->height))
        m_window->lines.push_back({at(first), at(last), m_colour, width});
}
