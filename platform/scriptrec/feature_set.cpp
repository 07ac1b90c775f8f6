/*
 * Reads and changes the flag in a feature's facts that says whether its members go with it.
 * Feature groups and part modules share both functions and differ only in the operation names
 * under which these are registered.
 */
#include "scriptrec/feature_set.h"

#include "featurecore/frec_facts.h"

static int ask_delete_members(tag_t feature, bool* answer) {
    *answer = FREC_facts(TAG_ask<FEATURE_RECORD>(feature)).goes_with_members;
    return 0;
}
static int set_delete_members(tag_t feature, bool with_members) {
    FREC_edit_facts(feature).goes_with_members = with_members;
    return 0;
}

namespace OrvaneOpen::Features {

const FeatureSetClass FeatureGroup{{"OrvaneOpen.Features.FeatureGroup.GetDeleteMembers", ask_delete_members},
                                   {"OrvaneOpen.Features.FeatureGroup.SetDeleteMembers", set_delete_members}};
const FeatureSetClass PartModule{{"OrvaneOpen.Features.PartModule.GetDeleteMembers", ask_delete_members},
                                 {"OrvaneOpen.Features.PartModule.SetDeleteMembers", set_delete_members}};

}  // namespace OrvaneOpen::Features
