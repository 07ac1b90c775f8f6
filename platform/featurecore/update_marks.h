// What tells whether features are up to date.
#pragma once
#include <map>

#include "featurecore/frec.h"
#include "modelstore/behind.h"

// What else of a body they depend on: a face stays where its feature has put it, but others may cut an edge short. Of a
// component some see the solids only, since sheets weigh nothing.
enum FREC_sight_e { FREC_sees_pieces, FREC_sees_ends, FREC_sees_solids, FREC_sees_bodies };
// For whoever has objects that copy or measure others and, when they no longer can, keep what they had.
struct FREC_keepers_s {
    bool (*are)(const PART_member& member);             // such objects
    DUC_state (*ask_state)(const PART_member& member);  // its own, not that of what it hangs on
    FREC_sight_e sight = FREC_sees_pieces;
    std::vector<PART_member*> (*ask_results)(const PART_member& member) = nullptr;  // that hold what they have found
};
bool FREC_register_keepers(const FREC_keepers_s& keepers);
// One whose state has changed, though none of its attributes has: a measure may come to the same without what is gone.
void FREC_ask_state_anew(tag_t keeper);
// For whoever builds features: the body that one changes, also while it has no face there; none for others.
void FREC_set_ask_body(tag_t (*ask_body)(tag_t feature));

// DUC_is_behind (modelstore/behind.h) answers for any object: it waits or keeps something former, or it hangs on what
// does. The ways are followed once after each change, from what is out of date on, so a part in order costs nothing.
bool FREC_is_out_of_date(const FEATURE_RECORD* feature);
std::map<tag_t, DUC_state> FREC_ask_states_of_features(tag_t part);  // without those that are current
// What the user sees of it is: of a component, of a face by any feature of its body.
bool FREC_is_seen_out_of_date(tag_t object);
DUC_state FREC_ask_seen_state(tag_t object);
constexpr char FREC_measured_out_of_date[] = "Some features are out of date, and what is measured on them is too.";
// For whoever measures on these objects, to tell beside the result; empty where they show the present state.
std::string FREC_ask_doubt(const std::vector<tag_t>& measured);
std::vector<tag_t> FREC_ask_parts_out_of_date(tag_t assembly);  // of its loaded components and itself

// Left out by the user, who has suppressed it or accepted its failure. Who brings it back wants it tried again.
constexpr int SUP_by_users_choice = SUP_by_user | SUP_by_failure;
inline void FREC_bring_back(FEATURE_RECORD* feature) {
    for (const SUP_cause_e cause : {SUP_by_user, SUP_by_failure}) feature->SetSuppressed(false, cause);
}

// The data by which a feature is found out of date. One from an earlier version may lack it until it is built again;
// that holds for the session.
bool FREC_HasVersionCompatiblePmarks(const FEATURE_RECORD* feature);
void FREC_SetVersionCompatiblePmarks(const FEATURE_RECORD* feature, bool has_them);

// An edit has moved a feature to another body. Whoever edits says so; whoever tells the user takes it back.
bool CM_has_feature_changed_bodies_during_edit();
void CM_set_feature_changed_bodies_during_edit(bool changed);
