#include "zelt/curve_tools.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomConvert_CompCurveToBSplineCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <algorithm>
#include <cmath>
#include <numbers>

#include "zelt/kernel.h"

namespace QDS::Zelt {

constexpr double accuracy = 1e-10;

template <class T> static T needed(Result<T> result) {
    if (!result) throw result.error;
    return *std::move(result);
}

static double signed_length(const BRepAdaptor_Curve& curve, double from, double to) {
    if (from == to) return 0;
    return std::copysign(GCPnts_AbscissaPoint::Length(curve, std::min(from, to), std::max(from, to), accuracy),
                         to - from);
}

Result<double> arc_length(const Shape& shape, double from, double to) {
    return guarded([&] { return signed_length(BRepAdaptor_Curve(edge_in(shape)), from, to); });
}

Result<double> parameter_after(const Shape& shape, double from, double way) {
    return guarded([&] {
        const BRepAdaptor_Curve curve(edge_in(shape));
        if (curve.GetType() == GeomAbs_Line) return from + checked(way);
        if (curve.GetType() == GeomAbs_Circle) return from + checked(way) / curve.Circle().Radius();

        const double first = curve.FirstParameter(), last = curve.LastParameter();
        const double whole = signed_length(curve, first, last), slack = Precision::Confusion();
        double reach = signed_length(curve, first, from) + checked(way);
        if (reach < -slack || reach > whole + slack) {
            if (!curve.IsClosed()) throw Failure{nothing_there, "The curve is not that long."};
            reach -= whole * std::floor(reach / whole);
        }
        if (reach <= 0 || reach >= whole) return reach <= 0 ? first : last;
        return GCPnts_AbscissaPoint(accuracy, curve, reach, first).Parameter();
    });
}

Result<std::vector<Vec3>> poles(const Shape& shape) {
    return guarded([&] {
        const BRepAdaptor_Curve curve(edge_in(shape));
        if (curve.GetType() != GeomAbs_BSplineCurve) throw Failure{unsuitable, "A spline is needed."};
        const auto spline = curve.BSpline();
        std::vector<Vec3> points;
        for (const gp_Pnt& pole : spline->Poles()) points.push_back(vec(pole));
        return points;
    });
}

Result<Shape> extended(const Shape& curve) {
    const Result<Form> its = form(curve);
    if (its->kind == a_line) return datum_axis(its->at.origin, its->at.z);
    if (its->kind == a_circle || its->kind == an_ellipse) return trimmed(curve, 0, 2 * std::numbers::pi);
    return {curve, its.error};
}

static Shape reversed(const TopoDS_Edge& edge) {
    double first, last;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
    return wrap(
        BRepBuilderAPI_MakeEdge(curve->Reversed(), curve->ReversedParameter(last), curve->ReversedParameter(first))
            .Edge());
}
Result<Shape> reversed(const Shape& shape) {
    return guarded([&] {
        finite_in(shape);
        if (!is_group(shape)) return reversed(edge_in(shape));
        std::vector<Shape> pieces;
        for (const TopoDS_Shape& piece : pieces_in(shape)) pieces.push_back(reversed(edge_in(wrap(piece))));
        return needed(group(pieces));
    });
}

Result<Shape> joined(const std::vector<Shape>& chain, double gap) {
    if (chain.size() == 1) return {chain.front()};
    return guarded([&] {
        GeomConvert_CompCurveToBSplineCurve whole;
        for (const Shape& piece : chain) {
            finite_in(piece);
            double first, last;
            const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge_in(piece), first, last);
            if (!whole.Add(new Geom_TrimmedCurve(curve, first, last), gap, true))
                throw Failure{unsuitable, "The curves don't form a chain."};
        }
        if (chain.empty()) throw Failure{unsuitable, "There are no curves."};
        return wrap(BRepBuilderAPI_MakeEdge(whole.BSplineCurve()).Edge());
    });
}

Result<Shape> chained(std::vector<Shape> curves, double gap) {
    if (curves.size() < 2) return joined(curves, gap);
    return guarded([&] {
        const auto end_of = [](const Shape& curve, bool last) {
            const BRepAdaptor_Curve its(edge_in(curve));
            return vec(its.Value(last ? its.LastParameter() : its.FirstParameter()));
        };
        std::vector<Shape> chain{curves.front()};
        curves.erase(curves.begin());
        Vec3 start = end_of(chain[0], false), end = end_of(chain[0], true);
        while (!curves.empty()) {
            const auto meets = [&](Vec3 place) {
                return std::ranges::find_if(curves, [&](const Shape& curve) {
                    return std::min(length(end_of(curve, false) - place), length(end_of(curve, true) - place)) <= gap;
                });
            };
            auto next = meets(end);
            const bool is_ahead = next != curves.end();
            if (!is_ahead) next = meets(start);
            if (next == curves.end()) throw Failure{unsuitable, "The curves don't form a chain."};
            Vec3& open = is_ahead ? end : start;
            const bool is_turned = length(end_of(*next, is_ahead) - open) < length(end_of(*next, !is_ahead) - open);
            const Shape piece = is_turned ? needed(reversed(*next)) : *next;
            open = end_of(piece, is_ahead);
            chain.insert(is_ahead ? chain.end() : chain.begin(), piece);
            curves.erase(next);
        }
        return needed(joined(chain, gap));
    });
}

Result<Spot> nearest_as_seen(const Shape& curve, Vec3 point, Vec3 direction) {
    return guarded([&] {
        edge_in(curve);
        const Spot in_space = needed(project(curve, point));
        if (length(in_space.point - point) < Precision::Confusion()) return in_space;
        const Ruler help{in_space.point, point};
        const Ruler ruler = needed(distance(curve, needed(datum_axis(point, direction)), nearest, &help));
        return needed(project(curve, ruler.a));
    });
}

// Where the first passes through the curtain that the other one draws along the direction.
Result<std::vector<Vec3>> crossings_as_seen(const Shape& curve, const Shape& other, Vec3 direction) {
    return guarded([&] {
        const Vec3 half = far / length(direction) * direction;
        const Form its = needed(form(other));
        if (its.kind == a_line && length(cross(its.at.z, direction)) < Precision::Angular()) return std::vector<Vec3>();
        const Shape top = needed(moved(other, {-0.5 * half}));
        const Shape curtain = its.endless ? needed(datum_plane(its.at.origin, cross(its.at.z, direction)))
                                          : wrap(BRepPrimAPI_MakePrism(whole_edge(in(top)), to_vector(half)).Shape());
        return needed(crossings(curve, curtain));
    });
}

}  // namespace QDS::Zelt
