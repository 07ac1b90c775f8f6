/*
 * Tells the pieces of a divided face or edge from one another and finds a piece again after the
 * body has changed. First assemble links faces and edges by number, then divide lays the pieces
 * out in the parameters of one surface, noting where and from which side they meet other faces,
 * the cuts. From this ask_borders describes a piece by some cuts with directions towards it. Later
 * find_between takes that description to a newer layout, brings its places up to date with the
 * help of the earlier one, and looks for what lies inside. A layout doesn't change once it is
 * built.
 */
#include "zelt/division.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepTools.hxx>
#include <ElCLib.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>
#include <limits>
#include <map>
#include <optional>
#include <ranges>
#include <set>

#include "zelt/kernel.h"
#include "zelt/topology.h"

namespace QDS::Zelt {

namespace {
// Thrown while Pieces is being constructed, when something doesn't lie on the chart's surface or
// an edge isn't straight in it. It drops the half-built layout, and divide goes on to the next
// surface.
struct OffSurface {};

// Places by the parameters of a surface, which go along with it however it moves. Ways and directions are in lengths.
class Chart {
public:
    explicit Chart(const TopoDS_Face& face) {
        Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
        if (const auto trimmed = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface); !trimmed.IsNull())
            surface = trimmed->BasisSurface();  // what is trimmed never closes
        m_surface = new ShapeAnalysis_Surface(surface);
        double u0, u1, v0, v1;
        BRepTools::UVBounds(face, u0, u1, v0, v1);
        gp_Pnt point;
        gp_Vec along_u, along_v;
        surface->D1((u0 + u1) / 2, (v0 + v1) / 2, point, along_u, along_v);
        // The lengths of the derivatives in the middle of the face turn parameters into lengths.
        // On a cylinder of radius 5 one radian counts as 5 and one unit along the axis as 1. Where
        // the derivatives vary over the face, ways are only approximate.
        m_scale = {along_u.Magnitude(), along_v.Magnitude()};
        // Only the first parameter is ever taken as closing; a surface that closes by its second
        // one isn't counted round.
        if (surface->IsUPeriodic()) m_turn = surface->UPeriod();
    }
    gp_XY place(const gp_Pnt& point) const {
        constexpr double slack = 1e-4;
        // Gap() belongs to the projection done last, so it has to be read right after this call
        // and before another one.
        const gp_XY place = m_surface->ValueOfUV(point, Precision::Confusion()).XY();
        if (m_surface->Gap() > slack) throw OffSurface();
        return place;
    }
    gp_Pnt point(const gp_XY& place) const { return m_surface->Value(gp_Pnt2d(place)); }
    // Multiplies each coordinate by its own scale. It knows nothing of turns, so on a closed
    // surface callers first bring one place near the other with nearest().
    gp_XY way(const gp_XY& from, const gp_XY& to) const { return (to - from).Multiplied(m_scale); }
    gp_XY go(const gp_XY& from, const gp_XY& way) const {
        return from + gp_XY(way.X() / m_scale.X(), way.Y() / m_scale.Y());
    }

