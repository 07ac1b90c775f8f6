// How far curves and faces, the targets, are from others, the guides.
#include <algorithm>
#include <cmath>

#include "numerix/angles.h"
#include "numerix/to_zelt.h"
#include "shapeops/ao_fields.h"
#include "shapeops/deviation.h"
#include "zelt/directions.h"
#include "zelt/projector.h"

using namespace QDS;
using Math::degree, Math::to_point, Math::to_zelt;
using Zelt::Track, Zelt::Vec3;

namespace {

struct Deviation {
    Vec3 at, foot;  // on the target, and on what it is compared with
    double value;   // positive on the outside of a face
};

// The constructor prepares the guides, then measure samples each target and hands every place to
// add. That finds the nearest foot among the guides, drops the place if the angle is too wide, and
// stores the signed distance. In the plane, everything along m_hidden is ignored on the way. The
// analysis is held by reference and must outlive the gauge.
class Gauge {
public:
    explicit Gauge(const AO& analysis) : m_analysis(analysis), m_parms(analysis.GetParms<DDAO_PARM_s>()) {
        // Flat is called for both ways of measuring, so when measuring in space this has to be the
        // zero vector.
        if (is_flat()) m_hidden = unit(to_zelt(m_parms.projection_vector));
        for (const RM_entity* guide : analysis.GetGuides()) {
            if (guide->IsAsleep()) continue;
            auto& [entity, projector, flat_curve] =
                m_guides.emplace_back(Guide{guide, Zelt::Projector(guide->GetShape())});
            // What yields no track, such as a face, has no flat curve and goes through its
            // projector instead.
            if (is_flat())
                if (auto track = Zelt::track(guide->GetShape())) flat_curve = *std::move(track);
        }
    }

