#include "scriptrec/shading.h"

#include "viewkit/shading.h"

namespace OrvaneOpen {

const PartVisualizationShadeClass PartVisualizationShade{
    {"OrvaneOpen.Preferences.PartVisualizationShade.RegenerateStudioAnalysisViewsFromTolChange",
     [](tag_t part, bool update_environment) {
         if (part) DSS_ask_shading().studio_to_regenerate[part] = update_environment;
         return 0;
     }},
    {"OrvaneOpen.Preferences.PartVisualizationShade.RegenerateShadedViewsFromToleranceChange",
     [](tag_t part) {
         if (part) DSS_ask_shading().shaded_to_regenerate.insert(part);
         return 0;
     }},
};

}  // namespace OrvaneOpen
