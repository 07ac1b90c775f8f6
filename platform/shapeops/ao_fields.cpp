/*
 * Measures a number at the corners of face meshes, refines the triangles where it doesn't run
 * evenly, and turns the result into coloured areas, contour lines and labels. The constructor does
 * all the measuring in a fixed order: first corners, tolerance, refinement, range, extremes.
 * Painting, contours and labels afterwards only read what it stored. Two pairs of limits are kept:
 * m_low and m_high hold finite values at corners and serve tolerance and colours, while m_least
 * and m_greatest are searched between corners, may be endless, and serve the labels. Scales are
 * lists of ascending stops.
 */
#include "shapeops/ao_fields.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "modelstore/color.h"
#include "numerix/to_zelt.h"
#include "zelt/mesh.h"

using namespace QDS;
using Math::to_point, Math::Vector3;
using Zelt::Vec3;

// ---- Measuring ----
AO_fields::AO_fields(const std::vector<RM_entity*>& targets, AO_measure_t measure, int fineness, double tolerance)
    : m_measure(std::move(measure)) {
    for (const RM_entity* entity : AO_ask_faces(targets)) {
        const auto mesh = Zelt::mesh(entity->GetWhole() ? entity->GetWhole()->GetShape() : entity->GetShape());
        if (!mesh) continue;
        const Zelt::Facets& facets = (*mesh)->of(entity->GetShape());
        const auto bends = Zelt::bends(entity->GetShape());
        // A face without triangles or bends is left out, so is_empty() means that no face could be
        // used.
        if (facets.triangles.empty() || !bends) continue;
        Face& face = m_faces.emplace_back(Face{entity->GetShape(), *bends, {}, facets.triangles});
        for (std::size_t i = 0; i < facets.points.size(); ++i) {
            Corner& corner = face.corners.emplace_back(
                Corner{facets.points[i], facets.normals[i], facets.places[i][0], facets.places[i][1], 0});
            // The corner starts with value 0, so it must be measured before include() looks at it.
            this->measure(face, corner);
            include(corner);
        }
    }
    // Values from 0 to 50 give a tolerance of 0.5. The second term is for a number that is the
    // same everywhere: at 5 it gives 5e-7, so that rounding alone doesn't split triangles.
    if (tolerance <= 0 && m_low <= m_high)
        tolerance = std::max(0.01 * (m_high - m_low), 1e-7 * std::max({std::abs(m_low), std::abs(m_high), 1e-3}));
    // Only now, as the derived tolerance depends on the corners of all faces, not just of one.
    for (Face& face : m_faces) refine(face, tolerance, fineness);
    // Refining adds corners that may lie beyond the first range. The extremes come last because
    // they start from the finest corners.
    for (const Face& face : m_faces) std::ranges::for_each(face.corners, [this](const Corner& at) { include(at); });
    find_extremes();
}

void AO_fields::include(const Corner& corner) {
    // A tip's value is only borrowed from beside it, and a single endless radius would stretch the
    // range until no colour differs.
    if (corner.is_tip || !std::isfinite(corner.value)) return;
    m_low = std::min(m_low, corner.value);
    m_high = std::max(m_high, corner.value);
}

// By the middles of those sides that have one.
static void split(const std::array<int, 3>& corners, const std::array<int, 3>& between,
                  std::vector<std::array<int, 3>>* pieces) {
    const auto [a, b, c] = corners;
    // Counts the sides that have a middle. Entry i of between belongs to the side from corner i to
    // the next one.
    const auto count = 3 - std::ranges::count(between, -1);
    if (count == 0) return pieces->push_back(corners);
    if (count == 3) {
        const auto [ab, bc, ca] = between;
        // Three pieces at the corners and one in the centre, all turning the same way as the
        // whole.
        pieces->insert(pieces->end(), {{a, ab, ca}, {ab, b, bc}, {ca, bc, c}, {ab, bc, ca}});
        return;
    }
    // With between = {5, -1, 7}, 0 fails as the side before it has a middle, 1 fails as it has
    // none itself, and 2 fits: p, q, r are then c, a, b. The loop ends because one or two sides
    // have middles at this point.
    int first = 0;  // turned, so that the first side has a middle, and the last has none
    while (between[first] < 0 || between[(first + 2) % 3] >= 0) ++first;
    const int p = corners[first], q = corners[(first + 1) % 3], r = corners[(first + 2) % 3];
    const int pq = between[first], qr = between[(first + 1) % 3];
    pieces->push_back({p, pq, r});
    // With one middle, the rest is a single triangle. With two, the rest has four corners and is
    // cut from pq to r.
    if (qr < 0)
        pieces->push_back({pq, q, r});
    else
        pieces->insert(pieces->end(), {{pq, q, qr}, {pq, qr, r}});
}