    double turn() const { return m_turn; }  // all round a closed surface, by its first parameter; else 0
    // Expects a unit direction: above 0.5 it is less than 60 degrees away from the first
    // parameter.
    bool goes_round(const gp_XY& direction) const { return m_turn > 0 && std::abs(direction.X()) > 0.5; }
    gp_XY nearest(const gp_XY& to, gp_XY place) const {  // of the same place, a turn on or back
        // Rounds to whole turns, so the result is at most half a turn from the other place. With a
        // turn of 6.28, 6.2 seen from 0.1 is 6.1 / 6.28 = 0.97 turns on, rounded to 1, and becomes
        // -0.08.
        if (m_turn > 0) place.SetX(place.X() - m_turn * std::round((place.X() - to.X()) / m_turn));
        return place;
    }
    // How far in this direction the surface comes nearest to the axis.
    double way_to(const gp_Lin& axis, const gp_XY& from, const gp_XY& direction) const {
        constexpr int most_steps = 50;  // it takes two, and more where the axis leans
        // The step starts at 1 only to enter the loop. On a plane with an upright axis 3 ahead,
        // the first round gives 3, the second gives 0 and ends it.
        double way = 0, step = 1;
        for (int i = 0; i < most_steps && std::abs(step) > Precision::Confusion(); ++i) {
            const gp_XY place = go(from, way * direction);
            // Goes from the surface to the closest point of the axis and from there back to the
            // surface. Only the part of that way along the direction counts, so the search stays
            // on its line.
            const gp_Pnt on_axis = ElCLib::Value(ElCLib::Parameter(axis, point(place)), axis);
            const gp_XY foot = m_surface->ValueOfUV(on_axis, Precision::Confusion()).XY();
            step = this->way(place, nearest(place, foot)) * direction;
            way += step;
        }
        return way;
    }

private:
    Handle(ShapeAnalysis_Surface) m_surface;
    gp_XY m_scale;
    double m_turn = 0;
};

// Where a piece touches a cut, or several do.
class Touch {
public:
    void add(const Chart& chart, const gp_XY& place, const gp_XY& inwards, double length) {
        // Each place is brought near the mean so far, or the mean of places on both sides of the
        // closing line would land opposite. With a turn of 6.28, 6.2 and 0.1 are averaged as 6.2
        // and 6.38, giving 6.29 and not 3.15. The first place has no mean to go by, as place()
        // would divide by zero.
        m_places += length * (m_length > 0 ? chart.nearest(this->place(), place) : place);
        m_inwards += length * inwards;
        m_length += length;
    }
    void add(const Chart& chart, const Touch& other) {
        // Hands over means with their length, which the other add multiplies again. So the sums
        // simply add up, while the place still gets brought near.
        add(chart, other.place(), other.m_inwards / other.m_length, other.m_length);
    }
    // Needs at least one add before, as it divides by the length.
    gp_XY place() const { return m_places / m_length; }
    double weight() const { return m_inwards.Modulus(); }
    std::optional<gp_XY> ask_inwards() const {  // none where it goes round the cut
        constexpr double least = 0.1;
        // Directions all round a hole cancel out and leave almost nothing, while a straight side
        // of length 10 keeps a weight of 10, well over the limit of 1. A Touch without any add
        // gives none as well, which ask_rim relies on.
        if (weight() <= least * m_length) return {};
        return m_inwards.Normalized();
    }

private:
    double m_length = 0;
    gp_XY m_places, m_inwards;  // sums over the length
};
struct Cut {
    // The mean over the touches of all pieces, or the axis of a bore. It is set only after the
    // last piece has been added.
    gp_XY place;
    std::map<std::size_t, Touch> touches;  // by the piece
};

gp_XY xy(const Border::Pair& pair) { return {pair[0], pair[1]}; }
Border::Pair pair(const gp_XY& xy) { return {xy.X(), xy.Y()}; }

// True where the way agrees better with the border's direction than with each of the others. With
// towards (1, 0) and elsewhere (-1, 0) the difference is (2, 0): the way (3, 1) gives 6 and is
// towards, (0, 5) gives 0 and isn't. What lies just halfway is towards none.
bool is_towards(const Border& border, const gp_XY& way) {
    return std::ranges::all_of(border.elsewhere, [&](const Border::Pair& other) {
        return way * (xy(border.towards) - xy(other)) > Precision::Confusion();
    });
}

class Pieces final : public Division {
public:
    // Pieces are numbered by their position in the list handed in, not by their number in the
    // body. The add functions append to m_spots first, and touch and touch_seam take its last
    // index as the current piece.
    Pieces(const Body& body, const Places& pieces, bool are_edges, const TopoDS_Face& surface) : m_chart(surface) {
        const Corners corners = are_edges ? ask_corners(body, pieces) : Corners();
        for (const std::size_t piece : pieces) {
            m_shapes.push_back(in((are_edges ? body.edges : body.faces)[piece].shape));
            if (are_edges)
                add_edge(body, body.edges[piece], corners);
            else
                add_face(body, body.faces[piece]);
        }
        // Needs a pass of its own: the middle of a cut depends on the touches of all pieces, and
        // whether it is a bore on the spots of all of them.
        for (auto& [id, cut] : m_cuts) {
            Touch all;
            for (const auto& [piece, touch] : cut.touches) all.add(m_chart, touch);
            cut.place = ask_middle(all, body, id);
        }
    }

    std::vector<Border> ask_borders(std::size_t piece) const override {
        std::vector<Border> borders = ask_neighbours(piece);
        // Empty if even all its borders together don't single the piece out. That includes a piece
        // joined to another over a seam, since find then returns both.
        if (find(borders) != Places{piece}) return {};
        // Drops one border at a time as long as the rest still finds just this piece. The list
        // starts with the lightest touches, so those go first. After a removal the next border has
        // moved to the same index, so i stays.
        for (std::size_t i = 0; i < borders.size();) {  // no more than it takes: others may go where they like
            std::vector<Border> rest = borders;
            rest.erase(rest.begin() + std::ptrdiff_t(i));
            if (find(rest) == Places{piece})
                borders = std::move(rest);
            else
                ++i;
        }
        return borders;
    }

