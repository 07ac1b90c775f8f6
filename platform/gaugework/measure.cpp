#include "gaugework/measure.h"

#include <algorithm>

#include "modelstore/exp.h"

bool MEASURE_is_measure_frec(const FEATURE_RECORD* feature) {
    return feature && feature->GetType().starts_with("Measure ");
}

bool MEASURE_ask_so_in_formula(tag_t part, const std::string& formula) {
    return std::ranges::any_of(QDS::Formula(formula).names(), [part](const std::string& name) {
        return MEASURE_get_so_of_name(part, name) != NULL_TAG;
    });
}

tag_t MEASURE_get_so_of_name(tag_t part, const std::string& name) {
    const PART_member* expression = EXP_generic_ask_exp_of_var(part, name);
    return std::ranges::any_of(EXP_ask_features_of_exp(expression), MEASURE_is_measure_frec)
               ? OM_ask_object_tag(expression)
               : NULL_TAG;
}
