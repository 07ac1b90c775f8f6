#include "featureops/modl.h"

#include <set>

#include "corebase/error.h"
#include "featureops/feature_types.h"
#include "modelstore/update.h"

using namespace QDS;
using Zelt::Body, Zelt::Failure;
using Step = std::shared_ptr<const MODL_step>;

static const OM::Class<MODL_feature, FEATURE_RECORD> feature_class{"QDS::MODL_feature", "QDS::MODL", 1};

MODL_feature* MODL_create_feature(tag_t part, const char* type, const char* name,
                                  const std::vector<MODL_feature*>& parents) {
    auto* feature = OM_create_object<MODL_feature>();
    feature->InitCreate(part, type, name);
    for (MODL_feature* parent : parents) feature->AddParent(parent);
    return feature;
}

void MODL_feature::AddParameter(const char* role, EXP_generic* expression) {
    AddExpression(expression);
    m_parameters.edit().emplace_back(role, expression->tag());
}

// ---- Lengths in the part's own unit ----
static double ask_length(const EXP_generic& expression) {
    const Part::Unit::MeasureRef length(MEASURE_LENGTH);
    const Formula::Value& value = expression.GetValue();
    const auto* number = std::get_if<Formula::Number>(&value);
    if (number && number->dimensions == Part::Unit::Dimensions()) return number->value;
    if (!number || number->dimensions != GetDimensions(length))
        throw Failure{Zelt::unsuitable, "\"" + expression.GetVarName() + "\" is no length: " + Formula::to_text(value)};
    const auto system = static_cast<Part::Unit::System>(PART_ask_units(PART_ask_part_of_object(expression.tag())));
    return Convert(number->scale, GetScale(GetBaseType(system, length)), number->value);
}

// ---- Building ----
// Works beside the part, so that a failure leaves it as it is. Tools that do the same are used together: a hundred
// holes at once cost a twentieth of one after the other.
class MODL_update {
public:
    explicit MODL_update(tag_t part) : m_part(part) {
        for (auto* feature : OM_ask_referrers<MODL_feature>(TAG_ask_pointer_of_tag(part), "part"))
            naming(feature, [&] { build(feature); });
        use_tools();
    }

    void keep() {
        std::vector<RM_entity_s> entities;
        if (m_body) {
            const tag_t first = m_first->tag();
            entities.push_back({RM_solid, RM_body, first, std::to_string(first) + ":body", m_body->shape});
        }
        for (auto& [tag, result] : m_results) {
            auto* feature = TAG_ask<MODL_feature>(tag);
            if (feature->m_step.get() != result.step) feature->m_step = result.step;
            if (feature->m_body.get() != result.body) feature->m_body = result.body;
            if (feature->m_before != result.before) feature->m_before = result.before;
            entities.insert(entities.end(), result.step->entities.begin(), result.step->entities.end());
        }
        RM_update_entities(m_part, m_body ? *m_body : Body(), entities);
    }

private:
    struct Result {
        Step step;
        std::shared_ptr<const Body> body;
        MODL_feature* before = nullptr;
    };

    template <class Work> static void naming(const MODL_feature* feature, Work work) {
        try {
            work();
        } catch (const Failure& failure) {
            if (failure.code == MODL_update_failed) throw;  // it has its name
            throw Failure{MODL_update_failed, feature->GetUserObjectName() + ": " + failure.text};
        }
    }

    MODL_step::Source ask_source(const MODL_feature* feature) const {
        MODL_step::Source source{{}, feature->m_edges, {}};
        for (const auto& [role, tag] : feature->m_parameters.get())
            if (const auto* expression = TAG_ask<EXP_generic>(tag)) source.lengths[role] = ask_length(*expression);
        for (const FEATURE_RECORD* parent : feature->GetParents())
            if (const auto found = m_results.find(parent->tag()); found != m_results.end())
                source.parents.push_back(found->second.step);
        return source;
    }

    void build(MODL_feature* feature) {
        MODL_step::Source source = ask_source(feature);
        Result& result = m_results[feature->tag()];
        result.step = feature->m_step;
        if (!result.step || result.step->source != source)
            result.step = MODL_build_step(feature->tag(), feature->GetType(), std::move(source));
        const MODL_step& step = *result.step;
        if (!step.tool && !step.change) return;

        m_body_is_same &= result.step == feature->m_step.get() && feature->m_before == m_last;
        if (m_body_is_same && feature->m_body.get()) {
            m_tools.clear();
            m_body = feature->m_body;
        } else {
            if (step.change || step.operation != m_operation) use_tools();
            if (step.change) m_body = std::make_shared<Body>(MODL_need(step.change(m_body ? *m_body : Body())));
            if (step.tool) m_tools.push_back(*step.tool);
            m_operation = step.operation;
        }
        if (m_tools.empty()) result.body = m_body;
        if (!m_first) m_first = feature;
        result.before = std::exchange(m_last, feature);
    }

    void use_tools() {
        if (m_tools.empty()) return;
        naming(m_last, [&] {
            if (!m_body && m_operation == Zelt::unite) {
                m_body = std::make_shared<Body>(m_tools.front());
                m_tools.erase(m_tools.begin());
            }
            if (!m_tools.empty())
                m_body = std::make_shared<Body>(MODL_need(combine(m_operation, m_body ? *m_body : Body(), m_tools)));
        });
        m_tools.clear();
        m_results[m_last->tag()].body = m_body;
    }

    const tag_t m_part;
    std::map<tag_t, Result> m_results;
    MODL_feature *m_first = nullptr, *m_last = nullptr;  // of those that shape the body
    bool m_body_is_same = true;                          // up to the last one
    std::shared_ptr<const Body> m_body;                  // before the tools
    std::vector<Body> m_tools;
    Zelt::Operation m_operation = Zelt::unite;
};

// ---- In the update cycle ----
static std::string& last_failure() {
    static auto& text = *new std::string;
    return text;
}
static const char* decode_failure(int, const ERROR_text_s*) { return last_failure().c_str(); }

static bool concerns_features(const PART_member* member) {
    if (const auto* expression = dynamic_cast<const EXP_generic*>(member))
        return !EXP_ask_features_of_exp(expression).empty();
    return dynamic_cast<const MODL_feature*>(member) || dynamic_cast<const RM_entity*>(member);  // whose feature went
}

static int update_features(const std::vector<tag_t>& changed) {
    std::set<tag_t> parts;
    for (const tag_t tag : changed)
        if (const auto* member = TAG_ask<PART_member>(tag); concerns_features(member))
            parts.insert(OM_ask_object_tag(member->GetPart()));
    try {
        for (const tag_t part : parts) MODL_update(part).keep();
    } catch (const Failure& failure) {
        last_failure() = failure.text;
        return MODL_update_failed;
    }
    return 0;
}

constexpr int after_expressions = 20;
[[maybe_unused]] static const bool registered =
    (UPDATE_register_evaluator(after_expressions, update_features),
     ERROR_register_decoder_fn(MODL_update_failed, 1, decode_failure, nullptr), true);
