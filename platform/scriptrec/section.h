// The automation classes of sections and collectors.
#pragma once
#include "scriptrec/smart_object.h"

namespace OrvaneOpen {

extern const struct SectionCollectionClass {
    JAM_operation<int(tag_t part, tag_t curve, tag_t* section)> CreateSection;  // none for what is no curve
    // Each rule by the curves that it has collected.
    JAM_operation<int(tag_t part, const std::vector<std::vector<tag_t>>& rules, tag_t* section)> CreateSectionByRules;
} SectionCollection;

extern const struct SectionClass {
    JAM_operation<int(tag_t section, tag_t* to_use)> GetSectionToUse;  // none for one without curves
} Section;

extern const struct ScCollectorClass {
    // The one curve along all its members, which follows them. A collector of faces answers itself.
    JAM_operation<int(tag_t collector, SO_update_option_t, tag_t* curve)> CreateCollectorCurve;
} ScCollector;

}  // namespace OrvaneOpen
