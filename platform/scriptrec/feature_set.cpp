#include "scriptrec/feature_set.h"

#include "featurecore/feature_set.h"

static int ask_delete_members(tag_t feature, bool* answer) {
    *answer = FSET_facts(feature).deletes_members;
    return 0;
}

namespace OrvaneOpen::Features {

const FeatureSetClass FeatureGroup{{"OrvaneOpen.Features.FeatureGroup.GetDeleteMembers", ask_delete_members}},
    PartModule{{"OrvaneOpen.Features.PartModule.GetDeleteMembers", ask_delete_members}};

}  // namespace OrvaneOpen::Features
