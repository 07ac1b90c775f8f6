/*
 * Tells the user, in messages that don't block, when a model update happens or may happen although
 * updates are delayed. The three public Show functions cover features whose marks are
 * incompatible, deletions, and edits that moved a feature to another body. Each returns silently
 * unless its condition and the delay both hold, and all of them take their texts from one
 * localizing helper.
 */
#include "qdutilsint/modeling/delay_messages.h"

#include "corebase/l10n.h"
#include "featurecore/delete_cm.h"
#include "featurecore/update_marks.h"
#include "modelstore/duc.h"
#include "modelstore/update.h"
#include "widgetry/dialogs/notice.h"

namespace QDS::ModlUtilsUI {

static std::string localize(const char* key, const char* text) {
    return System::L10N::Localize("ModlUtilsUI_ModelDelayMessages", key, text, "Menu->Edit->Feature").to_locale();
}

// While an update runs, only the logged objects are examined, so the part returned need not be the
// work part. Otherwise the features of the work part are searched; without a work part the list
// stays empty and the answer is NULL_TAG.
tag_t FindPartWithIncompatiblePmarks() {
    std::vector<FEATURE_RECORD*> features;
    if (UPDATE_is_update_in_progress())
        for (const tag_t logged : UPDATE_ask_logged_objects()) features.push_back(TAG_ask<FEATURE_RECORD>(logged));
    else if (const tag_t work_part = CONTEXT_ask_work_part())
        features = FREC_ask_features_of_part(work_part);
    for (const FEATURE_RECORD* feature : features)
        if (feature && !FREC_HasVersionCompatiblePmarks(feature)) return feature->GetPart()->tag();
    return NULL_TAG;
}

void ShowIncompatiblePmarkMessageIfRequired() {
    // The search through the features is made only when updates are delayed.
    const tag_t part = DUC_AreModelUpdatesDelayed() ? FindPartWithIncompatiblePmarks() : NULL_TAG;
    if (!part) return;
    // The placeholder is filled after localizing, so that a translation can put the part's name
    // where it needs it.
    const std::string text = localize("IncompatiblePmarkMessage",
                                      "%s lacks data necessary for delayed model update.\n"
                                      "The model must update once before delay will be effective.\n");
    MT_create_nonmodal_message(localize("IncompatiblePmarkMessageTitle", "Delay Model Update"),
                               {UString::format(text, PART_name_for_display(part)).to_locale()});
}

void ShowUpdateDescendentsMessageForDelete() {
    if (!DUC_AreModelUpdatesDelayed()) return;
    const std::vector<tag_t> logged = UPDATE_ask_logged_event_objects(UPDATE_to_be_deleted);
    OM::Set deleted(logged.begin(), logged.end());
    // The logged objects are only the start. What is deleted along with them is added here and in
    // the next step, so that none of it passes for a survivor below.
    DELETE_CM_ask_objects_to_be_deleted(deleted.all<FEATURE_RECORD>(), &deleted);
    for (const FEATURE_RECORD* feature : deleted.all<FEATURE_RECORD>()) deleted.add(FREC_ask_rm_children(feature));
    OM::Set updated = DELETE_CM_ask_affected_frecs(deleted);
    updated.add(DUC_ask_waiting(CONTEXT_ask_work_part()));  // a delete builds them, too
    // Only features that survive the deletion matter. If A and B are deleted and B and C would be
    // updated, C brings up the message; if only B would be updated, nothing is shown.
    const auto stays = [&](const FEATURE_RECORD* feature) { return !deleted.contains(feature->tag()); };
    if (std::ranges::none_of(updated.all<FEATURE_RECORD>(), stays)) return;
    MT_create_nonmodal_message(
        localize("UpdateDescendentsMessageForDeleteTitle", "Model Update"),
        {localize("UpdateDescendentsMessageForDelete",
                  "A feature was deleted which may cause update of features affected by the change.\n")});
}

void ShowUpdateDescendentsMessageForEdit() {
    if (!CM_has_feature_changed_bodies_during_edit()) return;
    // Cleared before the delay is checked, so that an edit made without delay can't cause a
    // message later.
    CM_set_feature_changed_bodies_during_edit(false);
    if (!DUC_are_model_updates_delayed(false)) return;
    MT_create_nonmodal_message(localize("FeatureChangedBodiesDuringEditMessageTitle", "Model Update"),
                               {localize("FeatureChangedBodiesDuringEditMessage",
                                         "A feature was applied to a different body which caused update of features "
                                         "affected by the change.\n")});
}

}  // namespace QDS::ModlUtilsUI
