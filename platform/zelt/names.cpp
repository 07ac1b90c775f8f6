#include "names.h"

#include <BRepTools.hxx>
#include <algorithm>
#include <map>
#include <set>
#include <string_view>
#include <utility>

namespace QDS::Zelt {

namespace {
struct Older {  // by feature number, then by role
    bool operator()(const std::string& a, const std::string& b) const {
        return std::pair(a.find(':'), a) < std::pair(b.find(':'), b);
    }
};
}  // namespace
using Ids = std::set<std::string, Older>;

std::string whole(const std::string& id) { return id.substr(0, id.find('@')); }

void name(Names& names, const TopoDS_Shape& face, const std::string& id) {
    if (!names.IsBound(face) || Older()(id, names(face))) names.Bind(face, id);
}

static bool has_own_name(const Element& edge) {  // "9:(3:top)", and not "3:side 1/3:top"
    int depth = 0;
    for (const char next : whole(edge.id)) {
        depth += (next == '(') - (next == ')');
        if (next == '/' && !depth) return false;
    }
    return true;
}

Names names_of(const Body& body) {
    Names names;
    for (const Element& face : body.faces) name(names, in(face.shape), whole(face.id));
    for (const Element& edge : body.edges)
        if (has_own_name(edge)) name(names, in(edge.shape), whole(edge.id));
    return names;
}

void follow(BRepBuilderAPI_MakeShape& maker, const Body& body, Names& names) {
    const Names former = names_of(body);
    for (Names::Iterator at(former); at.More(); at.Next()) {
        for (const TopoDS_Shape& piece : maker.Modified(at.Key())) name(names, piece, at.Value());
        name(names, at.Key(), at.Value());
    }
}

// The oldest first, and the pieces of one face or edge by where they lie on their surface: sizes don't alter that.
template <class Surface> static void sort(std::vector<Element>& elements, Surface surface_of) {
    const auto place = [&](const Element& element) {
        const TopoDS_Face& face = TopoDS::Face(surface_of(element));
        double u0, u1, v0, v1;
        if (in(element.shape).ShapeType() == TopAbs_FACE)
            BRepTools::UVBounds(face, u0, u1, v0, v1);
        else
            BRepTools::UVBounds(face, edge_in(element.shape), u0, u1, v0, v1);
        return v0 + v1 + 0.01 * (u0 + u1);
    };
    std::ranges::sort(elements, [&](const Element& a, const Element& b) {
        return a.id != b.id ? Older()(a.id, b.id) : place(a) < place(b);
    });
}

// Marks pieces with what each touches and others don't, the oldest first. Those that touch the same are counted.
template <class Touched> static void tell_apart(std::vector<Element>& elements, Touched touched_by) {
    std::map<std::string, std::vector<int>> groups;
    for (int i = 0; i < int(elements.size()); ++i) groups[elements[i].id].push_back(i);
    for (const auto& [id, pieces] : groups) {
        if (pieces.size() == 1) continue;
        std::map<int, Ids> around;
        for (int piece : pieces) around[piece] = touched_by(piece);
        for (int piece : pieces) {
            std::string& mark = elements[piece].id;
            char joint = '@';
            auto rivals = pieces;
            for (const std::string& neighbour : around[piece])
                if (std::erase_if(rivals, [&](int rival) { return !around[rival].contains(neighbour); }))
                    mark += std::exchange(joint, '+') + neighbour;
            std::erase_if(rivals, [&](int rival) { return around[rival] != around[piece]; });
            if (rivals.size() > 1)
                mark += joint + std::to_string(std::ranges::find(rivals, piece) - rivals.begin() + 1);
        }
    }
}

Body named(const TopoDS_Shape& shape, const Names& names, const std::string& unnamed) {
    Body body{wrap(shape), {}, {}};
    for (const TopoDS_Shape& face : parts(shape, TopAbs_FACE))
        body.faces.push_back({names.IsBound(face) ? names(face) : unnamed, wrap(face), {}});
    sort(body.faces, [](const Element& face) -> const TopoDS_Shape& { return in(face.shape); });

    TopTools_IndexedMapOfShape faces;  // counts from 1
    std::vector<std::string> ids;      // as they are now: an edge outlives a split of its face elsewhere
    for (const Element& face : body.faces) {
        faces.Add(in(face.shape));
        ids.push_back(face.id);
    }

    TopTools_IndexedDataMapOfShapeListOfShape edges, corners;
    TopExp::MapShapesAndUniqueAncestors(shape, TopAbs_EDGE, TopAbs_FACE, edges);
    TopExp::MapShapesAndUniqueAncestors(shape, TopAbs_VERTEX, TopAbs_FACE, corners);
    for (int i = 1; i <= edges.Extent(); ++i) {
        const TopoDS_Shape& curve = edges.FindKey(i);
        if (edges(i).Extent() < 2 && !names.IsBound(curve)) continue;  // seams and poles are the kernel's own affair
        Element edge{"", wrap(curve), {}};
        for (const TopoDS_Shape& face : edges(i)) edge.next.push_back(faces.FindIndex(face) - 1);
        std::ranges::sort(edge.next);
        if (names.IsBound(curve))
            edge.id = names(curve);
        else
            for (int face : edge.next) edge.id += (edge.id.empty() ? "" : "/") + ids[face];
        body.edges.push_back(std::move(edge));
    }
    sort(body.edges, [&](const Element& edge) -> const TopoDS_Shape& { return faces(edge.next.back() + 1); });
    for (int i = 0; i < int(body.edges.size()); ++i)
        for (int face : body.edges[i].next) body.faces[face].next.push_back(i);

    tell_apart(body.faces, [&](int i) {
        Ids around;
        for (int edge : body.faces[i].next)
            for (int face : body.edges[edge].next) around.insert(ids[face]);
        return around;
    });
    tell_apart(body.edges, [&](int i) {
        Ids around;
        for (const TopoDS_Shape& end : parts(in(body.edges[i].shape), TopAbs_VERTEX))
            for (const TopoDS_Shape& face : corners.FindFromKey(end)) around.insert(ids[faces.FindIndex(face) - 1]);
        return around;
    });
    return body;
}

const Element* find(const Body& body, const std::string& id) {
    const auto first = [&](auto matches) -> const Element* {
        for (const auto* elements : {&body.faces, &body.edges})
            if (const auto at = std::ranges::find_if(*elements, matches, &Element::id); at != elements->end())
                return &*at;
        return nullptr;
    };
    if (const Element* same = first([&](const std::string& other) { return other == id; })) return same;
    return first([&](const std::string& other) {  // the whole for its piece, the first piece for the whole
        return id.starts_with(other + "@") || other.starts_with(id + "@");
    });
}

}  // namespace QDS::Zelt
