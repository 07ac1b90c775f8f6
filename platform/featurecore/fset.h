// Feature groups, as the facts about features tell of them.
#pragma once
#include "corebase/om_set.h"
#include "featurecore/frec_facts.h"

constexpr int FSET_member_of_other_group = 674984;

inline bool FrecIsFeatureGroupOnly(const FEATURE_RECORD* feature) {
    return FREC_facts(feature).grouping == FREC_grouping::group;
}
inline bool FSET_FrecIsFeatureGroup(const FEATURE_RECORD* feature) {
    return FrecIsFeatureGroupOnly(feature) || FREC_facts(feature).grouping == FREC_grouping::derived_group;
}
inline bool UDFS_is_a_udfs(const FEATURE_RECORD* feature) {
    return FREC_facts(feature).grouping == FREC_grouping::udf_set;
}
inline bool UDFS_frec_is_a_group(const FEATURE_RECORD* feature) {
    return FREC_facts(feature).grouping == FREC_grouping::udf_group;
}
inline bool FSET_IsPartModuleFeature(const FEATURE_RECORD* feature) { return FREC_facts(feature).part_module; }
inline bool ISET_is_an_instance_frec(const FEATURE_RECORD* feature) { return FREC_facts(feature).instance; }
inline bool ISET_is_a_master_frec(const FEATURE_RECORD* feature) { return FREC_facts(feature).master; }

std::vector<FEATURE_RECORD*> FSET_ask_group_members(const FEATURE_RECORD* group);
std::vector<FEATURE_RECORD*> FSET_frec_ask_groups_of_member(const FEATURE_RECORD* member);
void FSET_GetAllMembersOfFeatureSet(const FEATURE_RECORD* group, QDS::OM::Set* members);  // of inner groups too

bool FSET_AllowMakeTimestampedFGSequential();  // groups with a place in the order keep their members together
void FSET_SetAllowMakeTimestampedFGSequential(bool allow);

namespace QDS::Ship {
struct ModuleRoot {
    OM::Set groups;  // of the ship's structure, which never go without their members
};
}  // namespace QDS::Ship
namespace QDS::Part {
Ship::ModuleRoot* AskShipModuleRoot(tag_t part);  // null for a part that is no ship
Ship::ModuleRoot& MakeShipModuleRoot(tag_t part);
}  // namespace QDS::Part
