#include "scriptrec/feature.h"

#include "featurecore/frec.h"

namespace OrvaneOpen {

const FeatureClass Feature{
    {"OrvaneOpen.Features.Feature.SetName",
     [](tag_t feature, const char* name) {
         auto* named = TAG_ask<FEATURE_RECORD>(feature);
         if (named) named->SetName(name);
         return named ? 0 : 1;
     }},
};

}  // namespace OrvaneOpen
