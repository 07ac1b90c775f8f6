// Painting one view; for viewkit/cgp.cpp, which puts the views of a window together.
#pragma once
#include "corebase/om.h"
#include "modelstore/color.h"
#include "numerix/transform.h"
#include "rasterdrive/canvas.h"

// Where a view is on the canvas.
struct DSS_port_s {
    tag_t view;
    QDS::Math::Transform to_view;  // from the model
    QDS::Math::Point3 middle;
    double scale;  // pixels of the canvas for a unit of the model

    QDS::Math::Point3 from_view(const QDS::Math::Point3& at) const {
        return {middle.x + scale * at.x, middle.y - scale * at.y, scale * at.z};
    }
    QDS::Math::Point3 operator()(const QDS::Math::Point3& point) const { return from_view(to_view(point)); }
};

// Faces first, then edges, curves, points and datums. Member views show lines only, and hide them behind the ground.
// False: the font for their names is missing.
[[nodiscard]] bool DSS_paint_model(QDS::Raster::Canvas& canvas, const DSS_port_s& port,
                                   const QDS::Raster::Colour& ground, bool with_highlights);
// What dialogs have drawn, on top. False: the font is missing.
[[nodiscard]] bool DSS_paint_graphics(QDS::Raster::Canvas& canvas, const DSS_port_s& port);

int DSS_count_corners(const QDS::Raster::Canvas& canvas, double radius);  // so many that a circle looks round

constexpr QDS::Raster::Colour DSS_selected_colour{1, 0.55, 0.1}, DSS_preselected_colour{1, 0.3, 0.3};
QDS::Raster::Colour DSS_ask_paint(int colour);
QDS::Raster::Pen DSS_make_pen(const QDS::Raster::Colour& colour, int font, int width);
void DSS_paint_marker(QDS::Raster::Canvas& canvas, const QDS::Math::Point3& at, int shape, const QDS::Raster::Pen& pen,
                      double inches = 0);  // across; 0: the usual size
void DSS_paint_cross(QDS::Raster::Canvas& canvas, const QDS::Math::Point3& at, const QDS::Raster::Pen& pen);