// Fills in value, true place and pole flag from the corner's u and v. Where the face has no bend,
// as at the tip of a cone, the mesh point stands for the true place and the value is taken a
// thousandth of the way towards the middle of the face's parameters.
void AO_fields::measure(const Face& face, Corner& corner) const {
    if (const auto bend = face.bend(corner.u, corner.v)) {
        corner.value = m_measure(*bend);
        corner.on_face = bend->point;
        corner.is_pole = bend->is_pole;
        return;
    }
    corner.on_face = corner.at;
    corner.is_pole = corner.is_tip = true;
    corner.value = measure_beside(face, corner, 1e-3);
}

double AO_fields::measure_beside(const Face& face, const Corner& tip, double share) const {
    const auto form = Zelt::form(face.shape);
    if (!form) return 0;
    // Both parameters move towards the middle of their ranges: from u = 0 on a range of 0 to 6, a
    // share of 1e-3 gives 0.003. If there is no bend there either, the value is 0.
    const auto bend = face.bend(std::lerp(tip.u, (form->u0 + form->u1) / 2, share),
                                std::lerp(tip.v, (form->v0 + form->v1) / 2, share));
    return bend ? m_measure(*bend) : 0;
}

// At a pole all values of one parameter mean the same place: there the one of its neighbour holds.
static void come_from(const Zelt::Shape& face, double (&pole)[2], const double (&neighbour)[2]) {
    const auto there = Zelt::evaluate(face, pole[0], pole[1]), here = Zelt::evaluate(face, neighbour[0], neighbour[1]);
    if (!there || !here) return;
    // Relative to the distance between the two places, so that the test works for small and large
    // faces alike. If both are the same place, it is 0 and the pole stays as it was.
    const double nothing = 1e-4 * length(here->point - there->point);
    const auto is_same = [&](double u, double v) {
        const auto spot = Zelt::evaluate(face, u, v);
        return spot && length(spot->point - there->point) < nothing;
    };
    // If u runs round a sphere and v up to a pole at 90, a pole stored as (0, 90) with neighbour
    // (40, 60) becomes (40, 90), since that is still the pole. The middle is then (40, 75) on the
    // same meridian, not (20, 75) beside it.
    if (is_same(neighbour[0], pole[1]))
        pole[0] = neighbour[0];
    else if (is_same(pole[0], neighbour[1]))
        pole[1] = neighbour[1];
}

