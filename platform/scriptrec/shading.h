// The automation class for a part's shaded views.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct PartVisualizationShadeClass {
    JAM_operation<int(tag_t part, bool update_environment)> RegenerateStudioAnalysisViewsFromTolChange;
    JAM_operation<int(tag_t part)> RegenerateShadedViewsFromToleranceChange;
} PartVisualizationShade;

}  // namespace OrvaneOpen
