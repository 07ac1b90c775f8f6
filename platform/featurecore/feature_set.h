// Sets of features. Other applications make them; these facts hold for the session.
#pragma once
#include <vector>

#include "corebase/om.h"

struct FSET_facts_s {
    enum { no_set, group, part_module } kind = no_set;
    std::vector<tag_t> members;
    bool deletes_members = false;           // they go when the set goes
    bool instance = false, master = false;  // of a pattern
};
FSET_facts_s& FSET_facts(tag_t feature);

inline bool FrecIsFeatureGroupOnly(tag_t feature) { return FSET_facts(feature).kind == FSET_facts_s::group; }
inline bool FSET_IsPartModuleFeature(tag_t feature) { return FSET_facts(feature).kind == FSET_facts_s::part_module; }
inline std::vector<tag_t> FSET_GetAllMembersOfFeatureSet(tag_t feature) { return FSET_facts(feature).members; }
inline bool ISET_is_an_instance_frec(tag_t feature) { return FSET_facts(feature).instance; }
inline bool ISET_is_a_master_frec(tag_t feature) { return FSET_facts(feature).master; }