// Sides are halved, so that neighbours agree on them.
void AO_fields::refine(Face& face, double tolerance, int fineness) const {
    std::unordered_map<std::uint64_t, int> middles;  // by the side's ends; -1: the number runs evenly
    const auto ask_middle = [&](int a, int b) {
        // Two triangles walk their common side in opposite directions. Sorting the ends gives both
        // the same key, hence the same middle and no crack between them.
        const auto [low, high] = std::minmax(a, b);
        // The entry starts as -1, so a side found to be even needs no further note and isn't
        // measured again in later rounds.
        const auto [found, is_new] = middles.try_emplace(static_cast<std::uint64_t>(low) << 32 | high, -1);
        if (!is_new) return found->second;
        const Corner from = face.corners[a], to = face.corners[b];
        double start[]{from.u, from.v}, end[]{to.u, to.v};
        if (from.is_pole) come_from(face.shape, start, end);
        if (to.is_pole) come_from(face.shape, end, start);
        // The middle stays on the straight side, not on the true face, so a neighbour that doesn't
        // split there leaves no gap. The true place goes into on_face when it is measured.
        Corner middle{0.5 * (from.at + to.at), 0.5 * (from.normal + to.normal), (start[0] + end[0]) / 2,
                      (start[1] + end[1]) / 2, 0};
        measure(face, middle);
        const double expected = (from.value + to.value) / 2;
        const bool is_edge = std::isnan(middle.value) != std::isnan(expected);  // of what can be measured
        // With 2 and 4 at the ends, 3 is expected; a measured 3.5 splits the side if the tolerance
        // is below 0.5. The negated comparison also returns -1 if the difference is NAN, as when
        // neither the ends nor the middle can be measured or all are endless.
        if (!is_edge && !(std::abs(middle.value - expected) > tolerance)) return -1;
        face.corners.push_back(middle);
        return found->second = static_cast<int>(face.corners.size()) - 1;
    };
    constexpr std::size_t most = 40'000;
    // The limit is checked only between rounds, so the last one may go past it, up to four times
    // as many triangles.
    for (int i = 0; i < fineness && face.triangles.size() < most; ++i) {
        std::vector<std::array<int, 3>> finer;
        // The order of the sides must match that of the corners, as split() relies on it.
        for (const auto& [a, b, c] : face.triangles)
            split({a, b, c}, {ask_middle(a, b), ask_middle(b, c), ask_middle(c, a)}, &finer);
        // No side was split, and since the answers are remembered, another round would change
        // nothing.
        if (finer.size() == face.triangles.size()) return;
        face.triangles = std::move(finer);
    }
}

// ---- Extremes ----
void AO_fields::find_extremes() {
    for (const Face& face : m_faces) {
        int lowest = -1, highest = -1;
        for (int i = 0; i < std::ssize(face.corners); ++i) {
            if (std::isnan(face.corners[i].value)) continue;
            // A tip is judged by where its values tend to and doesn't serve as a start for
            // climb(), whose search needs a place that was measured itself.
            if (face.corners[i].is_tip) {
                const Extreme limit = ask_limit(face, face.corners[i]);
                if (limit.value < m_least.value) m_least = limit;
                if (limit.value > m_greatest.value) m_greatest = limit;
                continue;
            }
            if (lowest < 0 || face.corners[i].value < face.corners[lowest].value) lowest = i;
            if (highest < 0 || face.corners[i].value > face.corners[highest].value) highest = i;
        }
        if (lowest < 0) continue;
        // With <= and >= even an endless value, as the radius of a flat face, replaces the
        // starting one and brings a real place for its label.
        if (const Extreme found = climb(face, lowest, -1); found.value <= m_least.value) m_least = found;
        if (const Extreme found = climb(face, highest, 1); found.value >= m_greatest.value) m_greatest = found;
        if (const auto rims = Zelt::rims(face.shape))
            for (const Zelt::Rim& rim : *rims) search_rim(face, rim);
    }
}

// The mesh only nearly reaches the rim, and knows one direction where that has shrunk to a point.
void AO_fields::search_rim(const Face& face, const Zelt::Rim& rim) {
    // First 33 even samples along the rim, then steps to both sides of the best one, halved from
    // 1/32 down to about 6e-8. A peak narrower than the first samples can be missed.
    constexpr int pieces = 32, halvings = 20;
    const auto ask = [&](double share) {
        const auto [u, v] = rim(share);
        const auto bend = face.bend(u, v);
        // NAN fails the comparison in offer(), so a spot without a bend is passed over.
        return bend ? Extreme{m_measure(*bend), bend->point} : Extreme{NAN, {}};
    };
    // The sign lets one search do both: -1 seeks the least value from INFINITY downwards, 1 the
    // greatest from -INFINITY upwards.
    for (const int sign : {-1, 1}) {
        Extreme best{-sign * INFINITY, {}};
        double at = 0;
        const auto offer = [&](double share) {
            if (const Extreme spot = ask(share); sign * (spot.value - best.value) > 0) best = spot, at = share;
        };
        for (int i = 0; i <= pieces; ++i) offer(double(i) / pieces);
        double step = 1. / pieces;
        for (int i = 0; i < halvings; ++i, step /= 2)
            for (const double next : {at - step, at + step}) offer(next);
        constexpr double alike = 1e-6;
        Extreme& known = sign > 0 ? m_greatest : m_least;
        // The rim must be better by more than a millionth, so that rounding doesn't move a label
        // from the place already found.
        if (sign * (best.value - known.value) > alike * std::abs(best.value)) known = best;
    }
}

