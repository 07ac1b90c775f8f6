// Before there were smart objects, a measure kept the places that it had snapped to in a class of their own. Files
// still hold those. Each opens as an internal point whose method is the rule that it was saved with.
#include <algorithm>
#include <cmath>

#include "numerix/to_zelt.h"
#include "spacework/so_method.h"
#include "zelt/snaps.h"

using namespace QDS;
using Math::Point3, Math::to_point;

namespace {

struct Rule {
    enum Kind { fixed, along, centre, at_parameters, crossing } kind = fixed;
    double u = 0, v = 0;  // shares, from 0 to 1: u of a curve's length, or both of the parameters' ranges
    Point3 place{};       // when it was made; it chooses between crossings

    friend constexpr Kind last_of(Kind) { return crossing; }
    void fields(auto& archive) { archive(kind, u, v, place); }
};

// The usual methods won't do: which one fits depends on the parents, whose parts need not be open.
struct ByRule {
    Rule rule;
    tag_t parents[2] = {};
    void fields(auto& archive) { archive(rule, parents); }

    Point3 compute() const {
        const Zelt::Shape shape = SO_ask_shape(parents[0]);
        if (rule.kind == Rule::along) return to_point(SO_checked(Zelt::along(shape, rule.u)));
        if (rule.kind == Rule::centre) return to_point(SO_checked(Zelt::centre(shape)));
        if (rule.kind == Rule::crossing) return nearest(SO_checked(Zelt::crossings(shape, SO_ask_shape(parents[1]))));
        const Zelt::Form form = SO_checked(Zelt::form(shape));
        const double u = std::lerp(form.u0, form.u1, rule.u), v = std::lerp(form.v0, form.v1, rule.v);
        return to_point(SO_checked(Zelt::evaluate(shape, u, v)).point);
    }
    Point3 nearest(const std::vector<Zelt::Vec3>& places) const {
        if (places.empty()) SO_fail(SO_no_intersection);
        return to_point(std::ranges::min(places, {}, [&](Zelt::Vec3 at) { return length(at - to_zelt(rule.place)); }));
    }
};
const SO_method<ByRule> method{"POINT_former_rule_parms"};

class FormerPoint final : public RM_entity {
    void loaded() override {
        RM_entity::loaded();
        if (GetType() == RM_point) return;  // it has been saved since
        const auto shape = Zelt::point(to_zelt(m_rule->place));
        if (!shape || !SetShape(*shape)) OM::Archive::refuse("a point has no place");
        SetInternal(true);
        if (m_rule->kind == Rule::fixed) return;

        ByRule by_rule{m_rule};
        for (std::size_t i = 0; i < std::min(m_parents.size(), std::size(by_rule.parents)); ++i)
            by_rule.parents[i] = OM_ask_object_tag(m_parents[i]);
        m_parents = std::vector<Object*>();
        SO_parms_of<ByRule>::Create(GetPart(), by_rule, SO_within_modeling)->Attach(this);
    }

    OM::Value<Rule> m_rule{20, "rule"};
    OM::RefArray<Object> m_parents{21, "parents"};
};
const OM::Class<FormerPoint, RM_entity> point_class{"QDS::SO_point", "QDS::SO", 1};

}  // namespace
