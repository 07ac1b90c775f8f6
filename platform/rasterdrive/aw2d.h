// Lines in the drawing area of a dialog. Device points are pixels from its top left corner.
#pragma once
#include <functional>
#include <vector>

#include "rasterdrive/canvas.h"

struct AW2D_point_s {
    double x = 0, y = 0;
};
struct AW2D_line_s {
    AW2D_point_s from, to;
    QDS::Raster::Colour colour;
    double width;
};
struct AW2D_window_s {
    int width = 0, height = 0;
    QDS::Raster::Colour background{};
    std::vector<AW2D_line_s> lines{};  // what it shows
    AW2D_point_s pointer{};            // where it was last pressed
    std::function<void()> painted{};   // its owner is told
};
QDS::Pixelio::Image AW2D_create_image(const AW2D_window_s& window);

struct AW2D_attributes_s {
    QDS::Raster::Colour background, foreground;
};
class AW2D__context_s {  // the window must outlive its use
public:
    AW2D__context_s(AW2D_window_s* window, const AW2D_attributes_s& attributes);
    void start();  // on an empty window
    void set_color(const QDS::Raster::Colour& colour) { m_colour = colour; }
    void draw_line(AW2D_point_s from, AW2D_point_s to, double width = 1);  // as far as it lies in the window
    void stop();

private:
    AW2D_window_s* const m_window;
    QDS::Raster::Colour m_colour;
};
