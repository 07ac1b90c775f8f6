// How faces and curves go on into each other: the gap between them (G0), the kink (G1), the step of their curvature
// (G2) and of its change (G3).
#include <algorithm>
#include <cmath>
#include <numbers>
#include <unordered_set>

#include "modelstore/part_unit.h"
#include "modelstore/solid_pieces.h"
#include "numerix/angles.h"
#include "numerix/to_zelt.h"
#include "shapeops/ao_fields.h"
#include "zelt/directions.h"

using namespace QDS;
using Math::degree, Math::to_point;
using Zelt::FaceBend, Zelt::Shape, Zelt::Track, Zelt::Vec3;

// Finds where faces or curves meet and measures how far they fail to go on into each other, in
// four orders from a plain gap up to a step in the change of curvature. For faces, FaceJoints
// picks its seams while it is constructed; draw then samples them into readings, order by order,
// and turns these into combs, dots and numbers. For curves, ends are paired into joints, which
// draw_curves filters by the thresholds and draws. Both ways index their values, names, tolerances
// and powers by the same order, 0 to 3, and hand back a figure by value.
static constexpr int order_count = 4;
static constexpr const char* order_names[order_count] = {"G0", "G1", "G2", "G3"};
// The power of length in a value of each order, handed on with the number: a gap is a length, an
// angle has none, a curvature is 1 / length, and its change along the way is 1 / length / length.
static constexpr int order_powers[order_count] = {1, 0, -1, -2};

// Noise has to become a true 0 before draw_order looks for the worst value: a greatest gap of
// 3e-12 would otherwise be scaled up to needles of full length.
static double tidy(double value) { return value < 1e-9 ? 0 : value; }  // of what rounding leaves

// ---- How a face bends along a direction, and how that changes ----
namespace {
struct PlaceOnFace {
    Shape face;
    double u, v;
    FaceBend bend;
};
}  // namespace
// Projects the point onto the face and asks for the bend at the parameters found. Empty if either
// step fails; the callers then leave that place out.
static std::optional<PlaceOnFace> find_on(const Shape& face, Vec3 point) {
    const auto spot = Zelt::project(face, point);
    if (!spot) return {};
    const auto bend = Zelt::bend(face, spot->u, spot->v);
    if (!bend) return {};
    return PlaceOnFace{face, spot->u, spot->v, *bend};
}

// Also beyond the face's border, where its surface goes on.
template <class Measure> static double ask_change(const PlaceOnFace& at, Vec3 direction, double step, Measure measure) {
    const auto spot = Zelt::evaluate(at.face, at.u, at.v);
    if (!spot) return 0;
    const Vec3 &du = spot->along_u, &dv = spot->along_v;
    const double uu = dot(du, du), uv = dot(du, dv), vv = dot(dv, dv), area = uu * vv - uv * uv;
    // This is zero where du and dv are parallel or one of them vanishes, as at the pole of a
    // sphere. The direction can't be split there, so the change counts as 0.
    if (area <= 0) return 0;
    // Splits the direction into parameter steps, u * du + v * dv; what points out of the tangent
    // plane drops out. With du = (2, 0, 0), dv = (0, 1, 0) and direction (1, 0, 0), uu is 4, vv is
    // 1 and area is 4, so u = 0.5 and v = 0: half a parameter moves one unit in space.
    const double u = (vv * dot(direction, du) - uv * dot(direction, dv)) / area,
                 v = (uu * dot(direction, dv) - uv * dot(direction, du)) / area;
    // A central difference, so the step is taken to both sides. A measure of 0.12 ahead and 0.10
    // behind with a step of 0.5 gives 0.02 / 1 = 0.02.
    const auto ahead = Zelt::bend(at.face, at.u + step * u, at.v + step * v),
               behind = Zelt::bend(at.face, at.u - step * u, at.v - step * v);
    return ahead && behind ? (measure(*ahead) - measure(*behind)) / (2 * step) : 0;
}

