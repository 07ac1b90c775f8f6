#include "featureops/datum_axis.h"

#include <cmath>

#include "corebase/error.h"
#include "corebase/om_cast.h"
#include "featurecore/delete_cm.h"
#include "featureops/directions.h"
#include "featureops/history.h"
#include "modelstore/duc.h"
#include "modelstore/part_file.h"
#include "modelstore/unmodified.h"
#include "modelstore/update.h"
#include "modelstore/update_rounds.h"
#include "numerix/to_zelt.h"
#include "tracer/datum_vectors.h"
#include "zelt/face_facts.h"

using namespace QDS;
using Zelt::Frame, Zelt::Result, Zelt::Vec3;

static const OM::Class<DATUM_following_axis, MODL_feature> axis_class{"QDS::DATUM_following_axis", "QDS::DATUM", 1};

static Vec3 unit(Vec3 along) { return 1 / length(along) * along; }
static Vec3 across(Vec3 along) {
    constexpr double steep = 0.9;
    return unit(cross(std::abs(along.z) > steep ? Vec3{1, 0, 0} : Vec3{0, 0, 1}, along));
}

static Zelt::Shape ask_path(const RM_entity* base, const DATUM_start_s& start) {
    return POINT_ask_path(base->tag(), start.course);
}

// With x along a curve, and y to its centre of curvature; a datum has its own, and so has a face around an axis.
static Result<Frame> ask_frame(const RM_entity* base, const DATUM_start_s& start) {
    const Zelt::Shape path = ask_path(base, start);
    const Result<Zelt::Form> form = Zelt::form(path);
    if (!form || form->endless) return {form->at, form.error};
    if (const auto place = Zelt::place_on_axis(*form)) {
        if (!MODL_is_axis_turned(base)) return {*place, {}};
        return {{place->origin, place->x, -1 * place->y, -1 * place->z}, {}};
    }
    const Result<Zelt::Spot> spot = Zelt::evaluate(path, std::lerp(form->u0, form->u1, start.share));
    if (!spot) return {{}, spot.error};
    const Vec3 x = unit(spot->along_u), y = length(spot->normal) > 0 ? unit(spot->normal) : across(x);
    return {{spot->point, x, y, cross(x, y)}};
}

static double ask_share(const Zelt::Shape& path, Vec3 point) {
    const Result<Zelt::Form> form = Zelt::form(path);
    const Result<Zelt::Spot> spot = Zelt::project(path, point);
    return spot && !form->endless && form->u1 > form->u0 ? (spot->u - form->u0) / (form->u1 - form->u0) : 0;
}

DATUM_following_axis* DATUM_following_axis::Create(const RM_entity* base, Vec3 point, Vec3 direction,
                                                   const RM_entity* target, std::string* reason) {
    DATUM_start_s start;
    start.course = POINT_ask_course(base->tag());
    start.share = ask_share(ask_path(base, start), point);
    const Result<Frame> frame = ask_frame(base, start);
    *reason = frame.error.text;
    if (!frame) return nullptr;
    const tag_t part = base->GetPart()->tag();
    auto* axis = OM_create_object<DATUM_following_axis>();
    const std::string number = std::to_string(MODL_feature_names(part).next_number());
    axis->InitCreate(part, "Datum Axis", ("Datum Axis(" + number + ")").c_str());
    for (const RM_entity* one : {base, target})
        if (FEATURE_RECORD* maker = one ? frec_by_eid(one->tag()) : nullptr) axis->AddParent(maker);
    axis->m_base = TAG_ask<RM_entity>(base->tag());
    axis->m_target = TAG_ask<RM_entity>(OM_ask_object_tag(target));
    axis->m_has_target = target != nullptr;
    start.direction = {dot(direction, frame->x), dot(direction, frame->y), dot(direction, frame->z)};
    axis->m_start = start;

    const Result<Frame> place = axis->find_place();
    *reason = place.error.text;
    if (!place) return nullptr;
    axis->m_given = MODL_given_s{.revision = 1, .place = *place};
    const int error = MODL_build_now(axis);
    if (error) *reason = ERROR_decode(error);
    return error ? nullptr : axis;
}

