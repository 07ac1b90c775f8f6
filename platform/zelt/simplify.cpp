#include "zelt/simplify.h"

#include <BOPAlgo_Tools.hxx>
#include <BOPTools_AlgoTools.hxx>
#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Defeaturing.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRepGProp.hxx>
#include <BRepLib_FindSurface.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <GProp_GProps.hxx>
#include <IntTools_Context.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopoDS_AlertWithShape.hxx>
#include <algorithm>
#include <map>
#include <numbers>
#include <numeric>
#include <utility>

#include "names.h"

namespace QDS::Zelt {

namespace {

using Shapes = std::vector<TopoDS_Shape>;
using Faces = TopTools_IndexedMapOfShape;
using Neighbours = TopTools_IndexedDataMapOfShapeListOfShape;

struct FallsApart {};

GeomAbs_SurfaceType kind_of(const TopoDS_Shape& face) {
    return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType();
}
Shapes all_of(const Faces& faces) { return {faces.cbegin(), faces.cend()}; }

Neighbours neighbours_in(const TopoDS_Shape& solid) {
    Neighbours faces;
    TopExp::MapShapesAndUniqueAncestors(solid, TopAbs_EDGE, TopAbs_FACE, faces);
    return faces;
}
TopoDS_Compound together(const auto& shapes) {
    TopoDS_Compound all;
    BRep_Builder().MakeCompound(all);
    for (const TopoDS_Shape& shape : shapes) BRep_Builder().Add(all, shape);
    return all;
}
TopTools_ListOfShape blocks_of(const auto& faces) {  // that hang together
    TopTools_ListOfShape blocks;
    BOPTools_AlgoTools::MakeConnexityBlocks(together(faces), TopAbs_EDGE, TopAbs_FACE, blocks);
    return blocks;
}

// One block of faces bounds the solid, any other a hollow in it.
TopoDS_Shape assemble(const Shapes& faces) {
    const TopTools_ListOfShape blocks = blocks_of(faces);
    if (blocks.IsEmpty()) return {};
    TopoDS_Solid solid;
    BRep_Builder().MakeSolid(solid);
    int bodies = 0;
    for (const TopoDS_Shape& block : blocks) {
        TopoDS_Shell shell;
        BRep_Builder().MakeShell(shell);
        for (const TopoDS_Shape& face : parts(block, TopAbs_FACE)) BRep_Builder().Add(shell, face);
        shell.Closed(true);
        GProp_GProps volume;
        if (blocks.Extent() > 1) BRepGProp::VolumeProperties(shell, volume);
        if (volume.Mass() >= 0 && ++bodies > 1) throw FallsApart();
        BRep_Builder().Add(solid, shell);
    }
    return solid;
}

TopoDS_Shape with_loops(const TopoDS_Shape& face, const auto& loops) {
    TopoDS_Shape copy = face.EmptyCopied();
    BRep_Builder().NaturalRestriction(TopoDS::Face(copy), false);
    for (const TopoDS_Shape& loop : loops) BRep_Builder().Add(copy, loop);
    return copy;
}

// ---- What hangs on loops ----
// A solid comes apart at the inner loops of its faces: what is beyond hangs there, and can be taken off and put back.
class Pieces {
public:
    struct Loop {
        int face, beyond;  // counted from 1, as all faces here
        TopoDS_Shape wire;
    };

    Pieces(const TopoDS_Shape& solid, bool flat_only) {
        TopExp::MapShapes(solid, TopAbs_FACE, faces);
        m_next.resize(faces.Extent() + 1);
        std::iota(m_next.begin(), m_next.end(), 0);
        const Neighbours beside = neighbours_in(solid);
        TopTools_MapOfShape cut;
        for (int face = 1; face <= faces.Extent(); ++face)
            if (!flat_only || kind_of(faces(face)) == GeomAbs_Plane) cut_loops(face, beside, cut);
        for (int edge = 1; edge <= beside.Extent(); ++edge)
            if (!cut.Contains(beside.FindKey(edge))) join(beside(edge));
    }

    int of(int face) const {
        while (m_next[face] != face) face = m_next[face];
        return face;
    }
    int of(const TopoDS_Shape& face) const { return of(faces.FindIndex(face)); }

