#include "gaugework/measure.h"

#include <algorithm>

#include "modelstore/exp.h"

bool MEASURE_is_measure_frec(const FEATURE_RECORD* feature) {
    return feature && feature->GetType().starts_with("Measure ");
}

bool MEASURE_ask_so_in_formula(tag_t part, const std::string& formula) {
    return std::ranges::any_of(QDS::Formula(formula).names(), [part](const std::string& name) {
        return std::ranges::any_of(EXP_ask_features_of_exp(EXP_generic_ask_exp_of_var(part, name)),
                                   MEASURE_is_measure_frec);
    });
}
