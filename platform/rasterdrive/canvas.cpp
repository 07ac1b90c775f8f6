#include "rasterdrive/canvas.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "rasterdrive/font.h"

namespace QDS::Raster {

using Math::Point3;
using Math::Vector3;

int Canvas::first_sample_from(double position, int low, int high) const {
    const double sample = std::ceil(position / m_step - 0.5);
    return sample > low ? static_cast<int>(std::min<double>(sample, high)) : low;  // also for what is no number
}
static double to_byte(double share) { return 255 * std::clamp(share, 0.0, 1.0); }

Canvas::Canvas(int width, int height, const Colour& background, double fineness)
    : m_step(1 / (samples * fineness)),
      m_samples(width * samples, height * samples,
                {static_cast<std::uint8_t>(std::lround(to_byte(background.x))),
                 static_cast<std::uint8_t>(std::lround(to_byte(background.y))),
                 static_cast<std::uint8_t>(std::lround(to_byte(background.z)))}),
      m_surfaces{Surface{std::numeric_limits<float>::lowest()}},
      m_seen(m_samples.pixels.size()) {
    begin_view({0, width / fineness, 0, height / fineness});
}

void Canvas::begin_view(const Rectangle& clip) {
    m_clip = {first_sample_from(clip.left, 0, m_samples.width), first_sample_from(clip.right, 0, m_samples.width),
              first_sample_from(clip.top, 0, m_samples.height), first_sample_from(clip.bottom, 0, m_samples.height)};
    for (int y = m_clip.top; y < m_clip.bottom && m_clip.left < m_clip.right; ++y)
        std::fill_n(&seen(m_clip.left, y), m_clip.right - m_clip.left, 0);
}
float Canvas::depth(int x, int y) { return m_surfaces[seen(x, y)].at(middle_of(x), middle_of(y)); }

Pixelio::Image Canvas::image() const {
    return scaled(m_samples, m_samples.width / samples, m_samples.height / samples);
}

void Canvas::blend(int x, int y, const Colour& colour, double opacity) {
    std::uint8_t* byte = m_samples.at(x, y).data();
    for (const double share : {colour.x, colour.y, colour.z}) {
        *byte = static_cast<std::uint8_t>(*byte + opacity * (to_byte(share) - *byte) + 0.5);
        ++byte;
    }
}

// Every sample inside the outline, by the rule of even and odd.
template <class Each> void Canvas::fill(Points outline, Each each) {
    if (outline.empty()) return;
    const auto [highest, lowest] = std::ranges::minmax(outline, {}, &Point3::y);
    const int end = first_sample_from(lowest.y, m_clip.top, m_clip.bottom);
    for (int y = first_sample_from(highest.y, m_clip.top, m_clip.bottom); y < end; ++y) {
        const double level = middle_of(y);
        m_crossings.clear();
        for (std::size_t i = 0; i < outline.size(); ++i) {
            Point3 a = outline[i], b = outline[(i + 1) % outline.size()];
            if (a.y > b.y) std::swap(a, b);  // so that neighbours agree on their common side to the last bit
            if (a.y <= level && level < b.y) m_crossings.push_back(a.x + (level - a.y) / (b.y - a.y) * (b.x - a.x));
        }
        std::ranges::sort(m_crossings);
        for (std::size_t i = 0; i + 1 < m_crossings.size(); i += 2) {
            const int right = first_sample_from(m_crossings[i + 1], m_clip.left, m_clip.right);
            for (int x = first_sample_from(m_crossings[i], m_clip.left, m_clip.right); x < right; ++x) each(x, y);
        }
    }
}

// Each sample in front of what is opaque, with the triangle's surface and a function that answers the colour there.
template <class Each> void Canvas::cover(const Triangle& corners, Each each) {
    const Corner &a = corners[0], &b = corners[1], &c = corners[2];
    const Vector3 u = b.at - a.at, v = c.at - a.at;
    const double area = u.x * v.y - u.y * v.x;
    if (area == 0) return;
    const double right = (u.z * v.y - v.z * u.y) / area, down = (v.z * u.x - u.z * v.x) / area;
    const Surface surface{a.at.z - right * a.at.x - down * a.at.y, right, down};
    const bool plain = a.colour == b.colour && a.colour == c.colour;
    fill(std::array{a.at, b.at, c.at}, [&](int x, int y) {
        const double dx = middle_of(x) - a.at.x, dy = middle_of(y) - a.at.y;
        const double of_b = (dx * v.y - dy * v.x) / area, of_c = (u.x * dy - u.y * dx) / area;
        if (surface.at(middle_of(x), middle_of(y)) > depth(x, y))
            each(x, y, surface,
                 [&] { return plain ? a.colour : (1 - of_b - of_c) * a.colour + of_b * b.colour + of_c * c.colour; });
    });
}

void Canvas::triangle(const Triangle& corners) {
    const auto number = static_cast<std::uint32_t>(m_surfaces.size());
    cover(corners, [&](int x, int y, const Surface& surface, auto ask_colour) {
        if (m_surfaces.size() == number) m_surfaces.push_back(surface);
        seen(x, y) = number;
        blend(x, y, ask_colour(), 1);
    });
}

// Layer by layer: of all samples at one place, each round paints the farthest that is nearer than the last.
void Canvas::panes(std::span<const Pane> panes) {
    constexpr float lowest = std::numeric_limits<float>::lowest(), highest = std::numeric_limits<float>::max();
    struct Layer {
        float last = lowest, next = highest;
        const Pane* pane = nullptr;
    };
    std::vector<Layer> layers(panes.empty() ? 0 : m_seen.size());
    const auto layer_at = [&](int x, int y) -> Layer& {
        return layers[static_cast<std::size_t>(y) * m_samples.width + x];
    };
    for (bool any = !panes.empty(); any;) {
        any = false;
        for (const Pane& pane : panes)
            cover(pane.corners, [&](int x, int y, const Surface& surface, auto) {
                const float z = surface.at(middle_of(x), middle_of(y));
                Layer& layer = layer_at(x, y);
                if (z <= layer.last || z >= layer.next) return;
                layer.next = z;
                layer.pane = &pane;
                any = true;
            });
        for (const Pane& pane : panes)
            cover(pane.corners, [&](int x, int y, const Surface& surface, auto ask_colour) {
                const float z = surface.at(middle_of(x), middle_of(y));
                Layer& layer = layer_at(x, y);
                if (layer.pane != &pane || z != layer.next) return;
                blend(x, y, ask_colour(), pane.opacity);
                layer = {.last = z};
            });
    }
}

// What a face hides is decided in the middle of the line, or it would hide half of its own edges.
void Canvas::line(Points points, const Pen& pen) {
    double run = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        const Point3 from = points[i - 1], to = points[i];
        const Vector3 way = to - from;
        const double length = std::hypot(way.x, way.y);
        if (length < VEC3_length_tolerance) continue;
        const Vector3 along = (pen.width / 2 / length) * way, aside{-along.y, along.x, 0};
        const std::array outline{from - along + aside, to + along + aside, to + along - aside, from - along - aside};
        fill(outline, [&](int x, int y) {
            const double reach = ((middle_of(x) - from.x) * way.x + (middle_of(y) - from.y) * way.y) / length;
            const double gone = std::clamp(reach, 0.0, length);
            if (pen.gap > 0 && std::fmod(run + gone, pen.dash + pen.gap) > pen.dash) return;
            const Point3 middle = from + gone / length * way;
            if (!pen.behind_faces || middle.z + pen.before_faces > m_surfaces[seen(x, y)].at(middle.x, middle.y))
                blend(x, y, pen.colour, 1);
        });
        run += length;
    }
}