    Faces faces;
    std::vector<Loop> loops;

private:
    void join(const auto& together) {
        for (const TopoDS_Shape& face : together) {
            const int first = of(*together.begin()), other = of(face);
            m_next[std::max(first, other)] = std::min(first, other);
        }
    }
    void cut_loops(int face, const Neighbours& beside, TopTools_MapOfShape& cut) {
        const Shapes wires = parts(faces(face), TopAbs_WIRE);
        if (wires.size() < 2) return;
        const TopoDS_Shape outer = BRepTools::OuterWire(TopoDS::Face(faces(face)));
        for (const TopoDS_Shape& wire : wires) {
            const Shapes edges = parts(wire, TopAbs_EDGE);
            const auto leads_on = [&](const TopoDS_Shape& edge) { return beside.FindFromKey(edge).Extent() == 2; };
            if (wire.IsSame(outer) || !std::ranges::all_of(edges, leads_on)) continue;
            Shapes beyond;
            for (const TopoDS_Shape& edge : edges) {
                const TopTools_ListOfShape& sides = beside.FindFromKey(edge);
                beyond.push_back(sides.First().IsSame(faces(face)) ? sides.Last() : sides.First());
                cut.Add(edge);
            }
            join(beyond);
            loops.push_back({face, faces.FindIndex(beyond.front()), wire});
        }
    }

    std::vector<int> m_next;  // towards the face that stands for its piece
};

// ---- One solid ----
class Surgery {
public:
    Surgery(const TopoDS_Shape& solid, Names& names) : m_solid(solid), m_names(names) {}

    TopoDS_Shape remove(const Faces& faces) {  // null when nothing is left
        m_going = faces;
        take_loops_off();
        if (!m_going.IsEmpty() && !grow_over(m_going)) grow_over(ask_healable());
        if (!m_going.IsEmpty()) put_caps_on();
        return m_solid;
    }
    const Shapes& wounded() const { return m_wounded; }  // those of the faces that could not go

private:
    struct Detached {
        Shapes faces;
        std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> loops;  // with the faces that lack them now
    };
    using Marks = std::vector<char>;  // by piece

    Detached detach(const Pieces& pieces, const Marks& marked) {
        Detached detached;
        std::map<int, TopTools_MapOfShape> open;
        for (const auto& [face, beyond, wire] : pieces.loops)
            if (marked[pieces.of(beyond)] && !marked[pieces.of(face)]) open[face].Add(wire);
        Shapes staying;
        for (int i = 1; i <= pieces.faces.Extent(); ++i) {
            const TopoDS_Shape& face = pieces.faces(i);
            (marked[pieces.of(i)] ? detached.faces : staying).push_back(face);
            if (!open.contains(i)) continue;
            Shapes loops = parts(face, TopAbs_WIRE);
            std::erase_if(loops, [&](const TopoDS_Shape& loop) { return open[i].Contains(loop); });
            staying.back() = with_loops(face, loops);
            name(m_names, staying.back(), m_names(face));
            for (const TopoDS_Shape& loop : parts(face, TopAbs_WIRE))
                if (open[i].Contains(loop)) detached.loops.emplace_back(staying.back(), loop);
        }
        m_solid = assemble(staying);
        return detached;
    }

    void take_loops_off() {
        const Pieces pieces(m_solid, false);
        Marks clean(pieces.faces.Extent() + 1, true);
        for (int i = 1; i <= pieces.faces.Extent(); ++i)
            if (!m_going.Contains(pieces.faces(i))) clean[pieces.of(i)] = false;
        const auto hangs_on = [&](const Pieces::Loop& loop) {  // what stays, or goes only later
            char &above = clean[pieces.of(loop.face)], &below = clean[pieces.of(loop.beyond)];
            if (above == below || (below && !m_going.Contains(pieces.faces(loop.face)))) return false;
            above = below = false;
            return true;
        };
        while (std::ranges::count_if(pieces.loops, hangs_on)) {}

        Faces rest;
        for (const TopoDS_Shape& face : all_of(m_going))
            if (!clean[pieces.of(face)]) rest.Add(face);
        if (rest.Extent() == m_going.Extent()) return;
        detach(pieces, clean);
        m_going = rest;
    }

    // One wound that can't be grown over soundly must not spoil the others.
    Faces ask_healable() const {
        Faces healable;
        const TopTools_ListOfShape wounds = blocks_of(all_of(m_going));
        for (const TopoDS_Shape& wound : wounds) {
            Faces faces;
            TopExp::MapShapes(wound, TopAbs_FACE, faces);
            if (wounds.Extent() > 1 && Surgery(*this).grow_over(faces)) TopExp::MapShapes(wound, TopAbs_FACE, healable);
        }
        return healable;
    }

