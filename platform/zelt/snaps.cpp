#include "zelt/snaps.h"

#include <BRepAdaptor_Curve.hxx>
#include <ElCLib.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Precision.hxx>
#include <numbers>

#include "zelt/kernel.h"

namespace QDS::Zelt {

Result<Vec3> along(const Shape& shape, double share) {
    return guarded([&] {
        finite_in(shape);
        const BRepAdaptor_Curve curve(edge_in(shape));
        if (share <= 0) return vec(curve.Value(curve.FirstParameter()));
        if (share >= 1) return vec(curve.Value(curve.LastParameter()));
        constexpr double tolerance = 1e-10;
        const double way = share * GCPnts_AbscissaPoint::Length(curve, tolerance);
        return vec(curve.Value(GCPnts_AbscissaPoint(tolerance, curve, way, curve.FirstParameter()).Parameter()));
    });
}

Result<Vec3> centre(const Shape& shape) {
    const Form its = *form(shape);
    if (its.kind == a_circle || its.kind == an_ellipse || its.kind == a_sphere) return {its.at.origin};
    return {{}, {unsuitable, "It has no centre."}};
}

Result<std::vector<Vec3>> quadrants(const Shape& shape) {
    return guarded([&] {
        const BRepAdaptor_Curve curve(edge_in(shape));
        if (curve.GetType() != GeomAbs_Circle && curve.GetType() != GeomAbs_Ellipse)
            throw Failure{unsuitable, "A circle or an ellipse is needed."};
        constexpr double quarter = std::numbers::pi / 2;
        const double from = curve.FirstParameter() - Precision::PConfusion();
        std::vector<Vec3> points;
        for (int i = 0; i < 4; ++i) {
            const double angle = ElCLib::InPeriod(i * quarter, from, from + 4 * quarter);
            if (angle <= curve.LastParameter() + Precision::PConfusion()) points.push_back(vec(curve.Value(angle)));
        }
        return points;
    });
}

}  // namespace QDS::Zelt
