// Lengths, areas and volumes, with their centres and moments.
#include "zelt/weigh.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepGProp.hxx>
#include <BRepGProp_Domain.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepGProp_Vinert.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <GProp.hxx>
#include <GProp_PrincipalProps.hxx>
#include <Geom2d_Curve.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineSurface.hxx>
#include <ShapeConstruct.hxx>
#include <TopExp_Explorer.hxx>
#include <array>

#include "zelt/kept.h"
#include "zelt/kernel.h"

namespace QDS::Zelt {
namespace {

constexpr double accuracy = 1e-9;  // without one the kernel's volumes may be wrong by percents

struct Weight {
    int dimensions = 0;
    double amount = 0;
    gp_XYZ centre{};
    gp_Mat inertia{0, 0, 0, 0, 0, 0, 0, 0, 0};  // about the centre
};

gp_Mat inertia_of_point(double amount, const gp_XYZ& from_axes) {
    gp_Mat inertia;
    GProp::HOperator(from_axes, gp::Origin(), amount, inertia);
    return inertia;
}

// ---- What the kernel sums up well ----
// It goes on until a sum is right only along v. Along u it looks at a few places between two knots, and a surface that
// was swept or is offset has none: its area may be wrong by percents. So may that of a wall of few spans.
bool is_swept_or_offset(const TopoDS_Face& face) {
    const GeomAbs_SurfaceType type = BRepAdaptor_Surface(face, false).GetType();
    return type == GeomAbs_SurfaceOfExtrusion || type == GeomAbs_SurfaceOfRevolution || type == GeomAbs_OffsetSurface;
}

bool is_spline_wall(const TopoDS_Face& face) {  // straight along v alone
    const BRepAdaptor_Surface surface(face, false);
    const GeomAbs_SurfaceType type = surface.GetType();
    const bool is_spline = type == GeomAbs_BSplineSurface || type == GeomAbs_BezierSurface;
    return is_spline && surface.VDegree() == 1 && surface.UDegree() > 1;
}

// The same face with u and v exchanged, good for sums only.
TopoDS_Face exchanged(const TopoDS_Face& face, const Handle(Geom_BSplineSurface) & surface,
                      const TopLoc_Location& place) {
    surface->ExchangeUV();
    gp_Trsf2d exchange;
    exchange.SetMirror(gp_Ax2d(gp::Origin2d(), {1, 1}));
    const BRep_Builder make;
    TopoDS_Face other;
    make.MakeFace(other, surface, place, BRep_Tool::Tolerance(face));
    make.NaturalRestriction(other, BRep_Tool::NaturalRestriction(face));
    TopoDS_Wire border;
    make.MakeWire(border);
    const TopoDS_Face forward = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
    for (TopExp_Explorer edge(forward, TopAbs_EDGE); edge.More(); edge.Next()) {
        double first = 0, last = 0;
        const auto curve = BRep_Tool::CurveOnSurface(TopoDS::Edge(edge.Current()), forward, first, last);
        if (curve.IsNull()) continue;
        TopoDS_Edge copy;
        make.MakeEdge(copy);
        make.UpdateEdge(copy, Handle(Geom2d_Curve)::DownCast(curve->Transformed(exchange)), other, 0);
        make.Range(copy, other, first, last);
        make.Add(border, copy.Oriented(TopAbs::Reverse(edge.Current().Orientation())));
    }
    make.Add(other, border);
    return TopoDS::Face(other.Oriented(TopAbs::Reverse(face.Orientation())));
}

TopoDS_Face for_sums(const TopoDS_Face& face) {
    TopLoc_Location place;
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face, place);
    if (is_spline_wall(face)) return exchanged(face, GeomConvert::SurfaceToBSplineSurface(surface), place);
    if (!is_swept_or_offset(face)) return face;
    constexpr double tolerance = 1e-6;
    constexpr int most_segments = 1000, highest_degree = 15;
    double u = 0, last_u = 0, v = 0, last_v = 0;
    BRepTools::UVBounds(face, u, last_u, v, last_v);
    const auto spline = ShapeConstruct::ConvertSurfaceToBSpline(surface, u, last_u, v, last_v, tolerance, GeomAbs_C1,
                                                                most_segments, highest_degree);
    return spline.IsNull() ? face : exchanged(face, spline, place);
}

// Ten places are too few for half an ellipse.
std::vector<TopoDS_Edge> in_short_pieces(const TopoDS_Edge& edge) {
    const BRepAdaptor_Curve curve(edge);
    if (curve.GetType() == GeomAbs_Line || curve.GetType() == GeomAbs_Circle) return {edge};
    constexpr int count = 64;
    std::vector<TopoDS_Edge> pieces;
    const double first = curve.FirstParameter(), step = (curve.LastParameter() - first) / count;
    for (int i = 0; i < count; ++i) {
        pieces.push_back(TopoDS::Edge(edge.EmptyCopied()));
        BRep_Builder().Range(pieces.back(), first + i * step, first + (i + 1) * step);
    }
    return pieces;
}

// ---- One object ----
// What lies between a face and a place. It has a minus where the face looks towards that.
struct FaceVolume : BRepGProp_Vinert {
    FaceVolume(const TopoDS_Face& face, const gp_Pnt& place) {
        BRepGProp_Face surface(face);
        BRepGProp_Domain border(face);
        SetLocation(place);
        Perform(surface, border, accuracy);  // without the border, a whole ball or ring comes to nothing
    }
    double amount() const { return dim; }
    gp_XYZ first_moments() const { return dim * g.XYZ(); }
    const gp_Mat& inertia_about_place() const { return inertia; }
};

// Seen from the middle, what a round dent takes may just be nothing. That costs the kernel ten times as long, and it
// may forget where this nothing was.
gp_Pnt odd_place_in(const TopoDS_Shape& solid) {
    Bnd_Box box;
    BRepBndLib::Add(solid, box, false);
    const gp_XYZ low = box.CornerMin().XYZ(), size = box.CornerMax().XYZ() - low;
    return low + gp_XYZ(0.5237 * size.X(), 0.4719 * size.Y(), 0.5391 * size.Z());
}

// The kernel's own sum over the faces loses the centre when it passes through nothing, as after the two steps of a Z.
Weight weigh_solid(const TopoDS_Shape& solid) {
    const gp_Pnt place = odd_place_in(solid);
    Weight sum{.dimensions = 3};
    gp_XYZ first_moments;
    for (TopExp_Explorer face(solid, TopAbs_FACE); face.More(); face.Next()) {
        if (face.Current().Orientation() > TopAbs_REVERSED) continue;  // it lies inside, and bounds nothing
        const FaceVolume part(for_sums(TopoDS::Face(face.Current())), place);
        sum.amount += part.amount();
        first_moments += part.first_moments();
        sum.inertia += part.inertia_about_place();
    }
    if (sum.amount == 0) return sum;
    const gp_XYZ centre = first_moments / sum.amount;
    sum.inertia -= inertia_of_point(sum.amount, centre);
    sum.centre = place.XYZ() + centre;
    if (sum.amount < 0) sum.amount *= -1, sum.inertia *= -1;  // its faces look inwards
    return sum;
}

GProp_GProps measure_borders(const TopoDS_Shape& object) {
    GProp_GProps sums;
    TopTools_IndexedDataMapOfShapeListOfShape edges;
    TopExp::MapShapesAndAncestors(object, TopAbs_EDGE, TopAbs_FACE, edges);
    for (int i = 1; i <= edges.Extent(); ++i) {
        const TopoDS_Edge& edge = TopoDS::Edge(edges.FindKey(i));
        // A face lies on both sides of a seam, unless a cut ends there, and of a line in which something touches it.
        const int sides = edges(i).Extent() * (edge.Orientation() == TopAbs_INTERNAL ? 2 : 1);
        if (BRep_Tool::Degenerated(edge) || sides > 1) continue;
        for (const TopoDS_Edge& piece : in_short_pieces(edge)) {
            GProp_GProps one;
            BRepGProp::LinearProperties(piece, one);
            sums.Add(one);
        }
    }
    return sums;
}
GProp_GProps measure_faces(const TopoDS_Shape& object) {
    GProp_GProps sums;
    for (TopExp_Explorer face(object, TopAbs_FACE); face.More(); face.Next()) {
        GProp_GProps one;
        BRepGProp::SurfaceProperties(for_sums(TopoDS::Face(face.Current())), one, accuracy);
        sums.Add(one);
    }
    return sums;
}

// ---- Several ----
Weight placed(const Weight& weight, const Frame& at, double density) {
    const double scale = length(at.x);
    const gp_Mat turn = gp_Mat(to_vector(at.x).XYZ(), to_vector(at.y).XYZ(), to_vector(at.z).XYZ()) / scale;
    const double amount = density * std::pow(scale, weight.dimensions);
    return {weight.dimensions, amount * weight.amount,
            scale * weight.centre.Multiplied(turn) + to_point(at.origin).XYZ(),
            amount * scale * scale * (turn * weight.inertia * turn.Transposed())};
}

Weight together(std::vector<Weight> weights) {
    Weight sum;
    for (const Weight& one : weights) sum.dimensions = std::max(sum.dimensions, one.dimensions);
    std::erase_if(weights, [&](const Weight& one) { return one.dimensions < sum.dimensions; });
    for (const Weight& one : weights) sum.amount += one.amount;
    if (sum.amount == 0) return sum;
    for (const Weight& one : weights) sum.centre += one.amount / sum.amount * one.centre;
    for (const Weight& one : weights)
        sum.inertia += one.inertia + inertia_of_point(one.amount, one.centre - sum.centre);
    return sum;
}

Weight find_weight(const TopoDS_Shape& object, Matter matter) {
    if (matter == itself) {
        std::vector<Weight> solids;
        for (TopExp_Explorer solid(object, TopAbs_SOLID); solid.More(); solid.Next())
            solids.push_back(weigh_solid(solid.Current()));
        if (!solids.empty()) return together(solids);
        matter = parts(object, TopAbs_FACE).empty() ? its_edges : its_faces;
    }
    const GProp_GProps sums = matter == its_faces ? measure_faces(object) : measure_borders(object);
    return {matter == its_faces ? 2 : 1, sums.Mass(), sums.CentreOfMass().XYZ(), sums.MatrixOfInertia()};
}

Result<Weight> ask_weight(const Shape& shape, Matter matter) {
    static auto& kept = *new std::array<KeptByShape<Result<Weight>>, 3>;  // a shape never changes
    if (const auto* known = kept[matter].find(shape)) return *known;
    return kept[matter].keep(shape, guarded([&] { return find_weight(finite_in(shape), matter); }));
}

// ---- What the caller gets ----
struct Sums : GProp_GProps {  // the kernel finds the principal axes of these
    explicit Sums(const Weight& weight) : GProp_GProps(weight.centre) {
        dim = weight.amount, inertia = weight.inertia;
        const double nil = 1e-7 * (inertia(1, 1) + inertia(2, 2) + inertia(3, 3));
        for (const auto& [row, column] : {std::pair(1, 2), {1, 3}, {2, 3}})  // else a rod's axes lie anyhow
            if (std::abs(inertia(row, column)) < nil) inertia(row, column) = inertia(column, row) = 0;
    }
};

Mass summed_up(const Weight& weight) {
    if (weight.amount == 0) throw Failure{unsuitable, "The object has no size."};
    const GProp_PrincipalProps main = Sums(weight).PrincipalProperties();
    const gp_Vec x = main.FirstAxisOfInertia(), y = main.SecondAxisOfInertia(), z = main.ThirdAxisOfInertia();
    const bool left_handed = x.Crossed(y).Dot(z) < 0;
    Mass mass{weight.amount, {vec(weight.centre), vec(x), vec(y), vec(left_handed ? z.Reversed() : z)}, {}};
    main.Moments(mass.moments.x, mass.moments.y, mass.moments.z);
    return mass;
}

}  // namespace

Result<Mass> weigh(const std::vector<Placed>& objects, Matter matter) {
    return guarded([&] {
        std::vector<Weight> weights;
        for (const auto& [shape, density, at] : objects) {
            const Result<Weight> weight = ask_weight(shape, matter);
            if (!weight) throw weight.error;
            weights.push_back(placed(*weight, at, density));
        }
        return summed_up(together(std::move(weights)));
    });
}

Result<Mass> mass(const Shape& shape, Matter matter) { return weigh({{shape}}, matter); }

}  // namespace QDS::Zelt