Result<Frame> DATUM_following_axis::find_place() const {
    const Result<Frame> frame = ask_frame(m_base, m_start);
    if (!frame) return frame;
    const Vec3 start = frame->origin, local = m_start->direction;
    Vec3 along = local.x * frame->x + local.y * frame->y + local.z * frame->z;
    if (m_has_target) {
        const auto way = DATUM_ask_proj_onto(m_target->GetShape(), Math::to_point(start));
        if (!way) return {{}, {Zelt::nothing_there, "No direction leads there."}};
        along = Math::to_zelt(*way);
    }
    const Vec3 z = unit(along), x = across(z);
    return {{start, x, cross(z, x), z}};
}

std::vector<MODL_reference_s> DATUM_following_axis::GetReferences() const {
    std::vector<MODL_reference_s> references;
    if (m_base) references.push_back({"start", m_base});
    if (m_target) references.push_back({"target", m_target});
    return references;
}

int DATUM_following_axis::TakeGivenOf(const MODL_feature& original, const Frame& to) {
    const MODL_given_s* given = original.GetGiven();
    m_given = MODL_given_s{.revision = given->revision, .place = MODL_placed(given->place, to)};
    return 0;
}

static tag_t ask_copy_of_maker(tag_t maker, const MODL_follower::CopyOf& copy_of) {
    const auto made = RM_ask_entities_of_feature(maker);
    const RM_entity* copy = made.empty() ? nullptr : copy_of(made.front());
    return copy ? OM_ask_object_tag(copy->GetFeature()) : NULL_TAG;
}

// A copied datum may lie otherwise to its own axes, which the direction counts from: then the axis stays where it is.
void DATUM_following_axis::FollowCopies(const MODL_feature& original, const CopyOf& copy_of) {
    const auto& axis = static_cast<const DATUM_following_axis&>(original);
    const Result<Zelt::Form> form = Zelt::form(axis.m_base ? axis.m_base->GetShape() : nullptr);
    if (!form || form->endless) return;
    m_base = copy_of(axis.m_base);
    m_target = copy_of(axis.m_target);
    m_has_target = axis.m_has_target.get();
    DATUM_start_s start = axis.m_start;
    start.course.renumber(axis.m_base->tag(), [&](tag_t maker) { return ask_copy_of_maker(maker, copy_of); });
    m_start = start;
}

// ---- Following ----
void DATUM_following_axis::FollowCut() {
    DATUM_start_s start = m_start;
    if (m_base && POINT_follow_course(m_base->tag(), start.course)) m_start = start;
}

void DATUM_following_axis::Follow() {  // while one of the two is out of the model, it stays
    if (!m_base || m_base->IsAsleep() || (m_has_target && (!m_target || m_target->IsAsleep()))) return;
    constexpr double noise = 1e-9;
    FollowCut();
    const Result<Frame> place = find_place();
    const Frame& before = m_given->place;
    if (!place || length(place->origin - before.origin) + length(place->z - before.z) <= noise) return;
    m_given = MODL_given_s{.revision = m_given->revision + 1, .place = *place};
    UPDATE_allow_another_round(tag());
}

static int follow_bases(const std::vector<tag_t>& changed) {
    for (const tag_t tag : changed)
        if (const auto* entity = OM_cast_tag<RM_entity>(tag))
            for (const char* attribute : {"axis_base", "axis_target"})
                for (DATUM_following_axis* axis : OM_ask_referrers<DATUM_following_axis>(entity, attribute))
                    axis->Follow();
    return 0;
}
[[maybe_unused]] static const bool registered = (UPDATE_register_evaluator(UPDATE_datums, follow_bases), true);

// Later its cut may have gone, and another one would pass for it.
static void* complete_older_part(int, void* data, void*) {
    const auto* part = TAG_ask<PART_part>(*static_cast<const tag_t*>(data));
    if (!DUC_ask_waiting(part->tag()).empty()) return nullptr;
    for (DATUM_following_axis* axis : OM_ask_referrers<DATUM_following_axis>(part, "part")) {
        const PART_unmodified opening_is_no_change(axis->tag());
        axis->FollowCut();
    }
    return nullptr;
}
[[maybe_unused]] static const bool completes = (PART_add_open_part_cb(complete_older_part, nullptr), true);
