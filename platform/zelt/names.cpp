#include "names.h"

#include <BRepTools.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <Bnd_Box2d.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <cstring>
#include <functional>
#include <map>
#include <set>
#include <string_view>
#include <utility>

#include "arcs.h"
#include "zelt/lineage.h"

namespace QDS::Zelt {

namespace {
struct Older {  // by feature number, then by role
    bool operator()(const std::string& a, const std::string& b) const {
        return std::pair(a.find(':'), a) < std::pair(b.find(':'), b);
    }
};
}  // namespace
using Ids = std::set<std::string, Older>;

std::string_view whole(std::string_view id) { return id.substr(0, id.find('@')); }

bool is_older(const std::string& id, const std::string& other) { return Older()(id, other); }
void name(Names& names, const TopoDS_Shape& face, const std::string& id) {
    if (!names.IsBound(face) || is_older(id, names(face))) names.Bind(face, id);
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
    for (const Element& face : body.faces) name(names, in(face.shape), std::string(whole(face.id)));
    for (const Element& edge : body.edges)
        if (has_own_name(edge))
            for (const TopoDS_Shape& piece : parts(in(edge.shape), TopAbs_EDGE))
                name(names, piece, std::string(whole(edge.id)));
    return names;
}

void follow(BRepBuilderAPI_MakeShape& maker, const Body& body, Names& names) {
    const Names former = names_of(body);
    for (Names::Iterator at(former); at.More(); at.Next()) {
        for (const TopoDS_Shape& piece : maker.Modified(at.Key())) name(names, piece, at.Value());
        name(names, at.Key(), at.Value());
    }
}

static Bnd_Box2d bounds_of_edge(const Shape& edge, const TopoDS_Face& face) {
    Bnd_Box2d bounds;
    for (const TopoDS_Shape& piece : parts(in(edge), TopAbs_EDGE))
        BRepTools::AddUVBounds(face, TopoDS::Edge(piece), bounds);
    return bounds;
}

// The oldest first, and the pieces of one face or edge by where they lie on their surface: sizes don't alter that.
template <class Surface> static void sort(std::vector<Element>& elements, Surface surface_of) {
    const auto place = [&](const Element& element) {
        const TopoDS_Face& face = TopoDS::Face(surface_of(element));
        double u0, u1, v0, v1;
        if (in(element.shape).ShapeType() == TopAbs_FACE)
            BRepTools::UVBounds(face, u0, u1, v0, v1);
        else
            bounds_of_edge(element.shape, face).Get(u0, v0, u1, v1);
        // A piece over the seam seems to go all round, and so has the middle of the one opposite. But it begins first.
        return v0 + v1 + 0.01 * (1.001 * u0 + u1);
    };
    std::ranges::sort(elements, [&](const Element& a, const Element& b) {
        return a.id != b.id ? Older()(a.id, b.id) : place(a) < place(b);
    });
}

// ---- Telling pieces apart ----
using Course = std::vector<std::string>;  // what a piece touches, in the order in which it does

// By the numbers in them: those of a copy's features are higher, and may have a digit more.
static bool is_before(const Course& a, const Course& b) {
    return std::ranges::lexicographical_compare(a, b, [](const std::string& one, const std::string& other) {
        return strverscmp(one.c_str(), other.c_str()) < 0;
    });
}

namespace {
class Neighbours {
public:
    Neighbours(const TopoDS_Shape& shape, const std::vector<Element>& faces_of_shape) {
        for (const Element& face : faces_of_shape) {
            faces.Add(in(face.shape));
            ids.push_back(face.id);
        }
        TopExp::MapShapesAndUniqueAncestors(shape, TopAbs_EDGE, TopAbs_FACE, edges);
        TopExp::MapShapesAndUniqueAncestors(shape, TopAbs_VERTEX, TopAbs_FACE, m_corners);
    }

    const std::string& id_of(const TopoDS_Shape& face) const { return ids[faces.FindIndex(face) - 1]; }

    Ids around(const TopoDS_Shape& corner) const {
        Ids around;
        for (const TopoDS_Shape& face : m_corners.FindFromKey(corner)) around.insert(id_of(face));
        return around;
    }
    Ids around_ends_of(const Element& edge) const {
        Ids all;
        for (const TopoDS_Shape& end : parts(in(edge.shape), TopAbs_VERTEX)) all.merge(around(end));
        return all;
    }

