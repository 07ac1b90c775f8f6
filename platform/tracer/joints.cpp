#include "tracer/joints.h"

#include <unordered_set>

#include "modelaid/neighbours.h"
#include "modelstore/solid.h"

using namespace QDS;

static std::vector<tag_t> ask_candidates(tag_t of, const std::vector<tag_t>& also) {
    if (const tag_t body = es7009(of)) return pxgted({body});
    std::unordered_set<const RM_entity*> though_hidden;
    for (const tag_t curve : also) though_hidden.insert(PART_ask_shown<RM_entity>(curve));
    std::vector<tag_t> curves;
    if (const auto* prototype = PART_ask_shown<RM_entity>(of))
        for (const RM_entity* entity : RM_ask_entities_of_part(prototype->GetPart()->tag()))
            if (RM_is_curve_type(entity->GetType()) && (entity->IsSelectable() || though_hidden.contains(entity)))
                curves.push_back(PX_ask_beside(of, entity->tag()));
    return curves;
}

static double ask_key(const Math::Point3& point) {
    constexpr Math::Vector3 askew{0.48, 0.6, 0.64};  // of length 1; few models line their points up across it
    return VEC3_dot(point - Math::Point3(), askew);
}

EM_joints::EM_joints(tag_t of, const std::vector<tag_t>& also) {
    for (const tag_t curve : ask_candidates(of, also))
        for (const int end : {EM_start, EM_end}) {
            const EM_end_s place = em23(curve, end);
            m_joints.emplace(ask_key(place.point), EM_joint_s{curve, end, place});
        }
}

std::vector<EM_joint_s> EM_joints::at(const Math::Point3& point, double tolerance) const {
    std::vector<EM_joint_s> found;
    const double key = ask_key(point);
    for (auto near = m_joints.lower_bound(key - tolerance); near != m_joints.upper_bound(key + tolerance); ++near)
        if (VEC3_mag(near->second.place.point - point) <= tolerance) found.push_back(near->second);
    return found;
}
