// Bosses that have grown together share one face, which is called after the oldest. What was put there goes with one of
// them only as far as all do. One that has come there later doesn't count. It is the same with holes of one depth.
#include <algorithm>

#include "featureops/placement.h"
#include "numerix/to_zelt.h"
#include "zelt/bounds.h"

using namespace QDS;

constexpr double tolerance = 1e-6;

static bool is_on(const Zelt::Body& body, const Math::Point3& spot) {
    const Zelt::Vec3 at = Math::to_zelt(spot);
    const Zelt::Result<Zelt::Ruler> box = Zelt::loose_box(body.shape);
    const auto is_within = [&](double Zelt::Vec3::*along) {
        return at.*along > box->a.*along - tolerance && at.*along < box->b.*along + tolerance;
    };
    if (!box || !is_within(&Zelt::Vec3::x) || !is_within(&Zelt::Vec3::y) || !is_within(&Zelt::Vec3::z)) return false;
    const Zelt::Shape point = *Zelt::point(at);
    return std::ranges::any_of(body.faces, [&](const Zelt::Element& face) {
        const Zelt::Result<Zelt::Ruler> gap = Zelt::distance(point, face.shape);
        return gap && Zelt::length(gap->b - gap->a) < tolerance;
    });
}

// On the boss as it is now, which may have become higher. A groove stands on no plane.
static Math::Point3 lift(const Math::Point3& spot, const MODL_step& boss, const std::string& top) {
    const Zelt::Shape face = boss.body ? Zelt::shape_of(*boss.body, top) : nullptr;
    if (!face || Zelt::form(face)->kind != Zelt::a_plane) return spot;
    const Zelt::Frame plane = Zelt::form(face)->at;
    const Zelt::Vec3 at = Math::to_zelt(spot);
    return Math::to_point(at - dot(at - plane.origin, plane.z) * plane.z);
}

// Where it has gone neither with its boss nor, left by that, with what is below, it was put elsewhere.
void MODL_placement::forget_bosses(MODL_feature* feature) {
    const MODL_feature* boss = feature->m_bosses->empty() ? nullptr : ask_boss(feature);
    const auto has_gone_with = [&](const MODL_feature* one) {
        if (!one) return false;
        const Math::Transform now = start_now(feature);
        const Math::Vector3 way = now.origin - start_now(one)(one->m_start->inverse()(feature->m_start->origin));
        return VEC3_mag(VEC3_cross(way, now.axes.z)) < tolerance;  // the boss may have become higher
    };
    if (boss && !has_gone_with(boss) && !has_gone_with(ask_carrying_feature(boss))) feature->m_bosses = {};
}

// As they stood before the running update, or after it, once their new places are kept.
void MODL_placement::note_bosses(MODL_feature* feature) {
    MODL_feature* boss = feature->m_says_place && !feature->IsSuppressed() ? ask_boss(feature) : nullptr;
    if (!boss || !feature->m_start->scale || std::ranges::count(feature->m_bosses.get(), boss->GetNumber())) return;
    std::vector<int> bosses{boss->GetNumber()};
    for (MODL_feature* other : OM_ask_referrers<MODL_feature>(feature->m_target, "target")) {
        if (other == boss || !FREC_earlier()(other, feature) || other->IsSuppressed() || !other->m_start->scale ||
            MODL_ask_rules(other).stands_on != MODL_on_face)
            continue;
        const Math::Point3 spot = start_now(other)(other->m_start->inverse()(feature->m_start->origin));
        const MODL_step &step = m_model.step_of(other), &own = m_model.step_of(boss);
        if (step.body && step.operation == own.operation && is_on(*step.body, lift(spot, own, ask_face_below(feature))))
            bosses.push_back(other->GetNumber());
    }
    feature->m_bosses = bosses;
}

// How far its boss goes without it.
Math::Vector3 MODL_placement::ask_left(MODL_feature* feature) {
    MODL_feature *boss = ask_boss(feature), *below = boss ? ask_carrying_feature(boss) : nullptr;
    if (!below || !below->m_start->scale || !boss->m_start->scale) return {};
    const Math::Transform ground = start_now(below)(below->m_start->inverse());
    const auto way_of = [&](const MODL_feature* one) { return start_now(one).origin - ground(one->m_start->origin); };
    const Math::Vector3 way = way_of(boss);
    if (VEC3_mag(way) < tolerance) return {};
    note_bosses(feature);  // of an older file
    const Math::Point3 spot = lift(ground(feature->m_start->origin), m_model.step_of(boss), ask_face_below(feature));
    const auto holds = [&](MODL_feature* other) {
        if (!std::ranges::count(feature->m_bosses.get(), other->GetNumber()) || other->IsSuppressed()) return false;
        const MODL_step& step = m_model.step_of(other);
        return step.body && VEC3_mag(way_of(other) - way) > tolerance && is_on(*step.body, spot);
    };
    const bool is_held = std::ranges::any_of(OM_ask_referrers<MODL_feature>(feature->m_target, "target"), holds);
    return is_held ? way : Math::Vector3();
}