void Canvas::area(Points outline, const Colour& colour, double opacity) {
    fill(outline, [&](int x, int y) { blend(x, y, colour, opacity); });
}

bool Canvas::hides(const Point3& at) {
    const double x = std::floor(at.x / m_step), y = std::floor(at.y / m_step);
    return x >= m_clip.left && x < m_clip.right && y >= m_clip.top && y < m_clip.bottom &&
           depth(static_cast<int>(x), static_cast<int>(y)) > at.z;
}

bool Canvas::text(const Point3& at, std::string_view text, const Lettering& lettering) {
    const double size = lettering.height / m_step;
    const auto [width, height] = measure_text(text, size);
    const double left = at.x / m_step - lettering.across * width, bottom = at.y / m_step + lettering.up * height;
    const double reach = width + height + size;
    if (!(left > -reach && left < m_clip.right + reach && bottom > -reach && bottom < m_clip.bottom + reach))
        return true;
    return write_text(text, size, [&](int right, int down, double cover) {
        const int x = static_cast<int>(left) + right, y = static_cast<int>(bottom) + down;
        if (x >= m_clip.left && x < m_clip.right && y >= m_clip.top && y < m_clip.bottom)
            blend(x, y, lettering.colour, cover);
    });
}

}  // namespace QDS::Raster
