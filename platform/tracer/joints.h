// Where the curves of a part, or the edges of a body, meet end to end.
#pragma once
#include <map>
#include <vector>

#include "tracer/em.h"

struct EM_joint_s {  // one end of a curve
    tag_t curve;
    int end;
    EM_end_s place;
};

class EM_joints {
public:
    // Of an edge, those of its body; of a curve, those that can be picked in its part, and these others though hidden.
    explicit EM_joints(tag_t of, const std::vector<tag_t>& also = {});
    std::vector<EM_joint_s> at(const QDS::Math::Point3& point, double tolerance) const;

private:
    std::multimap<double, EM_joint_s> m_joints;  // by how far they lie along one direction
};