// Towards a tip, curvature grows without end, and a radius vanishes.
AO_fields::Extreme AO_fields::ask_limit(const Face& face, const Corner& tip) const {
    // Compares the value at one distance from the tip with that at twice the distance. Curvature
    // that grows as one over the distance gives 200 and 100, a ratio of 2, hence endless with its
    // sign kept. A radius gives 0.005 and 0.01, hence 0. If the two are within a factor of 1.5,
    // the nearer one stands.
    const double near = measure_beside(face, tip, 1e-3), far = measure_beside(face, tip, 2e-3);
    if (std::abs(near) > 1.5 * std::abs(far)) return {std::copysign(INFINITY, near), tip.at};
    return {1.5 * std::abs(near) < std::abs(far) ? 0 : near, tip.at};
}

// From the best corner to the true place within the triangles around it. What is measured may have kinks, so that the
// way there is no guide: ever smaller nets find it.
AO_fields::Extreme AO_fields::climb(const Face& face, int corner, int sign) const {
    const Corner& start = face.corners[corner];
    using Way = std::array<double, 2>;
    const auto across = [](const Way& a, const Way& b) { return a[0] * b[1] - a[1] * b[0]; };
    std::vector<std::array<Way, 2>> around;  // the two sides of each triangle that meet in the corner
    double reach_u = 0, reach_v = 0;
    for (const std::array<int, 3>& triangle : face.triangles) {
        const auto* const at = std::ranges::find(triangle, corner);
        if (at == triangle.end()) continue;
        auto& sides = around.emplace_back();
        for (const int i : {0, 1}) {
            // The two other corners of the triangle, counted on from where this one was found, as
            // differences in u and v.
            const Corner& other = face.corners[triangle[(at - triangle.begin() + 1 + i) % 3]];
            sides[i] = {other.u - start.u, other.v - start.v};
            // The largest extent of the triangles around, so that the first net covers them all.
            reach_u = std::max(reach_u, std::abs(sides[i][0]));
            reach_v = std::max(reach_v, std::abs(sides[i][1]));
        }
    }
    const auto is_within = [&](const Way& way) {
        constexpr double rounding = 1e-9;
        return std::ranges::any_of(around, [&](const auto& sides) {
            // Writes the way as a times one side plus b times the other; it lies in the triangle
            // if neither is negative and their sum is at most 1, give or take rounding. A triangle
            // without area yields INFINITY or NAN and so contains nothing. This keeps the search
            // from leaving the meshed part of the face.
            const double area = across(sides[0], sides[1]);
            const double a = across(way, sides[1]) / area, b = across(sides[0], way) / area;
            return a > -rounding && b > -rounding && a + b < 1 + rounding;
        });
    };
    Extreme best{start.value, start.at};
    Way reached{};
    constexpr int nets = 16;
    for (int net = 0; net < nets; ++net, reach_u /= 2, reach_v /= 2) {
        // Held fixed while the 25 points of a net are tried, since reached changes as soon as one
        // is better. The next net, half as wide, is centred on the best point so far.
        const Way middle = reached;
        for (const double u : {-1., -0.5, 0., 0.5, 1.})
            for (const double v : {-1., -0.5, 0., 0.5, 1.}) {
                const Way way{middle[0] + u * reach_u, middle[1] + v * reach_v};
                if (!is_within(way)) continue;
                const auto bend = face.bend(start.u + way[0], start.v + way[1]);
                if (!bend) continue;
                const double value = m_measure(*bend);
                if (sign * (value - best.value) <= 1e-12 * std::abs(value)) continue;  // rounding leads nowhere
                best = {value, bend->point};
                reached = way;
            }
    }
    return best;
}