// ---- Faces ----
namespace {

// The order of the faces matters: readings and their needles stand on here, and the gap points
// from here to there.
struct Seam {  // an edge, the face that it is of, and the one that it should go on into
    const RM_entity *edge, *here, *there;
};

struct Kink {
    double angle;    // in degrees
    bool is_turned;  // sheets may well have their backs to each other; solids have their outsides outside
};
// The angle between the normals, 0 for a smooth joint. Where a turn is allowed, 170 degrees are
// read as 10 with is_turned set, and read then reverses the other face's directions and curvatures
// to match.
Kink ask_kink(const RM_entity& here, Vec3 normal, const RM_entity& there, Vec3 other_normal) {
    const auto is_of_solid = [](const RM_entity& face) {
        return face.GetWhole() && ES_solid_is_a_solid_body(face.GetWhole()->tag());
    };
    // Within one body, or between two solids, the normals can be relied on, so 170 degrees there
    // stay 170: a real fold.
    const bool can_turn = here.GetWhole() != there.GetWhole() && !(is_of_solid(here) && is_of_solid(there));
    const double between = angle(normal, other_normal) / degree;
    const bool is_turned = can_turn && between > 90;
    return {is_turned ? 180 - between : between, is_turned};
}

struct Reading {
    Vec3 at, needle;  // of length 1
    double value;
};

class FaceJoints {
public:
    // The seams are complete once this returns, and draw only reads them. The analysis is kept by
    // reference and must outlive the object, while the settings and looks are members of their
    // own.
    explicit FaceJoints(const AO& analysis)
        : m_analysis(analysis),
          m_parms(analysis.GetParms<SCAO_PARM_s>()),
          m_looks(OBJ_MOD_ask_ao_data_of(analysis.tag())) {
        m_parms.deviation_type == SCAO_PARM_s::many_faces ? find_among_faces() : find_by_edges();
    }

    // The readings are kept by order and then by seam. They have to be read before the first order
    // is drawn, as its scale depends on the worst of all seams.
    RM_figure_s draw() const {
        RM_figure_s figure;
        std::vector<std::vector<Reading>> lines[order_count];
        for (const Seam& seam : m_seams) read(seam, lines);
        for (int order = 0; order < order_count; ++order)
            if (m_parms.orders[order]) draw_order(order, lines[order], &figure);
        return figure;
    }

private:
    // ---- What is compared ----
    static std::vector<const RM_entity*> to_entities(const std::vector<tag_t>& tags) {
        std::vector<const RM_entity*> entities;
        for (const tag_t tag : tags) entities.push_back(TAG_ask<RM_entity>(tag));
        return entities;
    }
    static std::vector<const RM_entity*> faces_of(const RM_entity* edge) {
        return to_entities(ES_ask_faces_of_edge(edge->tag()));
    }

    // A face by itself is compared with all that it adjoins.
    void find_among_faces() {
        const std::vector<const RM_entity*> faces = AO_ask_faces(m_analysis.GetTargets());
        // With one face picked, any neighbour counts; with several, only a neighbour that was
        // picked too.
        const auto counts = [&](const RM_entity* face) { return faces.size() == 1 || std::ranges::count(faces, face); };
        std::vector<FreeEdge> free;
        std::unordered_set<const RM_entity*> seen;
        for (const RM_entity* face : faces)
            for (const RM_entity* edge : to_entities(ES_ask_edges_of_face(face->tag()))) {
                // An edge between two picked faces turns up in both of their lists. Taking it once
                // gives one seam, with the face that comes first as here.
                if (!seen.insert(edge).second) continue;
                const std::vector<const RM_entity*> sides = faces_of(edge);
                // An edge with a single face has no neighbour in its own body. It is kept to be
                // compared with the free edges of the other picked faces.
                if (sides.size() == 1 && faces.size() > 1) free.emplace_back(*edge, face);
                for (const RM_entity* other : sides)
                    if (other != face && counts(other)) m_seams.push_back({edge, face, other});
            }
        // Both orders are tried because runs_along isn't symmetric. An edge 10 long may lie along
        // one that is 50 long, though not the other way round, since the long one's ends are far
        // off; the seam then takes the short edge. Where both hold, only i < j passes.
        for (std::size_t i = 0; i < free.size(); ++i)  // sheets that lie side by side
            for (std::size_t j = 0; j < free.size(); ++j)
                if (free[i].face != free[j].face && runs_along(free[i], free[j], faces) &&
                    (i < j || !runs_along(free[j], free[i], faces)))  // of two that are as long, once
                    m_seams.push_back({free[i].edge, free[i].face, free[j].face});
    }
    struct FreeEdge {
        const RM_entity *edge, *face;
        // Stays empty if no box is found, as places does without a track; runs_along then takes
        // the edge for no match.
        std::optional<Zelt::Ruler> box;
        std::vector<Vec3> places;  // its ends, and its middle

