/*
 * Cuts faces with planes, tubes or lines of a fixed parameter, and gives the curves where they
 * meet. Each face is prepared once from its mesh; for each cut a signed level is worked out at the
 * mesh points, and the triangle sides where its sign changes are chained into lines. The mesh only
 * says where a curve runs: a track made from such a line goes back to the true surface when it is
 * asked for a place, direction or bend. A face that merely touches a cut gives its edges instead.
 * Last, the tracks are clipped to the half spaces of the cut.
 */
#include "zelt/slices.h"

#include <TopTools_MapOfShape.hxx>
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numeric>
#include <optional>
#include <unordered_map>

#include "zelt/face_border.h"
#include "zelt/relief.h"
#include "zelt/tracks.h"
#include "zelt/tube.h"

namespace QDS::Zelt {
namespace {

using Place2d = std::array<double, 2>;  // u and v

gp_Vec gp(Vec3 a) { return {a.x, a.y, a.z}; }

// The change of the parameters that goes as far along the surface as a way does. None where the surface collapses.
std::optional<Place2d> in_parameters(const gp_Vec& way, const gp_Vec& u, const gp_Vec& v) {
    // Least squares for way = du * u + dv * v, solved by Cramer's rule; what sticks out of the
    // surface drops out. With u = (2, 0, 0), v = (0, 1, 0) and way = (4, 3, 5), area is 4, by_u 8
    // and by_v 3, which gives du = 2 and dv = 3.
    const double uu = u.Dot(u), uv = u.Dot(v), vv = v.Dot(v), area = uu * vv - uv * uv;
    // area / (uu * vv) is the squared sine between u and v, so the test doesn't depend on how the
    // parameters are scaled. With <= a zero u or v ends here too, before the division.
    if (area <= 1e-20 * uu * vv) return std::nullopt;
    const double by_u = way.Dot(u), by_v = way.Dot(v);
    return Place2d{(vv * by_u - uv * by_v) / area, (uu * by_v - uv * by_u) / area};
}

// A face with what every cut needs of it. Members are initialized in the order they are declared,
// so face has to stay before surface, side and has_pole.
struct CutFace {
    explicit CutFace(const FaceToCut& source)
        : face(face_in(source.face)),
          surface(smooth_surface(face)),
          side(outwards(face)),
          mesh(*Zelt::mesh(source.body ? source.body : source.face)) {
        if (!mesh) throw Failure{kernel_failed, "The face has no mesh."};
        facets = &mesh->of(source.face);
        // The range is that of the mesh points. Without points low stays above high; slice() then
        // finds no levels and leaves the face out.
        for (const Place2d& at : facets->places)
            for (const int i : {0, 1}) low[i] = std::min(low[i], at[i]), high[i] = std::max(high[i], at[i]);
    }
    TopoDS_Face face;
    BRepAdaptor_Surface surface;
    int side;
    // Held here because facets points to what this mesh handed out.
    std::shared_ptr<const Mesh> mesh;
    const Facets* facets;
    Place2d low{INFINITY, INFINITY}, high{-INFINITY, -INFINITY};  // of the parameters
    bool has_pole = std::ranges::any_of(
        parts(face, TopAbs_EDGE), [](const TopoDS_Shape& edge) { return BRep_Tool::Degenerated(TopoDS::Edge(edge)); });

    // The two ends of a line. Where a face collapses to a point, one parameter means nothing: it is the other end's.
    std::array<Place2d, 2> line(const Place2d& from, const Place2d& to) const {
        std::array ends{from, to};
        if (!has_pole) return ends;
        const auto distance = [this](const Place2d& a, const Place2d& b) {
            return surface.Value(a[0], a[1]).Distance(surface.Value(b[0], b[1]));
        };
        // A millionth of the line's own length, so it fits faces of any size. Two equal places
        // give 0, and then nothing is replaced.
        const double nothing = 1e-6 * distance(from, to);
        for (const int i : {0, 1})
            for (const bool end : {false, true}) {
                // Takes over one parameter from the other end and looks whether the point moves.
                // On a sphere from the pole (0, pi/2) to (1, 1.2), u = 1 leaves the pole where it
                // is, so the line runs at u = 1 all the way instead of sweeping from 0 to 1.
                Place2d same = ends[end];
                same[i] = (end ? from : to)[i];
                if (distance(same, ends[end]) < nothing) ends[end] = same;
            }
        return ends;
    }

