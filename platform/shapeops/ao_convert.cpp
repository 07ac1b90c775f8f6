// From one kind of sections to another.
#include <algorithm>
#include <cmath>

#include "corebase/tags_of.h"
#include "modelaid/looks.h"
#include "numerix/vec3.h"
#include "shapeops/ao.h"

using namespace QDS;
using Math::Vector3;

// Replaces an analysis by one of another kind over the same targets. The former one is only read,
// so it is still there afterwards. Null if the targets can't be analysed with these settings.
template <class Parms> static AO* make_like(const AO& former, const Parms& parms) {
    AO* analysis = AO::Create(OM_tags_of(former.GetTargets()), parms);
    if (!analysis) return nullptr;
    analysis->SetGuides(OM_tags_of(former.GetGuides()));
    // Create knows nothing of the ground, so the settings are given again together with its tag.
    analysis->SetParms(parms, OM_ask_object_tag(former.GetGround()));
    analysis->SetLayer(former.GetLayer());
    analysis->SetBlanked(former.IsBlanked());
    LOOK_copy(former, analysis);
    return analysis;
}

AO* MSAOFactory::from_struct(const std::vector<tag_t>& targets, const MSAO_PARM_s& parms) {
    return AO::Create(targets, parms);
}

// The result has x across y equal to the unit normal, which from_ssao uses to move the origin
// along it. The normal must not be zero.
static MSAO_PARM_s::Plane plane_across(const Math::Point3& point, Vector3 normal) {
    VEC3_unitize(normal);
    // The helper axis must not be nearly parallel to the normal, or the product would be too short
    // to unitize. For the normal (0, 0, 1), x becomes (0, 1, 0) and y (-1, 0, 0).
    Vector3 x = VEC3_cross(normal, std::abs(normal.x) > 0.9 ? Vector3{0, 1, 0} : Vector3{1, 0, 0});
    VEC3_unitize(x);
    return {point, x, VEC3_cross(normal, x)};
}

AO* MSAOFactory::from_ssao(const AO* old) {
    if (!old || old->GetKind() != AO_old_section) return nullptr;
    constexpr int most = 200;
    const auto from = old->GetParms<SSAO_PARM_s>();
    const int count = std::min(from.density, most);
    const auto [low, high, step] = SSAO_ask_spread(*old);
    MSAO_PARM_s to;
    if (from.type == SSAO_PARM_s::parallel) {
        to.plane = plane_across(from.plane_point, from.plane_normal);
        // The first plane stands at the position along the normal, or at the low end if the spread
        // is empty.
        to.plane.origin = to.plane.origin + (low < high ? from.position : low) * VEC3_cross(to.plane.x, to.plane.y);
        to.families[0] = false;
        to.families[2] = true;
        to.by_number[2] = step == 0;
        to.counts[0] = 0;
        // Only a positive step gives several planes; otherwise one remains, whatever the density.
        to.counts[2] = step > 0 ? count : 1;
        to.intervals[2] = step;
    } else if (from.type == SSAO_PARM_s::radial) {
        to.grid_type = MSAO_PARM_s::full_circle;
        to.plane = plane_across(from.axis_point, from.axis_direction);
        to.angles[0] = from.position;
        to.angles[1] = from.position + 360;
        // A density of 30 gives 60 here, and one of 150 stops at 200.
        to.counts[0] = std::min(2 * count, most);  // to both sides of the axis
    } else {
        to.grid_type = MSAO_PARM_s::across_curve_itself;
        to.vertices[0] = {0, 0}, to.vertices[1] = {100, 0};
        // The anchor is on a scale from 0 to 100: position 10 of 40 becomes 25. Without an extent
        // it goes to the middle, which also avoids dividing by zero.
        to.anchor = {high > 0 ? 100 * from.position / high : 50, 0};
        to.counts[0] = count;
        to.locked[0] = step > 0;
        to.intervals[0] = step;
    }
    return make_like(*old, to);
}

