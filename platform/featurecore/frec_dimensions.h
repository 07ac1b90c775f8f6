// The dimensions of features. This application draws none: they are facts, which hold for the session.
#pragma once
#include "featurecore/frec.h"

struct FREC_dimension_facts_s {
    tag_t owner = NULL_TAG;       // a feature
    tag_t expression = NULL_TAG;  // that drives it
    bool shown = false;
};
FREC_dimension_facts_s& FREC_dimension_facts(tag_t dimension);  // to set them
const FREC_dimension_facts_s& FREC_ask_dimension(tag_t dimension);

std::vector<tag_t> FREC_ask_dimensions(const FEATURE_RECORD* feature);  // null has none
inline bool FREC_are_new_dimensions_supported(const FEATURE_RECORD* feature) {
    return !FREC_ask_dimensions(feature).empty();
}

namespace QDS::SketchJA {
// What the sketcher's automation offers, through corebase/interfaces.h. It may be missing.
class ISketchUtils {
public:
    static constexpr int no_expression = 674329;  // what it raises for a dimension that can have none
    virtual ~ISketchUtils() = default;
    virtual void ProvideExpression(tag_t dimension, bool driving) = 0;
};
}  // namespace QDS::SketchJA