    // Of a point of the mesh, near the middle of two places.
    Place2d find_place(Vec3 point, const Place2d& a, const Place2d& b) const {
        // Newton's method from the middle of the line: what is left to the point is turned into a
        // change of u and v, again and again. The start has to be near, as nothing checks how
        // close the result came.
        const auto [from, to] = line(a, b);
        Place2d at{std::midpoint(from[0], to[0]), std::midpoint(from[1], to[1])};
        constexpr int steps = 5;  // each squares what is missing
        for (int i = 0; i < steps; ++i) {
            gp_Pnt here;
            gp_Vec u, v;
            surface.D1(at[0], at[1], here, u, v);
            const auto move = in_parameters(gp(point - vec(here)), u, v);
            // Where the surface collapses, the place reached so far is the answer.
            if (!move) break;
            at = {at[0] + (*move)[0], at[1] + (*move)[1]};
        }
        return at;
    }

    // Made when first asked for, as only the ends of open lines need it.
    const FaceBorder& ask_border() const {
        if (!border) border.emplace(face, *mesh);
        return *border;
    }

private:
    mutable std::optional<FaceBorder> border;
};

// What is 0 on a cut.
class Level {
public:
    // For a fixed parameter, value, from and to are shares of this face's range and become
    // parameters here: 0.25 of a range from 2 to 6 is 3. So a level belongs to one face and can't
    // be used for another.
    Level(const Cut& cut, const CutFace& face)
        : m_kind(cut.kind), m_at(cut.at), m_tube{cut.at, cut.value}, m_value(cut.value) {
        if (!is_parameter()) return;
        constexpr double inside = 1e-9;  // else the border itself would be no section
        const int i = parameter();
        m_value = std::lerp(face.low[i], face.high[i], std::clamp(m_value, inside, 1 - inside));
        m_from = std::lerp(face.low[!i], face.high[!i], cut.from);
        m_to = std::lerp(face.low[!i], face.high[!i], cut.to);
    }
    bool is_parameter() const { return m_kind == Cut::fixed_u || m_kind == Cut::fixed_v; }
    // The index into a place: 0 for u, 1 for v. Means something only if is_parameter().
    int parameter() const { return m_kind == Cut::fixed_v; }
    const Tube* tube() const { return m_kind == Cut::tube ? &m_tube : nullptr; }

    // To the part that is wanted of the other parameter's range.
    void shorten(std::vector<Vec3>& points, std::vector<Place2d>& places) const {
        // Each piece is cut to m_from..m_to by itself, points and places in step. It can leave
        // nothing, so the caller has to count the points afterwards.
        const int other = !parameter();
        std::vector<Vec3> kept;
        std::vector<Place2d> kept_places;
        for (std::size_t i = 1; i < points.size(); ++i) {
            const double a = places[i - 1][other], b = places[i][other];
            // How far along the piece the other parameter reaches a value. A piece on which it
            // doesn't change would divide by 0.
            const auto part = [&](double at) { return a == b ? 0 : std::clamp((at - a) / (b - a), 0., 1.); };
            if (std::max(a, b) < m_from || std::min(a, b) > m_to) continue;
            // A falling piece enters at m_to and leaves at m_from. For a range of 1 to 3, both 0
            // to 4 and 4 to 0 keep the shares 0.25 to 0.75.
            const double begin = part(a < b ? m_from : m_to), end = part(a < b ? m_to : m_from);
            const auto add = [&](double at) {
                kept.push_back(points[i - 1] + at * (points[i] - points[i - 1]));
                kept_places.push_back(
                    {std::lerp(places[i - 1][0], places[i][0], at), std::lerp(places[i - 1][1], places[i][1], at)});
            };
            // Only the first piece needs its beginning, as each later one goes on from the end
            // before it.
            if (kept.empty()) add(begin);
            add(end);
        }
        points = std::move(kept), places = std::move(kept_places);
    }