        FreeEdge(const RM_entity& edge, const RM_entity* face) : edge(&edge), face(face) {
            if (const auto found = Zelt::box(edge.GetShape())) box = *found;
            if (const auto track = Zelt::track(edge.GetShape()))
                for (const double share : {0., 1., 0.5}) places.push_back((*track)(share).point);
        }
    };
    // A tenth of a millimetre in the part's own unit: with 25.4 millimetres to the unit, about
    // 0.0039.
    double ask_usual_gap() const {  // between edges that meet
        return 0.1 / PART_ask_millimetres(m_analysis.GetPart()->tag());
    }
    // A pointed sheet fills the gap: its two sides don't belong together, nor do the sheets beside it.
    static bool is_filled(const FreeEdge& edge, const FreeEdge& other, Vec3 a, Vec3 b,
                          const std::vector<const RM_entity*>& faces) {
        // The points a and b lie on the two edges where these are farthest apart, so the middle is
        // half a gap away from both.
        const Vec3 middle = 0.5 * (a + b);
        const auto is_there = [&](const RM_entity* face) {
            const auto spot = Zelt::project(face->GetShape(), middle);
            // For a gap 4 wide, a face has to come within 1 of the middle. The points on the two
            // edges are 2 away, so a face that merely ends there doesn't count as filling the gap.
            return spot && length(spot->point - middle) < 0.25 * length(b - a);
        };
        return is_there(edge.face) != is_there(other.face) ||  // where both are there, they overlap
               std::ranges::any_of(faces, [&](const RM_entity* face) {
                   return face != edge.face && face != other.face && is_there(face);
               });
    }
    // Tests whether the ends and the middle of the first edge lie near the other one. The boxes
    // come first, as they rule out distant pairs without a projection.
    bool runs_along(const FreeEdge& edge, const FreeEdge& other, const std::vector<const RM_entity*>& faces) const {
        if (!edge.box || !other.box || edge.places.empty()) return false;
        const double most = m_parms.distance_threshold > 0 ? m_parms.distance_threshold : ask_usual_gap();
        for (const double Vec3::*axis : {&Vec3::x, &Vec3::y, &Vec3::z})
            if (edge.box->a.*axis > other.box->b.*axis + most || other.box->a.*axis > edge.box->b.*axis + most)
                return false;
        const double size = length(edge.box->b - edge.box->a);
        // If no place is off at all, here and there stay unset, but then farthest is 0 and the
        // function returns before they are used.
        double nearest = INFINITY, farthest = 0;
        Vec3 here, there;  // where they are farthest apart
        for (const Vec3& place : edge.places) {
            const auto spot = Zelt::project(other.edge->GetShape(), place);
            if (!spot) return false;
            const double gap = length(spot->point - place);
            nearest = std::min(nearest, gap);
            if (gap > farthest) farthest = gap, here = place, there = spot->point;
        }
        if (farthest <= most) return true;
        // Edges that touch at one place may drift apart by up to a tenth of the box's diagonal.
        // With a diagonal of 100, a far end 8 away still passes if nothing fills the gap; one 12
        // away doesn't.
        return nearest <= most && farthest <= 0.1 * size && !is_filled(edge, other, here, there, faces);  // they gape
    }

