// What tells whether features are up to date.
#pragma once
#include "featurecore/frec.h"

class FREC_keeper {  // a feature that can lose what it is made of, and then keeps what it had
public:
    virtual bool IsOutOfDate() const = 0;

protected:
    ~FREC_keeper() = default;
};
bool FREC_is_out_of_date(const FEATURE_RECORD* feature);  // for that reason, or since its model's update is delayed
// What the user sees of it is: of a component, of a face by any feature of its body.
bool FREC_is_seen_out_of_date(tag_t object);
constexpr char FREC_measured_out_of_date[] =  // for whoever measures on such an object
    "Some features are out of date, and what is measured on them is too.";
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
