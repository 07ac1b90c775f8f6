#include "outcome.h"

#include <BOPAlgo_Alerts.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Builder.hxx>
#include <Bnd_Box.hxx>
#include <ElCLib.hxx>
#include <ElSLib.hxx>
#include <IntCurvesFace_Intersector.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <gp_Lin.hxx>
#include <optional>
#include <random>

#include "kernel.h"

namespace QDS::Zelt {

constexpr double least_slope = 0.01;  // of lines to flat faces: the flatter, the farther a tolerance shifts their place

namespace {
class Wall {  // a face, as lines go through it
public:
    explicit Wall(const TopoDS_Face& face) : m_surface(face, false) {
        if (!is_flat()) BRepBndLib::Add(face, m_box, false);
        for (const TopoDS_Shape& loop : is_flat() ? parts(face, TopAbs_WIRE) : std::vector<TopoDS_Shape>()) {
            m_borders.push_back({loop});
            BRepBndLib::Add(loop, m_borders.back().box, false);
            m_box.Add(m_borders.back().box);
        }
    }
    const Bnd_Box& box() const { return m_box; }
    bool is_flat() const { return m_surface.GetType() == GeomAbs_Plane; }

    // Adds where the line goes through. False where it runs along the face or through its border: that tells nothing.
    bool cross(const gp_Lin& line, std::vector<double>& places) {
        if (m_box.IsOut(line)) return true;
        if (m_surface.GetType() >= GeomAbs_BezierSurface) return false;
        return is_flat() ? cross_flat(line, places) : cross_curved(line, places);
    }

private:
    struct Border {
        TopoDS_Shape loop;
        Bnd_Box box{};
        std::unique_ptr<BRepTopAdaptor_FClass2d> sides{};
    };

    bool cross_flat(const gp_Lin& line, std::vector<double>& places) {
        const gp_Pln plane = m_surface.Plane();
        const gp_Dir& normal = plane.Axis().Direction();
        const double slope = line.Direction() * normal;
        if (std::abs(slope) < least_slope) return false;
        const double place = gp_Vec(line.Location(), plane.Location()) * normal / slope;
        const TopAbs_State state = ask_state(plane, ElCLib::Value(place, line));
        if (state == TopAbs_IN) places.push_back(place);
        return state != TopAbs_ON;
    }
    // The kernel's own search asks each loop every time, which takes long on a plate with many holes.
    TopAbs_State ask_state(const gp_Pln& plane, const gp_Pnt& point) {
        if (m_box.IsOut(point)) return TopAbs_OUT;
        gp_Pnt2d spot;
        ElSLib::Parameters(plane, point, spot.ChangeCoord().ChangeCoord(1), spot.ChangeCoord().ChangeCoord(2));
        for (auto& [loop, box, sides] : m_borders) {
            if (box.IsOut(point)) continue;  // it is a hole
            if (!sides) {
                TopoDS_Shape alone = m_surface.Face().EmptyCopied();
                BRep_Builder().Add(alone, loop);
                sides = std::make_unique<BRepTopAdaptor_FClass2d>(TopoDS::Face(alone), Precision::PConfusion());
            }
            if (const TopAbs_State state = sides->Perform(spot); state != TopAbs_IN) return state;
        }
        return TopAbs_IN;
    }
    bool cross_curved(const gp_Lin& line, std::vector<double>& places) {
        constexpr bool only_its_part = false, widened = false;
        if (!m_finder) m_finder.emplace(m_surface.Face(), Precision::Confusion(), only_its_part, widened);
        m_finder->Perform(line, -4 * far, 4 * far);
        if (!m_finder->IsDone() || m_finder->IsParallel()) return false;
        for (int i = 1; i <= m_finder->NbPnt(); ++i) {
            if (m_finder->State(i) != TopAbs_IN || m_finder->Transition(i) == IntCurveSurface_Tangent) return false;
            places.push_back(m_finder->WParameter(i));
        }
        return true;
    }

    BRepAdaptor_Surface m_surface;
    Bnd_Box m_box;
    std::vector<Border> m_borders;  // of a flat one
    std::optional<IntCurvesFace_Intersector> m_finder;
};

struct Filled {  // by how many
    int bodies = 0, tools = 0, results = 0;
};

struct Space {  // what a shape fills
    int Filled::*what;
    std::vector<std::shared_ptr<Wall>> walls{};
    Bnd_Box box{};

    bool cross(const gp_Lin& line, std::vector<double>& places) const {  // finds where the line enters and leaves
        places.clear();
        if (walls.empty() || box.IsOut(line)) return true;
        if (!std::ranges::all_of(walls, [&](const auto& wall) { return wall->cross(line, places); })) return false;
        std::ranges::sort(places);
        return true;
    }
};

class Outcome {
public:
    Outcome(Operation operation, const TopTools_ListOfShape& bodies, const TopTools_ListOfShape& tools,
            const TopoDS_Shape& result, double tolerance)
        : m_operation(operation), m_slack(1e-3 + 2 * tolerance / least_slope) {
        for (const TopoDS_Shape& body : bodies) add(body, &Filled::bodies);
        for (const TopoDS_Shape& tool : tools) add(tool, &Filled::tools);
        find_meetings();
        add(result, &Filled::results);
    }
    bool is_right() { return is_right_through(m_places_to_look, 100) && is_right_through(m_meetings, 50); }

private:
    struct End {
        double place;
        int Filled::*what;
        int change;
    };