    // Each edge with the nearest of the guides; without any, with the other face that meets there.
    struct Partner {
        // For a guide that is a face or a body, guide and face are the same; add_face tells by
        // this which partners have edges of their own to try.
        const RM_entity *face, *guide;  // an edge stands for both of its faces
    };
    void find_by_edges() {
        std::vector<RM_entity*> targets = m_analysis.GetTargets(), guides = m_analysis.GetGuides();
        const auto is_face = [](const RM_entity* target) { return target->GetSubtype() == RM_face; };
        if (guides.empty() && targets.size() > 1 && std::ranges::all_of(targets, is_face)) {  // the others are meant
            // The guides have to be copied out before the targets are cut down to the first.
            guides.assign(targets.begin() + 1, targets.end());
            targets.resize(1);
        }
        std::vector<Partner> partners;
        for (const RM_entity* guide : guides) {
            if (guide->IsAsleep() || guide->GetType() != RM_solid) continue;
            const bool is_edge = guide->GetSubtype() == RM_edge;
            // An edge as guide gives one partner for each of its faces, and distances are measured
            // to the edge itself. Other guides are broken up into their faces.
            for (const RM_entity* face : is_edge ? faces_of(guide) : AO_ask_faces({const_cast<RM_entity*>(guide)}))
                partners.push_back({face, is_edge ? guide : face});
        }
        // An empty list of partners tells add_face and find_match to use the adjoining faces, so
        // guides that gave none must not get that far.
        if (partners.empty() && !guides.empty()) return;  // they sleep
        for (const RM_entity* target : targets) {
            if (target->IsAsleep() || target->GetType() != RM_solid) continue;
            if (target->GetSubtype() == RM_face) add_face(*target, partners);
            if (target->GetSubtype() != RM_edge) continue;
            // Both faces of the edge are offered as sides, and the best pair of side and partner
            // makes the one seam.
            if (const auto match = find_match(*target, faces_of(target), partners)) m_seams.push_back(match->seam);
        }
    }
    // The gap is the widest of three places and the kink is taken at the edge's middle. Both serve
    // to choose between seams; the values shown come from read.
    struct Match {
        Seam seam;
        double gap, kink;
    };
    // The face is the only side offered, so it becomes here in the seams. Edges without a match
    // are left out.
    static std::vector<Match> match_edges(const std::vector<tag_t>& edges, const RM_entity& face,
                                          const std::vector<Partner>& partners) {
        std::vector<Match> matches;
        for (const RM_entity* edge : to_entities(edges))
            if (const auto match = find_match(*edge, {&face}, partners)) matches.push_back(*match);
        return matches;
    }
    // By its edges that are nearest to the partners; by theirs, where these adjoin only a part of an edge.
    void add_face(const RM_entity& face, const std::vector<Partner>& partners) {
        std::vector<tag_t> edges = ES_ask_edges_of_face(face.tag());
        if (partners.empty() && !edges.empty()) edges.resize(1);  // its first edge stands for it
        std::vector<Match> matches = match_edges(edges, face, partners), theirs;
        for (const auto& [other, guide] : partners)
            if (guide == other)
                std::ranges::copy(match_edges(ES_ask_edges_of_face(other->tag()), *other, {{&face, &face}}),
                                  std::back_inserter(theirs));
        // Infinity for an empty list lets any finite gap win over it, and two empty lists leave
        // matches as it is.
        const auto ask_gap = [](const std::vector<Match>& some) {
            return some.empty() ? INFINITY : std::ranges::min(some, {}, &Match::gap).gap;
        };
        const double usual = ask_usual_gap();
        // Their edges have to be nearer by more than the usual gap. If that is 0.1, then 0.08
        // against 0.15 keeps the face's own edges, while 0 against 5 takes theirs.
        if (ask_gap(theirs) + usual < ask_gap(matches)) matches = theirs;
        // Keeps all edges about as near as the nearest one: of gaps 0, 0.05 and 3 with a usual gap
        // of 0.1, the first two become seams.
        const double most = ask_gap(matches) + usual;
        for (const Match& match : matches)
            if (match.gap <= most) m_seams.push_back(match.seam);
    }
    // Where several are as near, the one that goes on most smoothly is meant.
    static std::optional<Match> find_match(const RM_entity& edge, const std::vector<const RM_entity*>& sides,
                                           std::vector<Partner> partners) {
        const auto track = Zelt::track(edge.GetShape());
        if (!track) return {};
        // The partners come by value because they are filled in here. The edge is then its own
        // guide, so the gap is about 0 and the kink decides among its faces.
        if (partners.empty())
            for (const RM_entity* face : faces_of(&edge)) partners.push_back({face, &edge});
        const Vec3 middle = (*track)(0.5).point, places[] = {middle, (*track)(0).point, (*track)(1).point};
        const auto ask_gap = [&](const RM_entity& guide) {  // where it is widest
            double gap = 0;
            for (const Vec3& place : places) {
                const auto nearest = Zelt::project(guide.GetShape(), place);
                // A place that can't be projected makes the gap endless, so that this guide loses
                // to one that can be measured.
                gap = std::max(gap, nearest ? length(nearest->point - place) : INFINITY);
            }
            return gap;
        };
        std::optional<Match> best;
        constexpr double rounding = 1e-6;
        for (const RM_entity* side : sides)
            for (const auto& [face, guide] : partners) {
                // An edge's own face is often among the partners, and compared with itself it
                // would win with no kink.
                if (side == face) continue;
                const auto here = Zelt::project(side->GetShape(), middle),
                           there = Zelt::project(face->GetShape(), middle);
                if (!here || !there) continue;
                const double gap = ask_gap(*guide), kink = ask_kink(*side, here->normal, *face, there->normal).angle;
                // The gap comes first and the kink breaks ties within the rounding. With a best
                // gap of 0.2 and kink of 30, a gap of 0.1 wins even at 80 degrees, and a gap of
                // 0.2 wins at 5. The faces of one guide edge have the same gap, so the kink
                // decides between them.
                if (best && (gap > best->gap + rounding || (gap > best->gap - rounding && kink >= best->kink)))
                    continue;
                best = {{&edge, side, face}, gap, kink};
            }
        return best;
    }

