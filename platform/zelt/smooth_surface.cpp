// What programs leave along the sides of a surface, and what would count as its bend.
#include <BRep_Builder.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <array>
#include <tuple>

#include "zelt/relief.h"

namespace QDS::Zelt {

namespace {

constexpr double tiny = 1e-3, rounding = 1e-12;

// One that has shrunk to a point, which other programs write as a tiny one. Its wrinkles bend the face beside it.
class Side {
public:
    Side(const Handle(Geom_BSplineSurface) & surface, bool is_along_u, bool is_last)
        : m_surface(surface), m_is_along_u(is_along_u), m_is_last(is_last) {}

    bool is_tiny() const {
        double size = 0;
        for (int i = 2; i <= count() && size < tiny; ++i) size = std::max(size, pole(1).Distance(pole(i)));
        return size > rounding && size < tiny;
    }
    // The narrow end of a blend isn't: it bends as the blend does.
    bool is_wrinkled() const {
        constexpr double beside = 0.01, flat = 1e-9;
        return std::ranges::any_of(std::array{0.1, 0.5, 0.9},
                                   [&](double along) { return bend_at(along, 0) > 2 * bend_at(along, beside) + flat; });
    }
    void shrink(Geom_BSplineSurface& surface) const {
        const gp_Pnt corner = ask_corner();
        for (int i = 1; i <= count(); ++i)
            m_is_along_u ? surface.SetPole(i, row(0), corner) : surface.SetPole(row(0), i, corner);
    }

private:
    int count() const { return m_is_along_u ? m_surface->NbUPoles() : m_surface->NbVPoles(); }
    int row(int inwards) const {
        const int rows = m_is_along_u ? m_surface->NbVPoles() : m_surface->NbUPoles();
        return m_is_last ? rows - inwards : 1 + inwards;
    }
    gp_Pnt pole(int i, int inwards = 0) const {
        return m_is_along_u ? m_surface->Pole(i, row(inwards)) : m_surface->Pole(row(inwards), i);
    }
    double bend_at(double along, double inwards) const {
        double u0, u1, v0, v1;
        m_surface->Bounds(u0, u1, v0, v1);
        const double across = m_is_last ? 1 - inwards : inwards;
        return Relief(GeomAdaptor_Surface(m_surface), 1, std::lerp(u0, u1, m_is_along_u ? along : across),
                      std::lerp(v0, v1, m_is_along_u ? across : along), 0)
            .most();
    }
    // Where the face is smooth, its corner lies in the plane of the poles next to it.
    gp_Pnt ask_corner() const {
        gp_XYZ sum;
        for (int i = 1; i <= count(); ++i) sum += pole(i).XYZ();
        const gp_Pnt middle = sum / count(), next = pole(1, 1);
        gp_Vec normal;
        for (int i = 3; i <= count(); ++i) normal += gp_Vec(next, pole(i - 1, 1)).Crossed(gp_Vec(next, pole(i, 1)));
        constexpr double narrow = 0.01;  // too much so for a plane
        if (normal.Magnitude() < narrow * middle.SquareDistance(next)) return middle;
        const gp_Vec off = gp_Vec(middle, next).Dot(normal) / normal.SquareMagnitude() * normal;
        return off.Magnitude() < tiny ? middle.Translated(off) : middle;
    }

    const Handle(Geom_BSplineSurface) m_surface;
    const bool m_is_along_u, m_is_last;
};

using Surface = Handle(Geom_BSplineSurface);
Surface copy(const Surface& surface) { return Surface::DownCast(surface->Copy()); }

// Between two knots that nearly coincide it bends at random. At an end, what comes next goes on instead.
Surface without_slivers(const Surface& surface) {
    if (surface->IsUPeriodic() || surface->IsVPeriodic()) return surface;
    const auto limits = [](int knots, auto knot) {
        const double sliver = 1e-6 * (knot(knots) - knot(1));
        return std::pair(knot(2) - knot(1) < sliver ? 2 : 1,
                         knot(knots) - knot(knots - 1) < sliver ? knots - 1 : knots);
    };
    const int us = surface->NbUKnots(), vs = surface->NbVKnots();
    const auto [u0, u1] = limits(us, [&](int i) { return surface->UKnot(i); });
    const auto [v0, v1] = limits(vs, [&](int i) { return surface->VKnot(i); });
    if (std::tuple(u0, u1, v0, v1) == std::tuple(1, us, 1, vs)) return surface;
    const Surface rest = copy(surface);
    rest->Segment(surface->UKnot(u0), surface->UKnot(u1), surface->VKnot(v0), surface->VKnot(v1));
    return rest;
}

}  // namespace

BRepAdaptor_Surface smooth_surface(const TopoDS_Face& face) {
    TopLoc_Location place;
    const Surface surface = Surface::DownCast(BRep_Tool::Surface(face, place));
    if (!surface) return BRepAdaptor_Surface(face);
    Surface smooth = without_slivers(surface);
    for (const bool is_along_u : {true, false})
        for (const bool is_last : {false, true}) {
            const Side side(smooth, is_along_u, is_last);
            if (!side.is_tiny() || !side.is_wrinkled()) continue;
            smooth = copy(smooth);
            side.shrink(*smooth);
        }
    if (smooth == surface) return BRepAdaptor_Surface(face);
    TopoDS_Face other;
    BRep_Builder().MakeFace(other, smooth, place, tiny);
    return BRepAdaptor_Surface(other);
}

}  // namespace QDS::Zelt