    bool is_right_through(const std::vector<Bnd_Box>& places, std::size_t lines) {
        for (std::size_t i = places.empty() ? 0 : std::max<std::size_t>(1, lines / places.size()); i; --i)
            for (const Bnd_Box& box : places)
                if (!is_right_along(line_through(box))) return false;
        return true;
    }
    static Bnd_Box common_part(const Bnd_Box& body, const Bnd_Box& tool) {  // what lies between them, if they are apart
        const gp_XYZ low = body.CornerMin().XYZ(), high = body.CornerMax().XYZ();
        gp_XYZ from = tool.CornerMin().XYZ(), to = tool.CornerMax().XYZ();
        for (int i = 1; i <= 3; ++i) {
            from.ChangeCoord(i) = std::max(from.Coord(i), low.Coord(i));
            to.ChangeCoord(i) = std::min(to.Coord(i), high.Coord(i));
        }
        return {from, to};
    }
    void add(const TopoDS_Shape& shape, int Filled::*what) {
        Space space{what};
        for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next()) {  // twice where two solids share it
            if (face.Current().Orientation() >= TopAbs_INTERNAL) continue;
            if (!m_known.IsBound(face.Current())) {
                m_known.Bind(face.Current(), std::make_shared<Wall>(TopoDS::Face(face.Current())));
                if (what == &Filled::results) m_places_to_look.push_back(m_known(face.Current())->box());
            }
            space.walls.push_back(m_known(face.Current()));
            space.box.Add(space.walls.back()->box());
        }
        if (what == &Filled::tools) m_places_to_look.push_back(common_part(m_spaces.front().box, space.box));
        m_spaces.push_back(std::move(space));
    }
    void find_meetings() {
        for (auto tool = m_spaces.begin(); tool != m_spaces.end(); ++tool)
            for (auto other = m_spaces.begin(); other != tool && tool->what == &Filled::tools; ++other)
                if (!tool->box.IsOut(other->box)) find_meetings(*tool, *other);
    }
    void find_meetings(const Space& tool, const Space& other) {
        for (const auto& wall : tool.walls)
            for (const auto& beside : other.walls)
                if (!wall->is_flat() && !beside->is_flat() && !wall->box().IsOut(beside->box()))
                    m_meetings.push_back(common_part(wall->box(), beside->box()));
    }
    double between(double low, double high) {
        return std::lerp(low, high, double(m_chance()) / std::minstd_rand::max());
    }
    gp_Lin line_through(const Bnd_Box& box) {
        const gp_Pnt low = box.CornerMin(), high = box.CornerMax();
        gp_XYZ point, way;
        for (int i = 1; i <= 3; ++i) {
            point.SetCoord(i, between(low.Coord(i), high.Coord(i)));
            way.SetCoord(i, between(-1, 1));
        }
        return {point, way};
    }
    bool is_right_along(const gp_Lin& line) {
        m_ends.clear();
        for (const Space& space : m_spaces) {
            if (!space.cross(line, m_places)) return true;  // for all it tells
            if (m_places.size() % 2) return space.what != &Filled::results || ++m_open == 1;
            for (std::size_t i = 0; i < m_places.size(); ++i)
                m_ends.push_back({m_places[i], space.what, i % 2 ? -1 : 1});
        }
        std::ranges::sort(m_ends, {}, &End::place);
        Filled filled;
        double wrong = 0, before = 0;
        for (const End& end : m_ends) {
            if (!is_right(filled)) wrong += end.place - before;
            filled.*end.what += end.change;
            before = end.place;
        }
        return wrong < m_slack;
    }
    bool is_right(const Filled& by) const {
        const bool body = by.bodies, tool = by.tools, result = by.results;
        return result == (m_operation == cut ? body && !tool : m_operation == unite ? body || tool : body && tool);
    }

    const Operation m_operation;
    const double m_slack;  // both ends of a line may be shifted
    NCollection_DataMap<TopoDS_Shape, std::shared_ptr<Wall>, TopTools_ShapeMapHasher> m_known;
    std::vector<Space> m_spaces;
    std::vector<Bnd_Box> m_places_to_look;  // where the tools meet the body, and the new faces
    std::vector<Bnd_Box> m_meetings;        // of round walls: the kernel may miss that one just reaches the other
    std::minstd_rand m_chance;              // the same for the same bodies
    int m_open = 0;                         // lines that never leave the result; one may have met a border
    std::vector<double> m_places;
    std::vector<End> m_ends;
};
}  // namespace

static bool is_as_told(Operation operation, const TopTools_ListOfShape& bodies, const TopTools_ListOfShape& tools,
                       const TopoDS_Shape& result, double tolerance) {
    const Result<bool> is_right =
        guarded([&] { return Outcome(operation, bodies, tools, result, tolerance).is_right(); });
    return !is_right || *is_right;  // where the kernel gives up here, nothing speaks against what it did before
}

std::shared_ptr<BRepAlgoAPI_BooleanOperation> combine_as_told(Operation operation, const TopTools_ListOfShape& bodies,
                                                              const TopTools_ListOfShape& tools, double tolerance) {
    const auto maker = std::make_shared<BRepAlgoAPI_BooleanOperation>();
    const Result<bool> succeeds = guarded([&] {
        maker->SetNonDestructive(true);  // bodies are shared
        maker->SetArguments(bodies);
        maker->SetTools(tools);
        maker->SetOperation(BOPAlgo_Operation(operation));  // in the kernel's order
        maker->SetFuzzyValue(tolerance);
        maker->Build();
        return !maker->HasErrors() && !maker->HasWarning(STANDARD_TYPE(BOPAlgo_AlertTooSmallEdge)) &&
               !maker->HasWarning(STANDARD_TYPE(BOPAlgo_AlertAcquiredSelfIntersection)) &&
               is_as_told(operation, bodies, tools, maker->Shape(), tolerance);
    });
    return succeeds.value ? maker : nullptr;
}

}  // namespace QDS::Zelt