    // Changes the borders handed in: they come back with their present places and whether they are
    // away. The earlier layout may be null; otherwise it has to come from divide, as it is cast
    // without a check. Searching goes from strict to loose: within all borders, beyond all of
    // them, then the nearest piece. For cuts at 3 and 7 that have become 8 and 2, nothing is above
    // 8 and below 2, but the piece from 2 to 8 is beyond both.
    Part find_between(std::vector<Border>& borders, const Division* before) const override {
        update(borders, static_cast<const Pieces*>(before));
        Part part{find(borders)};
        // A border counts as missing if its own id is gone, even where find_cut makes do with the
        // other side of the same groove.
        const auto is_missing = [&](const Border& border) { return border.is_away || !m_cuts.contains(border.cut); };
        part.cuts_missing = int(std::ranges::count_if(borders, is_missing));
        if (part.pieces.empty() && std::ranges::count(borders, true, &Border::is_away) < part.cuts_missing)
            return part;  // another cut has taken all
        // Two that have changed places have the piece beyond them both.
        if (part.pieces.empty() && borders.size() > 1) part.pieces = find(borders, beyond);
        if (part.pieces.empty()) part.pieces = find_nearest(borders);
        // Where a cut is away, a found piece that reaches over its old place has grown together
        // with what was on the other side.
        for (const Side& side : ask_sides(borders))
            part.is_joined |= !side.cut && std::ranges::any_of(part.pieces, [&](std::size_t piece) {
                return reaches(piece, side, beyond);
            });
        return part;
    }

private:
    // ---- What touches what ----
    using Corners = NCollection_DataMap<TopoDS_Shape, std::set<std::string>, TopTools_ShapeMapHasher>;
    using Seams = NCollection_DataMap<TopoDS_Shape, Places, TopTools_ShapeMapHasher>;  // with the pieces there

    static Corners ask_corners(const Body& body, const Places& edges) {  // with the faces there
        std::set<int> faces;
        for (const std::size_t edge : edges) faces.insert(body.edges[edge].next.begin(), body.edges[edge].next.end());
        Corners corners;
        // Goes over all edges of the faces beside, not just the pieces, so that each corner knows
        // also the faces which meet the edge only at that point.
        for (const int face : faces)
            for (const int edge : body.faces[face].next)
                for (const TopoDS_Shape& corner : parts(in(body.edges[edge].shape), TopAbs_VERTEX)) {
                    if (!corners.IsBound(corner)) corners.Bind(corner, {});
                    corners.ChangeFind(corner).merge(names_beside(body, body.edges[edge]));
                }
        return corners;
    }
    static std::set<std::string> names_beside(const Body& body, const Element& edge) {
        std::set<std::string> names;
        for (const int face : edge.next) names.emplace(whole(body.faces[face].id));
        return names;
    }
    void touch(const std::string& cut, const gp_XY& place, const gp_XY& inwards, double length) {
        m_cuts[cut].touches[m_spots.size() - 1].add(m_chart, place, inwards, length);
    }

    // A bore is where its axis is, also while another one has taken one of its sides.
    gp_XY ask_middle(const Touch& all, const Body& body, const std::string& id) const {
        // If the pieces lie around the cut evenly, their mean already is the middle. Only a cut
        // touched from one side needs its axis: a bore of radius 2 around 10, touched at 12 with
        // the piece further on, gives a way of -2 and so 10 again.
        const std::optional<gp_XY> inwards = all.ask_inwards();
        if (!inwards) return all.place();
        const auto its_id = [](const Element& face) { return whole(face.id); };
        // The ids of cuts are taken from the whole ids of this body's faces, so there is a match
        // to dereference.
        const BRepAdaptor_Surface wall(face_in(std::ranges::find(body.faces, id, its_id)->shape), false);
        if (wall.GetType() != GeomAbs_Cylinder || has_piece_in(wall.Cylinder())) return all.place();
        const double way = m_chart.way_to(gp_Lin(wall.Cylinder().Axis()), all.place(), *inwards);
        return way < 0 ? m_chart.go(all.place(), way * *inwards) : all.place();  // else it is round the pieces
    }
    bool has_piece_in(const gp_Cylinder& wall) const {  // then it is a rounded side, and no bore
        constexpr double slack = 1e-4;
        return std::ranges::any_of(m_spots | std::views::join, [&](const gp_XY& spot) {
            return gp_Lin(wall.Axis()).Distance(m_chart.point(spot)) < wall.Radius() - slack;
        });
    }