    // The kernel goes through all that there is. So what hangs elsewhere is set aside meanwhile.
    bool grow_over(const Faces faces) {  // some of those that go; false, and nothing changes, when it isn't sound
        if (faces.IsEmpty()) return false;
        const TopoDS_Shape before = m_solid;
        const Detached aside = set_others_aside();
        BRepAlgoAPI_Defeaturing maker;
        maker.SetShape(m_solid);
        for (const TopoDS_Shape& face : all_of(faces)) maker.AddFaceToRemove(face);
        maker.Build();
        const Shapes solids = maker.IsDone() ? parts(maker.Shape(), TopAbs_SOLID) : Shapes();
        if (solids.size() > 1) throw FallsApart();
        const auto images = [&](const TopoDS_Shape& face) {
            const TopTools_ListOfShape& pieces = maker.Modified(face);
            return pieces.IsEmpty() ? Shapes{face} : Shapes(pieces.begin(), pieces.end());
        };
        if (solids.empty() || !BRepCheck_Analyzer(solids.front()).IsValid() || !has_kept_faces(images)) {
            m_solid = before;
            return false;
        }
        for (const auto type : {TopAbs_FACE, TopAbs_EDGE})
            for (const TopoDS_Shape& part : parts(m_solid, type))
                for (const TopoDS_Shape& image : m_names.IsBound(part) ? images(part) : Shapes())
                    name(m_names, image, m_names(part));
        m_solid = solids.front();
        keep_what_failed(maker, faces, images);
        put_back(aside, images);
        return true;
    }

    // Where its neighbours can't close a wound, the kernel may extend them elsewhere and be content.
    bool has_kept_faces(auto images) const {
        const Handle(IntTools_Context) context = new IntTools_Context;
        return std::ranges::all_of(parts(m_solid, TopAbs_FACE), [&](const TopoDS_Shape& face) {
            gp_Pnt inside;
            gp_Pnt2d at;
            if (m_going.Contains(face) || BOPTools_AlgoTools3D::PointInFace(TopoDS::Face(face), inside, at, context))
                return true;
            return std::ranges::any_of(images(face), [&](const TopoDS_Shape& image) {
                return BRepClass_FaceClassifier(TopoDS::Face(image), inside, Precision::Confusion()).State() ==
                       TopAbs_IN;
            });
        });
    }

    Detached set_others_aside() {
        const Pieces pieces(m_solid, true);
        const Neighbours beside = neighbours_in(m_solid);
        Marks aside(pieces.faces.Extent() + 1, true);
        for (const TopoDS_Shape& face : all_of(m_going))
            for (const TopoDS_Shape& edge : parts(face, TopAbs_EDGE))
                for (const TopoDS_Shape& neighbour : beside.FindFromKey(edge)) aside[pieces.of(neighbour)] = false;
        const auto is_needed = [&](const Pieces::Loop& loop) {
            return !aside[pieces.of(loop.beyond)] && std::exchange(aside[pieces.of(loop.face)], false);
        };
        while (std::ranges::count_if(pieces.loops, is_needed)) {}
        return detach(pieces, aside);
    }

    // What it can't remove it leaves, and only warns.
    void keep_what_failed(const BRepAlgoAPI_Defeaturing& maker, const Faces& tried, auto images) {
        Faces failed;
        for (const Handle(Message_Alert) & alert : maker.GetReport()->GetAlerts(Message_Warning))
            if (const auto about = Handle(TopoDS_AlertWithShape)::DownCast(alert); !about.IsNull())
                TopExp::MapShapes(about->GetShape(), TopAbs_FACE, failed);
        Faces rest;
        for (const TopoDS_Shape& face : all_of(m_going))
            if (failed.Contains(face) || !tried.Contains(face))
                for (const TopoDS_Shape& image : images(face)) {
                    rest.Add(image);
                    m_given.Bind(image, face);
                }
        m_going = rest;
    }

