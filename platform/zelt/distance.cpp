// Questions about two objects, and about what of an object lies farthest out.
#include <BRepAlgoAPI_Section.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepExtrema_ExtCC.hxx>
#include <BRepTools.hxx>
#include <ElCLib.hxx>
#include <ElSLib.hxx>
#include <IntCurvesFace_ShapeIntersector.hxx>
#include <ShapeAnalysis_Curve.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopExp_Explorer.hxx>
#include <algorithm>
#include <map>
#include <optional>

#include "search.h"
#include "zelt/projector.h"

namespace QDS::Zelt {

// ---- Datums ----
static gp_Mat along(const gp_XYZ& unit) {  // projects on a direction
    gp_Mat projection;
    for (int i = 1; i <= 3; ++i) projection.SetCol(i, unit.Coord(i) * unit);
    return projection;
}
// What counts of the distance from an endless axis or plane.
static gp_Mat off(const TopoDS_Shape& datum) {
    if (datum.ShapeType() == TopAbs_FACE)
        return along(BRepAdaptor_Surface(TopoDS::Face(datum)).Plane().Axis().Direction().XYZ());
    return whole_distance - along(BRepAdaptor_Curve(TopoDS::Edge(datum)).Line().Direction().XYZ());
}
static gp_XYZ origin(const TopoDS_Shape& datum) {
    if (datum.ShapeType() == TopAbs_FACE) return BRepAdaptor_Surface(TopoDS::Face(datum)).Plane().Location().XYZ();
    return BRepAdaptor_Curve(TopoDS::Edge(datum)).Line().Location().XYZ();
}

// Of a datum, the part beside the other object: nothing is found on something a million long.
static TopoDS_Shape beside(const TopoDS_Shape& shape, const TopoDS_Shape& other) {
    if (!shape.Infinite() || other.Infinite()) return shape;
    const Bnd_Box box = around(sites_of(other));
    const gp_Pnt middle((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2);
    const double reach = box.CornerMin().Distance(box.CornerMax());
    if (shape.ShapeType() == TopAbs_EDGE) {
        const gp_Lin line = BRepAdaptor_Curve(TopoDS::Edge(shape)).Line();
        const double at = ElCLib::Parameter(line, middle);
        return BRepBuilderAPI_MakeEdge(line, at - reach, at + reach);
    }
    const gp_Pln plane = BRepAdaptor_Surface(TopoDS::Face(shape)).Plane();
    double u, v;
    ElSLib::Parameters(plane, middle, u, v);
    return BRepBuilderAPI_MakeFace(plane, u - reach, u + reach, v - reach, v + reach);
}

// ---- Distance ----
static Sites site_at(const gp_XYZ& point) {
    Sites site;
    site.emplace_back(BRepBuilderAPI_MakeVertex(point).Vertex());
    return site;
}
static auto near(const gp_XYZ& point) {
    return [point = vec(point)](Vec3 other) { return length(other - point) < 1e-6; };
}
static gp_XYZ xyz(Vec3 point) { return to_point(point).XYZ(); }

// On from the middle of the last ruler until the distance no longer changes. Only what lies around that place counts,
// so that the way never leaves for a shorter distance behind the start.
static Ruler walk_from(gp_XYZ middle, Sites& a, Sites& b) {
    Meeting now;
    for (int round = 0; round < 50; ++round) {
        const double before = now.size();
        Sites here = site_at(middle);
        const Meeting on_a = search(a, here, nearer), on_b = search(b, here, nearer);
        now = {on_a.a, on_b.a, on_a.on_a, on_b.on_a};
        Meeting finer = now;
        finer.settle(nearer);
        if (finer.size() <= now.size() && finer.exists()) now = finer;
        if (round > 0 && before - now.size() <= 1e-10) break;
        middle = (now.on_a.point + now.on_b.point) / 2;
    }
    return now.ruler();
}

// Between things that stand in line, a way may end where two others lead down, one to each side. Another from beside
// that end takes one of them.
static Ruler walk(Sites& a, Sites& b, const Ruler& start) {
    const gp_XYZ aside(0.0048, 0.006, 0.0064);
    const auto middle = [](const Ruler& ruler) { return xyz(0.5 * (ruler.a + ruler.b)); };
    const auto size = [](const Ruler& ruler) { return length(ruler.a - ruler.b); };
    const Ruler end = walk_from(middle(start), a, b), lower = walk_from(middle(end) + aside, a, b);
    return size(lower) < size(end) - 1e-7 ? walk_from(middle(lower) - aside, a, b) : end;
}

// What hangs together in an object: its solids, and the faces, edges and points that are in nothing larger.
static std::vector<TopoDS_Shape> pieces_of(const TopoDS_Shape& shape) {
    constexpr std::pair<TopAbs_ShapeEnum, TopAbs_ShapeEnum> kinds[] = {{TopAbs_SOLID, TopAbs_SHAPE},
                                                                       {TopAbs_FACE, TopAbs_SOLID},
                                                                       {TopAbs_EDGE, TopAbs_FACE},
                                                                       {TopAbs_VERTEX, TopAbs_EDGE}};
    std::vector<TopoDS_Shape> pieces;
    for (const auto& [kind, larger] : kinds)
        for (TopExp_Explorer piece(shape, kind, larger); piece.More(); piece.Next()) pieces.push_back(piece.Current());
    return pieces;
}

// A point of the second object inside a solid of the first. The surfaces don't meet, so that one of each piece will do.
static std::optional<gp_Pnt> inside(const TopoDS_Shape& first, const Bnd_Box& box, const TopoDS_Shape& second) {
    for (const TopoDS_Shape& piece : pieces_of(second)) {
        const gp_Pnt point = BRep_Tool::Pnt(TopoDS::Vertex(parts(piece, TopAbs_VERTEX).at(0)));
        if (box.IsOut(point)) continue;
        for (const TopoDS_Shape& solid : parts(first, TopAbs_SOLID))
            if (BRepClass3d_SolidClassifier(solid, point, 1e-7).State() == TopAbs_IN) return point;
    }
    return std::nullopt;
}

static Ruler nearest_points(const TopoDS_Shape& a, const TopoDS_Shape& b, Reach reach, const Ruler* help) {
    Sites on_a = sites_of(beside(a, b)), on_b = sites_of(beside(b, a));
    std::optional<Ruler> here;
    if (help) here = walk(on_a, on_b, *help);
    if (help && reach == nearest_here) {
        if (inside(a, around(on_a), in(*point(here->b)))) return {here->b, here->b};
        if (inside(b, around(on_b), in(*point(here->a)))) return {here->a, here->a};
        return *here;
    }
    const Meeting best = search(on_a, on_b, nearer);
    if (best.size() > 1e-7)
        for (const auto& point : {inside(a, around(on_a), b), inside(b, around(on_b), a)})
            if (point) return {vec(*point), vec(*point)};
    if (here && length(here->a - here->b) < best.size() + 1e-7) return *here;
    return best.ruler();
}

static Ruler farthest_points(const TopoDS_Shape& a, const TopoDS_Shape& b) {
    if (a.Infinite()) {
        const Ruler ruler = farthest_points(b, a);
        return {ruler.b, ruler.a};
    }
    Sites on_a = sites_of(a);
    if (!b.Infinite()) {
        Sites on_b = sites_of(b);
        return search(on_a, on_b, farther).ruler();
    }
    const gp_Mat counted = off(b);
    Sites on_b = site_at(origin(b));
    const Meeting best = search(on_a, on_b, farther, counted);
    const gp_XYZ point = best.on_a.point;
    return {vec(point), vec(point - counted * (point - best.on_b.point))};
}

Result<Ruler> distance(const Shape& a, const Shape& b, Reach reach, const Ruler* help) {
    return guarded([&] {
        if (reach != farthest) return nearest_points(in(a), in(b), reach, help);
        if (in(a).Infinite() && in(b).Infinite()) throw Failure{unsuitable, "Two datums have no farthest points."};
        return farthest_points(in(a), in(b));
    });
}

// ---- Projecting ----
struct Projector::Object {
    Shape shape;
    Sites sites;
    Bnd_Box box = around(sites);
    std::optional<ShapeAnalysis_Surface> surface{};  // below a face; costly, and needed only for spots on its border

    Site& face() {
        face_in(shape);
        return sites.back();  // faces follow what bounds them
    }
};

Projector::Projector(const Shape& shape)
    : m_object(guarded([&] { return std::make_shared<Object>(shape, sites_of(in(shape))); })) {}

double Projector::least_distance(Vec3 from) const {
    if (!m_object || m_object.value->box.IsVoid()) return HUGE_VAL;
    return m_object.value->box.Distance(Bnd_Box(to_point(from), to_point(from)));
}

Result<Spot> Projector::evaluate(double u, double v) const {
    if (!m_object) return {{}, m_object.error};
    return guarded([&] { return spot_on(m_object.value->face().surface(), u, v); });
}

bool Projector::has(double u, double v) const {
    return m_object && *guarded([&] { return m_object.value->face().has({{u, v}}); });
}

Result<Spot> Projector::project(Vec3 to) const {
    if (!m_object) return {{}, m_object.error};
    return guarded([&] {
        auto& [shape, sites, box, surface] = *m_object.value;
        Sites there = site_at(xyz(to));
        const Meeting best = search(sites, there, nearer);
        if (best.a->dimension() == 2 && first_in(shape).ShapeType() == TopAbs_FACE)  // the kernel may not find it again
            return spot_on(best.a->surface(), best.on_a.at[0], best.on_a.at[1]);
        gp_Pnt point = best.on_a.point;
        if (first_in(shape).ShapeType() == TopAbs_EDGE) {
            double u = 0, least = HUGE_VAL;
            const std::vector<TopoDS_Shape> pieces = pieces_in(shape);
            for (const TopoDS_Shape& edge : pieces) {
                gp_Pnt there;
                double at = 0;
                const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
                double distance = ShapeAnalysis_Curve().Project(curve, point, 1e-9, there, at);
                if (pieces.size() > 1) {  // the kernel goes on beyond an arc's ends
                    at = std::clamp(at, curve.FirstParameter(), curve.LastParameter());
                    distance = point.Distance(curve.Value(at));
                }
                if (distance < least) least = distance, u = at;
            }
            return *Zelt::evaluate(shape, u);
        }
        if (!surface) {
            double u0, u1, v0, v1;
            BRepTools::UVBounds(face_in(shape), u0, u1, v0, v1);
            surface.emplace(BRep_Tool::Surface(face_in(shape)));
            surface->SetDomain(u0, u1, v0, v1);  // else the parameters may be a full turn off
        }
        const gp_Pnt2d uv = surface->ValueOfUV(point, 1e-9);
        return spot_on(sites.back().surface(), uv.X(), uv.Y());
    });
}

Result<Spot> project(const Shape& shape, Vec3 to) { return Projector(shape).project(to); }

// ---- Extremes ----
namespace {
class Outline {
public:
    explicit Outline(const TopoDS_Shape& shape) : m_sites(sites_of(shape)) {
        const Bnd_Box box = around(m_sites);
        m_middle = (box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2;
        m_size = box.CornerMin().Distance(box.CornerMax()) + 1;
    }
    // Farthest along a direction is what lies farthest off a plane behind the object.
    gp_XYZ farthest(const gp_XYZ& direction) {
        Sites behind = site_at(m_middle - m_size * direction);
        return search(m_sites, behind, farther, along(direction)).on_a.point;
    }
    std::vector<Meeting> peaks(const gp_XYZ& direction) {
        Sites behind = site_at(m_middle - m_size * direction);
        std::vector<Meeting> peaks;
        for (Site& site : m_sites)
            for (const Meeting& peak : meetings(site, behind[0], farther, along(direction), 0)) peaks.push_back(peak);
        return peaks;
    }

private:
    Sites m_sites;
    gp_XYZ m_middle;
    double m_size;
};
}  // namespace

Result<Ruler> box(const Shape& shape) {
    return guarded([&] {
        Outline outline(finite_in(shape));
        const auto end = [&](double way) {
            return Vec3{outline.farthest({way, 0, 0}).X(), outline.farthest({0, way, 0}).Y(),
                        outline.farthest({0, 0, way}).Z()};
        };
        Ruler found{end(-1), end(1)};
        for (const auto along : {&Vec3::x, &Vec3::y, &Vec3::z})  // on a flat face rounding may put them the wrong way
            found.b.*along = std::max(found.a.*along, found.b.*along);
        return found;
    });
}

Result<std::vector<Vec3>> extremes(const Shape& shape, const std::vector<Vec3>& directions) {
    return guarded([&] {
        gp_XYZ leaning(0, 0, 0);  // a little towards the next direction, which decides on round rims
        double share = 1;
        for (const Vec3 direction : directions) {
            leaning += share * gp_Dir(to_vector(direction)).XYZ();
            share *= 1e-7;
        }
        auto peaks = Outline(finite_in(shape)).peaks(gp_Dir(leaning).XYZ());
        for (const Vec3 direction : directions) {
            const gp_XYZ along = gp_Dir(to_vector(direction)).XYZ();
            double most = -HUGE_VAL;
            for (const Meeting& peak : peaks) most = std::max(most, along * peak.on_a.point);
            std::erase_if(peaks, [&](const Meeting& peak) { return along * peak.on_a.point < most - 1e-6; });
        }
        std::ranges::stable_sort(peaks, {}, &Meeting::level);
        std::vector<Vec3> points;
        for (const Meeting& peak : peaks) {
            if (peak.level && points.size() > 1) break;  // one of many as good, of which two are enough to tell
            if (std::ranges::none_of(points, near(peak.on_a.point))) points.push_back(vec(peak.on_a.point));
        }
        return points;
    });
}

Result<Ruler> polar_extremes(const Shape& shape, const Frame& axis) {
    return guarded([&] {
        Outline outline(finite_in(shape));
        const gp_XYZ origin = xyz(axis.origin), up = gp_Dir(to_vector(axis.z)).XYZ();
        const auto arm_of = [&](const gp_XYZ& point) { return up.Crossed(point - origin).Crossed(up); };
        const gp_XYZ side = gp_Dir(to_vector(axis.x)).XYZ(), one = outline.farthest(side);
        const gp_XYZ start = arm_of(one).Modulus() < 1e-6 ? outline.farthest(side * -1) : one;
        const auto turn = [&](int way) {  // a half-plane on to the farthest point ahead, until there is none
            gp_XYZ point = start;
            for (int round = 0; round < 50; ++round) {
                const gp_XYZ ahead = way * up.Crossed(point - origin);
                if (ahead.Modulus() < 1e-6) break;
                const gp_XYZ next = outline.farthest(ahead.Normalized());
                // Where the axis touches the object, points on it and beyond lie as far.
                if (ahead.Normalized() * (next - origin) < 1e-6)
                    return vec(arm_of(next) * arm_of(point) > 1e-6 ? next : point);
                point = next;
            }
            throw Failure{unsuitable, "The axis passes through the object."};
        };
        return Ruler{turn(-1), turn(1)};
    });
}

// ---- Intersections ----
Result<std::vector<Vec3>> crossings(const Shape& curve, const Shape& other) {
    return guarded([&] {
        std::vector<Vec3> result;
        if (is_group(curve)) {  // an edge in pieces
            for (const TopoDS_Shape& piece : pieces_in(curve)) {
                const auto points = crossings(wrap(piece), other);
                if (!points) throw points.error;
                for (const Vec3& point : *points)
                    if (std::ranges::none_of(result, near(xyz(point)))) result.push_back(point);
            }
            return result;
        }
        const TopoDS_Shape path = beside(edge_in(curve), in(other)), object = beside(in(other), path);
        std::map<double, gp_XYZ> points;  // by the parameter of the curve
        const Handle(BRepAdaptor_Curve) line = new BRepAdaptor_Curve(TopoDS::Edge(path));
        IntCurvesFace_ShapeIntersector finder;
        finder.Load(object, 1e-7);
        finder.Perform(line, line->FirstParameter(), line->LastParameter());
        for (int i = 1; i <= finder.NbPnt(); ++i) points.emplace(finder.WParameter(i), finder.Pnt(i).XYZ());

        Site here(path);
        for (const TopoDS_Shape& edge : parts(object, TopAbs_EDGE)) {
            Site there(edge);
            if (here.box().Distance(there.box()) > 1e-7) continue;
            const BRepExtrema_ExtCC finder(TopoDS::Edge(path), TopoDS::Edge(edge));  // knows all but those at ends
            for (int i = finder.IsDone() && !finder.IsParallel() ? finder.NbExt() : 0; i > 0; --i)
                if (finder.SquareDistance(i) < 1e-14)
                    points.emplace(finder.ParameterOnE1(i), finder.PointOnE1(i).XYZ());
            for (const Meeting& meeting : meetings(here, there, nearer, whole_distance, 1e-7))
                points.emplace(meeting.on_a.at[0], meeting.on_a.point);
        }
        for (const auto& [parameter, point] : points)
            if (std::ranges::none_of(result, near(point))) result.push_back(vec(point));
        if (!result.empty()) return result;
        Sites on_path = sites_of(path), on_object = sites_of(object);
        const Meeting touch = search(on_path, on_object, nearer);  // only there, if at all
        if (touch.size() < 1e-7) result.push_back(vec(touch.on_a.point));
        return result;
    });
}

Result<std::vector<Shape>> section(const Shape& a, const Shape& b) {
    return guarded([&] {
        BRepAlgoAPI_Section cutter(beside(in(a), in(b)), beside(in(b), in(a)), false);
        cutter.Approximation(true);
        cutter.SetNonDestructive(true);
        cutter.Build();
        if (cutter.HasErrors()) throw Failure{kernel_failed, "The objects cannot be intersected."};
        std::vector<Shape> curves;
        for (const TopoDS_Shape& edge : parts(cutter.Shape(), TopAbs_EDGE)) curves.push_back(wrap(edge));
        return curves;
    });
}

}  // namespace QDS::Zelt
