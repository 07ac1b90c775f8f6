// Smart points: places that a measure remembers by what they were snapped to. Nobody sees or picks them.
#pragma once
#include "modelstore/part.h"
#include "numerix/vec3.h"

struct SO_point_rule_s {
    enum Kind { fixed, along, centre, at_parameters, crossing } kind = fixed;
    double u = 0, v = 0;        // shares, from 0 to 1: u of a curve's length, or both of the parameters' ranges
    QDS::Math::Point3 place{};  // in its part, when it was made; it chooses between crossings

    friend constexpr Kind last_of(Kind) { return crossing; }
    void fields(auto& archive) { archive(kind, u, v, place); }
};

class SO_point final : public PART_member {
public:
    static SO_point* Create(tag_t part, const SO_point_rule_s& rule, const std::vector<tag_t>& parents);
    std::string GetUserObjectName() const override { return "Point"; }
    const SO_point_rule_s& GetRule() const { return m_rule; }
    std::vector<Object*> GetParents() const { return m_parents.get(); }  // null where one was deleted

private:
    QDS::OM::Value<SO_point_rule_s> m_rule{1, "rule"};
    QDS::OM::RefArray<Object> m_parents{2, "parents"};
};