    // ---- What is off there ----
    double ask_bend(const FaceBend& place, Vec3 across) const {
        switch (m_parms.curvature) {
            case SCAO_PARM_s::across_edge:
                return bend_along(place, across);
            case SCAO_PARM_s::gaussian:
                return place.greatest * place.least;
            default:
                return (place.greatest + place.least) / 2;
        }
    }

    // The direction is held fixed while the place moves, so the difference shows how the bend
    // changes and not a turn of the direction.
    double ask_change_along(const PlaceOnFace& place, Vec3 across, double step) const {
        return ask_change(place, across, step, [&](const FaceBend& at) { return ask_bend(at, across); });
    }

    void read(const Seam& seam, std::vector<std::vector<Reading>> (&lines)[order_count]) const {
        const auto track = Zelt::track(seam.edge->GetShape());
        if (!track) return;
        constexpr int pieces = 20;
        // The step for the change of curvature follows the edge's length, a thousandth of it, so
        // that it suits small and large models alike.
        const double step = 1e-3 * track->length;
        bool is_meant = false;  // to go on: it does so somewhere, and then all of it counts
        // Every order gets a line for this seam, even one that isn't asked for: add and the
        // clearing at the end both work on the last line of each order.
        for (auto& line : lines) line.emplace_back();
        for (int i = 0; i <= pieces; ++i) {
            const Track::Place place = (*track)(double(i) / pieces);
            const auto here = find_on(seam.here->GetShape(), place.point),
                       there = find_on(seam.there->GetShape(), place.point);
            if (!here || !there) continue;
            const Vec3 gap = there->bend.point - here->bend.point;
            const auto [kink, is_turned] = ask_kink(*seam.here, here->bend.normal, *seam.there, there->bend.normal);
            // A threshold of 0 or less sets no limit. Otherwise gap and kink have to be within
            // theirs at the same place for the seam to count.
            is_meant |= (m_parms.distance_threshold <= 0 || length(gap) <= m_parms.distance_threshold) &&
                        (m_parms.angular_threshold <= 0 || kink <= m_parms.angular_threshold);
            // Off the edge, on each of the faces; the way on the other one bends with the kink.
            const Vec3 up = here->bend.normal, across = unit(cross(place.along, up)),
                       onwards = (is_turned ? -1 : 1) * unit(cross(place.along, there->bend.normal));
            // With the normal turned over, a curvature and a mean of two change their sign, but a
            // product of two keeps it. On a turned sheet, 0.1 here and -0.1 there are the same
            // bend: 0.1 - (-1) * (-0.1) = 0.
            const int side = is_turned && m_parms.curvature != SCAO_PARM_s::gaussian ? -1 : 1;
            const auto add = [&](int order, Vec3 needle, double value) {
                lines[order].back().push_back({here->bend.point, needle, tidy(value)});
            };
            // A gap this small has no direction that could be brought to length 1, so the needle
            // takes the normal instead; its value becomes 0 in tidy.
            add(0, length(gap) > 1e-9 ? unit(gap) : up, length(gap));
            add(1, up, kink);
            if (m_parms.orders[2])
                add(2, up, std::abs(ask_bend(here->bend, across) - side * ask_bend(there->bend, onwards)));
            if (m_parms.orders[3])
                add(3, up,
                    std::abs(ask_change_along(*here, across, step) - side * ask_change_along(*there, onwards, step)));
        }
        // The lines are emptied but stay in place; draw_order copes with empty ones.
        if (!is_meant)
            for (auto& line : lines) line.back().clear();
    }