    void touch_seam(const TopoDS_Shape& seam) {
        // A shape may get the same piece twice, as when a face closes on itself along that edge;
        // over_seams leaves out what it already has.
        if (!m_seams.IsBound(seam)) m_seams.Bind(seam, {});
        m_seams.ChangeFind(seam).push_back(m_spots.size() - 1);
    }

    void add_edge(const Body& body, const Element& edge, const Corners& corners) {
        constexpr int steps = 8;
        constexpr double slack = 1e-4;
        const BRepAdaptor_Curve curve(edge_in(edge.shape));
        std::vector<gp_XY>& spots = m_spots.emplace_back();
        for (int i = 0; i <= steps; ++i) {
            const double at = std::lerp(curve.FirstParameter(), curve.LastParameter(), double(i) / steps);
            const gp_XY spot = m_chart.place(curve.Value(at));
            // Each spot is brought near the one before it, so an edge that crosses the closing
            // line goes on evenly. A full circle round a cylinder thus ends a whole turn from its
            // start and not where it began.
            spots.push_back(i ? m_chart.nearest(spots.back(), spot) : spot);
        }
        const gp_XY way = m_chart.way(spots.front(), spots.back());
        // An edge that ends where it began without going round, such as a circle on a plane, has
        // no direction to lie along.
        if (way.Modulus() < slack) throw OffSurface();
        const gp_XY along = way.Normalized();
        // The cross product with a unit direction is the distance from the straight line between
        // the ends. With the direction (1, 0) a spot at (3, 0.5) is off by 0.5, and the edge is
        // refused.
        for (const gp_XY& spot : spots)
            if (std::abs(m_chart.way(spots.front(), spot) ^ along) > slack) throw OffSurface();

        const std::set<std::string> own = names_beside(body, edge);
        for (const std::string& id : own) m_makers.emplace(maker_of(id));
        const auto ends = parts(in(edge.shape), TopAbs_VERTEX);
        // Both directions point from the end into the edge, hence the minus at the last parameter.
        for (const auto& [at, place, inwards] : {std::tuple(curve.FirstParameter(), spots.front(), along),
                                                 std::tuple(curve.LastParameter(), spots.back(), -along)}) {
            const auto far_from = [end = curve.Value(at)](const TopoDS_Shape& corner) {
                return BRep_Tool::Pnt(TopoDS::Vertex(corner)).SquareDistance(end);
            };
            const TopoDS_Shape& corner = *std::ranges::min_element(ends, {}, far_from);
            const std::set<std::string>& beside = corners.Find(corner);
            // If no face but the edge's own ones meets the corner, nothing cuts the edge there,
            // and pieces that share the corner belong together.
            if (std::ranges::includes(own, beside)) touch_seam(corner);
            // Each end weighs 1, however long the edge is.
            for (const std::string& id : beside)
                if (!own.contains(id)) touch(id, place, inwards, 1);
        }
    }