    // The place is read only for a fixed parameter; a plane and a tube go by the point alone.
    double operator()(Vec3 point, const Place2d& place) const {
        if (is_parameter()) return place[parameter()] - m_value;
        return m_kind == Cut::plane ? dot(point - m_at.origin, m_at.z) : m_tube.level(point);
    }
    gp_Vec gradient(Vec3 point) const {  // of length 1; not for parameters
        if (m_kind == Cut::plane) return gp(m_at.z);
        const Vec3 out = m_tube.out_to(point);
        // On the axis of the tube no way out is shorter than another, so x stands in and nothing
        // is divided by 0.
        return length(out) > 0 ? gp(1 / length(out) * out) : gp(m_at.x);
    }
    double bend_along(Vec3 point, const gp_Vec& along) const {  // how fast it falls off a straight line
        if (m_kind == Cut::plane) return 0;
        // What is neither along the axis nor outwards goes around it, and its square over the
        // distance from the axis is the bend. Around a tube at distance 5 that is 1 / 5 = 0.2,
        // along its axis 0.
        const double up = along.Dot(gp(m_at.z)), out = along.Dot(gradient(point));
        return (1 - up * up - out * out) / std::max(length(m_tube.out_to(point)), 1e-12);
    }

    // Lets the search along the border step towards the place where the level is 0.
    std::pair<double, double> along_border(const FaceBorder::Spot& at) const {  // its value and its slope
        const double value = (*this)(at.point, at.place);
        return {value, is_parameter() ? at.place_along[parameter()] : gradient(at.point).Dot(gp(at.along))};
    }

private:
    Cut::Kind m_kind;
    Frame m_at;
    Tube m_tube;
    double m_value, m_from = 0, m_to = 0;
};

// A section through a face: crossings of its triangles' sides, and between them the true surface.
class Course {
public:
    // Places and points must be equally many and in the same order: the piece that a milestone's
    // number finds is the one between the same two points.
    Course(std::shared_ptr<const CutFace> face, const Level& level, const std::vector<Place2d>& places,
           const std::vector<Vec3>& points)
        : m_face(std::move(face)), m_level(level), m_milestones(points) {
        for (std::size_t i = 1; i < places.size(); ++i) m_pieces.push_back(m_face->line(places[i - 1], places[i]));
    }

    Track::Place operator()(double share) const {
        const auto answer = guarded([&] {
            if (const auto place = ask(share)) return *place;
            // The face touches the cut here, where lines may cross: this one bends as it does a little to one side.
            Track::Place here;
            for (const double beside : {1e-3, 4e-3, 2e-2}) {
                // Steps towards the middle, so that even twice the largest one stays between 0 and
                // 1.
                const double step = share < 0.5 ? beside : -beside;
                const auto near = ask(share + step), far = ask(share + 2 * step);
                if (!near || !far) continue;
                here = *near;
                const double bend = length(near->bend);
                // Carries the length of the bend on in a straight line, back to the share itself:
                // 3 at near and 4 at far give 2 here. The direction of the bend is that of near.
                if (bend > 0) here.bend = (2 - length(far->bend) / bend) * near->bend;
                break;
            }
            // Only the point is taken at the share itself; the direction and the normal remain
            // those of near.
            here.point = vec(m_face->surface.Value(place_at(share)[0], place_at(share)[1]));
            return here;
        });
        return *answer;
    }

private:
    // Straight between milestones in u and v. For a plane or a tube this is only close to the cut,
    // which is why ask() corrects it.
    Place2d place_at(double share) const {
        const auto [piece, part] = m_milestones.find(share);
        const auto& [from, to] = m_pieces[piece];
        return {std::lerp(from[0], to[0], part), std::lerp(from[1], to[1], part)};
    }

