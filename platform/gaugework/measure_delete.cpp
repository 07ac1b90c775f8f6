// What a delete has to know of measures: they use what they measure, and outlive it.
#include "featurecore/delete_cm.h"
#include "gaugework/measure.h"

static std::vector<FEATURE_RECORD*> ask_measures(tag_t object) {
    std::vector<FEATURE_RECORD*> features;
    for (const SCALAR_so* scalar : SCALAR_ask_affected(object))
        if (scalar->GetFeature()) features.push_back(scalar->GetFeature());
    return features;
}

static std::vector<tag_t> ask_measured(const FEATURE_RECORD* feature) {
    std::vector<tag_t> objects;
    if (const SCALAR_so* scalar = SCALAR_ask(feature->tag()))
        for (const QDS::OM::Object* used : scalar->GetUsed()) objects.push_back(used->tag());
    return objects;
}

[[maybe_unused]] static const bool registered =
    (DELETE_CM_register_users({MEASURE_is_measure_frec, ask_measures, ask_measured}), true);