    void add_face(const Body& body, const Element& element) {
        m_makers.emplace(maker_of(element.id));
        std::vector<gp_XY>& spots = m_spots.emplace_back();
        // Oriented forward, so that the orientations of its edges go with the surface's own
        // normal, from which walk works out the inner side.
        const TopoDS_Face face = TopoDS::Face(face_in(element.shape).Oriented(TopAbs_FORWARD));
        TopTools_DataMapOfShapeInteger edges;
        for (const int edge : element.next)
            for (const TopoDS_Shape& part : parts(in(body.edges[edge].shape), TopAbs_EDGE)) edges.Bind(part, edge);
        // Only the outer wire counts: a hole within a piece doesn't divide it from another.
        for (TopExp_Explorer at(BRepTools::OuterWire(face), TopAbs_EDGE); at.More(); at.Next()) {
            const TopoDS_Edge& edge = TopoDS::Edge(at.Current());
            std::set<std::string> others;
            // With its own name taken out, an edge between two pieces of the same face, or one
            // where a face closes on itself, has no names left and is a seam.
            if (const int* number = edges.Seek(edge)) others = names_beside(body, body.edges[*number]);
            others.erase(std::string(whole(element.id)));
            if (others.empty()) touch_seam(edge);
            walk(edge, face, [&](const gp_Pnt& point, const gp_Vec& inwards, double length) {
                constexpr double little = 1e-3;
                // Spots are kept along seams, too, so that reaches() sees the whole outline.
                spots.push_back(m_chart.place(point));
                if (others.empty()) return;
                // A small step into the face, projected again, shows the inward direction in the
                // chart. The step is short enough to stay near a curved surface: at radius 1 it
                // leaves it by about 5e-7, far below the slack in place().
                const gp_XY inside = m_chart.place(point.Translated(little * inwards));
                const gp_XY way = m_chart.way(spots.back(), m_chart.nearest(spots.back(), inside));
                for (const std::string& id : others) touch(id, spots.back(), way / little, length);
            });
        }
    }
    static void walk(const TopoDS_Edge& edge, const TopoDS_Face& face, const auto& visit) {
        constexpr int steps = 6;
        double first, last;
        const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, face, first, last);
        if (curve.IsNull()) return;
        for (int i = 0; i <= steps; ++i) {
            gp_Pnt2d at;
            gp_Vec2d along;
            gp_Pnt point;
            gp_Vec along_u, along_v;
            curve->D1(std::lerp(first, last, double(i) / steps), at, along);
            BRep_Tool::Surface(face)->D1(at.X(), at.Y(), point, along_u, along_v);
            // The chain rule turns the direction in parameters into one in space. The normal
            // crossed with it points to the left of the edge, which is inside for a forward edge
            // of a forward face; a reversed edge needs the sign turned.
            const gp_Vec tangent = along.X() * along_u + along.Y() * along_v;
            const gp_Vec inwards = along_u.Crossed(along_v).Crossed(tangent);
            if (inwards.Magnitude() < gp::Resolution()) continue;  // at a pole
            // Points at the ends count half, as each stands for half a step: 2 * 0.5 / 6 + 5 / 6
            // is 1. Multiplied by the speed along the curve, the shares add up to about the length
            // of the edge.
            const double share = (i == 0 || i == steps ? 0.5 : 1) / steps;
            visit(point, (edge.Orientation() == TopAbs_REVERSED ? -1 : 1) * inwards.Normalized(),
                  share * (last - first) * tangent.Magnitude());
        }
    }

    // All that a piece touches, what it only just touches first.
    std::vector<Border> ask_neighbours(std::size_t piece) const {
        constexpr double nearly_the_same = 0.9;
        std::multimap<double, Border> neighbours;
        for (const auto& [id, cut] : m_cuts) {
            const auto own = cut.touches.find(piece);
            if (own == cut.touches.end()) continue;
            const std::optional<gp_XY> towards = own->second.ask_inwards();
            const gp_XY way = m_chart.way(cut.place, m_chart.nearest(cut.place, own->second.place()));
            if (!towards || way * *towards < -Precision::Confusion()) continue;  // it goes round the pieces
            Border border{id, pair(cut.place), pair(*towards)};
            // Collects the directions in which other pieces lie, if they differ by more than about
            // 26 degrees (cosine 0.9). The piece's own direction gives 1 and is left out.
            for (const auto& [other, touch] : cut.touches)
                if (const auto its = touch.ask_inwards(); its && *its * *towards < nearly_the_same)
                    border.elsewhere.push_back(pair(*its));
            // Without another direction to compare, is_towards would accept every way, so the
            // opposite one stands in and halves the surface.
            if (border.elsewhere.empty()) border.elsewhere.push_back(pair(-*towards));
            neighbours.emplace(own->second.weight(), std::move(border));
        }
        std::vector<Border> borders;
        for (auto& [weight, border] : neighbours) borders.push_back(std::move(border));
        return borders;
    }