    // Round its outer border, from the smallest turn. Two neighbours have no order.
    Course course_of_face(const Element& element) const {
        const TopoDS_Face& face = TopoDS::Face(in(element.shape));
        Course course;
        for (BRepTools_WireExplorer at(BRepTools::OuterWire(face), face); at.More(); at.Next())
            for (const TopoDS_Shape& other : edges.FindFromKey(at.Current()))
                if (!other.IsSame(face) && (course.empty() || course.back() != id_of(other)))
                    course.push_back(id_of(other));
        while (course.size() > 1 && course.front() == course.back()) course.pop_back();
        if (std::set(course.begin(), course.end()).size() < 3) return {};
        Course least = course;
        for (std::size_t turn = 1; turn < course.size(); ++turn) {
            std::ranges::rotate(course, course.begin() + 1);
            least = std::min(least, course, is_before);
        }
        return least;
    }
    // From start to end, going round the older of its faces.
    Course course_of_edge(const Element& edge) const {
        const auto pieces = parts(in(edge.shape), TopAbs_EDGE);
        std::vector<TopoDS_Shape> starts, ends;
        for (TopExp_Explorer at(faces(edge.next.front() + 1), TopAbs_EDGE); at.More(); at.Next()) {
            const auto is_it = [&](const TopoDS_Shape& piece) { return piece.IsSame(at.Current()); };
            if (std::ranges::none_of(pieces, is_it)) continue;
            starts.push_back(TopExp::FirstVertex(TopoDS::Edge(at.Current()), true));
            ends.push_back(TopExp::LastVertex(TopoDS::Edge(at.Current()), true));
        }
        Course course;
        for (const auto& [corners, others] : {std::pair(&starts, &ends), std::pair(&ends, &starts)}) {
            const auto is_outer = [&](const TopoDS_Shape& corner) {
                return std::ranges::none_of(*others, [&](const TopoDS_Shape& other) { return other.IsSame(corner); });
            };
            const auto outer = std::ranges::find_if(*corners, is_outer);
            std::ranges::copy(around(outer == corners->end() ? corners->front() : *outer), back_inserter(course));
            course.emplace_back();
        }
        return course;
    }