    void put_back(const Detached& aside, auto images) {
        std::map<int, Shapes> added;
        Faces faces;
        TopExp::MapShapes(m_solid, TopAbs_FACE, faces);
        for (const auto& [bare, loop] : aside.loops) {
            const gp_Pnt place = BRep_Tool::Pnt(TopoDS::Vertex(parts(loop, TopAbs_VERTEX).front()));
            const Shapes candidates = images(bare);
            const auto surrounds = [&](const TopoDS_Shape& face) {
                return candidates.size() == 1 ||
                       BRepClass_FaceClassifier(TopoDS::Face(face), place, Precision::Confusion()).State() == TopAbs_IN;
            };
            const auto found = std::ranges::find_if(candidates, surrounds);
            if (found == candidates.end()) throw Failure{kernel_failed, "A face has lost its place."};
            added[faces.FindIndex(*found)].push_back(loop);
        }
        Shapes all = aside.faces;
        for (int i = 1; i <= faces.Extent(); ++i) {
            all.push_back(faces(i));
            if (!added.contains(i)) continue;
            Shapes loops = parts(faces(i), TopAbs_WIRE);
            std::ranges::copy(added[i], back_inserter(loops));
            all.back() = with_loops(faces(i), loops);
            name(m_names, all.back(), m_names(faces(i)));
        }
        m_solid = assemble(all);
    }

    void put_caps_on() {
        const Neighbours beside = neighbours_in(m_solid);
        Shapes faces;
        for (const TopoDS_Shape& face : parts(m_solid, TopAbs_FACE))
            if (!m_going.Contains(face)) faces.push_back(face);
        for (const TopoDS_Shape& wound : blocks_of(all_of(m_going))) {
            const Shapes caps = close_flat(ask_border(wound, beside));
            std::ranges::copy(caps, back_inserter(faces));
            if (!caps.empty()) continue;
            for (const TopoDS_Shape& face : parts(wound, TopAbs_FACE))
                m_wounded.push_back(m_given.IsBound(face) ? m_given(face) : face);
        }
        if (m_wounded.empty()) m_solid = assemble(faces);
    }
    Faces ask_border(const TopoDS_Shape& wound, const Neighbours& beside) const {  // as the faces have it that stay
        Faces border;
        for (const TopoDS_Shape& edge : parts(wound, TopAbs_EDGE))
            for (const TopoDS_Shape& face : beside.FindFromKey(edge))
                if (!m_going.Contains(face))
                    for (const TopoDS_Shape& own : parts(face, TopAbs_EDGE))
                        if (own.IsSame(edge)) border.Add(own);
        return border;
    }
    // The kernel fills nested loops too. What they part is solid and hollow by turns, from the outermost on.
    static Shapes leave_hollows_out(const TopoDS_Shape& flat) {
        const Neighbours beside = neighbours_in(flat);
        TopTools_MapOfShape seen;
        Shapes solid;
        const auto go_inwards = [&](const auto& self, const TopoDS_Shape& face, bool is_solid) -> void {
            if (!seen.Add(face)) return;
            if (is_solid) solid.push_back(face);
            for (const TopoDS_Shape& edge : parts(face, TopAbs_EDGE))
                for (const TopoDS_Shape& next : beside.FindFromKey(edge)) self(self, next, !is_solid);
        };
        for (int edge = 1; edge <= beside.Extent(); ++edge)
            if (beside(edge).Extent() == 1) go_inwards(go_inwards, beside(edge).First(), true);
        return solid;
    }
    // Faces in one plane or in several, which have each edge once and against its sense. None when there are none.
    static Shapes close_flat(const Faces& border) {
        TopoDS_Shape wires, flat;
        if (BOPAlgo_Tools::EdgesToWires(together(all_of(border)), wires, true)) return {};
        // First, since the kernel would stretch the tolerances of edges, which other bodies share, until they fit.
        const auto is_flat = [](const TopoDS_Shape& wire) {
            return BRepLib_FindSurface(wire, Precision::Confusion(), true).Found();
        };
        if (!std::ranges::all_of(parts(wires, TopAbs_WIRE), is_flat) || !BOPAlgo_Tools::WiresToFaces(wires, flat))
            return {};
        Shapes caps = leave_hollows_out(flat);
        int closed = 0;
        for (TopoDS_Shape& cap : caps) {
            const auto fits = [&](const TopoDS_Shape& edge) {
                const int own = border.FindIndex(edge);
                return own && border(own).Orientation() != edge.Orientation();
            };
            if (!fits(parts(cap, TopAbs_EDGE).front())) cap.Reverse();
            const Shapes edges = parts(cap, TopAbs_EDGE);
            if (!std::ranges::all_of(edges, fits)) return {};
            closed += static_cast<int>(edges.size());
        }
        return closed == border.Extent() ? caps : Shapes();
    }