    // ---- What lies where ----
    enum Where { within, beyond };
    // Refers to the border in the caller's list, so it must not outlive that list or see it
    // changed.
    struct Side {  // a border as it is now
        const Border& border;
        const Cut* cut;  // null while that is away
        gp_XY place;
        std::optional<double> start;  // a closed surface counts from there
    };
    const Cut* find_cut(const Border& border) const { return border.is_away ? nullptr : find_cut(border.cut); }
    const Cut* find_cut(const std::string& id) const {
        auto found = m_cuts.find(id);
        // Of a groove that runs into another one the other side is left; the ends of the body itself aren't one's sides.
        if (found == m_cuts.end() && !m_makers.contains(maker_of(id))) found = m_cuts.find(ask_other_side(id));
        return found == m_cuts.end() ? nullptr : &found->second;
    }
    static std::string ask_other_side(const std::string& id) {
        const std::string maker(maker_of(id));
        if (id == maker + ":top") return maker + ":bottom";
        return id == maker + ":bottom" ? maker + ":top" : "";
    }
    // An id without a colon is its own maker, as substr then takes all of it.
    static std::string_view maker_of(std::string_view id) { return id.substr(0, id.find(':')); }
    std::vector<Side> ask_sides(const std::vector<Border>& borders) const {
        constexpr double little = 1e-9;
        std::vector<Side> sides;
        std::optional<double> start;
        for (const Border& border : borders) {
            const Cut* cut = find_cut(border);
            sides.push_back({border, cut, cut ? cut->place : xy(border.place), {}});
            // The first border that goes round fixes the start for all sides. Towards higher
            // values the count begins just before its place; towards lower ones almost a turn
            // earlier, so that its place comes last. With a turn of 6.28 and a place of 1,
            // counting runs from about 1 to 7.28 or from about -5.28 to 1.
            if (!start && m_chart.goes_round(xy(border.towards)))
                start = sides.back().place.X() - m_chart.turn() * (border.towards[0] > 0 ? little : 1 - little);
        }
        for (Side& side : sides) {
            side.start = start;
            side.place = count_from(start, side.place);
        }
        return sides;
    }
    gp_XY count_from(const std::optional<double>& start, gp_XY place) const {
        // Brings the place into the one turn that begins at the start. With a turn of 6.28 and a
        // start of 1, 0.5 becomes 6.78.
        if (start) place.SetX(place.X() - m_chart.turn() * std::floor((place.X() - *start) / m_chart.turn()));
        return place;
    }
    bool reaches(std::size_t piece, const Side& side, Where where) const {
        constexpr double at_start = 1e-6;  // which is as much the end of the round
        return std::ranges::any_of(m_spots[piece], [&](const gp_XY& spot) {
            const gp_XY place = count_from(side.start, spot);
            if (side.start && std::abs(std::remainder(place.X() - *side.start, m_chart.turn())) < at_start)
                return false;
            const gp_XY way = m_chart.way(side.place, place);
            // A spot right at the border's place says nothing. Beyond means not towards, so it
            // includes ways just halfway.
            return way.Modulus() > Precision::Confusion() && is_towards(side.border, way) == (where == within);
        });
    }
    bool is_there(std::size_t piece, const Side& side, Where where) const {
        // A piece that touches the cut itself is judged by the direction of its touch, not by
        // spots that may reach round a corner. Round a closed surface one piece can touch the same
        // cut from both sides, so there the spots decide.
        if (side.cut && !m_chart.goes_round(xy(side.border.towards)))
            if (const auto touch = side.cut->touches.find(piece); touch != side.cut->touches.end())
                if (const auto inwards = touch->second.ask_inwards())
                    return is_towards(side.border, *inwards) == (where == within);
        return reaches(piece, side, where);
    }
    // Without any borders every piece is found. The result is sorted and includes what is joined
    // over seams.
    Places find(const std::vector<Border>& borders, Where where = within) const {
        const std::vector<Side> sides = ask_sides(borders);
        Places found;
        for (std::size_t piece = 0; piece < m_spots.size(); ++piece)
            if (std::ranges::all_of(sides, [&](const Side& side) { return is_there(piece, side, where); }))
                found.push_back(piece);
        return over_seams(std::move(found));
    }
    // Where the kernel divides a closed surface by itself, nothing ends.
    Places over_seams(Places pieces) const {
        // The list grows while it is walked, so chains are followed: if 0 shares a seam with 1 and
        // 1 with 2, {0} becomes {0, 1, 2}. Hence the index, as appending may move the vector.
        for (std::size_t i = 0; i < pieces.size(); ++i)
            for (const Places& beside : m_seams)
                if (std::ranges::count(beside, pieces[i]))
                    std::ranges::copy_if(beside, back_inserter(pieces),
                                         [&](std::size_t piece) { return !std::ranges::count(pieces, piece); });
        std::ranges::sort(pieces);
        return pieces;
    }

