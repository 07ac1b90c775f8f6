// What a delete would do, asked beforehand. Nothing here changes the part, and nothing recurses along it.
#pragma once
#include "corebase/om_set.h"
#include "featurecore/frec_facts.h"

struct CM_part_s {  // how a part's features are deleted; holds for the session
    bool confirms_deletes = true;
    bool propagates_deletes = true;  // else what depends on a feature goes only at the update
};
CM_part_s& PART_ask_cm_part(tag_t part);
inline bool DELETE_CM_propagate_delete(tag_t part) { return PART_ask_cm_part(part).propagates_deletes; }

struct DELETE_CM_options_s {
    bool dumbify = true;                // convertible dependants may stay as bodies without parameters; all others go
    bool delete_child_features = true;  // what the user has answered last
};
DELETE_CM_options_s& DELETE_CM_options();
inline bool DELETE_CM_dumbify_feature() { return DELETE_CM_options().dumbify; }

// Features, points and the like that use objects beside their parents, and outlive both. A higher library tells of its
// own; who uses what, CM_ask_users knows.
struct DELETE_CM_users_s {
    bool (*is_one)(const PART_member* object);
    std::vector<tag_t> (*ask_used)(const PART_member* user);
    // By what the user knows it; itself without this.
    std::vector<PART_member*> (*ask_known)(const PART_member* user) = nullptr;
    // What goes with such a feature beside its entities and expressions.
    PART_member* (*ask_own)(const PART_member* user) = nullptr;
    // Such a user keeps what later features take away, for as long as its maker is there.
    bool (*sees_former)(const PART_member* user) = nullptr;
};
void DELETE_CM_register_users(DELETE_CM_users_s users);
bool DELETE_CM_outlives_parents(const FEATURE_RECORD* feature);

// ---- What goes, what changes, what breaks ----
// Adds the features and all that can't stand without them; of a component also what its part's assembly has of it.
void DELETE_CM_ask_objects_to_be_deleted(const std::vector<FEATURE_RECORD*>& features, QDS::OM::Set* deleted);
bool FREC_goes_with(const FEATURE_RECORD* feature, const QDS::OM::Set& deleted);  // for the loss of a parent
// Where the user has answered that child features stay: why they can't without these. Else empty.
std::string DELETE_CM_ask_obstacle(const QDS::OM::Set& objects);
QDS::OM::Set DELETE_CM_ask_affected_frecs(const QDS::OM::Set& deleted);  // what stays, and loses what it uses

struct DELETE_CM_broken_link_s {
    PART_member* user;     // in another part
    QDS::OM::Set parents;  // that go
};
std::vector<DELETE_CM_broken_link_s> DELETE_CM_ask_broken_links(const QDS::OM::Set& deleted);

// ---- Of one feature ----
std::vector<tag_t> FREC_ask_rm_children(const FEATURE_RECORD* feature);                 // its entities and expressions
std::vector<tag_t> BREF_ask_top_eids_of_frec(const FEATURE_RECORD* feature);            // the bodies that it began
std::vector<CMCP_parent_select_c> FREC_ask_parent_selections(const PART_member* user);  // of a point and the like too
FEATURE_RECORD* frec_by_eid(tag_t object);  // that made an entity or owns an expression
// Through which a feature has a body: itself where it began that, else its reference to it. None when it hasn't.
tag_t FREC_ask_cm_reference_of_eid(const FEATURE_RECORD* feature, tag_t body);