// The result has one number and one spacing for all its directions, so a grid whose used
// directions differ in either gives null, as does one made by other methods than these two.
AO* ModlAO::CreateSectionAOFromMSAO(const AO* grid) {
    if (!grid || grid->GetKind() != AO_grid) return nullptr;
    const auto from = grid->GetParms<MSAO_PARM_s>();
    const bool is_isoparametric = from.ask_method() == MSAO_PARM_s::isoparametric;
    if (!is_isoparametric && from.ask_method() != MSAO_PARM_s::parallel) return nullptr;

    CSAO_PARM_s to;
    const bool is_used[] = {is_isoparametric ? from.grid_type != MSAO_PARM_s::only_v : from.families[0],
                            is_isoparametric ? from.grid_type != MSAO_PARM_s::only_u : from.families[1],
                            !is_isoparametric && from.families[2]};
    // With no direction used, find returns the end of the array, which is index 3.
    const int first = static_cast<int>(std::ranges::find(is_used, true) - is_used);
    if (first == 3) return nullptr;
    // An interval that isn't in force counts as 0, so that a leftover value neither makes
    // directions differ nor turns on spacing.
    const auto interval = [&](int i) {
        const bool has_interval = is_isoparametric ? from.locked[i] : !from.by_number[i];
        return has_interval ? from.intervals[i] : 0;
    };
    for (int i = first; i < 3; ++i)
        if (is_used[i] && !is_isoparametric && from.has_number_and_interval(i)) return nullptr;
    for (int i = first + 1; i < 3; ++i)
        if (is_used[i] && (from.counts[i] != from.counts[first] || interval(i) != interval(first))) return nullptr;
    to.number = from.counts[first];
    to.spacing = interval(first);
    to.is_by_spacing = to.spacing > 0;
    to.is_by_number = !to.is_by_spacing;
    if (is_isoparametric) {
        const auto& [low, unused, high, unused_too] = from.vertices;
        const auto& [u, v] = from.anchor;
        // Only a grid over the whole face can be expressed. The comparison is exact: anchor 50
        // with corners at -50 and 50 passes, a corner at 49.9 doesn't.
        if (u + low.u != 0 || v + low.v != 0 || u + high.u != 100 || v + high.v != 100) return nullptr;
        to.alignment = CSAO_PARM_s::isoparametric;
        std::copy_n(is_used, 2, to.uv);
    } else {
        to.alignment = CSAO_PARM_s::along_axes;
        std::copy_n(is_used, 3, to.axes);
        // The grid's anchor is in coordinates of its plane; here it becomes a point in space.
        to.anchor = from.plane.origin + from.anchor.u * from.plane.x + from.anchor.v * from.plane.y;
        to.anchor_x = from.plane.x;
        to.anchor_y = from.plane.y;
    }
    to.shows_combs = from.shows_combs;
    to.is_scale_automatic = from.is_scale_automatic || from.scale <= 0;
    to.scale = from.scale;
    to.density = from.density;
    to.label = from.shows_radius && !from.shows_curvature ? AO_label_radius : AO_label_curvature;
    // Radius is the inverse of curvature, so the least radius marks the greatest curvature, and
    // the other way round below.
    to.shows_greatest =
        (from.shows_curvature && from.shows_greatest_curvature) || (from.shows_radius && from.shows_least_radius);
    to.shows_least =
        (from.shows_curvature && from.shows_least_curvature) || (from.shows_radius && from.shows_greatest_radius);
    to.shows_peaks = from.shows_peaks;
    to.shows_inflections = from.shows_inflections;
    to.shows_length = from.shows_length;
    to.needle_direction = from.is_along_normal;
    to.measure = from.is_by_curvature ? AO_by_curvature : AO_by_radius;
    to.scaling = !from.is_scale_linear;
    return make_like(*grid, to);
}