    // What is left where the place of a cut that is away has gone, too, as when the body has become shorter.
    Places find_nearest(const std::vector<Border>& borders) const {
        std::vector<Border> there = borders;
        std::erase_if(there, &Border::is_away);
        // Nothing to guess if no border is away. With several away, distances are taken from the
        // first one only.
        if (there.size() == borders.size()) return {};
        const Border& away = *std::ranges::find_if(borders, &Border::is_away);
        const auto way_to = [&](const gp_XY& place) {
            return m_chart.way(xy(away.place), m_chart.nearest(xy(away.place), place));
        };
        // True if a cut that lies across like the border separates the whole piece from the old
        // place. With that place at 10 and a cut at 7, a piece from 0 to 6 is behind it, one from
        // 7 to 9 isn't.
        const auto is_behind_a_cut = [&](std::size_t piece) {
            return std::ranges::any_of(m_cuts, [&](const auto& id_and_cut) {
                const gp_XY way = way_to(id_and_cut.second.place);
                return way.Modulus() > Precision::Confusion() && lies_across(id_and_cut.second, away) &&
                       std::ranges::all_of(m_spots[piece], [&](const gp_XY& spot) {
                           return (way_to(spot) - way) * way.Normalized() > Precision::Confusion();
                       });
            });
        };
        const auto far_from = [&](std::size_t piece) {
            double least = std::numeric_limits<double>::max();
            for (const gp_XY& spot : m_spots[piece]) least = std::min(least, way_to(spot).Modulus());
            return least;
        };
        Places left = find(there);
        std::erase_if(left, is_behind_a_cut);  // it never was there
        const auto nearest = std::ranges::min_element(left, {}, far_from);
        return nearest == left.end() ? Places() : over_seams({*nearest});
    }
    static bool lies_across(const Cut& cut, const Border& border) {
        // About the cosine of 45 degrees; the sign doesn't matter, as either side of a cut may be
        // touched.
        constexpr double along = 0.7;
        return std::ranges::any_of(cut.touches, [&](const auto& piece_and_touch) {
            const std::optional<gp_XY> inwards = piece_and_touch.second.ask_inwards();
            return inwards && std::abs(*inwards * xy(border.towards)) > along;
        });
    }

    // ---- What has moved ----
    void update(std::vector<Border>& borders, const Pieces* before) const {
        // Works on a copy, since the earlier layout has to be asked with the borders as they were,
        // also after some have been updated.
        std::vector<Border> now = borders;
        for (Border& border : now) {
            // Looks by the id and not by the border, so that a cut that was away can come back.
            const Cut* cut = find_cut(border.cut);
            const bool is_elsewhere =
                cut && before && !before->find_cut(border) && is_outside(*cut, before->ask_rim(before->find(borders)));
            if (cut && !is_elsewhere) {
                border.place = pair(cut->place);
                border.is_away = false;
                continue;
            }
            // Must come before the check below, which looks at the place where the cut would be by
            // now.
            if (before) border.place = pair(xy(border.place) + ask_move(border, *before));
            // One that another cut has taken isn't away: then nothing has grown together that would belong to the
            // piece.
            border.is_away = border.is_away || is_elsewhere || has_grown_together(xy(border.place));
        }
        borders = std::move(now);
    }

    bool has_grown_together(const gp_XY& place) const {
        constexpr double slack = 1e-4;
        const TopoDS_Vertex there = BRepBuilderAPI_MakeVertex(m_chart.point(place));
        // If a piece touches the place, there is material where the cut was. If none does,
        // something else has removed it, and the border isn't away on that account. A distance
        // that can't be worked out counts as no contact.
        return std::ranges::any_of(m_shapes, [&](const TopoDS_Shape& piece) {
            const BRepExtrema_DistShapeShape gap(there, piece);
            return gap.IsDone() && gap.Value() < slack;
        });
    }

    // The cuts between these pieces and others, with the directions towards these.
    std::map<std::string, gp_XY> ask_rim(const Places& pieces) const {
        std::map<std::string, gp_XY> rim;
        for (const auto& [id, cut] : m_cuts) {
            Touch own, others;
            for (const auto& [piece, touch] : cut.touches)
                (std::ranges::count(pieces, piece) ? own : others).add(m_chart, touch);
            const std::optional<gp_XY> inwards = own.ask_inwards(), away = others.ask_inwards();
            if (!inwards || !away || *inwards * *away >= 0) continue;
            if (m_chart.goes_round(*inwards)) continue;  // both its sides are the same
            rim.emplace(id, *inwards);
        }
        return rim;
    }
    bool is_outside(const Cut& cut, const std::map<std::string, gp_XY>& rim) const {
        return std::ranges::any_of(rim, [&](const auto& side) {
            const auto other = m_cuts.find(side.first);
            if (other == m_cuts.end()) return false;
            // Measures from where the rim's cut is now, so a rim that has moved as a whole still
            // fits. With that cut at 5 and the pieces towards higher values, a cut at 3 is
            // outside.
            const gp_XY& place = other->second.place;
            return m_chart.way(place, m_chart.nearest(place, cut.place)) * side.second < 0;
        });
    }

