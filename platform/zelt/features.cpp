// Features: builds bodies and says what their faces are called.
#include <BOPAlgo_PaveFiller.hxx>
#include <BOPDS_DS.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <Precision.hxx>
#include <ShapeBuild_ReShape.hxx>
#include <ShapeFix_Face.hxx>
#include <ShapeUpgrade_ShapeDivideAngle.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopTools_MapOfOrientedShape.hxx>
#include <gp_Lin.hxx>
#include <gp_Pln.hxx>
#include <numbers>
#include <optional>
#include <set>

#include "merging.h"
#include "names.h"
#include "outcome.h"
#include "spots.h"
#include "zelt/drill.h"
#include "zelt/lineage.h"

namespace QDS::Zelt {

static std::string prefix(int feature) { return std::to_string(feature) + ":"; }

// ---- Profiles ----
namespace {
struct Flat {
    TopoDS_Face face;
    std::vector<TopoDS_Edge> curves;  // as they stand in it, in the order of the profile
};
}  // namespace
// The axes that the kernel finds change with the rounding in the border.
static BRepBuilderAPI_MakeFace flat_face(const TopoDS_Wire& border, const Frame* axes) {
    const BRepBuilderAPI_MakeFace found(border, true);
    if (!axes || !found.IsDone()) return found;
    const gp_Pnt middle = BRepAdaptor_Surface(found.Face()).Plane().Location();
    return {gp_Pln(gp_Ax3(middle, to_vector(axes->z), to_vector(axes->x))), border};
}
static Flat flat(const Profile& profile, const Frame* axes = nullptr) {
    Flat flat;
    std::vector<BRepBuilderAPI_MakeWire> loops;
    for (const Curve& curve : profile) {
        if (!curve.shape) throw Failure{unsuitable, "A size is out of range."};  // it couldn't be made
        if (loops.empty() || loops.back().Wire().Closed()) loops.emplace_back();
        loops.back().Add(edge_in(curve.shape));
        if (loops.back().Error()) throw Failure{unsuitable, "The curves of the profile do not follow each other."};
        flat.curves.push_back(loops.back().Edge());
    }
    if (loops.empty() || !loops.back().Wire().Closed()) throw Failure{unsuitable, "The profile is open."};
    BRepBuilderAPI_MakeFace plane = flat_face(loops[0].Wire(), axes);
    if (!plane.IsDone()) throw Failure{unsuitable, "The profile is not flat."};
    for (std::size_t i = 1; i < loops.size(); ++i) plane.Add(loops[i].Wire());
    ShapeFix_Face fixed(plane.Face());
    fixed.FixOrientation();
    flat.face = fixed.Face();
    return flat;
}

static Body sound(Body body) {  // costs more than a boolean on a face with many holes
    if (!BRepCheck_Analyzer(in(body.shape)).IsValid())
        throw Failure{kernel_failed, "The body would cut through itself."};
    return body;
}

Result<Body> sheet(int feature, const Profile& profile) {
    return guarded([&] {
        const Flat base = flat(profile);
        TopoDS_Shell shell;
        BRep_Builder().MakeShell(shell);
        BRep_Builder().Add(shell, base.face);
        Names names;
        name(names, base.face, prefix(feature) + "sheet");
        for (std::size_t i = 0; i < profile.size(); ++i) name(names, base.curves[i], prefix(feature) + profile[i].name);
        return sound(named(shell, names));
    });
}

static TopTools_ListOfShape swept(BRepPrimAPI_MakePrism& maker, const TopoDS_Edge& curve) {
    return maker.Generated(curve);
}
// The kernel's history forgets the flat faces of a full turn; its sweep still knows them.
static TopTools_ListOfShape swept(BRepPrimAPI_MakeRevol& maker, const TopoDS_Edge& curve) {
    TopTools_ListOfShape faces = maker.Generated(curve);
    if (!faces.IsEmpty()) return faces;
    const TopoDS_Shape face = const_cast<BRepSweep_Revol&>(maker.Revol()).Shape(curve);
    if (!face.IsNull() && face.ShapeType() == TopAbs_FACE) faces.Append(face);
    return faces;
}

template <class Maker, class Path>
static Body sweep(int feature, const Profile& profile, const Path& path, const Frame* axes = nullptr) {
    const Flat base = flat(profile, axes);
    Maker maker(base.face, path);
    Names names;
    name(names, maker.FirstShape(), prefix(feature) + "bottom");
    name(names, maker.LastShape(), prefix(feature) + "top");
    for (std::size_t i = 0; i < profile.size(); ++i)
        for (const TopoDS_Shape& side : swept(maker, base.curves[i]))
            name(names, side, prefix(feature) + profile[i].name);
    return named(maker.Shape(), names);
}
static Body turn(int feature, const Profile& profile, Vec3 point, Vec3 axis) {
    return sweep<BRepPrimAPI_MakeRevol>(feature, profile, gp_Ax1(to_point(point), to_vector(axis)));
}
Result<Body> extrude(int feature, const Profile& profile, const Frame& at, double height) {
    return guarded(
        [&] { return sound(sweep<BRepPrimAPI_MakePrism>(feature, profile, to_vector(height * at.z), &at)); });
}
Result<Body> revolve(int feature, const Profile& profile, Vec3 point, Vec3 axis) {
    return guarded([&] { return sound(turn(feature, profile, point, axis)); });
}

// ---- Simple bodies ----
static Profile polygon(const std::vector<Vec3>& corners, const std::vector<std::string>& names) {
    Profile profile;
    for (std::size_t i = 0; i < corners.size(); ++i)
        if (const Vec3 from = corners[i], to = corners[(i + 1) % corners.size()]; length(to - from) > 0)
            profile.push_back({names[i], *line(from, to)});
    return profile;
}
Result<Body> block(int feature, const Frame& at, Vec3 size) {
    const std::vector<Vec3> corners{at({}), at({size.x}), at({size.x, size.y}), at({0, size.y})};
    return extrude(feature, polygon(corners, {"side 1", "side 2", "side 3", "side 4"}), at, size.z);
}
Result<Body> cylinder(int feature, const Frame& at, double radius, double height, const char* side) {
    return extrude(feature, {{side, *arc(at, radius)}}, at, height);
}
Result<Body> drill(int feature, const Frame& at, double radius, double depth) {
    const std::vector<Vec3> corners{at({}), at({radius}), at({radius, 0, -depth}), at({0, 0, -depth})};
    const Profile half = polygon(corners, {"top", "wall", "bottom", "axis"});
    return guarded([&] { return turn(feature, half, at.origin, at.z); });  // unchecked: it can't cut through itself
}
Result<Body> cone(int feature, const Frame& at, double bottom, double top, double height) {
    const std::vector<Vec3> corners{at({}), at({bottom}), at({top, 0, height}), at({0, 0, height})};
    return revolve(feature, polygon(corners, {"bottom", "side", "top", "axis"}), at.origin, at.z);
}
Result<Body> sphere(int feature, Vec3 centre, double radius) {
    const Frame upright{centre, {0, 0, -1}, {}, {0, -1, 0}};
    const Vec3 pole{0, 0, radius};
    const double half_turn = angle({1}, {-1});
    const Profile half{{"side", *arc(upright, radius, 0, half_turn)}, {"axis", *line(centre + pole, centre - pole)}};
    return revolve(feature, half, centre, pole);
}
Result<Body> torus(int feature, const Frame& at, double radius, double tube) {
    return revolve(feature, {{"side", *arc({at({radius}), at.x, {}, -1 * at.y}, tube)}}, at.origin, at.z);
}

Result<Body> adopt(int feature, const Shape& shape) {
    return guarded([&] {
        TopoDS_Shape whole = finite_in(shape);
        const auto faces = parts(whole, TopAbs_FACE);
        if (faces.empty()) throw Failure{unsuitable, "A body needs faces."};
        if (whole.ShapeType() == TopAbs_FACE) {
            TopoDS_Shell shell;
            BRep_Builder().MakeShell(shell);
            BRep_Builder().Add(shell, whole);
            whole = shell;
        }
        Names names;
        for (std::size_t i = 0; i < faces.size(); ++i)
            name(names, faces[i], prefix(feature) + "face " + std::to_string(i + 1));

        TopTools_IndexedDataMapOfShapeListOfShape edges;  // a seam counts its face twice
        TopExp::MapShapesAndAncestors(whole, TopAbs_EDGE, TopAbs_FACE, edges);
        for (int i = 1, count = 0; i <= edges.Extent(); ++i)
            if (edges(i).Extent() == 1 && !BRep_Tool::Degenerated(TopoDS::Edge(edges.FindKey(i))))
                name(names, edges.FindKey(i), prefix(feature) + "edge " + std::to_string(++count));
        return named(whole, names);
    });
}

// ---- Changes to bodies ----
static Shapes giving_way(const TopoDS_Shape& shape, const Names& names, const GivesWay& gives_way) {
    Shapes found;
    if (!gives_way) return found;
    for (const auto& [one, other] : opposed_walls(shape)) {
        if (!names.IsBound(one) || !names.IsBound(other)) continue;
        const TopoDS_Shape& younger = is_older(names(one), names(other)) ? other : one;
        if (gives_way(names(younger))) found.push_back(younger);
    }
    return found;
}

// Adjacent faces in one plane or cylinder become one, unless an edge with a name parts them. What touches any other
// face stays as it is: there the kernel breaks bodies, even those that it was only shown.
static TopoDS_Shape merge(const TopoDS_Shape& shape, Names& names, const GivesWay& gives_way) {
    const auto faces = parts(shape, TopAbs_FACE);
    Shapes named = faces, kept = corners_in_seams(shape);
    for (const TopoDS_Shape& edge : parts(shape, TopAbs_EDGE))
        if (names.IsBound(edge)) {
            kept.push_back(edge);
            named.push_back(edge);
        }
    for (const TopoDS_Shape& face : faces)
        if (BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() > GeomAbs_Cylinder)
            for (const auto type : {TopAbs_EDGE, TopAbs_VERTEX})
                std::ranges::copy(parts(face, type), back_inserter(kept));
    const Merged merged = merge(with_last(shape, giving_way(shape, names, gives_way)), kept);
    for (const TopoDS_Shape& part : named)
        for (const TopoDS_Shape& now : merged.history->Modified(part)) name(names, now, names(part));
    return merged.shape;
}

static const TopoDS_Shape& solid_in(const Shape& shape) {
    if (parts(in(shape), TopAbs_SOLID).empty()) throw Failure{unsuitable, "A solid body is needed."};
    return in(shape);
}

// ---- Bodies in one another ----
using Combining = BRepAlgoAPI_BooleanOperation;
namespace {
struct Combined {
    Body body;
    std::vector<Body> tools;
    std::shared_ptr<Combining> maker{};  // knows what has become of the faces
};
}  // namespace

static TopTools_ListOfShape solids_in(const std::vector<Body>& bodies) {
    TopTools_ListOfShape solids;
    for (const Body& body : bodies) solids.Append(solid_in(body.shape));
    return solids;
}

// As the kernel divides a wall along an edge within it, other faces lose that edge from their borders.
static Body without_inner_edges(const Body& body) {
    const auto is_inner = [](const TopoDS_Shape& loop) {
        const auto edges = parts(loop, TopAbs_EDGE);  // a corner within a face has none
        return !edges.empty() && std::ranges::all_of(edges, [](const TopoDS_Shape& edge) {
            return edge.Orientation() == TopAbs_INTERNAL;
        });
    };
    Names names = names_of(body);
    BRepTools_ReShape changes;
    for (const TopoDS_Shape& face : parts(in(body.shape), TopAbs_FACE)) {
        TopoDS_Shape outlined = face.EmptyCopied();
        for (TopoDS_Iterator at(face); at.More(); at.Next())
            if (!is_inner(at.Value())) BRep_Builder().Add(outlined, at.Value());
        if (outlined.NbChildren() == face.NbChildren()) continue;
        changes.Replace(face, outlined);
        name(names, outlined, names(face));
    }
    return named(changes.Apply(in(body.shape)), names);
}

// Where bores touch, a quarter of a wall may pass an edge on both sides. The kernel takes that for a seam, and looks
// for curves in the nothing between its sides for ever. Such a body stays whole.
static Body in_quarters(const Body& whole) {
    const Body body = without_inner_edges(whole);
    constexpr double quarter = std::numbers::pi / 2;
    ShapeUpgrade_ShapeDivideAngle maker(quarter, in(body.shape));
    maker.Perform();
    match_ranges(maker.Result());
    const auto has_seam = [](const TopoDS_Shape& piece) {
        const TopoDS_Face& face = TopoDS::Face(piece);
        const auto closes = [&](const TopoDS_Shape& edge) { return BRep_Tool::IsClosed(TopoDS::Edge(edge), face); };
        return BRepAdaptor_Surface(face, false).GetType() <= GeomAbs_Torus &&  // others may have one
               std::ranges::any_of(parts(face, TopAbs_EDGE), closes);
    };
    if (std::ranges::any_of(parts(maker.Result(), TopAbs_FACE), has_seam)) return whole;
    const Names former = names_of(body);
    Names names;
    for (Names::Iterator at(former); at.More(); at.Next())
        for (const TopoDS_Shape& piece : parts(maker.GetContext()->Apply(at.Key()), at.Key().ShapeType()))
            name(names, piece, at.Value());
    return named(maker.Result(), names);
}

// How far apart two flat faces or cylinders are that could be one.
static double ask_gap(const TopoDS_Shape& face, const TopoDS_Shape& other) {
    const BRepAdaptor_Surface one(TopoDS::Face(face), false), two(TopoDS::Face(other), false);
    const auto are_parallel = [](const gp_Ax1& a, const gp_Ax1& b) { return a.IsParallel(b, 1e-7); };
    if (one.GetType() == two.GetType() && one.GetType() == GeomAbs_Plane) {
        const gp_Pln a = one.Plane(), b = two.Plane();
        if (are_parallel(a.Axis(), b.Axis())) return a.Distance(b.Location());
    }
    if (one.GetType() == two.GetType() && one.GetType() == GeomAbs_Cylinder) {
        const gp_Cylinder a = one.Cylinder(), b = two.Cylinder();
        if (are_parallel(a.Axis(), b.Axis()))
            return gp_Lin(a.Axis()).Distance(b.Location()) + std::abs(a.Radius() - b.Radius());
    }
    return far;
}

// Places typed with six decimals leave such faces, and between them slivers, at which the kernel may go on for ever.
static bool has_doubtful_faces(const Combining& maker) {
    if (!maker.DSFiller() || !maker.DSFiller()->PDS()) return false;
    BOPDS_DS& found = *maker.DSFiller()->PDS();
    return std::ranges::any_of(found.InterfFF(), [&](const BOPDS_InterfFF& pair) {
        const double gap = ask_gap(found.Shape(pair.Index1()), found.Shape(pair.Index2()));
        return gap > Precision::Confusion() && gap < 1e-6;
    });
}

// Where the kernel has lost a bit of the curve in which two walls meet, it leaves them whole. With another tolerance,
// or on walls in quarters, it finds all of it.
static Combined combine_soundly(Operation operation, const Body& body, const std::vector<Body>& tools) {
    Combined found{body, tools};
    const auto attempt = [&](double tolerance) {
        found.maker = combine_as_told(operation, solids_in({found.body}), solids_in(found.tools), tolerance);
        return found.maker != nullptr;
    };
    constexpr double exact = 0, wider = 3e-6;  // beyond the tolerances of the bodies
    const auto usual = attempt(exact) ? found.maker : nullptr;
    if (usual && !has_doubtful_faces(*usual)) return found;
    if (attempt(wider)) return found;
    if (usual) return {body, tools, usual};
    std::ranges::transform(tools, found.tools.begin(), in_quarters);
    if (attempt(wider)) return found;
    found.body = in_quarters(body);
    if (attempt(wider)) return found;
    throw Failure{kernel_failed, "The bodies touch in a way that cannot be resolved."};
}

// Where bores touch in a line, the kernel may turn a wall inside out as it unites bodies. It stays as it was.
static TopoDS_Shape keep_outwards(const Combined& all) {
    Combining& maker = *all.maker;
    TopTools_MapOfOrientedShape outwards;
    const auto add = [&](const Body& one) {
        for (const TopoDS_Shape& face : parts(in(one.shape), TopAbs_FACE)) {
            outwards.Add(face);
            for (const TopoDS_Shape& piece : maker.Modified(face)) outwards.Add(piece);
        }
    };
    add(all.body);
    for (const Body& tool : all.tools) add(tool);
    const auto is_inside_out = [&](const TopoDS_Shape& face) {
        return !outwards.Contains(face) && outwards.Contains(face.Reversed());
    };
    if (std::ranges::none_of(parts(maker.Shape(), TopAbs_FACE), is_inside_out)) return maker.Shape();
    const BRep_Builder builder;
    TopoDS_Compound united;
    builder.MakeCompound(united);
    for (const TopoDS_Shape& solid : parts(maker.Shape(), TopAbs_SOLID)) {
        TopoDS_Solid turned;
        builder.MakeSolid(turned);
        for (const TopoDS_Shape& shell : parts(solid, TopAbs_SHELL)) {
            TopoDS_Shell skin;
            builder.MakeShell(skin);
            for (const TopoDS_Shape& face : parts(shell, TopAbs_FACE))
                builder.Add(skin, is_inside_out(face) ? face.Reversed() : face);
            skin.Closed(shell.Closed());
            builder.Add(turned, skin);
        }
        builder.Add(united, turned);
    }
    return united;
}

static std::set<std::string> faces_in(const TopoDS_Shape& shape, const Names& names) {
    std::set<std::string> ids;
    for (const TopoDS_Shape& face : parts(shape, TopAbs_FACE))
        if (names.IsBound(face)) ids.insert(names(face));
    return ids;
}

Result<Body> combine(Operation operation, const Body& body, const std::vector<Body>& tools) {
    Merging merging;
    return combine(operation, body, tools, merging);
}
Result<Body> combine(Operation operation, const Body& body, const std::vector<Body>& tools, Merging& merging,
                     const GivesWay& gives_way) {
    return guarded([&] {
        const Combined all = combine_soundly(operation, body, tools);
        Names names;
        follow(*all.maker, all.body, names);
        for (const Body& tool : all.tools) follow(*all.maker, tool, names);
        const TopoDS_Shape found = operation == unite ? keep_outwards(all) : all.maker->Shape();
        std::set<std::string> ids = faces_in(found, names);
        const std::vector<TopoDS_Shape> solids = parts(found, TopAbs_SOLID);
        merging = {};
        for (const TopoDS_Shape& solid : solids)
            if (solids.size() > 1) merging.solids.push_back(faces_in(solid, names));
        const TopoDS_Shape merged = merge(found, names, gives_way);  // first: it adds names
        if (parts(merged, TopAbs_SOLID).empty()) throw Failure{nothing_there, "No body is left."};
        Body combined = named(merged, names);
        for (const Element& face : combined.faces) ids.erase(std::string(whole(face.id)));
        merging.gone.assign(ids.begin(), ids.end());
        return combined;
    });
}

Result<Body> hole(int feature, const Body& body, const Frame& at, double radius, double depth) {
    const Result<Body> tool = drill(feature, {at.origin, at.x, -1 * at.y, -1 * at.z}, radius, depth);
    return tool ? combine(cut, body, {*tool}) : tool;
}

// Where a rounded corner reaches into a hole, the kernel leaves the hole out. Blends that add material may cover faces.
static bool fills_hole(BRepFilletAPI_MakeFillet& maker, const Body& body, const std::vector<TopoDS_Shape>& edges) {
    BRepClass3d_SolidClassifier blended(maker.Shape());
    const auto is_inside = [&](const auto& curve_or_surface, auto... at) {
        blended.Perform(curve_or_surface.Value(at...), Precision::Confusion());
        return blended.State() == TopAbs_IN;
    };
    const auto is_filled = [&](const Element& face) {
        if (!maker.IsDeleted(in(face.shape))) return false;
        const BRepAdaptor_Surface surface(face_in(face.shape), false);
        return std::ranges::any_of(spots_on(face_in(face.shape)),
                                   [&](const gp_Pnt2d& spot) { return is_inside(surface, spot.X(), spot.Y()); });
    };
    const auto adds = [&](const TopoDS_Shape& edge) {
        const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
        return is_inside(curve, (curve.FirstParameter() + curve.LastParameter()) / 2);
    };
    return std::ranges::any_of(body.faces, is_filled) && std::ranges::none_of(edges, adds);
}

Result<Body> blend(int feature, const Body& body, const std::vector<std::string>& edges, double radius) {
    return guarded([&] {
        BRepFilletAPI_MakeFillet maker(solid_in(body.shape));
        std::vector<TopoDS_Shape> blended;
        for (const std::string& id : edges) {
            const Shape edge = shape_of(body, id);
            if (!edge) throw Failure{nothing_there, "One of its edges is not there any more."};
            for (const TopoDS_Shape& piece : parts(in(edge), TopAbs_EDGE)) {
                maker.Add(checked(radius), TopoDS::Edge(piece));
                blended.push_back(piece);
            }
        }
        maker.Build();
        if (!maker.IsDone()) throw Failure{kernel_failed, "The edges cannot be blended with this radius."};
        if (fills_hole(maker, body, blended)) throw Failure{kernel_failed, "The blend would cut into a hole."};
        Names names;
        follow(maker, body, names);
        for (const Element& edge : body.edges)  // those too that continue a given one smoothly
            for (const TopoDS_Shape& piece : parts(in(edge.shape), TopAbs_EDGE))
                for (const TopoDS_Shape& face : maker.Generated(piece))
                    name(names, face, prefix(feature) + "(" + std::string(whole(edge.id)) + ")");
        return sound(named(maker.Shape(), names, prefix(feature) + "corner"));
    });
}

}  // namespace QDS::Zelt
