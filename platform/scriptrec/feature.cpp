/*
 * Lets automation rename a feature, show its dimensions, log it for update and ask for its
 * sections. Renaming and showing dimensions look up the feature record by its tag and answer 1
 * when there is none.
 */
#include "scriptrec/feature.h"

#include "featurecore/frec_dimensions.h"
#include "modelstore/update.h"
#include "spacework/section_mapping.h"

namespace OrvaneOpen {

const FeatureClass Feature{
    {"OrvaneOpen.Features.Feature.SetName",
     [](tag_t feature, const char* name) {
         auto* named = TAG_ask<FEATURE_RECORD>(feature);
         if (named) named->SetName(name);
         return named ? 0 : 1;
     }},
    {"OrvaneOpen.Features.Feature.ShowDimensions",
     [](tag_t feature) {
         const auto* owner = TAG_ask<FEATURE_RECORD>(feature);
         for (const tag_t dimension : FREC_ask_dimensions(owner)) FREC_dimension_facts(dimension).shown = true;
         return owner ? 0 : 1;
     }},
    {"OrvaneOpen.Features.Feature.Reposition",
     [](tag_t feature, bool) {
         // This only logs the feature, so its geometry follows at the next update and not within
         // this call.
         UPDATE_log_entity_to_update(feature);
         return 0;
     }},
    {"OrvaneOpen.Features.Feature.GetSections",
     [](tag_t feature, std::vector<tag_t>* sections) {
         *sections = SC_ask_sections_of_feature(feature);
         return 0;
     }},
};

}  // namespace OrvaneOpen
