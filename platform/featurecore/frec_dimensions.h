// The dimensions of features. This application draws none: they are facts, which hold for the session.
#pragma once
#include <map>

#include "featurecore/frec.h"

struct FREC_dimension_facts_s {
    tag_t owner = NULL_TAG;       // a feature
    tag_t expression = NULL_TAG;  // that drives it
    bool shown = false;
};
inline std::map<tag_t, FREC_dimension_facts_s> FREC_dimension_facts;  // by dimension

inline FREC_dimension_facts_s FREC_ask_dimension(tag_t dimension) {
    return FREC_dimension_facts.contains(dimension) ? FREC_dimension_facts.at(dimension) : FREC_dimension_facts_s{};
}
inline std::vector<tag_t> FREC_ask_dimensions(const FEATURE_RECORD* feature) {
    std::vector<tag_t> dimensions;
    for (const auto& [dimension, facts] : FREC_dimension_facts)
        if (feature && facts.owner == feature->tag()) dimensions.push_back(dimension);
    return dimensions;
}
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