static bool differ(double least, double greatest, int power) {  // by more than rounding
    // Compared after tidying, as that is what the labels show. Values of 5 and 5.000001 count as
    // alike, since they differ by less than a millionth of 5. If one of them is 0, any difference
    // left counts.
    const double from = RM_tidy(least, power), to = RM_tidy(greatest, power);
    constexpr double alike = 1e-6;
    return to > from && !(to - from <= alike * std::min(std::abs(from), std::abs(to)));
}

AO_fields::Range AO_fields::ask_range(int power) const {
    // Limits that aren't ascending are handed on as they are: equal ones, or INFINITY and
    // -INFINITY if nothing finite was measured. If they differ by no more than rounding, both
    // become their middle, and AO_make_scale then gives one even colour, not a full scale spread
    // over noise.
    if (!(m_low < m_high) || differ(m_low, m_high, power)) return {m_low, m_high};
    const double middle = RM_tidy((m_low + m_high) / 2, power);
    return {middle, middle};
}

void AO_fields::label_extremes(int power, RM_figure_s* figure) const {
    if (m_least.value > m_greatest.value) return;  // nowhere is anything to measure
    const auto label = [&](const Extreme& extreme) {
        figure->dots.push_back({to_point(extreme.at)});
        figure->numbers.push_back({to_point(extreme.at), RM_tidy(extreme.value, power), power});
    };
    label(m_least);
    // Where the number is practically the same everywhere, a second label would only repeat the
    // first.
    if (differ(m_least.value, m_greatest.value, power)) label(m_greatest);
}

// ---- Colours ----
namespace {

struct Spot {
    Vec3 at, normal;
    double value;
};
using Outline = std::vector<Spot>;

// Cuts a convex outline at a limit, walking its sides in order; side is 1 to keep what is above
// and -1 for what is below. The result may be empty.
Outline keep(const Outline& outline, double limit, int side) {  // above it, or below
    Outline kept;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Spot &here = outline[i], &next = outline[(i + 1) % outline.size()];
        const double before = side * (here.value - limit), after = side * (next.value - limit);
        // A corner right on the limit is kept here, and the test below asks for a real crossing,
        // so it doesn't appear twice.
        if (before >= 0) kept.push_back(here);
        // From 2 to 6 with limit 3, before is -1 and after is 3, so the cut is at a share of 0.25.
        // For equal values this divides by 0, but the share isn't used then.
        const double share = before / (before - after);
        if ((before > 0 && after < 0) || (before < 0 && after > 0))
            kept.push_back(
                {here.at + share * (next.at - here.at), here.normal + share * (next.normal - here.normal), limit});
    }
    return kept;
}

Vector3 mix(const Vector3& a, const Vector3& b, double share) { return a + share * (b - a); }

using Scale = std::vector<AO_fields::Stop>;

// With stops at 0 and 5, -1 gives interval 0, 0 gives 1, and 5 gives 2: a value right on a stop
// belongs above it. So n stops make n + 1 intervals, the outer two open-ended.
std::size_t find_interval(const Scale& scale, double value) {  // the one that ends at that stop
    return std::ranges::upper_bound(scale, value, {}, &AO_fields::Stop::value) - scale.begin();
}
// The interval is passed along because the value alone doesn't settle the colour at a stop: a
// piece that ends there takes below, one that starts there takes above. Before the first stop and
// after the last the colour stays constant.
Vector3 color_in(const Scale& scale, std::size_t interval, double value) {
    if (interval == 0) return scale[0].below;
    const AO_fields::Stop& from = scale[interval - 1];
    if (interval == scale.size()) return from.above;
    const AO_fields::Stop& to = scale[interval];
    return mix(from.above, to.below, (value - from.value) / (to.value - from.value));
}

