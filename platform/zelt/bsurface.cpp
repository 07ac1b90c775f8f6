/*
 * Copies the spline surface under a face into plain data, with poles in rows along u and knots for
 * each direction; other kinds of surface are refused with a Failure.
 */
#include "zelt/bsurface.h"

#include <BRepAdaptor_Surface.hxx>
#include <Geom_BSplineSurface.hxx>

#include "zelt/kernel.h"

namespace QDS::Zelt {

Result<BSurface> bsurface(const Shape& face) {
    return guarded([&] {
        const BRepAdaptor_Surface surface(face_in(face));
        if (surface.GetType() != GeomAbs_BSplineSurface) throw Failure{unsuitable, "A spline face is needed."};
        const auto spline = surface.BSpline();
        BSurface data;
        // Closed means periodic here: a surface whose borders merely meet is reported as open.
        data.closed[0] = spline->IsUPeriodic();
        data.closed[1] = spline->IsVPeriodic();
        for (int u = 1; u <= spline->NbUPoles(); ++u) {
            auto& row = data.poles.emplace_back();
            for (int v = 1; v <= spline->NbVPoles(); ++v) row.push_back(vec(spline->Pole(u, v)));
        }
        // The second number is how often the surface can be differentiated across the knot: degree
        // 3 with a simple knot gives 2, with a triple one 0.
        for (int u = 1; u <= spline->NbUKnots(); ++u)
            data.knots[0].push_back({spline->UKnot(u), spline->UDegree() - spline->UMultiplicity(u)});
        for (int v = 1; v <= spline->NbVKnots(); ++v)
            data.knots[1].push_back({spline->VKnot(v), spline->VDegree() - spline->VMultiplicity(v)});
        return data;
    });
}

}  // namespace QDS::Zelt