    // Onto the cut, by the shortest way along the surface. None where that touches the cut, and no way is short.
    std::optional<Place2d> corrected(Place2d at) const {
        constexpr int most_steps = 20;
        constexpr double good_enough = 1e-13;
        for (int i = 0; i < most_steps; ++i) {
            gp_Pnt point;
            gp_Vec u, v;
            m_face->surface.D1(at[0], at[1], point, u, v);
            const double off = m_level(vec(point), at);
            // Rounding grows with the coordinates, so the tolerance does too: 990 away from the
            // origin it is 1e-10.
            if (std::abs(off) < good_enough * (10 + point.Distance(gp_Pnt()))) return at;
            const gp_Vec gradient = m_level.gradient(vec(point));
            const auto move = in_parameters(gradient, u, v);
            if (!move) break;
            const auto [du, dv] = *move;
            // The squared length of the gradient's part in the surface, which is the squared sine
            // of the angle between surface and cut.
            const double slope = gradient.Dot(u) * du + gradient.Dot(v) * dv;  // squared
            // The step would be off / sqrt(slope) long: 0.04 for an off of 0.02 at 30 degrees,
            // where slope is 0.25. One longer than the whole line would land on some other part of
            // the cut.
            if (slope < 1e-12 || std::abs(off) > m_milestones.total() * std::sqrt(slope)) break;
            at = {at[0] - off / slope * du, at[1] - off / slope * dv};
        }
        return std::nullopt;
    }

    std::optional<Track::Place> ask(double share) const {
        // A line of a fixed parameter is already straight in u and v, so it needs no correction.
        const auto at = m_level.is_parameter() ? place_at(share) : corrected(place_at(share));
        if (!at) return std::nullopt;
        const Relief relief(m_face->surface, m_face->side, (*at)[0], (*at)[1]);
        if (!relief.is_regular()) return std::nullopt;
        const auto [piece, part] = m_milestones.find(share);
        const auto& [from, to] = m_pieces[piece];
        // Only the sign of this counts later: it tells which way the share grows, which the
        // surface and the cut alone leave open.
        const gp_Vec ahead = (to[0] - from[0]) * relief.along_u + (to[1] - from[1]) * relief.along_v;
        return m_level.is_parameter() ? along_parameter(relief, ahead) : along_cut(relief, ahead);
    }

    Track::Place along_parameter(const Relief& relief, const gp_Vec& ahead) const {
        const bool is_along_u = m_level.parameter() == 1;
        const gp_Vec &first = is_along_u ? relief.along_u : relief.along_v,
                     &second = is_along_u ? relief.uu : relief.vv;
        const gp_Vec along = first.Normalized();
        // The second derivative without its part along the line, over the squared speed, so the
        // bend doesn't depend on the parameter. A circle of radius 5 by its angle has 5 for both
        // derivatives: 5 / 25 = 0.2.
        return {vec(relief.point), vec(ahead.Dot(along) < 0 ? -along : along),
                vec((second - second.Dot(along) * along) / first.SquareMagnitude()), vec(relief.normal)};
    }