// Cuts triangles at the stops and gathers the pieces by interval, since an area has one opacity.
// The figure receives them only when the painter is destroyed. The scale must have at least one
// stop and must outlive the painter, which keeps a reference to it.
class Painter {
public:
    Painter(const Scale& scale, RM_figure_s& figure) : m_scale(scale), m_areas(scale.size() + 1) {
        m_noise = 1e-9 * std::max({std::abs(scale.front().value), std::abs(scale.back().value), 1e-6});
        m_figure = &figure;
    }
    ~Painter() {
        for (RM_figure_s::Area& area : m_areas)
            if (!area.triangles.empty()) m_figure->areas.push_back(std::move(area));
    }
    Painter(const Painter&) = delete;

    void paint(Outline triangle) {
        double low = INFINITY, high = -INFINITY;
        for (Spot& spot : triangle) {
            // A single corner that can't be measured drops the whole triangle.
            if (std::isnan(spot.value)) return;
            spot.value = tidy(spot.value);
            low = std::min(low, spot.value);
            high = std::max(high, spot.value);
        }
        const std::size_t last = find(high);
        for (std::size_t i = find(low); i <= last; ++i) {
            // With stops at 0 and 5 and corners 1, 2, 5, the last interval is the one above 5,
            // which the triangle meets only in a point. A triangle that lies wholly at 5 has low
            // equal to high and is painted.
            if (i > 0 && i == last && low < high && high == m_scale[i - 1].value) break;  // only a corner touches it
            const bool is_cut_below = i > 0 && low < m_scale[i - 1].value;
            const bool is_cut_above = i < m_scale.size() && high > m_scale[i].value;
            // Corners -1, 2, 6 with stops at 0 and 5 give three pieces: below 0, from 0 to 5, and
            // above 5. The middle one is cut on both sides.
            const Outline above = is_cut_below ? keep(triangle, m_scale[i - 1].value, 1) : triangle;
            add(is_cut_above ? keep(above, m_scale[i].value, -1) : above, i);
        }
    }

private:
    // Rounding doesn't decide on which side of a limit a face lies; what is far off the scale doesn't bend the colours.
    double tidy(double value) const {
        const double low = m_scale.front().value, high = m_scale.back().value, span = high - low + m_noise;
        // A value close to a stop becomes exactly that stop's, which the exact comparisons in
        // paint() count on.
        for (const AO_fields::Stop& stop : m_scale)
            if (std::abs(value - stop.value) < m_noise) return stop.value;
        // Lets values reach one width of the scale past its ends: a scale of 0 to 5 holds them
        // within about -5 to 10. An endless value becomes finite this way, so that the shares in
        // keep() can be computed.
        return std::clamp(value, low - span, high + span);
    }
    std::size_t find(double value) const { return find_interval(m_scale, value); }
    void add(const Outline& outline, std::size_t interval) {
        if (outline.size() < 3) return;
        RM_figure_s::Area& area = m_areas[interval];
        // An interval takes its opacity from the stop beneath it; only the lowest uses
        // opacity_below, that of the first stop.
        area.opacity = interval > 0 ? m_scale[interval - 1].opacity_above : m_scale[0].opacity_below;
        const int first = static_cast<int>(area.corners.size());
        for (const Spot& spot : outline)
            area.corners.push_back(
                {to_point(spot.at), color_in(m_scale, interval, spot.value), Math::to_vector(spot.normal)});
        // A fan from the first corner: five corners give 0-1-2, 0-2-3 and 0-3-4, counted from
        // first. That is enough because a triangle cut by straight lines stays convex.
        for (int i = 2; i < std::ssize(outline); ++i) area.triangles.push_back({first, first + i - 1, first + i});
    }

    const Scale& m_scale;
    std::vector<RM_figure_s::Area> m_areas;  // by the interval that they lie in
    RM_figure_s* m_figure;
    double m_noise;
};

}  // namespace

