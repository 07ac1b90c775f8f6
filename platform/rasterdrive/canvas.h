// Paints triangles, lines, areas and texts into a picture: one scanline fill, a depth buffer, four samples per pixel.
// Positions and sizes are in pixels of the screen, from the top left; z too, and it grows towards the user. A finer
// picture has more pixels of its own for each of these.
#pragma once
#include <span>

#include "numerix/vec3.h"
#include "pixelio/image.h"

namespace QDS::Raster {

using Colour = Math::Vector3;  // red, green and blue from 0 to 1
using Points = std::span<const Math::Point3>;

struct Rectangle {
    double left, right, top, bottom;
};
struct Corner {
    Math::Point3 at;
    Colour colour;
};
using Triangle = std::array<Corner, 3>;
struct Pane {
    Triangle corners;
    double opacity;
};
struct Pen {
    Colour colour;
    double width = 1;
    double dash = 0, gap = 0;   // lengths; without a gap the line is solid
    bool behind_faces = false;  // else it lies on top of everything
    double before_faces = 3;    // so far behind a face it is still seen: faces are flatter than what lies on them
};
struct Lettering {
    Colour colour;
    double height;
    double across = 0, up = 0;  // which point of the text stands at its place: from 0, left and bottom, to 1
};

class Canvas {
public:
    Canvas(int width, int height, const Colour& background, double fineness = 1);  // the size in pixels of the picture
    double fineness() const { return 1 / (m_step * samples); }
    void begin_view(const Rectangle& clip);  // what follows stays in there, and in front of all that is there

    void triangle(const Triangle& corners);
    // After what is opaque, and all at once: they hide nothing, and tint what lies behind them, the farthest first.
    void panes(std::span<const Pane> panes);
    void line(Points points, const Pen& pen);
    void area(Points outline, const Colour& colour, double opacity = 1);
    bool hides(const Math::Point3& at);  // a triangle lies before it
    [[nodiscard]] bool text(const Math::Point3& at, std::string_view text,
                            const Lettering& lettering);  // false: no font

    Pixelio::Image image() const;

private:
    static constexpr int samples = 2;  // along each side of a pixel
    double middle_of(int sample) const { return (sample + 0.5) * m_step; }
    int first_sample_from(double position, int low, int high) const;

    struct Surface {  // of a triangle: its z at the top left of the picture, and by how much it grows for a pixel
        double z, right = 0, down = 0;
        float at(double x, double y) const { return static_cast<float>(z + right * x + down * y); }
    };
    template <class Each> void fill(Points outline, Each each);
    template <class Each> void cover(const Triangle& corners, Each each);
    void blend(int x, int y, const Colour& colour, double opacity);
    std::uint32_t& seen(int x, int y) { return m_seen[static_cast<std::size_t>(y) * m_samples.width + x]; }
    float depth(int x, int y);

    const double m_step;  // from one sample to the next
    Pixelio::Image m_samples;
    std::vector<Surface> m_surfaces;    // opaque ones; the first is the background
    std::vector<std::uint32_t> m_seen;  // which of them, by sample
    struct {
        int left, right, top, bottom;
    } m_clip{};                       // in samples
    std::vector<double> m_crossings;  // of one scanline; kept for its memory
};

}  // namespace QDS::Raster