    TopoDS_Shape m_solid;
    Names& m_names;
    Faces m_going;
    TopTools_DataMapOfShapeShape m_given;  // what has changed of those, as it was
    Shapes m_wounded;
};

}  // namespace

static Body without(int feature, const Body& body, const Faces& going, Faces* wounded) {
    Names names = names_of(body);
    Shapes left;
    for (const TopoDS_Shape& solid : parts(in(body.shape), TopAbs_SOLID)) {
        Faces own;
        for (const TopoDS_Shape& face : parts(solid, TopAbs_FACE))
            if (going.Contains(face)) own.Add(face);
        Surgery surgery(solid, names);
        left.push_back(own.IsEmpty() ? solid : surgery.remove(own));
        for (const TopoDS_Shape& face : surgery.wounded()) wounded->Add(face);
    }
    std::erase_if(left, [](const TopoDS_Shape& solid) { return solid.IsNull(); });
    if (left.empty()) throw Failure{nothing_there, "No body is left."};
    if (!wounded->IsEmpty()) return {};
    return named(left.size() == 1 ? left.front() : together(left), names, std::to_string(feature) + ":cap");
}

Result<Simplified> without_faces(int feature, const Body& body, const std::set<int>& faces) {
    return guarded([&] {
        Simplified simplified;
        Faces going, wounded;
        for (const int face : faces) going.Add(in(body.faces.at(face).shape));
        try {
            simplified.body = without(feature, body, going, &wounded);
        } catch (const FallsApart&) { simplified.in_pieces = true; }
        for (int i = 0; i < std::ssize(body.edges); ++i) {
            const auto is_open = [&](int face) { return wounded.Contains(in(body.faces[face].shape)); };
            const auto stays = [&](int face) { return !faces.contains(face); };
            if (std::ranges::any_of(body.edges[i].next, is_open) && std::ranges::any_of(body.edges[i].next, stays))
                simplified.wounds.insert(i);
        }
        return simplified;
    });
}

// ---- Holes ----
static bool is_hollow(const Shape& face, const Form& form) {
    const Spot spot = *evaluate(face, (form.u0 + form.u1) / 2, (form.v0 + form.v1) / 2);
    return dot(spot.normal, spot.point - form.at.origin) < 0;
}

static bool share_wall(const Form& a, const Form& b) {
    constexpr double tolerance = 1e-6;
    return std::abs(a.radius - b.radius) < tolerance && length(cross(a.at.z, b.at.z)) < tolerance &&
           length(cross(a.at.z, b.at.origin - a.at.origin)) < tolerance;
}

std::set<int> rims_of_holes(const Body& body, double radius) {
    std::map<int, Form> walls;
    for (int i = 0; i < std::ssize(body.faces); ++i) {
        if (kind_of(in(body.faces[i].shape)) != GeomAbs_Cylinder) continue;  // a form takes long with many loops
        const Form form = *Zelt::form(body.faces[i].shape);
        if (form.radius < radius && is_hollow(body.faces[i].shape, form)) walls[i] = form;
    }

    std::set<int> rims;
    while (!walls.empty()) {
        const Form first = walls.begin()->second;
        double around = 0;
        std::set<int> wall, edges;
        for (std::vector<int> waiting{walls.begin()->first}; !waiting.empty();) {
            const int face = waiting.back();
            waiting.pop_back();
            const auto found = walls.find(face);
            if (found == walls.end() || !share_wall(first, found->second)) continue;
            around += found->second.u1 - found->second.u0;
            wall.insert(face);
            walls.erase(found);
            for (const int edge : body.faces[face].next) {
                edges.insert(edge);
                std::ranges::copy(body.edges[edge].next, back_inserter(waiting));
            }
        }
        constexpr double nearly = 1e-6;
        if (around < 2 * std::numbers::pi - nearly) continue;
        for (const int edge : edges)
            if (!std::ranges::all_of(body.edges[edge].next, [&](int face) { return wall.contains(face); }))
                rims.insert(edge);
    }
    return rims;
}

}  // namespace QDS::Zelt