    TopTools_IndexedMapOfShape faces;  // counts from 1
    std::vector<std::string> ids;      // as they are now: an edge outlives a split of its face elsewhere
    TopTools_IndexedDataMapOfShapeListOfShape edges;

private:
    TopTools_IndexedDataMapOfShapeListOfShape m_corners;
};
}  // namespace

// Marks pieces with what each touches and others don't, the oldest first. Those that touch the same are counted by the
// order in which they touch it: no size alters that. So is one that touches only what another one does, too: without a
// mark it would pass for the whole of both.
static void tell_apart(std::vector<Element>& elements, const std::function<Ids(const Element&)>& touched_by,
                       const std::function<Course(const Element&)>& course_of) {
    std::map<std::string, std::vector<int>> groups;
    for (int i = 0; i < int(elements.size()); ++i) groups[elements[i].id].push_back(i);
    for (const auto& [id, pieces] : groups) {
        if (pieces.size() == 1) continue;
        std::map<int, Ids> around;
        std::map<Ids, std::vector<std::pair<Course, int>>> twins;
        for (int piece : pieces) twins[around[piece] = touched_by(elements[piece])].emplace_back(Course(), piece);
        for (auto& [ids, alike] : twins) {
            if (alike.size() == 1) continue;
            for (auto& [course, piece] : alike) course = course_of(elements[piece]);
            std::ranges::stable_sort(alike, is_before, &std::pair<Course, int>::first);  // equal ones by place
        }
        for (int piece : pieces) {
            std::string& mark = elements[piece].id;
            char joint = '@';
            auto rivals = pieces;
            for (const std::string& neighbour : around[piece])
                if (std::erase_if(rivals, [&](int rival) { return !around[rival].contains(neighbour); }))
                    mark += std::exchange(joint, '+') + neighbour;
            const auto& alike = twins[around[piece]];
            const auto its_place = std::ranges::find(alike, piece, &std::pair<Course, int>::second) - alike.begin();
            if (rivals.size() > 1) mark += joint + ("#" + std::to_string(its_place + 1));
        }
    }
}

Body named(const TopoDS_Shape& shape, const Names& names, const std::string& unnamed) {
    Body body{wrap(shape), {}, {}};
    for (const TopoDS_Shape& face : parts(shape, TopAbs_FACE))
        body.faces.push_back({names.IsBound(face) ? names(face) : unnamed, wrap(face), {}});
    sort(body.faces, [](const Element& face) -> const TopoDS_Shape& { return in(face.shape); });

    const Neighbours all(shape, body.faces);
    for (int i = 1; i <= all.edges.Extent(); ++i) {
        const TopoDS_Shape& curve = all.edges.FindKey(i);
        if (all.edges(i).Extent() < 2 && !names.IsBound(curve))
            continue;  // seams and poles are the kernel's own affair
        Element edge{"", wrap(curve), {}};
        for (const TopoDS_Shape& face : all.edges(i)) edge.next.push_back(all.faces.FindIndex(face) - 1);
        std::ranges::sort(edge.next);
        if (names.IsBound(curve))
            edge.id = names(curve);
        else
            for (int face : edge.next) edge.id += (edge.id.empty() ? "" : "/") + all.ids[face];
        body.edges.push_back(std::move(edge));
    }
    join_arcs(body.edges);
    sort(body.edges, [&](const Element& edge) -> const TopoDS_Shape& { return all.faces(edge.next.back() + 1); });
    for (int i = 0; i < int(body.edges.size()); ++i)
        for (int face : body.edges[i].next) body.faces[face].next.push_back(i);

    const auto around_face = [&](const Element& face) {
        Ids around;
        for (int edge : face.next)
            for (int other : body.edges[edge].next) around.insert(all.ids[other]);
        return around;
    };
    tell_apart(body.faces, around_face, [&](const Element& face) { return all.course_of_face(face); });
    tell_apart(
        body.edges, [&](const Element& edge) { return all.around_ends_of(edge); },
        [&](const Element& edge) { return all.course_of_edge(edge); });
    return body;
}

// ---- Finding them again ----
static std::set<std::string_view> marks_of(std::string_view id) {  // "36:wall" and "#2" of "34:top@36:wall+#2"
    std::set<std::string_view> marks;
    for (std::size_t at = id.find('@'), end; at < id.size(); at = end) {
        end = std::min(id.find('+', at + 1), id.size());
        marks.insert(id.substr(at + 1, end - at - 1));
    }
    return marks;
}
static bool is_piece_of(const std::set<std::string_view>& marks, const std::set<std::string_view>& of) {
    const bool is_counted = !of.empty() && of.begin()->starts_with('#');  // its number says nothing among others
    return !is_counted && std::ranges::includes(marks, of);
}
bool is_kin(const std::string& id, const std::string& other) {
    if (whole(id) != whole(other)) return false;
    const auto a = marks_of(id), b = marks_of(other);
    return a == b || is_piece_of(a, b) || is_piece_of(b, a);
}

std::vector<const Element*> present(const Body& body, const std::string& id) {
    for (const auto* elements : {&body.faces, &body.edges})
        if (const auto same = std::ranges::find(*elements, id, &Element::id); same != elements->end()) return {&*same};
    std::vector<const Element*> pieces;
    for (const auto* elements : {&body.faces, &body.edges})
        for (const Element& element : *elements)
            if (is_kin(id, element.id)) pieces.push_back(&element);
    return pieces;
}
const Element* find(const Body& body, const std::string& id) {
    const std::vector<const Element*> pieces = present(body, id);
    return pieces.empty() ? nullptr : pieces.front();
}
Shape shape_of(const Body& body, const std::string& id) {
    std::vector<Shape> pieces;
    for (const Element* piece : present(body, id)) pieces.push_back(piece->shape);
    return pieces.size() > 1 ? *group(pieces) : pieces.empty() ? nullptr : pieces.front();
}

}  // namespace QDS::Zelt