    std::optional<Track::Place> along_cut(const Relief& relief, const gp_Vec& ahead) const {
        constexpr double touching = 1e-3;  // nearer to it, rounding outgrows the bend
        const Vec3 point = vec(relief.point);
        const gp_Vec gradient = m_level.gradient(point), across = relief.normal.Crossed(gradient);
        // The length of across is the sine between surface and cut. With none returned, operator()
        // takes the bend from beside this point.
        if (across.Magnitude() < touching) return std::nullopt;
        const gp_Vec along = (ahead.Dot(across) < 0 ? -1 : 1) / across.Magnitude() * across;
        const gp_Vec beside = relief.normal.Crossed(along);
        // The line stays on the surface, which says how it bends towards the normal, and on the cut.
        const double up = relief.bend_along(along);
        // The level stays 0 along the line, so its second derivative is 0 too, and that leaves one
        // unknown. For a sphere of radius 5 cut at height 3, up is 0.2 in size and aside 0.2 * 0.6
        // / 0.8 = 0.15, together 0.25: a circle of radius 4. The divisor can't vanish, as its size
        // is that of across.
        const double aside =
            -(m_level.bend_along(point, along) + up * gradient.Dot(relief.normal)) / gradient.Dot(beside);
        return Track::Place{point, vec(along), vec(up * relief.normal + aside * beside), vec(relief.normal)};
    }

    // Shared, as the tracks keep their course after the slicer is gone. The level is a copy for
    // the same reason.
    std::shared_ptr<const CutFace> m_face;
    Level m_level;
    std::vector<std::array<Place2d, 2>> m_pieces;  // from one milestone to the next
    Milestones m_milestones;
};

// Chains the crossings of one level with the sides of a face's triangles.
class Marcher {
public:
    // Facets and levels are only referred to, so they must outlive the marcher. There has to be a
    // level for each point of the facets in use, the divided ones if given.
    Marcher(const CutFace& face, const Level& level, const TubeFacets* divided, const std::vector<double>& levels)
        : m_face(face),
          m_level(level),
          m_divided(divided),
          m_facets(divided ? *divided : *face.facets),
          m_levels(levels) {
        for (const auto& corners : m_facets.triangles) {
            // Two are enough: 0 counts as positive, so a triangle has either no side that changes
            // sign or exactly two. Levels of 0, 0 and -1 give two crossings, each at a corner that
            // is 0.
            std::array<int, 2> ends{};
            int count = 0;
            for (int i = 0; i < 3; ++i)
                if (const int a = corners[i], b = corners[(i + 1) % 3]; (levels[a] >= 0) != (levels[b] >= 0))
                    ends[count++] = crossing(a, b);
            if (count) connect(ends[0], ends[1], corners);
        }
    }

    template <class Take> void for_each_line(Take take) {  // given the points, and u and v of each
        // Open lines go first, from an end. Begun anywhere else, they would fall into two parts.
        // What is unused after that are rings, which may start at any crossing.
        for (const bool only_ends : {true, false})
            for (int start = 0; start < static_cast<int>(m_crossings.size()); ++start) {
                if (m_crossings[start].is_used || (only_ends && m_crossings[start].next[1] >= 0)) continue;
                std::vector<Vec3> points;
                std::vector<Place2d> places;
                const auto add = [&](const Crossing& at) {
                    // Cuts often run through corners, where several sides meet.
                    constexpr double apart = 1e-9;
                    if (!points.empty() && length(at.point - points.back()) < apart) return;
                    points.push_back(at.point);
                    places.push_back(at.place);
                };
                int last = start;
                for (int at = start; at >= 0; at = ask_next(at)) {
                    m_crossings[at].is_used = true;
                    add(m_crossings[at]);
                    last = at;
                }
                // A ring gets its first point once more at the end, so that it closes.
                if (!only_ends && std::ranges::count(m_crossings[last].next, start)) add(m_crossings[start]);
                if (points.size() < 2) continue;
                // Only open lines end at the border of the face. Their ends are crossings of
                // sides, never points added within a triangle, since those have two neighbours.
                if (only_ends) {
                    end_on_border(m_crossings[start], points.front(), places.front());
                    end_on_border(m_crossings[last], points.back(), places.back());
                }
                take(std::move(points), std::move(places));
            }
    }

private:
    struct Crossing {
        // Both -1 for a point that connect() adds within a triangle.
        int a, b;  // the points of the side
        Vec3 point;
        Place2d place;
        std::array<int, 2> next{-1, -1};
        bool is_used = false;
    };

