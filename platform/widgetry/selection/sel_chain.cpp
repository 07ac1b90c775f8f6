/*
 * Follows curves from joint to joint, and lets the user mark out a chain of edges by picking its
 * ends. A step looks up the joints where the walk now stands, chooses one, and moves on to the
 * other end of that curve. The picking function starts such a walk from the first edge and gathers
 * edges until it meets the last or the walk can go no further.
 */
#include "widgetry/selection/sel_chain.h"

#include "modelstore/context.h"
#include "modelstore/part_unit.h"
#include "numerix/acom.h"
#include "occtree/as_shown.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/selection/sel_legacy.h"

using namespace QDS;

static int other_end(int end) { return end == EM_start ? EM_end : EM_start; }

SEL_chain::SEL_chain(tag_t start, int end, bool only_in_work_plane)
    : m_joints(start),
      m_walked{start},
      m_curve(start),
      m_end(end),
      m_beginning(em23(start, other_end(end)).point),
      m_tolerance(acom.chain_tolerance / PART_ask_millimetres(CONTEXT_ask_root_part())),
      m_only_in_work_plane(only_in_work_plane) {}

bool SEL_chain::next() {
    const EM_end_s here = em23(m_curve, m_end);
    // A first curve that is closed in itself stops here at once, so the chain is that one curve.
    if (VEC3_mag(here.point - m_beginning) <= m_tolerance) return false;
    // Both directions point out of their curves, so the smallest product is the straightest way
    // on: with unit vectors, -1 is straight ahead and 0 a right angle.
    const auto turn = [&](const EM_joint_s& joint) { return VEC3_dot(joint.place.outwards, here.outwards); };
    std::optional<EM_joint_s> best;
    for (const EM_joint_s& joint : m_joints.at(here.point, m_tolerance))
        if (!m_walked.contains(joint.curve) && (!best || turn(joint) < turn(*best)) &&
            (!m_only_in_work_plane || em19(joint.curve)))
            best = joint;
    if (!best) return false;
    m_walked.insert(m_curve = best->curve);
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
    // Back at the second prompt returns to the first. Any other answer but a pick at the first
    // prompt is copied to last and so becomes the response.
    do {
        first = pick("Select Chain Start", 0);
        last = first.response == RESPONSE_GIVEN ? pick("Select Chain End", GT_offer_ok) : first;
        gt310s({first.object.tag, last.object.tag});
        gt311s(lit);
    } while (first.response == RESPONSE_GIVEN && last.response == RESPONSE_BACK);
    *response = last.response == RESPONSE_OK ? RESPONSE_GIVEN : last.response;
    if (*response != RESPONSE_GIVEN) return;

    SEL_chain chain(first.object.tag, em21(first.object.tag, first.object.point), false);
    // The edge is stored before the walk moves on, so picking the same edge twice gives a list of
    // one.
    do { edges->push_back(chain.curve()); } while (!OCC_is_same_object(chain.curve(), last.object.tag) && chain.next());
}