void AO_fields::paint(const std::vector<Stop>& scale, RM_figure_s* figure) const {
    if (scale.empty()) return;
    // Hands its areas to the figure when this function ends.
    Painter painter(scale, *figure);
    for (const Face& face : m_faces)
        for (const std::array<int, 3>& triangle : face.triangles) {
            Outline outline;
            for (const int corner : triangle)
                outline.push_back({face.corners[corner].at, face.corners[corner].normal, face.corners[corner].value});
            painter.paint(std::move(outline));
        }
}

void AO_fields::draw_contours(const std::vector<double>& levels, int color, int font, RM_figure_s* figure) const {
    for (const Face& face : m_faces)
        for (const std::array<int, 3>& triangle : face.triangles)
            for (const double level : levels) {
                std::vector<Math::Point3> ends;
                for (int i = 0; i < 3; ++i) {
                    const Corner &a = face.corners[triangle[i]], &b = face.corners[triangle[(i + 1) % 3]];
                    // A corner right on the level counts as below it, so a triangle with finite
                    // values is crossed on two sides or none. Corners 1, 3, 5 at level 3 give the
                    // corner with 3 itself and the middle of the side from 5 to 1. A side with an
                    // endless or unmeasured end is skipped.
                    if ((a.value > level) == (b.value > level) || !std::isfinite(a.value - b.value)) continue;
                    const double share = (level - a.value) / (b.value - a.value);
                    // Runs between the true places, not the painted corners, so that the line
                    // keeps closer to the real face.
                    ends.push_back(to_point(a.on_face + share * (b.on_face - a.on_face)));
                }
                // One end is left alone if the other crossing was on a skipped side; that makes no
                // line.
                if (ends.size() == 2) figure->lines.push_back({std::move(ends), color, font});
            }
}

std::vector<AO_fields::Stop> AO_make_scale(double low, double high, int bands) {
    static constexpr Vector3 colors[] = {
        {0.1, 0.2, 0.9}, {0, 0.75, 0.85}, {0.1, 0.75, 0.2}, {0.95, 0.85, 0.1}, {0.9, 0.1, 0.1}};
    constexpr int last = std::size(colors) - 1;
    if (!std::isfinite(high - low)) low = high = 0;  // all of it is endless
    if (!(high > low)) {                             // the same everywhere: the middle of the scale
        // A value of 4 everywhere gives a scale from 2 to 6, and 0 gives -1 to 1, so the value
        // gets the middle colour and the division by the scale's width stays possible.
        const double half = low == 0 ? 1 : std::abs(low) / 2;
        high = low + half;
        low -= half;
    }
    const auto color_at = [&](double share) {
        // A share of 1 would point past the last pair of colours; held to that pair, it leaves a
        // rest of 1, which is the last colour itself.
        const int piece = std::clamp(static_cast<int>(share * last), 0, last - 1);
        return mix(colors[piece], colors[piece + 1], share * last - piece);
    };
    std::vector<AO_fields::Stop> scale;
    // Below two bands the colours run smoothly through five stops. This also keeps bands - 1 above
    // 0 for the divisions further down.
    if (bands < 2) {
        for (int i = 0; i <= last; ++i) scale.push_back({std::lerp(low, high, double(i) / last), colors[i], colors[i]});
        return scale;
    }
    // Four bands over 0 to 8 give stops at 2, 4 and 6 and colours at shares 0, 1/3, 2/3 and 1, so
    // the outer bands have the pure end colours. A band has the same colour at both its ends,
    // hence no blending.
    for (int i = 1; i < bands; ++i)
        scale.push_back({std::lerp(low, high, double(i) / bands), color_at((i - 1.) / (bands - 1)),
                         color_at(double(i) / (bands - 1))});
    return scale;
}

// A value right on a stop gets the colour above it. The scale must not be empty, as its first or
// last stop is read.
Vector3 AO_ask_color_at(const std::vector<AO_fields::Stop>& scale, double value) {
    return color_in(scale, find_interval(scale, value), value);
}

Vector3 AO_ask_color(int color, int instead) {
    double rgb[3];
    COLOR_ask_color_value(color ? color : instead, rgb);
    return {rgb[0], rgb[1], rgb[2]};
}