    int crossing(int a, int b) {
        // Two triangles run through their common side in opposite directions. In one order both
        // find the same crossing, and that is what joins the line.
        if (a > b) std::swap(a, b);
        const auto [found, is_new] = m_numbers.try_emplace(
            static_cast<std::uint64_t>(a) << 32 | static_cast<std::uint32_t>(b), m_crossings.size());
        if (is_new) {
            const double part = find_between(a, b);
            const Place2d &at_a = m_facets.places[a], &at_b = m_facets.places[b];
            // For a fixed parameter the places stay as they are: part was worked out from them,
            // and an end moved at a pole would take the crossing off the fixed value.
            const auto [from, to] = m_level.is_parameter() ? std::array{at_a, at_b} : m_face.line(at_a, at_b);
            m_crossings.push_back({a,
                                   b,
                                   m_facets.points[a] + part * (m_facets.points[b] - m_facets.points[a]),
                                   {std::lerp(from[0], to[0], part), std::lerp(from[1], to[1], part)}});
        }
        return found->second;
    }
    double find_between(int a, int b) const {  // from 0 to 1
        const Tube* tube = m_level.tube();
        // Where a straight line between the two levels is 0: -1 and 3 give 0.25. The signs differ,
        // so the divisor isn't 0.
        if (!tube) return m_levels[a] / (m_levels[a] - m_levels[b]);
        const std::vector<Vec3>& points = m_facets.points;
        // The tube is always asked from the end with the negative level; from the other end the
        // share is turned around.
        return m_levels[a] < 0 ? tube->share_inside(points[a], points[b])
                               : 1 - tube->share_inside(points[b], points[a]);
    }
    void connect(int from, int to, const std::array<int, 3>& corners) {
        if (const Tube* tube = m_level.tube()) {
            const auto at = [&](int corner) { return m_facets.points[corners[corner]]; };
            const Vec3 normal = cross(at(1) - at(0), at(2) - at(0));
            // A tube bends within a triangle, where a plane runs straight, so points are put in
            // between. Each is linked both ways with the one before it, and the last one with to.
            for (const Vec3 point : tube->between(m_crossings[from].point, m_crossings[to].point, normal)) {
                const int next = static_cast<int>(m_crossings.size());
                m_crossings.push_back(
                    {-1, -1, point, m_face.find_place(point, m_crossings[from].place, m_crossings[to].place)});
                link(from, next);
                link(next, from);
                from = next;
            }
        }
        link(from, to);
        link(to, from);
    }
    void link(int from, int to) {
        auto& next = m_crossings[from].next;
        // Fills the first entry, then the second. A crossing on a side with one triangle gets a
        // single link and so becomes the end of a line.
        next[next[0] >= 0] = to;
    }
    // The mesh cuts its corners, so the true edge is a little farther.
    void end_on_border(const Crossing& end, Vec3& point, Place2d& place) const {
        const auto level = [this](const FaceBorder::Spot& at) { return m_level.along_border(at); };
        // The sides of divided facets aren't those of the mesh, so ask_side leads back to the
        // points to search between.
        const auto [a, b] = m_divided ? m_divided->ask_side(end.a, end.b) : std::array{end.a, end.b};
        const auto found = m_face.ask_border().find(m_facets.points[a], m_facets.points[b], end.point, place, level);
        // Without an answer the end stays where the mesh has it.
        if (!found) return;
        point = found->point;
        place = found->place;
    }
    int ask_next(int at) const {
        for (const int next : m_crossings[at].next)
            if (next >= 0 && !m_crossings[next].is_used) return next;
        return -1;
    }

