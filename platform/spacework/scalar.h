// Scalars: objects of a part that know what is measured and what came of it. They follow the model.
#pragma once
#include "featurecore/references.h"
#include "modelstore/exp.h"
#include "spacework/face_span.h"
#include "spacework/ja_data.h"
#include "tracer/intent.h"

enum SCALAR_kind_e {  // their rules: gaugework/kinds.h
    SCALAR_point,
    SCALAR_extreme_point,
    SCALAR_polar_radius,
    SCALAR_polar_area,
    SCALAR_polar_angle,
    SCALAR_component_sets,  // the distance between these, and the next two
    SCALAR_collectors,
    SCALAR_projected_collectors,
    SCALAR_length,
    SCALAR_distance,
    SCALAR_maximum_distance,
    SCALAR_projected_distance,
    SCALAR_local_distance,
    SCALAR_arc_diameter,
    SCALAR_arc_radius,
    SCALAR_angle,
    SCALAR_angle_3_points,
    SCALAR_mass,
    SCALAR_area,
    SCALAR_generic,  // made by the general measure command, as the next two
    SCALAR_generic_angle,
    SCALAR_generic_angle_3_points
};
constexpr SCALAR_kind_e last_of(SCALAR_kind_e) { return SCALAR_generic_angle_3_points; }

// What was picked under a rule follows that: whatever it takes later is measured, too.
struct SCALAR_rule_s {
    INTENT_pick_s pick{};
    int set = 0;                     // which objects it chooses: the first set or the second
    std::vector<tag_t> members{};    // by the last update
    std::vector<tag_t> taken_off{};  // by the user, which stays so
    bool operator==(const SCALAR_rule_s&) const = default;
    void fields(auto& archive) { archive(pick, set, members, taken_off); }
};

// A place on a face or a curve, with which it goes along.
struct SCALAR_spot_s {
    tag_t on = NULL_TAG;
    double u = 0, v = 0;  // shares of the ranges of its parameters; on a face, of the span
    POINT_span_t span{};
    bool operator==(const SCALAR_spot_s&) const = default;
    void fields(auto& archive) { archive(on, u, v, span); }
};

// All in the part of the measure, and in its space. A direction that was picked stands in the third input.
struct SCALAR_definition_s : DLOG__ja_data_t {
    SCALAR_kind_e kind = SCALAR_distance;
    int ends[2] = {};  // of an angle's objects: where its arms begin, JA_FROM_...
    int output = 0;    // which result goes to the expression of a measure without a feature
    std::vector<SCALAR_rule_s> rules{};
    std::vector<SCALAR_spot_s> spots{};     // its ends when it was kept (gaugework/spots.h)
    std::vector<tag_t> all_inputs() const;  // without the empty ones
    bool operator==(const SCALAR_definition_s&) const = default;
    void fields(auto& archive) { archive(static_cast<DLOG__ja_data_t&>(*this), kind, ends, output, rules, spots); }
};
struct SCALAR_result_s {
    int error = 0;                 // then the rest is what was measured last
    std::vector<double> values{};  // in the order of the expressions, in what the part stores values in
    QDS::Math::Point3 points[3];   // of the ruler or the protractor, in the part's space
    std::vector<QDS::Math::Transform> places{{}, {}};  // of the components of the first two inputs, then of the objects
    bool approximate = false;
    // How many of the weighed objects have a body without a density. None in a copy until that is measured.
    std::optional<int> as_steel{};
    int doubled = 0;  // how many of the weighed bodies are there twice; known only in the session that measured
    bool operator==(const SCALAR_result_s&) const = default;
    void fields(auto& archive) { archive(error, values, points, places, approximate, as_steel); }
};

class SCALAR_so final : public PART_member, public CM_helper {
public:
    std::string GetUserObjectName() const override;  // that of its feature or its expression
    SCALAR_kind_e GetKind() const { return m_definition->kind; }
    const SCALAR_definition_s& GetDefinition() const { return m_definition; }
    const SCALAR_result_s& GetResult() const { return m_result; }
    std::vector<Object*> GetUsed() const { return m_uses.all(); }  // all that is measured, as far as it still exists
    FEATURE_RECORD* GetFeature() const override { return m_feature; }
    // With the results, in their order; null where the user has deleted one.
    std::vector<QDS::EXP_generic*> GetExpressions() const { return m_expressions.get(); }

    bool SetDefinition(SCALAR_definition_s definition);  // false: it was so already
    void SetResult(SCALAR_result_s result) { m_result = std::move(result); }
    void SetFeature(FEATURE_RECORD* feature) { m_feature = feature; }
    void SetExpressions(const std::vector<QDS::EXP_generic*>& expressions) { m_expressions = expressions; }

private:
    friend SCALAR_so* SCALAR_create(tag_t part, SCALAR_definition_s definition);
    friend std::vector<SCALAR_so*> SCALAR_ask_affected(tag_t changed);
    friend std::vector<SCALAR_so*> SCALAR_ask_choosing(tag_t changed);
    void on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced, int* action) override;
    QDS::OM::Value<SCALAR_definition_s> m_definition{1, "definition"};
    QDS::OM::Value<SCALAR_result_s> m_result{2, "result"};
    QDS::OM::Ref<FEATURE_RECORD> m_feature{3, "feature"};
    QDS::OM::RefArray<QDS::EXP_generic> m_expressions{4, "expressions"};
    QDS::OM::LinkSet<Object> m_uses{5, "uses"};              // members of collectors, too
    QDS::OM::LinkSet<Object> m_chooses_in{6, "chooses_in"};  // what was picked under rules, and its bodies
    QDS::OM::LinkSet<Object> m_found_on{7, "found_on"};      // its spots, which stay known while they are away
};

SCALAR_so* SCALAR_create(tag_t part, SCALAR_definition_s definition);
SCALAR_so* SCALAR_ask(tag_t measure);  // by its own tag or that of its feature; null for anything else
SCALAR_so* SCALAR_ask_of_expression(const QDS::EXP_generic* expression);
std::vector<SCALAR_so*> SCALAR_ask_affected(tag_t changed);  // those that measure the object, or itself
std::vector<SCALAR_so*> SCALAR_ask_choosing(tag_t changed);  // those whose rules may now take something else
