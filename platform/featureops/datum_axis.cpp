#include "featureops/datum_axis.h"

#include <cmath>

#include "corebase/error.h"
#include "featurecore/delete_cm.h"
#include "featureops/directions.h"
#include "featureops/history.h"
#include "numerix/to_zelt.h"
#include "tracer/datum_vectors.h"
#include "zelt/face_facts.h"
#include "zelt/snaps.h"

using namespace QDS;
using Zelt::Frame, Zelt::Result, Zelt::Vec3;

static const OM::Class<DATUM_following_axis, MODL_feature> axis_class{"QDS::DATUM_following_axis", "QDS::DATUM", 1};

static Vec3 unit(Vec3 along) { return 1 / length(along) * along; }
static Vec3 across(Vec3 along) {
    constexpr double steep = 0.9;
    return unit(cross(std::abs(along.z) > steep ? Vec3{1, 0, 0} : Vec3{0, 0, 1}, along));
}

// With x along a curve, and y to its centre of curvature; a datum has its own, and so has a face around an axis.
static Result<Frame> ask_frame(const RM_entity* base, const Zelt::Shape& path, double share) {
    const Result<Zelt::Form> form = Zelt::form(path);
    if (!form || form->endless) return {form->at, form.error};
    if (const auto place = Zelt::place_on_axis(*form)) {
        if (!MODL_is_axis_turned(base)) return {*place, {}};
        return {{place->origin, place->x, -1 * place->y, -1 * place->z}, {}};
    }
    const Result<Zelt::Spot> spot = Zelt::evaluate(path, std::lerp(form->u0, form->u1, share));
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
    const tag_t part = base->GetPart()->tag();
    auto* axis = OM_create_object<DATUM_following_axis>();
    const std::string number = std::to_string(MODL_feature_names(part).next_number());
    axis->InitCreate(part, "Datum Axis", ("Datum Axis(" + number + ")").c_str());
    for (const RM_entity* one : {base, target})
        if (FEATURE_RECORD* maker = one ? frec_by_eid(one->tag()) : nullptr) axis->AddParent(maker);
    axis->m_base = TAG_ask<RM_entity>(base->tag());
    axis->m_target = TAG_ask<RM_entity>(OM_ask_object_tag(target));
    axis->m_has_target = target != nullptr;
    DATUM_start_s start;
    start.count = POINT_ask_count(base->tag());
    if (!start.count) start.into_wall = POINT_leads_into_wall(base->tag());
    axis->m_start = start;
    const Result<Frame> frame = axis->begin_at(point, direction);
    *reason = frame.error.text;
    if (!frame) return nullptr;

    const Result<Frame> place = axis->FindPlace([axis](const RM_entity* one) { return MODL_ask_followed(*axis, one); });
    *reason = place.error.text;
    if (!place) return nullptr;
    axis->m_given = MODL_given_s{.revision = 1, .place = *place};
    const int error = MODL_build_now(axis);
    if (error) *reason = ERROR_decode(error);
    return error ? nullptr : axis;
}

Zelt::Shape DATUM_following_axis::ask_path(const Zelt::Shape& base) const {
    Zelt::Shape path;
    SO_try([&] { path = POINT_ask_path(m_base->tag(), m_start->into_wall, m_start->count, base); });
    return path;
}
Result<Frame> DATUM_following_axis::begin_at(Vec3 point, Vec3 direction) {
    const Zelt::Shape path = ask_path(MODL_ask_followed(*this, m_base));
    const double share = ask_share(path, point);
    const Result<Frame> frame = ask_frame(m_base, path, share);
    if (!frame) return frame;
    DATUM_start_s start = m_start;
    start.share = share;
    start.direction = {dot(direction, frame->x), dot(direction, frame->y), dot(direction, frame->z)};
    m_start = start;
    return frame;
}

Result<Frame> DATUM_following_axis::FindPlace(const ShapeOf& shape_of) const {
    const Zelt::Shape base = shape_of(m_base), target = m_has_target ? shape_of(m_target) : nullptr;
    if (!base || (m_has_target && !target)) return {{}, {Zelt::nothing_there, ""}};
    const Result<Frame> frame = ask_frame(m_base, ask_path(base), m_start->share);
    if (!frame) return frame;
    const Vec3 start = frame->origin, local = m_start->direction;
    Vec3 along = local.x * frame->x + local.y * frame->y + local.z * frame->z;
    if (target) {
        const auto way = DATUM_ask_proj_onto(target, Math::to_point(start));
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
    m_given = MODL_given_s{.revision = original.GetGiven()->revision,
                           .place = MODL_placed(MODL_ask_last_place(original), to)};
    return 0;
}

// A copied datum may lie otherwise to its own axes, which the direction counts from: then the axis stays where it is.
void DATUM_following_axis::FollowCopies(const MODL_feature& original, const CopyOf& copy_of) {
    const auto& axis = static_cast<const DATUM_following_axis&>(original);
    const Result<Zelt::Form> form = Zelt::form(axis.m_base ? axis.m_base->GetShape() : nullptr);
    if (!form || form->endless) return;
    m_base = copy_of(axis.m_base);
    m_target = copy_of(axis.m_target);
    m_has_target = axis.m_has_target.get();
    m_start = axis.m_start.get();
}