    // What is away goes along with most of the cuts that lie across like it, or with the nearest of as many. Round a
    // closed surface, whose places don't count from an end, that is the one that has moved least.
    gp_XY ask_move(const Border& border, const Pieces& before) const {
        constexpr double slack = 1e-6;
        std::vector<std::pair<gp_XY, gp_XY>> moves;  // from where, and how far
        for (const auto& [id, cut] : before.m_cuts) {
            const auto now = m_cuts.find(id);
            if (now == m_cuts.end() || !lies_across(cut, border)) continue;
            // One that shows fewer sides than before may only have grown.
            if (now->second.touches.size() == cut.touches.size())
                moves.emplace_back(cut.place, m_chart.nearest(cut.place, now->second.place) - cut.place);
        }
        // A single cut can't show whether the body has moved or just that cut, so the place is
        // kept.
        if (moves.size() < 2) return {};
        const auto rank = [&](const std::pair<gp_XY, gp_XY>& one) {
            const auto is_same = [&](const auto& other) { return (other.second - one.second).Modulus() < slack; };
            const gp_XY place = xy(border.place);
            const gp_XY way =
                m_chart.goes_round(xy(border.towards)) ? one.second : m_chart.nearest(place, one.first) - place;
            // The least pair wins: first the move that most cuts share, hence the minus, then the
            // shorter way. Each move counts itself, so moves of 5, 5 and 0 rank -2, -2 and -1, and
            // 5 is taken.
            return std::pair(-std::ranges::count_if(moves, is_same), way.Modulus());
        };
        const gp_XY move = std::ranges::min_element(moves, {}, rank)->second;
        // Rounding noise becomes exactly zero, so that places don't creep over many updates.
        return move.Modulus() < slack ? gp_XY() : move;
    }

    Chart m_chart;
    // Has the same index as m_spots, which is also the piece's number in the touches of each cut.
    std::vector<TopoDS_Shape> m_shapes;           // of the pieces
    std::vector<std::vector<gp_XY>> m_spots;      // along the border of each
    std::map<std::string, Cut> m_cuts;            // by the id of a face
    std::set<std::string, std::less<>> m_makers;  // of the whole face, or of those at the edge
    // Keyed by the shared corners if the pieces are edges, by the shared edges if they are faces.
    Seams m_seams;
};
}  // namespace

// Adds the parts of the shapes that no element contains, so that these can be neighbours, too.
// They go to the end, which keeps the numbers of the named ones. Add() is true only for a part not
// met before, so one shared by several shapes comes once. After 12 elements the first is "gone
// 12".
static void add_nameless(std::vector<Element>& elements, const std::vector<Shape>& shapes, TopAbs_ShapeEnum type) {
    TopTools_MapOfShape known;
    for (const Element& element : elements)
        for (const TopoDS_Shape& part : parts(in(element.shape), type)) known.Add(part);
    for (const Shape& shape : shapes)
        for (const TopoDS_Shape& part : parts(in(shape), type))
            if (known.Add(part)) elements.push_back({"gone " + std::to_string(elements.size()), wrap(part), {}});
}

Result<Body> assemble(const std::vector<Element>& faces, const std::vector<Element>& edges,
                      const std::vector<Shape>& shapes) {
    return guarded([&] {
        Body body{{}, faces, edges};
        add_nameless(body.faces, shapes, TopAbs_FACE);
        add_nameless(body.edges, shapes, TopAbs_EDGE);
        const auto shapes_of = [](const std::vector<Element>& elements) {
            std::vector<Shape> its;
            for (const Element& element : elements) its.push_back(element.shape);
            return its;
        };
        // Comes after both lists are complete, as the result speaks of faces and edges by their
        // index in them.
        const auto bounds = *edges_of_faces(shapes_of(body.faces), shapes_of(body.edges));
        for (std::size_t face = 0; face < bounds.size(); ++face)
            for (const int edge : bounds[face]) {
                // Links both ways: a face's next holds edges, an edge's next holds faces. Pieces
                // relies on both.
                body.faces[face].next.push_back(edge);
                body.edges[edge].next.push_back(int(face));
            }
        return body;
    });
}

// Gives null if there are no pieces or if no surface tried holds them all.
Result<std::shared_ptr<const Division>> divide(const Body& body, const Places& pieces, bool are_edges) {
    return guarded([&]() -> std::shared_ptr<const Division> {
        if (pieces.empty()) return nullptr;
        std::map<std::string_view, Shape> surfaces;  // of an edge's two always the same first
        if (are_edges)
            for (const int face : body.edges[pieces.front()].next)
                surfaces.emplace(whole(body.faces[face].id), body.faces[face].shape);
        else
            surfaces.emplace("", body.faces[pieces.front()].shape);
        // A surface that doesn't fit is no failure but leads to the next one. Other exceptions
        // pass on to guarded.
        for (const auto& [id, surface] : surfaces) try {
                return std::make_shared<Pieces>(body, pieces, are_edges, face_in(surface));
            } catch (const OffSurface&) {}
        return nullptr;
    });
}

}  // namespace QDS::Zelt