    const CutFace& m_face;
    const Level& m_level;
    const TubeFacets* m_divided;  // null where the face's own will do
    const Facets& m_facets;
    const std::vector<double>& m_levels;
    std::vector<Crossing> m_crossings;
    std::unordered_map<std::uint64_t, int> m_numbers;  // by the two points of a side
};

// The pieces that lie in a half of space.
std::vector<Track> clipped(const Track& track, const Cut::Half& half) {
    // The slack keeps a track that runs in the bounding plane itself.
    const auto is_in = [&](Vec3 point) { return dot(point - half.point, half.inward) >= -1e-9; };
    const Milestones milestones(track.points);
    std::vector<Track> pieces;
    // The share where the part inside began; empty while the track is outside.
    std::optional<double> begun;
    for (std::size_t i = 0; i < track.points.size(); ++i) {
        const bool is_here = is_in(track.points[i]);
        if (!i && is_here) begun = 0;
        if (i && is_here != begun.has_value()) {
            // Named as if the track came in between these two points; on the way out they are
            // swapped.
            double out = milestones.share(i - 1), in = milestones.share(i);
            if (!is_here) std::swap(out, in);
            // Halves the stretch 40 times, to about 1e-12 of it, asking the track itself and not
            // the chord. in stays inside throughout, so the piece ends on the wanted side.
            for (int step = 0; step < 40; ++step) {
                const double middle = (in + out) / 2;
                (is_in(track(middle).point) ? in : out) = middle;
            }
            if (is_here)
                begun = in;
            else
                pieces.push_back(piece_of(track, *std::exchange(begun, std::nullopt), in));
        }
    }
    // Still inside at the last point, so the piece runs to the end.
    if (begun) pieces.push_back(piece_of(track, *begun, 1));
    return pieces;
}

// Prepares the faces once and then slices them with any number of cuts.
class Slicer {
public:
    explicit Slicer(const std::vector<FaceToCut>& faces) {
        for (const FaceToCut& face : faces) m_faces.push_back(std::make_shared<const CutFace>(face));
    }

