// Chains: curves, or edges of one body, that follow each other end to end.
#pragma once
#include <unordered_set>

#include "corebase/c_msg.h"
#include "tracer/joints.h"

// A walk that leaves its first curve at one end. At a fork it goes on straightest. It takes no curve twice,
// and ends where it comes back to its beginning.
class SEL_chain {
public:
    SEL_chain(tag_t start, int end, bool only_in_work_plane);
    tag_t curve() const { return m_curve; }
    int end() const { return m_end; }  // at which it leaves that curve
    bool next();                       // false where the chain ends

private:
    EM_joints m_joints;
    std::unordered_set<tag_t> m_walked;
    tag_t m_curve;
    int m_end;
    const QDS::Math::Point3 m_beginning;
    const double m_tolerance;
    const bool m_only_in_work_plane;
};
inline bool sel_ftn_next_in_chain(SEL_chain* chain) { return chain->next(); }

// The user picks the first edge, near the end to leave by, and the last; or OK for as far as the chain goes. The edges
// are not highlighted.
void sel_ftn_select_chain_edges(const C_MSG_PTR& cue, int options, int* response, std::vector<tag_t>* edges);
