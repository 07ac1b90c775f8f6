// Sections through faces: where each kind cuts, and what it shows there.
#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "modelstore/part_unit.h"
#include "numerix/angles.h"
#include "numerix/to_zelt.h"
#include "numerix/toler.h"
#include "shapeops/ao_draw.h"
#include "shapeops/ao_profile.h"
#include "zelt/curve_tools.h"
#include "zelt/directions.h"
#include "zelt/mesh.h"
#include "zelt/slices.h"

using namespace QDS;
using Math::degree, Math::Point3, Math::to_zelt, Math::Vector3;
using Zelt::Cut, Zelt::Vec3;
using Plane = MSAO_PARM_s::Plane;
using Pair = MSAO_PARM_s::Pair;

std::vector<const RM_entity*> AO_ask_faces(const std::vector<RM_entity*>& targets) {
    std::vector<const RM_entity*> faces;
    std::unordered_set<const RM_entity*> seen;
    const auto add = [&](const RM_entity* face) {
        if (face->GetSubtype() == RM_face && seen.insert(face).second) faces.push_back(face);
    };
    for (RM_entity* target : targets) {
        if (target->IsAsleep() || target->GetType() != RM_solid) continue;
        std::ranges::for_each(RM_ask_present(target), add);
        if (target->GetSubtype() != RM_face && target->GetSubtype() != RM_edge)
            std::ranges::for_each(RM_ask_entities_of_body(target->tag()), add);
    }
    return faces;
}

namespace {

using Section = std::vector<Cut>;  // that count as one

constexpr int most_sections = 200;  // in one direction

Vec3 normal_of(const Plane& plane) { return unit(cross(to_zelt(plane.x), to_zelt(plane.y))); }
Vec3 point_on(const Plane& plane, const Pair& at) {
    return to_zelt(plane.origin) + at.u * to_zelt(plane.x) + at.v * to_zelt(plane.y);
}

Cut across(Vec3 point, Vec3 normal) {
    Cut cut;
    cut.at.origin = point;
    cut.at.z = unit(normal);
    return cut;
}

struct Reach {
    double low = INFINITY, high = -INFINITY;
    void add(double at) { low = std::min(low, at), high = std::max(high, at); }
    bool is_empty() const { return low > high; }
    double middle() const { return (low + high) / 2; }
    double size() const { return high - low; }
};
Reach ask_reach(const std::vector<const RM_entity*>& faces, Vec3 origin, Vec3 direction) {
    Reach reach;
    for (const RM_entity* face : faces)
        if (const auto mesh = Zelt::mesh(face->GetWhole() ? face->GetWhole()->GetShape() : face->GetShape()))
            for (const Vec3& point : (*mesh)->of(face->GetShape()).points) reach.add(dot(point - origin, direction));
    return reach;
}

double ask_gap(const PART_member& member) {
    return TOLER_ask_distance_tol(PART_ask_millimetres(member.GetPart()->tag()));
}

Zelt::Result<Zelt::Track> ask_profile(const std::vector<RM_entity*>& curves) {
    std::vector<Zelt::Shape> shapes;
    for (const RM_entity* curve : curves) shapes.push_back(curve->GetShape());
    const auto whole = Zelt::chained(shapes, curves.empty() ? 0 : ask_gap(*curves.front()));
    return whole ? Zelt::track(*whole) : Zelt::Result<Zelt::Track>{{}, whole.error};
}

// ---- Where to cut ----
std::vector<double> around(double anchor, int count, double step, double share_before = 0.5) {
    std::vector<double> places;
    count = std::min(count, most_sections);
    for (int i = 0; i < count; ++i) places.push_back(anchor + (i - share_before * (count - 1)) * step);
    return places;
}
// Evenly over the reach, as if that share of it lay before the anchor; or at every interval from the anchor on.
std::vector<double> spread(const Reach& reach, double anchor, int count, double interval, double share_before = 0.5) {
    std::vector<double> places;
    if (reach.is_empty()) return places;
    if (interval > 0) {
        constexpr double rounding = 1e-9;
        double first = std::ceil((reach.low - anchor) / interval - rounding);
        const double last = std::floor((reach.high - anchor) / interval + rounding);
        if (last - first >= most_sections)  // those around the anchor
            first = std::clamp(-most_sections / 2., first, last - most_sections + 1);
        for (int i = 0; i < most_sections && first + i <= last; ++i) places.push_back(anchor + (first + i) * interval);
        return places;
    }
    count = std::min(count, most_sections);
    return around(anchor, count, count > 1 ? reach.size() / (count - 1) : 0, share_before);
}

bool are_cut_short(const std::vector<double>& places, const Reach& reach, double interval) {
    return interval > 0 && !places.empty() &&
           (places.front() - interval > reach.low || places.back() + interval < reach.high);
}

// Places along a line, as shares of it: evenly from end to end, or at every interval, which may lead beyond its end.
std::vector<double> shares(int count, bool has_interval, double interval, double length) {
    std::vector<double> found;
    count = std::min(count, most_sections);
    const double step = has_interval && interval > 0 && length > 0 ? interval / length
                        : count > 1                                ? 1. / (count - 1)
                                                                   : 0;
    for (int i = 0; i < count; ++i) found.push_back(i * step);
    return found;
}

class Sections {
public:
    explicit Sections(const AO& analysis) : m_analysis(analysis), m_faces(AO_ask_faces(analysis.GetTargets())) {}