    // ---- How it is shown ----
    void draw_order(int order, const std::vector<std::vector<Reading>>& lines, RM_figure_s* figure) const {
        // The worst reading of all seams sets one scale for the order, so that needles on
        // different edges can be compared.
        const Reading* worst = nullptr;
        for (const std::vector<Reading>& line : lines)
            if (const Reading* reading = find_worst(line); reading && (!worst || reading->value > worst->value))
                worst = reading;
        if (!worst) return;
        // With a longest edge of 200 the worst needle is 30 long. If the worst value is 0.6, the
        // scale is 50, and a reading of 0.2 gets a needle of 10.
        const double scale = worst->value > 0 ? ask_needle_length() / worst->value : 0;
        for (const std::vector<Reading>& line : lines) {
            if (m_parms.combs[order] && scale > 0) draw_comb(order, line, scale, figure);
            if (m_parms.marks_tolerance)
                for (const Reading& reading : line)
                    if (is_beyond(order, reading)) figure->dots.push_back({to_point(reading.at), needle_color(order)});
            if (m_parms.report_per == SCAO_PARM_s::per_edge && !line.empty()) label(order, *find_worst(line), figure);
        }
        if (m_parms.report_per != SCAO_PARM_s::per_edge) label(order, *worst, figure);
    }
    // Of those that are as great the middle one: at the ends stand the labels of the next edges.
    static const Reading* find_worst(const std::vector<Reading>& line) {
        if (line.empty()) return nullptr;
        const double most = std::ranges::max(line, {}, &Reading::value).value;
        std::vector<const Reading*> as_great;
        // Nearly equal readings count as equal. An even gap along the edge makes all 21 readings
        // as great, and index 10 is the edge's middle. The greatest itself always passes, so the
        // list isn't empty.
        for (const Reading& reading : line)
            if (reading.value >= most - 1e-6 * std::abs(most)) as_great.push_back(&reading);
        return as_great[as_great.size() / 2];
    }
    // Takes 15 percent of the longest edge, counting also seams whose readings were cleared.
    double ask_needle_length() const {
        double size = 0;
        for (const Seam& seam : m_seams)
            if (const auto track = Zelt::track(seam.edge->GetShape())) size = std::max(size, track->length);
        return 0.15 * size;
    }
    // A value equal to its tolerance is still within it.
    bool is_beyond(int order, const Reading& reading) const { return reading.value > m_parms.tolerances[order]; }
    int needle_color(int order) const { return m_looks[OBJ_scao + 4 * order + 1]; }

    void draw_comb(int order, const std::vector<Reading>& line, double scale, RM_figure_s* figure) const {
        // Four looks for each order: whether needles are shown, their colour, whether the cap is
        // shown, and its colour.
        const int* look = &m_looks[OBJ_scao + 4 * order];
        RM_figure_s::Line cap{{}, look[3], m_looks[OBJ_scao_cap_font]};
        const auto finish_cap = [&] {
            if (look[2] && cap.points.size() > 1) figure->lines.push_back(cap);
            cap.points.clear();
        };
        for (const Reading& reading : line) {
            // A reading within its tolerance ends the cap, so that it doesn't bridge the stretch
            // left out.
            if (m_parms.shows_out_of_tolerance && !is_beyond(order, reading)) {
                finish_cap();
                continue;
            }
            const Math::Point3 foot = to_point(reading.at),
                               end = to_point(reading.at + scale * reading.value * reading.needle);
            if (look[0]) figure->lines.push_back({{foot, end}, look[1], m_looks[OBJ_scao_needle_font]});
            cap.points.push_back(end);
        }
        // The last run has no reading after it that would end it.
        finish_cap();
    }
    void label(int order, const Reading& reading, RM_figure_s* figure) const {
        if (m_parms.shows_out_of_tolerance && !is_beyond(order, reading)) return;
        const Math::Point3 at = to_point(reading.at);
        figure->dots.push_back({at});
        const bool is_product = order >= 2 && m_parms.curvature == SCAO_PARM_s::gaussian;  // of two curvatures
        // A product of curvatures has one power of length less: -2 instead of -1 for G2, and -3
        // instead of -2 for G3.
        figure->numbers.push_back(
            {at, reading.value, order_powers[order] - is_product, RM_inherited, order_names[order], order});
    }