    std::vector<Track> slice(const Cut& cut) const {
        std::vector<Track> tracks;
        // Knows an edge again whichever way it is turned, so an edge of two touching faces gives
        // one track. It starts empty for each cut.
        TopTools_MapOfShape borders;  // two faces may share one
        for (const auto& face : m_faces) {
            const Level level(cut, *face);
            const Facets& facets = *face->facets;
            std::vector<double> levels;
            for (std::size_t i = 0; i < facets.points.size(); ++i)
                levels.push_back(level(facets.points[i], facets.places[i]));
            if (levels.empty()) continue;
            // Two faces, or both sides of a seam, have to agree on which side a common point lies.
            const auto [least, most] = std::ranges::minmax(levels);
            // Grows with the size of the face: levels from -4 to 5 give 1e-7. It is 0 for a fixed
            // parameter, where it would swallow the small distance that Level keeps from the
            // border.
            const double noise = level.is_parameter() ? 0 : 1e-8 * (1 + most - least);
            // Has to come before the facets are divided and the signs compared, as both go by
            // these values.
            for (double& at : levels) at = std::abs(at) <= noise ? 0 : at;
            std::optional<TubeFacets> divided;
            if (const Tube* tube = level.tube())
                divided.emplace(facets, *tube, levels, [&](Vec3 point, const Place2d& a, const Place2d& b) {
                    return face->find_place(point, a, b);
                });
            // Taken anew, from the levels after snapping and dividing.
            const auto [low, high] = std::ranges::minmax(levels);
            if (low > 0 || high < 0) continue;
            // Exact, thanks to the snapping. Marching would treat the two sides differently:
            // levels from 0 to 5 have no change of sign, those from -5 to 0 do. A flat face within
            // the plane comes here as well.
            if (low == 0 || high == 0)
                add_border(*face, level, noise, borders, tracks);
            else
                add_crossings(face, level, divided ? &*divided : nullptr, levels, tracks);
        }
        // One after the other, so only what lies in all the halves remains.
        for (const Cut::Half& half : cut.within) {
            std::vector<Track> kept;
            for (const Track& track : tracks) std::ranges::move(clipped(track, half), back_inserter(kept));
            tracks = std::move(kept);
        }
        return tracks;
    }

private:
    static void add_crossings(const std::shared_ptr<const CutFace>& face, const Level& level, const TubeFacets* divided,
                              const std::vector<double>& levels, std::vector<Track>& tracks) {
        Marcher(*face, level, divided, levels)
            .for_each_line([&](std::vector<Vec3> points, std::vector<Place2d> places) {
                if (level.is_parameter()) level.shorten(points, places);
                if (points.size() < 2) return;
                Track track{.points = points, .length = Milestones(points).total()};
                // Has to be set before is_ruling, which asks the track for places.
                track.ask_place = Course(face, level, places, points);
                track.is_straight = face->surface.GetType() == GeomAbs_Plane && is_line(points);
                if (is_ruling(face->surface.GetType(), track)) {
                    track.is_straight = true;
                    track.points = {track(0).point, track(1).point};  // those of the mesh are a little off
                    track.length = length(track.points[1] - track.points[0]);
                }
                tracks.push_back(std::move(track));
            });
    }
    static bool is_ruling(GeomAbs_SurfaceType type, const Track& track) {
        if (type != GeomAbs_Cylinder && type != GeomAbs_Cone) return false;
        const Track::Place middle = track(0.5);
        const Vec3 from = track(0).point, way = track(1).point - from;  // over a cone's tip it has a corner
        // The middle must not bend and must lie within 1e-9 of the length from the chord. A ring
        // has no chord, so both sides are 0 and it fails.
        return length(middle.bend) < 1e-9 && length(cross(middle.point - from, way)) < 1e-9 * dot(way, way);
    }
    static bool is_line(const std::vector<Vec3>& points) {  // a flat face may be cut by a tube
        // A line is straight if it is no longer than the way between its ends. For a ring that is
        // 0, so it never counts.
        const double size = length(points.back() - points.front());
        return Milestones(points).total() <= size * (1 + 1e-9);
    }
    // A face that only touches the cut has at most edges in it.
    static void add_border(const CutFace& face, const Level& level, double noise, TopTools_MapOfShape& borders,
                           std::vector<Track>& tracks) {
        constexpr double inside = 0.37;  // a tube may hold an edge's ends alone
        for (const TopoDS_Shape& edge : parts(face.face, TopAbs_EDGE)) {
            const std::vector<Vec3>& points = face.mesh->of(wrap(edge)).points;
            const auto is_on_it = [&](Vec3 point) { return std::abs(level(point, {})) <= noise; };
            // Add comes last, so an edge is marked only after it passed. One that fails by the
            // noise of this face can still pass by that of its neighbour.
            if (points.size() < 2 || !std::ranges::all_of(points, is_on_it) || !borders.Add(edge)) continue;
            if (BRep_Tool::Degenerated(TopoDS::Edge(edge))) continue;  // the pole of a sphere
            auto found = track(wrap(edge));
            // Asks the true curve away from its ends, since the few mesh points of an edge may all
            // be on the tube while the edge between them is not.
            if (found && is_on_it((*found)(inside).point)) tracks.push_back(*std::move(found));
        }
    }

    std::vector<std::shared_ptr<const CutFace>> m_faces;
};

}  // namespace

// One list for each cut, in the order of the cuts, and an empty one where a cut meets nothing. A
// failure, such as a face without a mesh, takes the place of the whole result.
Result<std::vector<std::vector<Track>>> slices(const std::vector<FaceToCut>& faces, const std::vector<Cut>& cuts) {
    return guarded([&] {
        const Slicer slicer(faces);
        std::vector<std::vector<Track>> all;
        for (const Cut& cut : cuts) all.push_back(slicer.slice(cut));
        return all;
    });
}

}  // namespace QDS::Zelt