    std::vector<AO_tracks_t> ask() {
        switch (m_analysis.GetKind()) {
            case AO_grid:
                add_grid(m_analysis.GetParms<MSAO_PARM_s>());
                break;
            case AO_section:
                add_sections(m_analysis.GetParms<CSAO_PARM_s>());
                break;
            case AO_old_section:
                add_old(m_analysis.GetParms<SSAO_PARM_s>());
                break;
            default:
                return {};
        }
        std::vector<Zelt::FaceToCut> faces;
        for (const RM_entity* face : m_faces)
            faces.push_back({face->GetShape(), face->GetWhole() ? face->GetWhole()->GetShape() : nullptr});
        std::vector<Cut> cuts;
        for (const Section& section : m_sections) std::ranges::copy(section, back_inserter(cuts));
        auto tracks = Zelt::slices(faces, cuts);
        if (!tracks) return {};

        std::vector<AO_tracks_t> lines;
        auto next = tracks.value.begin();
        for (const Section& section : m_sections) {
            AO_tracks_t& line = lines.emplace_back();
            for (std::size_t i = 0; i < section.size(); ++i) std::ranges::move(*next++, back_inserter(line));
        }
        std::erase_if(lines, &AO_tracks_t::empty);
        return lines;
    }

    RM_figure_s draw(const AO_needles_s& needles) {
        RM_figure_s figure = AO_draw_needles(ask(), needles);
        if (m_is_cut_short)
            figure.note = "There are 200 sections, which don't cover all of the faces. Larger intervals do.";
        return figure;
    }

private:
    void add_planes(Vec3 origin, Vec3 normal, const std::vector<double>& places) {
        if (length(normal) == 0) return;
        for (const double at : places) m_sections.push_back({across(origin + at * normal, normal)});
    }
    void add_planes(Vec3 origin, Vec3 normal, double anchor, int count, double interval) {
        const Reach reach = ask_reach(m_faces, origin, normal);
        const std::vector<double> places = spread(reach, anchor, count, interval);
        m_is_cut_short |= are_cut_short(places, reach, interval);
        add_planes(origin, normal, places);
    }

    // ---- Grids ----
    void add_grid(const MSAO_PARM_s& parms) {
        switch (parms.ask_method()) {
            case MSAO_PARM_s::quadrilateral:
                return add_lines(parms, false);
            case MSAO_PARM_s::triangular:
                return add_lines(parms, true);
            case MSAO_PARM_s::circular:
                return add_circles(parms);
            case MSAO_PARM_s::isoparametric:
                return add_parameters(parms);
            case MSAO_PARM_s::across_curve:
                return add_across(parms.anchor.u / 100, 0, parms.counts[0], parms.locked[0] ? parms.intervals[0] : 0,
                                  parms.grid_type == MSAO_PARM_s::across_curve_itself ? Vec3() : normal_of(parms.plane),
                                  parms.ask_share(), AO_ask_share_before_anchor(parms));
            default:
                break;
        }
        const Vec3 axes[] = {unit(to_zelt(parms.plane.x)), unit(to_zelt(parms.plane.y)), normal_of(parms.plane)};
        const double anchor[] = {parms.anchor.u, parms.anchor.v, 0};
        const Vec3 origin = to_zelt(parms.plane.origin);
        for (int i = 0; i < 3; ++i) {
            if (!parms.families[i]) continue;
            if (parms.has_number_and_interval(i))
                add_planes(origin, axes[i], around(anchor[i], parms.counts[i], parms.intervals[i]));
            else
                add_planes(origin, axes[i], anchor[i], parms.counts[i], parms.by_number[i] ? 0 : parms.intervals[i]);
        }
    }

