// What a delete has to know of measures: they use what they measure, and outlive it.
#include "featurecore/delete_cm.h"
#include "gaugework/measure.h"

static const SCALAR_so* find_scalar(const PART_member* measure) {
    const auto* expression = dynamic_cast<const QDS::EXP_generic*>(measure);
    return expression ? SCALAR_ask_of_expression(expression) : SCALAR_ask(measure->tag());
}
static bool is_measure(const PART_member* object) { return find_scalar(object); }

// One without a feature is known by its expression.
static std::vector<PART_member*> ask_measures(tag_t object) {
    std::vector<PART_member*> measures;
    for (const SCALAR_so* scalar : SCALAR_ask_affected(object)) {
        if (scalar->GetFeature()) measures.push_back(scalar->GetFeature());
        if (scalar->GetFeature()) continue;
        for (QDS::EXP_generic* expression : scalar->GetExpressions())
            if (expression) measures.push_back(expression);
    }
    return measures;
}

static std::vector<tag_t> ask_measured(const PART_member* measure) {
    std::vector<tag_t> objects;
    if (const SCALAR_so* scalar = find_scalar(measure))
        for (const QDS::OM::Object* used : scalar->GetUsed()) objects.push_back(used->tag());
    return objects;
}

[[maybe_unused]] static const bool registered =
    (DELETE_CM_register_users({is_measure, ask_measures, ask_measured}), true);
