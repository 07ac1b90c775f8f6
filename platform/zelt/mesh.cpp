#include "zelt/mesh.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepMesh_Context.hxx>
#include <BRepMesh_DefaultRangeSplitter.hxx>
#include <BRepMesh_DelaunayBaseMeshAlgo.hxx>
#include <BRepMesh_DelaunayNodeInsertionMeshAlgo.hxx>
#include <BRepMesh_FaceDiscret.hxx>
#include <BRepMesh_IncrementalMesh.hxx>
#include <BRepMesh_MeshAlgoFactory.hxx>
#include <BRep_Builder.hxx>
#include <GCPnts_TangentialDeflection.hxx>
#include <IMeshData_Curve.hxx>
#include <IMeshData_Edge.hxx>
#include <IMeshData_Face.hxx>
#include <IMeshData_Model.hxx>
#include <IMeshData_PCurve.hxx>
#include <IMeshData_Wire.hxx>
#include <Message_ProgressIndicator.hxx>
#include <Poly_PolygonOnTriangulation.hxx>
#include <Poly_Triangulation.hxx>
#include <TopoDS_Compound.hxx>
#include <algorithm>
#include <ctime>

#include "corebase/abort.h"
#include "zelt/kept.h"
#include "zelt/relief.h"

namespace QDS::Zelt {
namespace {

struct Limits {
    double sag;  // as a share of the shape's size
    double angle;
};
constexpr Limits limits[] = {{1. / 2000, 0.3}, {1. / 10'000, 0.13}};  // by fineness; a sag goes by the angle's square

struct IndexedMesh final : Mesh {
    const Facets& of(const Shape& piece) const override {
        static const Facets none;
        if (!piece) return none;
        const int number = numbers.FindIndex(piece->shape);
        if (number) return pieces[number - 1];
        return piece->shape.ShapeType() == TopAbs_WIRE ? of_arc(piece->shape) : none;
    }
    void add(const TopoDS_Shape& piece, Facets facets) {
        numbers.Add(piece);
        pieces.push_back(std::move(facets));
    }
    TopTools_IndexedMapOfShape numbers;

private:
    const Facets& of_arc(const TopoDS_Shape& arc) const {  // from end to end, over the joints between its edges
        if (const Facets* known = m_arcs.Seek(arc)) return *known;
        std::vector<Vec3> points;
        const auto apart = [&](Vec3 end) { return length(end - points.back()); };
        for (const TopoDS_Shape& edge : parts(arc, TopAbs_EDGE)) {
            const int number = numbers.FindIndex(edge);
            std::vector<Vec3> next = number ? pieces[number - 1].points : std::vector<Vec3>();
            if (next.empty()) continue;
            if (!points.empty()) {
                const auto gap = [&](Vec3 end) {
                    return std::min(length(end - next.front()), length(end - next.back()));
                };
                if (gap(points.front()) < gap(points.back())) std::ranges::reverse(points);
                if (apart(next.back()) < apart(next.front())) std::ranges::reverse(next);
            }
            points.insert(points.end(), next.begin() + !points.empty(), next.end());
        }
        return *m_arcs.Bound(arc, {std::move(points), {}, {}, {}});
    }
    mutable NCollection_DataMap<TopoDS_Shape, Facets, TopTools_ShapeMapHasher> m_arcs;
};

double size_of(const TopoDS_Shape& shape) {
    Bnd_Box box;
    BRepBndLib::Add(shape, box, false);
    return std::sqrt(box.SquareExtent());
}

Facets read_face(const TopoDS_Face& face) {
    Facets facets;
    TopLoc_Location place;
    const auto net = BRep_Tool::Triangulation(face, place);
    if (!net) return facets;
    const BRepGProp_Face surface(face);
    std::vector<double> areas;  // that a step of the parameters covers at each point
    for (int i = 1; i <= net->NbNodes(); ++i) {
        gp_Pnt point;
        gp_Vec normal;
        surface.Normal(net->UVNode(i).X(), net->UVNode(i).Y(), point, normal);
        facets.points.push_back(vec(net->Node(i).Transformed(place)));
        facets.places.push_back({net->UVNode(i).X(), net->UVNode(i).Y()});
        facets.normals.push_back(normal.Magnitude() > gp::Resolution() ? vec(normal.Normalized()) : Vec3());
        areas.push_back(normal.Magnitude());
    }
    const double nothing = areas.empty() ? 0 : 1e-6 * std::ranges::max(areas);
    for (std::size_t i = 0; i < areas.size(); ++i)  // where the face collapses to a point, the normal is rounding
        if (const auto [u, v] = facets.places[i]; areas[i] < nothing)
            if (const auto relief = settled_relief(smooth_surface(face), outwards(face), u, v))
                facets.normals[i] = vec(relief->normal);
    for (int i = 1; i <= net->NbTriangles(); ++i) {
        const Poly_Triangle& corners = net->Triangle(i);
        facets.triangles.push_back({corners(1) - 1, corners(2) - 1, corners(3) - 1});
    }
    return facets;
}

// The very points of the triangles beside it, so that no gap opens between the two.
Facets read_edge(const TopoDS_Edge& edge) {
    Handle(Poly_PolygonOnTriangulation) line;
    Handle(Poly_Triangulation) net;
    TopLoc_Location place;
    BRep_Tool::PolygonOnTriangulation(edge, line, net, place);
    Facets facets;
    for (int i = 1; line && i <= line->NbNodes(); ++i)
        facets.points.push_back(vec(net->Node(line->Node(i)).Transformed(place)));
    return facets;
}

Facets trace(const TopoDS_Edge& edge, const Limits& most) {
    if (!is_finite(edge)) throw gave_up("a curve has no end");
    const GCPnts_TangentialDeflection points(BRepAdaptor_Curve(edge), most.angle, most.sag * size_of(edge));
    Facets facets;
    for (int i = 1; i <= points.NbPoints(); ++i) facets.points.push_back(vec(points.Value(i)));
    return facets;
}

// ---- Bounds ----
// On damaged geometry the mesher may go on for ever, or until there is no memory left.
class Patience : public Message_ProgressIndicator {
public:
    explicit Patience(std::size_t faces) : m_end(std::clock() + (least_seconds + faces * per_face) * CLOCKS_PER_SEC) {}
    bool UserBreak() override { return m_is_over |= ABORT_ask_flag_status() || std::clock() > m_end; }
    bool is_over() const { return m_is_over; }

private:
    static constexpr double least_seconds = 30, per_face = 0.1;  // far more than any sound face takes
    void Show(const Message_ProgressScope&, bool) override {}
    const double m_end;
    bool m_is_over = false;
};

// The mesher looks for triangles by a grid. That gets finer with the points of a face, and then costs more than it
// saves, since the long triangles between many bores lie in most of its cells.
struct FlatMesher
    : BRepMesh_DelaunayNodeInsertionMeshAlgo<BRepMesh_DefaultRangeSplitter, BRepMesh_DelaunayBaseMeshAlgo> {
    std::pair<int, int> getCellsCount(int) override { return {5, 5}; }
};
struct Meshers : BRepMesh_MeshAlgoFactory {
    Handle(IMeshTools_MeshAlgo)
        GetAlgo(GeomAbs_SurfaceType type, const IMeshTools_Parameters& parameters) const override {
        if (type == GeomAbs_Plane) return new FlatMesher;
        return BRepMesh_MeshAlgoFactory::GetAlgo(type, parameters);
    }
};

class BoundedContext : public BRepMesh_Context {
public:
    BoundedContext() { SetFaceDiscret(new BRepMesh_FaceDiscret(new Meshers)); }

private:
    bool DiscretizeEdges() override {
        constexpr int most_points = 200'000;  // on one edge
        if (!BRepMesh_Context::DiscretizeEdges()) return false;
        for (int i = 0; i < GetModel()->EdgesNb(); ++i)
            if (GetModel()->GetEdge(i)->GetCurve()->ParametersNb() > most_points)
                throw gave_up("an edge has too many points");
        return true;
    }

    // The mesher would look for minutes for points at which an edge meets a damaged face.
    bool HealModel() override {
        for (int i = 0; i < GetModel()->FacesNb(); ++i)
            if (const IMeshData::IFaceHandle face = GetModel()->GetFace(i); has_edge_elsewhere(*face))
                face->SetStatus(IMeshData_Failure);
        return BRepMesh_Context::HealModel();
    }
    bool has_edge_elsewhere(IMeshData_Face& face) {
        for (int i = 0; i < face.WiresNb(); ++i)
            for (int j = 0; j < face.GetWire(i)->EdgesNb(); ++j)
                if (is_elsewhere(*face.GetWire(i)->GetEdge(j), face.GetWire(i)->GetEdgeOrientation(j), face))
                    return true;
        return false;
    }
    bool is_elsewhere(const IMeshData_Edge& edge, TopAbs_Orientation orientation, IMeshData_Face& face) {
        constexpr int usual_points = 1000;  // with these, healing takes no time
        const IMeshData::ICurveHandle& curve = edge.GetCurve();
        if (curve->ParametersNb() < usual_points) return false;
        const IMeshData::IPCurveHandle& places = edge.GetPCurve(&face, orientation);
        const double most = 10 * ChangeParameters().Deflection;
        for (int i = 0; i < std::min(curve->ParametersNb(), places->ParametersNb()); ++i) {
            const gp_Pnt2d& place = places->GetPoint(i);
            if (face.GetSurface()->Value(place.X(), place.Y()).Distance(curve->GetPoint(i)) > most) return true;
        }
        return false;
    }
};

TopoDS_Shape without_endless_faces(const TopoDS_Shape& shape) {
    std::vector<TopoDS_Shape> faces = parts(shape, TopAbs_FACE);
    if (!std::erase_if(faces, [](const TopoDS_Shape& face) { return !has_finite_border(face); })) return shape;
    TopoDS_Compound rest;
    BRep_Builder().MakeCompound(rest);
    for (const TopoDS_Shape& face : faces) BRep_Builder().Add(rest, face);
    return rest;
}

// The mesher writes into what it is given, which would change the boxes that distance searches read: it gets a copy.
void mesh_faces(const TopoDS_Shape& whole, const Limits& most, IndexedMesh& made) {
    const TopoDS_Shape shape = without_endless_faces(whole);
    BRepBuilderAPI_Copy copier(shape, false);
    BRepMesh_IncrementalMesh mesher;
    mesher.SetShape(copier.Shape());
    mesher.ChangeParameters().Deflection = most.sag * size_of(shape);
    mesher.ChangeParameters().Angle = most.angle;
    const Handle(Patience) patience = new Patience(parts(shape, TopAbs_FACE).size());
    mesher.Perform(new BoundedContext, patience->Start());
    if (patience->is_over()) throw gave_up("meshing took too long, or the user has broken it off");
    const auto copy = [&](const TopoDS_Shape& piece) {
        return copier.ModifiedShape(piece).Oriented(piece.Orientation());
    };
    for (const TopoDS_Shape& face : parts(shape, TopAbs_FACE)) made.add(face, read_face(TopoDS::Face(copy(face))));
    for (const TopoDS_Shape& edge : parts(shape, TopAbs_EDGE)) made.add(edge, read_edge(TopoDS::Edge(copy(edge))));
}

std::shared_ptr<const Mesh> make_mesh(const TopoDS_Shape& shape, const Limits& most) {
    const auto made = std::make_shared<IndexedMesh>();
    if (shape.ShapeType() == TopAbs_VERTEX)
        made->add(shape, {{vec(BRep_Tool::Pnt(TopoDS::Vertex(shape)))}, {}, {}, {}});
    else if (shape.ShapeType() == TopAbs_EDGE || shape.ShapeType() == TopAbs_WIRE)
        made->add(shape, trace(TopoDS::Edge(whole_edge(shape)), most));
    else
        mesh_faces(shape, most, *made);
    return made;
}

std::size_t meshes_made = 0;

}  // namespace

Result<std::shared_ptr<const Mesh>> mesh(const Shape& shape, Fineness fineness) {
    static auto* const kept = new KeptByShape<Result<std::shared_ptr<const Mesh>>>[std::size(limits)];
    if (const auto* known = kept[fineness].find(shape)) return *known;
    auto made = guarded([&] { return make_mesh(finite_in(shape), limits[fineness]); });
    meshes_made += static_cast<bool>(made);
    const bool is_broken_off = !made && ABORT_ask_flag_status();  // the next command tries again
    if (!made && fineness != for_the_screen) made = mesh(shape);
    return is_broken_off ? made : kept[fineness].keep(shape, made);
}
std::size_t count_meshes() { return meshes_made; }

}  // namespace QDS::Zelt