    const AO& m_analysis;
    const SCAO_PARM_s m_parms;
    const OBJ_PREFS_ao_data_s m_looks;
    std::vector<Seam> m_seams;
};

// ---- Curves ----
struct End {
    const RM_entity* curve;
    Track track;
    int share;  // 0 or 1

    Track::Place place() const { return track(share); }
    // The track runs from 0 to 1, so at its beginning the direction points into the curve and is
    // reversed.
    Vec3 outwards() const { return (share ? 1 : -1) * place().along; }
    Vec3 change_of_bend() const {  // along its way out; that an arc's centre turns about it is none
        const double step = 2e-4;
        // Three places, from the end inwards: std::abs turns 0 - step into 0.0002, and 1 - step is
        // 0.9998. The weights 3, -4 and 1 make a one-sided difference: values of 5, 4 and 3 at a
        // spacing of 1 give (15 - 16 + 3) / 2 = 1.
        const Track::Place at = place(), before = track(std::abs(share - step)),
                           earlier = track(std::abs(share - 2 * step));
        const double size = length(at.point - earlier.point) / 2;
        const Vec3 change = 3 * at.bend - 4 * before.bend + earlier.bend;
        // On an arc of radius 10 the bend turns with the centre, which gives a change of 0.01
        // along the curve; taking that part out leaves 0. A curve without size has no change.
        return size > 0 ? 1 / (2 * size) * (change - dot(change, at.along) * at.along) : Vec3();
    }
};
struct Joint {
    Vec3 at, other;
    // By order: the gap, the kink in degrees, the step of the bend and the step of its change.
    double values[order_count];
};

// Two ends for each curve, side by side, share 0 first; join_with_object relies on these pairs. A
// curve without a track adds neither.
std::vector<End> ask_ends(const std::vector<RM_entity*>& curves) {
    std::vector<End> ends;
    for (const RM_entity* curve : curves)
        if (const auto track = Zelt::track(curve->GetShape()))
            for (const int share : {0, 1}) ends.push_back({curve, *track, share});
    return ends;
}

Joint compare(const End& a, const End& b) {
    const Track::Place here = a.place(), there = b.place();
    return {here.point,
            there.point,
            {length(there.point - here.point), angle(a.outwards(), -1 * b.outwards()) / degree,
             length(here.bend - there.bend), length(a.change_of_bend() + b.change_of_bend())}};
}

std::optional<Joint> compare_with_face(const End& end, const Shape& face) {
    const Track::Place here = end.place();
    const auto there = find_on(face, here.point);
    if (!there) return {};
    // The curve's way out, laid into the face, is the direction in which the face's own bend is
    // measured.
    const Vec3 normal = there->bend.normal, out = end.outwards(), along = unit(out - dot(out, normal) * normal);
    const auto measure = [&](const FaceBend& at) { return bend_along(at, along); };
    const double kink = std::abs(90 - angle(out, normal) / degree), step = 1e-3 * end.track.length;
    // Lying in the face means 90 degrees to its normal, so 70 degrees are a kink of 20. Of the
    // curve's bend only the part along the normal is compared, as winding within the face doesn't
    // lead away from it.
    return Joint{here.point,
                 there->bend.point,
                 {length(there->bend.point - here.point), kink, std::abs(dot(here.bend, normal) - measure(there->bend)),
                  std::abs(dot(end.change_of_bend(), normal) - ask_change(*there, along, step, measure))}};
}

// An end and another curve's end go together where each is the nearest to the other.
std::vector<Joint> join_ends(const std::vector<End>& ends, double farthest) {
    // Ends of the same curve are passed over, so a closed curve isn't joined to itself. Of ends
    // equally near, the first in the list is taken.
    const auto find_nearest = [&](const End& end) {
        const End* nearest = nullptr;
        for (const End& other : ends)
            if (other.curve != end.curve && (!nearest || length(other.place().point - end.place().point) <
                                                             length(nearest->place().point - end.place().point)))
                nearest = &other;
        return nearest;
    };
    std::vector<Joint> joints;
    for (const End& end : ends) {
        const End* other = find_nearest(end);
        // The pointers go into one vector, so comparing them takes each pair once, at its earlier
        // end. Where three ends coincide, the first two pair up and the third stays alone.
        if (!other || other < &end || find_nearest(*other) != &end) continue;
        if (length(other->place().point - end.place().point) <= farthest) joints.push_back(compare(end, *other));
    }
    return joints;
}

// A curve's nearer end with an object: the nearer end of a curve, or a face.
std::vector<Joint> join_with_object(const std::vector<End>& ends, const RM_entity& object) {
    std::vector<Joint> joints;
    const bool is_face = object.GetType() == RM_solid && object.GetSubtype() != RM_edge;
    // Steps from curve to curve by the pairs of ask_ends; i + 1 on the left keeps an empty list
    // from wrapping below zero.
    for (std::size_t i = 0; i + 1 < ends.size(); i += 2) {
        std::vector<Joint> found;
        for (const End& end : {ends[i], ends[i + 1]})
            if (is_face) {
                if (const auto joint = compare_with_face(end, object.GetShape())) found.push_back(*joint);
            } else {
                for (const End& other : ask_ends({const_cast<RM_entity*>(&object)}))
                    found.push_back(compare(end, other));
            }
        // Of up to four pairs of ends, or two ends on a face, the one with the smallest gap stands
        // for the curve.
        if (!found.empty())
            joints.push_back(*std::ranges::min_element(found, {}, [](const Joint& joint) { return joint.values[0]; }));
    }
    return joints;
}

}  // namespace

