/*
 * Follows curves or edges from end to end, and lets the user pick a chain of edges by its start
 * and end. The constructor files the ends of all candidates under a sortable key, and each call of
 * next looks up those near the current end and steps onto the one that carries on straightest. The
 * walk stops where it began or where nothing fits.
 */
#include "widgetry/sel_chain.h"

#include "modelaid/neighbours.h"
#include "modelstore/solid.h"
#include "numerix/acom.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/sel_legacy.h"

using namespace QDS;

static std::vector<tag_t> ask_candidates(tag_t start) {
    if (const tag_t body = es7009(start)) return pxgted({body});
    std::vector<tag_t> curves;
    if (const auto* prototype = PART_ask_shown<RM_entity>(start))
        for (const RM_entity* entity : RM_ask_entities_of_part(prototype->GetPart()->tag()))
            if (RM_is_curve_type(entity->GetType()) && entity->IsSelectable())
                curves.push_back(PX_ask_beside(start, entity->tag()));
    return curves;
}

// Points within the tolerance have keys within the tolerance, as the direction has length 1. The
// reverse doesn't hold, so next has to measure the distance as well.
static double ask_key(const Math::Point3& point) {
    constexpr Math::Vector3 askew{0.48, 0.6, 0.64};  // of length 1; few models line their points up across it
    return VEC3_dot(point - Math::Point3(), askew);
}

static int other_end(int end) { return end == EM_start ? EM_end : EM_start; }

SEL_chain::SEL_chain(tag_t start, int end, double tolerance, bool only_in_work_plane)
    : m_walked{start},
      m_curve(start),
      m_end(end),
      m_beginning(em23(start, other_end(end)).point),
      m_tolerance(tolerance),
      m_only_in_work_plane(only_in_work_plane) {
    for (const tag_t curve : ask_candidates(start))
        for (const int its_end : {EM_start, EM_end}) {
            const EM_end_s place = em23(curve, its_end);
            m_joints.emplace(ask_key(place.point), Joint{curve, its_end, place});
        }
}

bool SEL_chain::next() {
    const EM_end_s here = em23(m_curve, m_end);
    // The chain has closed. This also stops a start curve that is closed in itself.
    if (VEC3_mag(here.point - m_beginning) <= m_tolerance) return false;
    // The outward directions oppose each other where the joint is straight, so the smallest
    // product wins.
    const auto turn = [&](const Joint& joint) { return VEC3_dot(joint.place.outwards, here.outwards); };
    const double key = ask_key(here.point);
    const Joint* best = nullptr;
    for (auto near = m_joints.lower_bound(key - m_tolerance); near != m_joints.upper_bound(key + m_tolerance); ++near) {
        const Joint& joint = near->second;
        if (m_walked.contains(joint.curve) || VEC3_mag(joint.place.point - here.point) > m_tolerance) continue;
        if ((!best || turn(joint) < turn(*best)) && (!m_only_in_work_plane || em19(joint.curve))) best = &joint;
    }
    if (!best) return false;
    m_walked.insert(m_curve = best->curve);
    // The curve was entered at the end that was found, so the walk leaves by the other.
    m_end = other_end(best->end);
    return true;
}

void sel_ftn_select_chain_edges(const C_MSG_PTR& cue, int options, int* response, std::vector<tag_t>* edges) {
    const SEL_saved_mask saved;
    b120();
    b1271(SEL_edges);
    edges->clear();
    const std::vector<tag_t> lit = DSS_HILT_ask_highlighted();
    const auto pick = [&](const char* prompt, int more) {
        return gt1052(gt250(cue, C_MSG_make(prompt)), {}, (options & ~GT_offer_ok) | more);
    };
    SEL_pick_s first, last;
    // Back at the second prompt returns to the first; back at the first ends the loop. OK is
    // offered only at the second.
    do {
        first = pick("Select Chain Start", 0);
        last = first.response == RESPONSE_GIVEN ? pick("Select Chain End", GT_offer_ok) : first;
        gt310s({first.object.tag, last.object.tag});
        gt311s(lit);
    } while (first.response == RESPONSE_GIVEN && last.response == RESPONSE_BACK);
    *response = last.response == RESPONSE_OK ? RESPONSE_GIVEN : last.response;
    if (*response != RESPONSE_GIVEN) return;

    SEL_chain chain(first.object.tag, em21(first.object.tag, first.object.point), acom.chain_tolerance, false);
    // Both picked edges are included. If the walk never meets the last one, the whole chain is
    // returned.
    do { edges->push_back(chain.curve()); } while (chain.curve() != last.object.tag && chain.next());
}
