// The report of what a delete takes with it.
#pragma once
#include "corebase/text.h"
#include "featurecore/delete_cm.h"

inline constexpr const char* DELETE_CM__source = "delete_cm_confirm";  // of its texts in the catalogues

struct DELETE_CM_listing_s {
    const std::vector<FEATURE_RECORD*>& features;  // that were chosen
    const std::vector<DELETE_CM_broken_link_s>& broken;
    const QDS::OM::Set &affected, &deleted;
    const QDS::OM::Set* sketch_curves;  // may be null
    bool after_edit;                    // "may" in place of "will"
    bool listed = false;                // there is more than the head
    QDS::UString text{};
};

void DELETE_CM__compose_or_show(DELETE_CM_listing_s* listing);  // the first while its text is empty

// The feature is among the chosen, or the one that controls it is.
bool DELETE_CM__is_chosen(const FEATURE_RECORD* feature, const QDS::OM::Set& chosen);
QDS::OM::Set DELETE_CM__as_set(const std::vector<FEATURE_RECORD*>& features);
