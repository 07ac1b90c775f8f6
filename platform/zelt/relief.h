// First and second derivatives of a face at one place, for the source files of this folder.
#pragma once
#include <BRepAdaptor_Surface.hxx>
#include <cmath>
#include <optional>

#include "zelt/kernel.h"

namespace QDS::Zelt {

struct Relief {
    gp_Pnt point;
    gp_Vec along_u, along_v, uu, vv, uv;
    gp_Vec normal;                  // out of the body, of length 1; zero where the face collapses to a point
    gp_Vec x, y;                    // of length 1: x along u, y at right angles to it
    double xx = 0, xy = 0, yy = 0;  // how it bends towards the normal, in these axes
    bool is_settled = false;        // these are from beside

    // Outwards is -1 where the surface's own normal leads into the body.
    Relief(const Adaptor3d_Surface& surface, int outwards, double u, double v, double least_area = collapsed) {
        surface.D2(u, v, point, along_u, along_v, uu, vv, uv);
        const gp_Vec across = along_u.Crossed(along_v);
        const double length = along_u.Magnitude(), area = across.Magnitude();
        constexpr double nothing = 1e-12;
        if (length < nothing || area < nothing || area < least_area * ask_growth(surface)) return;
        normal = outwards / area * across;
        x = along_u / length;
        y = across.Crossed(x) / area;
        const double skew = along_u.Dot(along_v) / (length * length), width = area / length;
        const double bend_u = uu.Dot(normal), twist = uv.Dot(normal) - skew * bend_u;
        xx = bend_u / (length * length);
        xy = twist / (length * width);
        yy = (vv.Dot(normal) - skew * (uv.Dot(normal) + twist)) / (width * width);
    }

    bool is_regular() const { return normal.SquareMagnitude() > 0; }
    double mean() const { return (xx + yy) / 2; }
    double spread() const { return std::hypot((xx - yy) / 2, xy); }  // the extremes lie so far from the mean
    double most() const { return std::abs(mean()) + spread(); }      // to either side
    double bend_along(const gp_Vec& tangent) const {                 // of length 1
        const double a = tangent.Dot(x), b = tangent.Dot(y);
        return a * a * xx + 2 * a * b * xy + b * b * yy;
    }

private:
    // So near to the place where nothing is left between its parameter lines, as a share of the face, that its bend
    // would be a quotient of rounding errors.
    static constexpr double collapsed = 1e-4;
    double ask_growth(const Adaptor3d_Surface& surface) const {  // of the area, if it went on so over the whole face
        const gp_Vec by_u = uu.Crossed(along_v) + along_u.Crossed(uv), by_v = uv.Crossed(along_v) + along_u.Crossed(vv);
        return by_u.Magnitude() * (surface.LastUParameter() - surface.FirstUParameter()) +
               by_v.Magnitude() * (surface.LastVParameter() - surface.FirstVParameter());
    }
};

// Where the face collapses, what its bend comes to from beside. None in a tip, towards which it bends ever more.
std::optional<Relief> settled_relief(const BRepAdaptor_Surface& surface, int outwards, double u, double v);

// The face's surface without what bends it only at its sides, by rounding.
BRepAdaptor_Surface smooth_surface(const TopoDS_Face& face);

inline int outwards(const TopoDS_Face& face) { return face.Orientation() == TopAbs_REVERSED ? -1 : 1; }

}  // namespace QDS::Zelt