static RM_figure_s draw_curves(const AO& analysis) {
    const auto parms = analysis.GetParms<CCAO_PARM_s>();
    const double farthest = parms.distance_threshold > 0 ? parms.distance_threshold : INFINITY;
    std::vector<Joint> joints;
    if (parms.type == CCAO_PARM_s::with_object)
        for (const RM_entity* target : analysis.GetTargets())
            std::ranges::copy(join_with_object(ask_ends(analysis.GetGuides()), *target), std::back_inserter(joints));
    else
        joints = join_ends(ask_ends(analysis.GetTargets()), farthest);
    for (Joint& joint : joints) std::ranges::transform(joint.values, joint.values, tidy);
    // Joints with an object come without a check of distance, and the angle isn't checked before
    // this for either kind.
    std::erase_if(joints, [&](const Joint& joint) {
        return joint.values[0] > farthest || (parms.angular_threshold > 0 && joint.values[1] > parms.angular_threshold);
    });

    RM_figure_s figure;
    const int color = parms.needle_color ? parms.needle_color : RM_inherited;
    for (int order = 0; order < order_count; ++order) {
        if (!parms.orders[order]) continue;
        const auto value = [=](const Joint& joint) { return joint.values[order]; };
        // Where several are equal, least is the first and greatest the last of them; with a single
        // joint both are the same, and it gets one number.
        const auto [least, greatest] = std::ranges::minmax_element(joints, {}, value);
        for (auto joint = joints.begin(); joint != joints.end(); ++joint) {
            const bool is_beyond = value(*joint) > parms.tolerances[order];
            if (parms.shows_out_of_tolerance && !is_beyond) continue;
            if (parms.shows_markup && is_beyond) figure.dots.push_back({to_point(joint->at), color});
            // The needle is the gap itself, drawn from point to point without a scale.
            if (parms.shows_needles && order == 0)
                figure.lines.push_back({{to_point(joint->at), to_point(joint->other)}, color});
            if (parms.shows_deviation || (parms.shows_least && joint == least) ||
                (parms.shows_greatest && joint == greatest))
                figure.numbers.push_back(
                    {to_point(joint->at), value(*joint), order_powers[order], RM_inherited, order_names[order], order});
        }
    }
    return figure;
}

static RM_figure_s draw_faces(const AO& analysis) { return FaceJoints(analysis).draw(); }

static const AO_drawing curves{AO_curve_continuity, draw_curves}, faces{AO_surface_continuity, draw_faces};
