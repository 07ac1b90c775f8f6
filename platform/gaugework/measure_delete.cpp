// What a delete has to know of measures: they use what they measure, and outlive it.
#include "featurecore/delete_cm.h"
#include "gaugework/measure.h"

static const SCALAR_so* find_scalar(const PART_member* measure) {
    const auto* expression = dynamic_cast<const QDS::EXP_generic*>(measure);
    return expression ? SCALAR_ask_of_expression(expression) : SCALAR_ask(measure->tag());
}
static bool is_measure(const PART_member* object) { return find_scalar(object); }

static std::vector<tag_t> ask_measured(const PART_member* measure) {
    std::vector<tag_t> objects;
    if (const SCALAR_so* scalar = find_scalar(measure))
        for (const QDS::OM::Object* used : scalar->GetUsed()) objects.push_back(used->tag());
    return objects;
}

// One without a feature is known by its expression.
static std::vector<PART_member*> ask_known(const PART_member* measure) {
    const SCALAR_so* scalar = find_scalar(measure);
    if (scalar->GetFeature()) return {scalar->GetFeature()};
    std::vector<PART_member*> known;
    for (QDS::EXP_generic* expression : scalar->GetExpressions())
        if (expression) known.push_back(expression);
    return known;
}

[[maybe_unused]] static const bool registered = (DELETE_CM_register_users({is_measure, ask_measured, ask_known}), true);