    // In rows, as their ends are joined.
    std::vector<std::vector<Deviation>> measure() const {
        std::vector<std::vector<Deviation>> rows;
        if (m_guides.empty()) return rows;
        // At least two, as the steps divide by samples - 1.
        const int samples = std::clamp(m_parms.samples, 2, 10'000);
        for (const RM_entity* target : m_analysis.GetTargets())
            if (!target->IsAsleep() && (RM_is_curve_type(target->GetType()) || target->GetSubtype() == RM_edge))
                measure_curve(*target, samples, &rows);
        for (const RM_entity* face : AO_ask_faces(m_analysis.GetTargets())) measure_face(*face, samples, &rows);
        return rows;
    }

private:
    void measure_curve(const RM_entity& curve, int samples, std::vector<std::vector<Deviation>>* rows) const {
        const auto track = Zelt::track(curve.GetShape());
        if (!track) return;
        auto& row = rows->emplace_back();
        for (int i = 0; i < samples; ++i) {
            // A range from 0 to 100 with 5 samples gives the shares 0, 0.25, 0.5, 0.75 and 1.
            // Ranges that go beyond the curve pile up at its ends.
            const double share = std::lerp(m_parms.u_range[0], m_parms.u_range[1], i / (samples - 1.)) / 100;
            add((*track)(std::clamp(share, 0., 1.)).point, &row);
        }
    }
    // A grid over the face's parameters, as far as the face reaches.
    void measure_face(const RM_entity& face, int samples, std::vector<std::vector<Deviation>>* rows) const {
        const auto form = Zelt::form(face.GetShape());
        if (!form) return;
        const Zelt::Projector projector(face.GetShape());
        // The samples are spread over both directions: 100 become 10 by 10. The root of 2 rounds
        // to 1, so the minimum is needed for the division below.
        const int count = std::max(2, static_cast<int>(std::lround(std::sqrt(samples))));
        // The range is in percent of the parameters: from 25 to 75 over 0 to 4, the middle place
        // is at 2.
        const auto at = [=](double low, double high, const double(&range)[2], int i) {
            return std::lerp(low, high, std::lerp(range[0], range[1], i / (count - 1.)) / 100);
        };
        for (int i = 0; i < count; ++i) {
            // One row for each u. Places outside the face are left out without splitting the row,
            // so a cap goes straight across a hole.
            auto& row = rows->emplace_back();
            for (int j = 0; j < count; ++j) {
                const auto spot = projector.evaluate(at(form->u0, form->u1, m_parms.u_range, i),
                                                     at(form->v0, form->v1, m_parms.v_range, j));
                if (!spot) continue;
                // Places on the very border may fall just outside by rounding, so they are also
                // accepted if the face is that near.
                if (projector.has(spot->u, spot->v) || is_on_border(projector, spot->point)) add(spot->point, &row);
            }
        }
    }

    static bool is_on_border(const Zelt::Projector& face, Vec3 point) {
        constexpr double rounding = 1e-6;
        const auto nearest = face.project(point);
        return nearest && length(nearest->point - point) < rounding;
    }

    struct Guide {
        const RM_entity* entity;
        Zelt::Projector projector;
        std::optional<Track> flat_curve{};  // whose nearest place in the plane may be far off in space
    };
    std::optional<Zelt::Spot> find_foot(const Guide& guide, Vec3 point) const {
        if (!guide.flat_curve) return find_foot_on_face(guide.projector, point);
        // The nearest place as seen along m_hidden, not in space. Only the point and the tangent
        // are filled in, which is all that is_beside needs for a curve.
        const Track::Place place = (*guide.flat_curve)(AO_find_share(*guide.flat_curve, point, m_hidden));
        Zelt::Spot foot;
        foot.point = place.point;
        foot.along_u = flat(place.along);
        return foot;
    }
    // In the plane, the point may lie at any height: it goes along until the face is nearest.
    std::optional<Zelt::Spot> find_foot_on_face(const Zelt::Projector& face, Vec3 point) const {
        constexpr int most_steps = 50;
        constexpr double nothing = 1e-9;
        Zelt::Result<Zelt::Spot> foot = face.project(point);
        Vec3 from = point;
        for (int i = 0; i < most_steps && foot; ++i) {
            // The point moved along m_hidden to the height of the last foot. For the face z = x,
            // the point (1, 0, 0) and m_hidden along z, the heights are 0, 0.5, 0.75 and so on
            // towards 1, where it meets the face. If m_hidden is zero, this is the point itself
            // and the loop ends without a second projection.
            const Vec3 beside = point + dot(foot->point - point, m_hidden) * m_hidden;
            if (length(beside - from) < nothing) break;
            from = beside;
            foot = face.project(from);
        }
        return foot ? std::optional(*foot) : std::nullopt;
    }
    bool is_flat() const { return m_parms.measurement_options == DDAO_PARM_s::in_plane; }
    Vec3 flat(Vec3 way) const { return way - dot(way, m_hidden) * m_hidden; }
    struct Nearest {
        double distance = INFINITY;
        const Guide* guide = nullptr;  // of several as near, the first
        Zelt::Spot spot{};
    };
    // Those whose boxes are nearest come first, so that few others have to be asked.
    Nearest find_nearest(Vec3 point) const {
        // The distance to a box in space says nothing about the distance in the plane, so there
        // all guides rank 0 and each is asked.
        std::vector<std::pair<double, const Guide*>> ranked;
        for (const Guide& guide : m_guides)
            ranked.emplace_back(is_flat() ? 0 : guide.projector.least_distance(point), &guide);
        std::ranges::sort(ranked);
        Nearest nearest;
        for (const auto& [least, guide] : ranked) {
            // No guide from here on can be nearer than its box. One exactly as far is still asked,
            // as it may win the tie.
            if (least > nearest.distance) break;
            const auto spot = find_foot(*guide, point);
            if (!spot) continue;
            const double distance = length(flat(spot->point - point));
            // At equal distance the lower address wins, which is the earlier guide, since all lie
            // in one vector that no longer changes after the constructor.
            if (std::pair(distance, guide) < std::pair(nearest.distance, nearest.guide))
                nearest = {distance, guide, *spot};
        }
        return nearest;
    }

    void add(Vec3 point, std::vector<Deviation>* row) const {
        const auto [distance, guide, spot] = find_nearest(point);
        // No guide had a foot for this point.
        if (!guide) return;
        const Vec3 way = flat(point - spot.point);
        const bool is_face = guide->entity->GetType() == RM_solid && guide->entity->GetSubtype() != RM_edge;
        const double size = length(way);
        if (is_beside(way, spot, is_face)) return;
        // The foot is taken back from the flattened way, so in the plane the needle stays at the
        // height of the point. Curves and edges have no outside, and their value is never
        // negative.
        row->push_back({point, point - way, is_face && dot(way, spot.normal) < 0 ? -size : size});
    }
    // Beyond the border of what it is compared with, where the way doesn't leave that at right angles.
    bool is_beside(Vec3 way, const Zelt::Spot& foot, bool is_face) const {
        constexpr double right = 90, touching = 1e-6;
        // A limit of 90 degrees or more excludes nothing, and a way of almost no length has no
        // direction to judge.
        if (m_parms.widest_angle >= right || length(way) < touching) return false;
        const double from_normal = angle(way, foot.normal) / degree, from_curve = angle(way, foot.along_u) / degree;
        // Degrees away from a right-angled departure. For a face, 170 from the normal is 10 off,
        // as either side will do; for a curve, 75 from the tangent is 15 off.
        const double off = is_face ? std::min(from_normal, 180 - from_normal) : std::abs(right - from_curve);
        // Without a normal or tangent nothing can be judged, and the place is kept.
        return length(is_face ? foot.normal : foot.along_u) > 0 && off > m_parms.widest_angle;
    }

    const AO& m_analysis;
    const DDAO_PARM_s m_parms;
    std::vector<Guide> m_guides;
    Vec3 m_hidden;  // what is off along it doesn't count
};

}  // namespace

static RM_figure_s draw(const AO& analysis) {
    const auto parms = analysis.GetParms<DDAO_PARM_s>();
    const OBJ_PREFS_ao_data_s looks = OBJ_MOD_ask_ao_data_of(analysis.tag());
    const int needle = looks[OBJ_ddao], font = looks[OBJ_ddao + 1], marker = looks[OBJ_ddao + 2];
    // The inner range is asked first, so it wins where the two overlap; the bounds belong to the
    // ranges. With colours off, everything has the needle's colour.
    const auto color_of = [&](double value) {
        constexpr int green = 25, yellow = 211, red = 181;
        const auto is_within = [=](const double(&range)[2]) { return value >= range[0] && value <= range[1]; };
        return !parms.display_options[DDAO_PARM_s::colors] ? needle
               : is_within(parms.inner_tolerances)         ? green
               : is_within(parms.outer_tolerances)         ? yellow
                                                           : red;
    };
    RM_figure_s figure;
    // Starting from opposite infinities, the first place kept becomes both least and greatest. If
    // none is kept, least stays above greatest, which is tested after the loop.
    Deviation least{{}, {}, INFINITY}, greatest{{}, {}, -INFINITY};
    for (const std::vector<Deviation>& row : Gauge(analysis).measure()) {
        RM_figure_s::Line cap{{}, needle, font};
        for (const Deviation& deviation : row) {
            // Zero or less means no limit. A place beyond it has no needle or marker and doesn't
            // count for the extremes, and the cap joins its neighbours directly.
            if (parms.farthest > 0 && std::abs(deviation.value) > parms.farthest) {
                figure.note = "Places beyond the maximum checking distance are left out.";
                continue;
            }
            // The scale only stretches what is drawn: at a deviation of 2 and scale 10 the needle
            // is 20 long, and the label still says 2. Reversed, it begins on the target and points
            // to the foot.
            const Vec3 way = parms.scale * (deviation.at - deviation.foot);
            const Vec3 foot = parms.reversed_needles ? deviation.at : deviation.foot,
                       end = parms.reversed_needles ? deviation.at - way : deviation.foot + way;
            if (parms.display_options[DDAO_PARM_s::needles])
                figure.lines.push_back({{to_point(foot), to_point(end)}, color_of(deviation.value), font});
            if (parms.display_options[DDAO_PARM_s::markers])
                figure.dots.push_back({to_point(deviation.at), parms.display_options[DDAO_PARM_s::colors]
                                                                   ? color_of(deviation.value)
                                                                   : marker});
            // Gathered even if needles are hidden, since caps can be shown without them.
            cap.points.push_back(to_point(end));
            if (deviation.value < least.value) least = deviation;
            if (deviation.value > greatest.value) greatest = deviation;
        }
        if (parms.display_options[DDAO_PARM_s::caps] && cap.points.size() > 1) figure.lines.push_back(std::move(cap));
    }
    if (least.value > greatest.value) return figure;  // nothing to compare
    // The extremes get a dot even if markers are off. If only one place was kept, both labels fall
    // on it.
    const auto label = [&](const Deviation& deviation) {
        figure.dots.push_back({to_point(deviation.at), marker});
        figure.numbers.push_back({to_point(deviation.at), deviation.value, 1});
    };
    if (parms.extreme_options == DDAO_PARM_s::both || parms.extreme_options == DDAO_PARM_s::only_greatest)
        label(greatest);
    if (parms.extreme_options == DDAO_PARM_s::both || parms.extreme_options == DDAO_PARM_s::only_least) label(least);
    return figure;
}
static const AO_drawing drawing{AO_deviation_gauge, draw};