    // Planes that stand on the reference plane, along lines between opposite sides of the outline. Those of a triangle
    // run along its first side, and from that to its tip.
    void add_lines(const MSAO_PARM_s& parms, bool is_triangle) {
        const auto corner = [&](int i) {
            const Pair& at = parms.vertices[is_triangle && i == 3 ? 2 : i];
            return point_on(parms.plane, {parms.anchor.u + at.u, parms.anchor.v + at.v});
        };
        const auto add = [&](int direction, Vec3 a, Vec3 a_end, Vec3 b, Vec3 b_end) {
            const double size = std::max(length(a_end - a), length(b_end - b));
            for (const double at :
                 shares(parms.counts[direction], parms.locked[direction], parms.intervals[direction], size)) {
                const Vec3 from = a + at * (a_end - a), to = b + at * (b_end - b);
                Cut cut = across(from, cross(to - from, normal_of(parms.plane)));
                if (length(to - from) < VEC3_length_tolerance) continue;  // the tip
                if (parms.bounded[direction]) cut.within = {{from, to - from}, {to, from - to}};
                m_sections.push_back({cut});
            }
        };
        add(0, corner(0), corner(3), corner(1), corner(2));
        add(1, corner(0), corner(1), corner(3), corner(2));
    }

    // Half-planes around the anchor, and tubes about it.
    void add_circles(const MSAO_PARM_s& parms) {
        const double turn = parms.grid_type == MSAO_PARM_s::half_circle      ? 180
                            : parms.grid_type == MSAO_PARM_s::quarter_circle ? 90
                            : parms.grid_type == MSAO_PARM_s::full_circle    ? 360
                                                                             : parms.angles[1] - parms.angles[0];
        const double sweep = std::clamp(turn, -360., 360.);
        const bool is_full = std::abs(sweep) > 360 - 1e-9;
        const Vec3 centre = point_on(parms.plane, parms.anchor), normal = normal_of(parms.plane);
        const Vec3 x = unit(to_zelt(parms.plane.x)), y = cross(normal, x);
        const auto towards = [&](double angle) { return std::cos(angle * degree) * x + std::sin(angle * degree) * y; };

        const int spokes = std::min(parms.counts[0], most_sections) + is_full;  // the last would be the first again
        const std::vector<double> around = shares(spokes, parms.locked[0], parms.intervals[0], std::abs(sweep));
        for (std::size_t i = 0; i + is_full < around.size(); ++i) {
            const Vec3 out = towards(parms.angles[0] + around[i] * sweep);
            Cut cut = across(centre, cross(normal, out));
            cut.within = {{centre, out}};
            if (parms.bounded[0])
                cut.within = {{centre + parms.radii[0] * out, out}, {centre + parms.radii[1] * out, -1 * out}};
            m_sections.push_back({cut});
        }
        const double width = parms.radii[1] - parms.radii[0];
        for (const double at : shares(parms.counts[1], parms.locked[1], parms.intervals[1], std::abs(width))) {
            Cut tube;
            tube.kind = Cut::tube;
            tube.at = {centre, x, y, normal};
            tube.value = parms.radii[0] + at * width;
            if (tube.value <= 0) continue;
            Section section{tube};
            if (parms.bounded[1] && !is_full) {  // what lies within two halves of space is at most half a turn
                const double half = sweep / 2, side = sweep < 0 ? -1 : 1;
                section = {tube, tube};
                for (const int i : {0, 1}) {
                    const Vec3 from = towards(parms.angles[0] + i * half),
                               to = towards(parms.angles[0] + (i + 1) * half);
                    section[i].within = {{centre, side * cross(normal, from)}, {centre, -side * cross(normal, to)}};
                }
            }
            m_sections.push_back(std::move(section));
        }
    }

