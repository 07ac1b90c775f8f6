// The curvature of curves and edges.
#include <algorithm>
#include <cmath>

#include "numerix/to_zelt.h"
#include "shapeops/ao_draw.h"

using namespace QDS;
using Zelt::Track, Zelt::Vec3;

// ---- What can have it ----
static bool bends(const RM_entity& entity) {
    // Edges are subtypes of solids, so both type and subtype are asked. A straight line has no
    // curvature to show.
    const bool is_curve = RM_is_curve_type(entity.GetType());
    const bool is_edge = entity.GetType() == RM_solid && entity.GetSubtype() == RM_edge;
    return (is_curve || is_edge) && Zelt::form(entity.GetShape())->kind != Zelt::a_line;
}
// An existing curvature analysis is accepted as well as a curve or edge. Sleeping entities are
// refused before bends asks for their form.
bool IsInputValidForCAAO(tag_t object) {
    const auto* entity = PART_ask_shown<RM_entity>(object);
    if (!entity || entity->IsAsleep()) return false;
    const auto* analysis = dynamic_cast<const AO*>(entity);
    return analysis ? analysis->GetKind() == AO_curve_curvature : bends(*entity);
}

// Gives the first match among the analyses of the curve. With is_only_target, one that it shares
// with other targets is passed over.
tag_t IsCurveHasOldCaao(tag_t curve, bool is_only_target) {
    for (const tag_t tag : ModlAO::AskChildrenAOsOfObject(curve)) {
        const auto* analysis = TAG_ask<AO>(tag);
        if (analysis->GetKind() == AO_curve_curvature && (!is_only_target || analysis->GetTargets().size() == 1))
            return tag;
    }
    return NULL_TAG;
}

std::vector<tag_t> AskCrvsFromFeature(tag_t feature) {
    std::vector<tag_t> curves;
    for (const RM_entity* entity : RM_ask_entities_of_feature(feature))
        if (RM_is_curve_type(entity->GetType())) curves.push_back(entity->tag());
    return curves;
}

// From the nearest of many places on, along the true curve.
double AO_find_share(const Track& track, Vec3 point, Vec3 sight) {
    // Drops what lies along the sight, which must be a unit vector or zero; with zero, distances
    // are those in space.
    const auto flat = [&](Vec3 way) { return way - dot(way, sight) * sight; };
    // The samples find the right stretch of the curve, as the refinement alone could settle at a
    // place that is only locally nearest. Of equally near samples the first is kept.
    constexpr int samples = 100, refinements = 8;
    double best = 0, least = INFINITY;
    for (int i = 0; i <= samples; ++i) {
        const double share = double(i) / samples, distance = length(flat(track(share).point - point));
        if (distance < least) best = share, least = distance;
    }
    for (int i = 0; i < refinements; ++i) {
        const Track::Place place = track(best);
        const Vec3 along = flat(place.along);
        // How fast the place moves per share. On a track 200 long, seen at right angles, a point
        // 10 further ahead moves the share by 10 / 200 = 0.05.
        const double slope = dot(along, along) * track.length;
        // Where the curve runs along the sight the slope is 0 and the share stays. The clamp keeps
        // it from leaving the ends.
        if (slope > 0) best = std::clamp(best + dot(flat(point - place.point), along) / slope, 0., 1.);
    }
    return best;
}

// ---- What it draws ----
// As the curve looks along a direction.
static Track::Place project(Track::Place place, Vec3 direction) {
    // The direction must be a unit vector. Only the bend is changed in the end; point and tangent
    // stay those in space, so needles still stand on the true curve.
    const Vec3 along = place.along - dot(place.along, direction) * direction;
    const Vec3 bend = place.bend - dot(place.bend, direction) * direction;
    const double speed = length(along);
    if (speed < 1e-9) return {place.point, place.along, {}, place.normal};  // it runs towards the eye
    const Vec3 ahead = 1 / speed * along;
    // The part of the bend across the tangent, over the squared speed, is the curvature of the
    // flattened curve. Where a circle of radius r has its tangent shortened to half and its bend
    // in full view, this gives 4 / r, as at the sharp end of an ellipse.
    place.bend = 1 / (speed * speed) * (bend - dot(bend, ahead) * ahead);
    return place;
}

void AO_project(Track* track, const Math::Vector3& direction) {
    const Vec3 eye = Math::to_zelt(direction);
    // A zero direction leaves the track as it is. Otherwise the former function is kept inside the
    // new one, so each further call projects once more.
    if (length(eye) > 0)
        track->ask_place = [ask = track->ask_place, eye = 1 / length(eye) * eye](double share) {
            return project(ask(share), eye);
        };
}

std::vector<AO_tracks_t> AO_ask_curves(const AO& analysis) {
    if (analysis.GetKind() != AO_curve_curvature) return {};
    const auto parms = analysis.GetParms<CAAO_PARM_s>();
    // Equal ends stand for the whole curve.
    const bool is_part = parms.u_start != parms.u_end;
    std::vector<AO_tracks_t> lines;
    for (const RM_entity* curve : analysis.GetTargets()) {
        // The ends are percentages in either order: 80 and 20 give the part from 0.2 to 0.8.
        auto track = is_part ? Zelt::track(curve->GetShape(), std::min(parms.u_start, parms.u_end) / 100,
                                           std::max(parms.u_start, parms.u_end) / 100)
                             : Zelt::track(curve->GetShape());
        if (!track) continue;  // it sleeps
        if (parms.projection != CAAO_PARM_s::project_nothing) AO_project(&track.value, parms.projection_direction);
        lines.push_back({*std::move(track)});
    }
    return lines;
}

static RM_figure_s draw(const AO& analysis) {
    const auto parms = analysis.GetParms<CAAO_PARM_s>();
    const OBJ_PREFS_ao_data_s looks = OBJ_MOD_ask_ao_data_of(analysis.tag());
    // Five values from here on: colour and font of the needles, whether caps are shown, and their
    // colour and font.
    const int* look = &looks[OBJ_caao];
    const AO_needles_s needles{
        .shown = parms.shows_combs,
        .scale = parms.is_scale_automatic ? 0 : parms.scale,
        .density = parms.density > 0 ? parms.density : 50,
        .longest = parms.is_length_limited ? parms.longest_needle : 0,
        .measure = static_cast<AO_measure_e>(parms.measure),
        .side = parms.is_reversed ? AO_needles_s::towards_centre : AO_needles_s::away_from_centre,
        .shows_peaks = parms.shows_peaks,
        .shows_inflections = parms.shows_inflections,
        .shows_least = parms.shows_least,
        .shows_greatest = parms.shows_greatest,
        .label = static_cast<AO_label_e>(parms.label),
        .base = {.shown = false},  // the curve itself is there
        .needle = {true, look[0], look[1]},
        .cap = {look[2] != 0, look[3], look[4]}};
    return AO_draw_needles(AO_ask_curves(analysis), needles);
}
static const AO_drawing drawing{AO_curve_curvature, draw};
