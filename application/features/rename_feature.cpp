// Gives a feature a name of its own, or takes that back.
#include "application/features/needs_feature.h"
#include "corebase/raise_if.h"
#include "corebase/sm.h"
#include "qdutilsint/features/feature_selection.h"
#include "qdutilsint/features/rename.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/mt_codes.h"

static void offer(int mode, FEATURE_RECORD* feature, QDS::CM_LIST** list, int*) {
    *list = new QDS::CM_LIST(mode < 0 ? MODL_ask_browse_features(CONTEXT_ask_work_part()) : QDS::CM_LIST{feature});
}

static tag_t choose_feature() {
    char cue[] = "Select feature to rename", title[] = "Rename Feature", filter[400] = "*";
    bool from_preselection = true;
    FEATURE_RECORD** features = nullptr;
    int count = 0, response = 0;
    UI_MODL_frec_sel_for_edit(cue, title, 1, false, false, offer, &from_preselection, filter, &features, &count,
                              &response);
    const tag_t chosen = count ? features[0]->tag() : NULL_TAG;
    SM_free(features);
    DSS_HILT_unhighlight_object(chosen);
    return chosen;
}

static void rename_feature() {
    const tag_t feature = choose_feature();
    if (!feature) return;
    UNDO_change change("Rename Feature");
    if (UI_MODL_rename_feature(feature) != MT_OK) return;
    ERROR_raise_if(OrvaneOpen::Update.DoUpdate.journalled(change.mark()));
    change.keep();
}

static const Command command{
    {.name = "Rename Feature",
     .menu = "Edit > Feature",
     .help = "Gives a feature a name of its own, or takes that back.",
     .obstacle = [] { return needs_feature("The work part has no feature.", [](auto*) { return true; }); },
     .run = rename_feature}};