    void add_parameters(const MSAO_PARM_s& parms) {
        const auto& [first, unused, last, unused_too] = parms.vertices;
        const Pair low{parms.anchor.u + first.u, parms.anchor.v + first.v},
            high{parms.anchor.u + last.u, parms.anchor.v + last.v};
        const auto add = [&](int direction, double from, double to, double begin, double end) {
            for (const double at : shares(parms.counts[direction], parms.locked[direction], parms.intervals[direction],
                                          std::abs(to - from))) {
                const double percent = from + at * (to - from);
                if (percent < -1e-9 || percent > 100 + 1e-9) continue;
                Cut cut;
                cut.kind = direction ? Cut::fixed_v : Cut::fixed_u;
                cut.value = percent / 100;
                if (parms.bounded[direction])
                    cut.from = std::min(begin, end) / 100, cut.to = std::max(begin, end) / 100;
                m_sections.push_back({cut});
            }
        };
        if (parms.grid_type != MSAO_PARM_s::only_v) add(0, low.u, high.u, low.v, high.v);
        if (parms.grid_type != MSAO_PARM_s::only_u) add(1, low.v, high.v, low.u, high.u);
    }

    // ---- Across curves ----
    // Spread along the profile that the guides form; the anchor is a share of its length, and an offset from there.
    // With a projection, the planes stand on its plane. With less than the whole, or held at an end,
    // they keep to their part, which goes along with the anchor.
    void add_across(double anchor, double offset, int count, double interval, Vec3 projection, double whole = 1,
                    double share_before = 0.5) {
        const auto profile = ask_profile(m_analysis.GetGuides());
        if (!profile) return;
        const double size = profile->length, rounding = 1e-9 * size, at_anchor = anchor * size + offset;
        const bool is_whole = whole > 1 - 1e-9, is_held_at_end = share_before != 0.5;
        const double low = at_anchor - share_before * whole * size;
        const Reach reach = is_whole && !is_held_at_end ? Reach{0, size} : Reach{low, low + whole * size};
        const bool is_closed = is_whole && length((*profile)(0).point - (*profile)(1).point) < ask_gap(m_analysis);
        std::vector<double> places = is_closed && interval <= 0
                                         ? around(at_anchor, count, size / std::max(count, 1), share_before)
                                         : spread(reach, at_anchor, count, interval, share_before);
        m_is_cut_short |= are_cut_short(places, reach, interval);
        if (is_closed && places.size() > 1 && places.back() - places.front() > size - rounding)
            places.pop_back();  // it would be the first again
        for (double at : places) {
            if (is_closed) at -= size * std::floor(at / size);
            if (at < -rounding || at > size + rounding) continue;
            const Zelt::Track::Place place = (*profile)(at / size);
            const Vec3 along = place.along - dot(place.along, projection) * projection;
            if (length(along) > VEC3_length_tolerance) m_sections.push_back({across(place.point, along)});
        }
    }

    // ---- The other kinds ----
    void add_sections(const CSAO_PARM_s& parms) {
        const Plane anchor{parms.anchor, parms.anchor_x, parms.anchor_y};
        const Vec3 origin = to_zelt(parms.anchor), x = unit(to_zelt(parms.anchor_x)), normal = normal_of(anchor);
        const Vec3 axes[] = {x, cross(normal, x), normal};
        const double interval = parms.is_by_spacing ? parms.spacing : 0;
        if (parms.placement == CSAO_PARM_s::one_plane) return m_sections.push_back({across(origin, normal)});
        switch (parms.alignment) {
            case CSAO_PARM_s::along_axes:
                for (int i = 0; i < 3; ++i)
                    if (parms.axes[i]) add_family(origin, axes[i], 0, parms.number, interval);
                break;
            case CSAO_PARM_s::parallel:
                add_family(origin, normal, parms.offset, parms.number, interval);
                break;
            case CSAO_PARM_s::along_curve:
                add_across(interval ? 0 : 0.5, parms.offset, parms.number, interval,
                           parms.is_projected ? unit(to_zelt(parms.project_normal)) : Vec3());
                break;
            case CSAO_PARM_s::isoparametric: {
                MSAO_PARM_s grid{.counts = {parms.uv[0] ? parms.number : 0, parms.uv[1] ? parms.number : 0},
                                 .locked = {interval > 0, interval > 0},
                                 .intervals = {interval, interval}};
                grid.grid_type = MSAO_PARM_s::along_u_and_v;
                grid.vertices[0] = {0, 0}, grid.vertices[2] = {100, 100};
                add_parameters(grid);
                break;
            }
            case CSAO_PARM_s::radial:
                add_radial(parms, interval);
                break;
            default:
                break;
        }
    }
    // Without a given place, the planes are spread over the targets wherever their anchor lies.
    void add_family(Vec3 origin, Vec3 normal, double offset, int number, double interval) {
        const double middle = interval ? 0 : ask_reach(m_faces, origin, normal).middle();
        add_planes(origin, normal, middle + offset, number, interval);
    }

    void add_radial(const CSAO_PARM_s& parms, double interval) {
        const Vec3 axis = unit(to_zelt(parms.rotation_vector)), point = to_zelt(parms.rotation_point);
        const Vec3 from = to_zelt(parms.start) - point;
        add_turning(point, axis, from - dot(from, axis) * axis, parms.offset, parms.number, interval);
    }
    // Planes that hold an axis, over half a turn.
    void add_turning(Vec3 point, Vec3 axis, Vec3 start, double first, int number, double interval) {
        if (length(axis) == 0) return;
        const bool is_steep = std::abs(axis.x) > 0.9;
        const Vec3 other = cross(axis, is_steep ? Vec3{0, 1, 0} : Vec3{1, 0, 0});
        const Vec3 x = unit(length(start) > VEC3_length_tolerance ? start : other), y = cross(axis, x);
        const int count =
            std::min({number, most_sections, interval > 0 ? static_cast<int>(std::ceil(180 / interval)) : number});
        for (int i = 0; i < count; ++i) {
            const double angle = (first + i * (interval > 0 ? interval : 180. / count)) * degree;
            m_sections.push_back({across(point, std::cos(angle) * y - std::sin(angle) * x)});
        }
    }

    void add_old(const SSAO_PARM_s& parms) {
        const auto [low, high, step] = SSAO_ask_spread(m_analysis);
        if (parms.type == SSAO_PARM_s::parallel) {
            const double base = low < high ? parms.position : low;  // a flat face shows its boundary
            add_planes(to_zelt(parms.plane_point), unit(to_zelt(parms.plane_normal)), base, 1, step);
        } else if (parms.type == SSAO_PARM_s::radial) {
            add_turning(to_zelt(parms.axis_point), unit(to_zelt(parms.axis_direction)), {}, parms.position,
                        parms.density, 0);
        } else {
            add_across(0, parms.position, 1, step, {});
        }
    }

    const AO& m_analysis;
    const std::vector<const RM_entity*> m_faces;
    std::vector<Section> m_sections;
    bool m_is_cut_short = false;
};

}  // namespace

std::vector<AO_tracks_t> AO_ask_sections(const AO& analysis) { return Sections(analysis).ask(); }

std::optional<Zelt::Track> AO_ask_profile(const AO& analysis) {
    const auto profile = ask_profile(analysis.GetGuides());
    return profile ? std::optional(*profile) : std::nullopt;
}

SSAO_spread_s SSAO_ask_spread(const AO& old_section) {
    const auto parms = old_section.GetParms<SSAO_PARM_s>();
    const int count = std::clamp(parms.density, 1, most_sections);
    if (parms.type == SSAO_PARM_s::radial) return {-90, 90, 180. / count};
    SSAO_spread_s spread;
    if (parms.type == SSAO_PARM_s::parallel) {
        const Reach reach = ask_reach(AO_ask_faces(old_section.GetTargets()), to_zelt(parms.plane_point),
                                      unit(to_zelt(parms.plane_normal)));
        if (!reach.is_empty()) spread = {reach.low, reach.size() > VEC3_length_tolerance ? reach.high : reach.low};
    } else if (const auto profile = ask_profile(old_section.GetGuides())) {
        spread.high = profile->length;
    }
    if (count > 1) spread.step = (spread.high - spread.low) / (count - 1);
    return spread;
}

bool AO_is_profile(const std::vector<tag_t>& curves) {
    std::vector<RM_entity*> entities;
    for (const tag_t curve : curves) {
        entities.push_back(PART_ask_shown<RM_entity>(curve));
        if (!entities.back()) return false;
    }
    return static_cast<bool>(ask_profile(entities));
}

std::vector<tag_t> AO_create_section_curves(const AO& analysis) {
    std::vector<tag_t> curves;
    for (const AO_tracks_t& line : AO_ask_sections(analysis))
        for (const Zelt::Track& track : line)
            if (const auto shape = Zelt::curve_of(track))
                if (const RM_entity* curve = RM_create_entity(analysis.GetPart()->tag(), *shape))
                    curves.push_back(curve->tag());
    return curves;
}

// ---- Size ----
// Meshes tell which face reaches farthest; how far is asked of the face itself.
static Reach ask_true_reach(const std::vector<const RM_entity*>& faces, Vec3 axis) {
    Reach reach;
    const RM_entity *lowest = nullptr, *highest = nullptr;
    for (const RM_entity* face : faces) {
        const Reach its = ask_reach({face}, {}, axis);
        if (its.is_empty()) continue;
        if (its.low < reach.low) lowest = face;
        if (its.high > reach.high) highest = face;
        reach.add(its.low), reach.add(its.high);
    }
    if (reach.is_empty()) return reach;
    if (const auto box = Zelt::box(lowest->GetShape())) reach.low = dot(box->a, axis);
    if (const auto box = Zelt::box(highest->GetShape())) reach.high = dot(box->b, axis);
    return reach;
}

MSAO_size_s MSAO_calc_plane_n_size(bool is_parallel, const std::vector<tag_t>& targets, Plane* plane) {
    std::vector<RM_entity*> entities;
    for (const tag_t target : targets)
        if (auto* entity = PART_ask_shown<RM_entity>(target)) entities.push_back(entity);
    const std::vector<const RM_entity*> faces = AO_ask_faces(entities);
    constexpr Vec3 axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    Reach reaches[3];
    for (int i = 0; i < 3; ++i) reaches[i] = ask_true_reach(faces, axes[i]);
    MSAO_size_s size;
    if (reaches[0].is_empty()) return size;
    int normal = 2;
    constexpr double clearly = 0.999;
    if (!is_parallel)
        for (const int i : {1, 0})
            if (reaches[i].size() < clearly * reaches[normal].size()) normal = i;
    const int x = (normal + 1) % 3, y = (normal + 2) % 3;
    const auto direction = [&](int i) { return Math::to_vector(axes[i]); };
    *plane = {{reaches[0].middle(), reaches[1].middle(), reaches[2].middle()}, direction(x), direction(y)};
    size.width = reaches[x].size();
    size.height = reaches[y].size();
    for (int i = 0; i < 3; ++i) {
        size.lower[i] = reaches[(normal + 1 + i) % 3].low;
        size.upper[i] = reaches[(normal + 1 + i) % 3].high;
    }
    return size;
}

// ---- What is shown ----
static RM_figure_s draw_grid(const AO& analysis) {
    const auto parms = analysis.GetParms<MSAO_PARM_s>();
    AO_needles_s needles = AO_ask_needles(analysis, OBJ_msao);
    needles.shown = parms.shows_combs;
    needles.scale = parms.is_scale_automatic ? 0 : parms.scale;
    needles.density = parms.density;
    needles.measure = parms.is_by_curvature ? AO_by_curvature : AO_by_radius;
    needles.is_logarithmic = !parms.is_scale_linear;
    if (parms.is_along_normal) needles.side = parms.is_outside ? AO_needles_s::out_of_body : AO_needles_s::into_body;
    needles.shows_peaks = parms.shows_peaks;
    needles.shows_inflections = parms.shows_inflections;
    needles.shows_length = parms.shows_length;
    // The greatest radius is where the curvature is least.
    needles.shows_greatest =
        (parms.shows_curvature && parms.shows_greatest_curvature) || (parms.shows_radius && parms.shows_least_radius);
    needles.shows_least =
        (parms.shows_curvature && parms.shows_least_curvature) || (parms.shows_radius && parms.shows_greatest_radius);
    needles.label = parms.shows_radius && !parms.shows_curvature ? AO_label_radius : AO_label_curvature;
    return Sections(analysis).draw(needles);
}

static RM_figure_s draw_sections(const AO& analysis) {
    const auto parms = analysis.GetParms<CSAO_PARM_s>();
    AO_needles_s needles = AO_ask_needles(analysis, OBJ_msao, parms);
    needles.shows_peaks = parms.shows_peaks;
    needles.shows_inflections = parms.shows_inflections;
    needles.shows_length = parms.shows_length;
    return Sections(analysis).draw(needles);
}

static RM_figure_s draw_old(const AO& analysis) {
    AO_needles_s needles = AO_ask_needles(analysis, OBJ_msao);
    needles.shown = false;
    return Sections(analysis).draw(needles);
}

static const AO_drawing grid{AO_grid, draw_grid}, sections{AO_section, draw_sections}, old{AO_old_section, draw_old};
