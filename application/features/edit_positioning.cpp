// Changes the dimensions that position a feature.
#include "application/features/needs_feature.h"
#include "corebase/raise_if.h"
#include "corebase/sm.h"
#include "dimplacer/rpo.h"
#include "featureops/type_rules.h"
#include "qdutilsint/features/feature_selection.h"
#include "qdutilsint/positioning/positioning.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"

static bool is_free_sketch(const FEATURE_RECORD* one) {
    return MODL_ask_rules(one).is_sketch() && !one->IsSuppressed();
}

static void offer_sketches(int mode, FEATURE_RECORD* feature, QDS::CM_LIST** list, int*) {
    *list = new QDS::CM_LIST(mode < 0 ? MODL_ask_browse_features(CONTEXT_ask_work_part()) : QDS::CM_LIST{feature});
    std::erase_if(**list, std::not_fn(is_free_sketch));
}

static void position_sketch() {
    char cue[] = "Select sketch to position", title[] = "Position Sketch", filter[400] = "*";
    bool from_preselection = true, changed = false;
    FEATURE_RECORD** sketches = nullptr;
    int count = 0, response = 0;
    UI_MODL_frec_sel_for_edit(cue, title, 1, false, false, offer_sketches, &from_preselection, filter, &sketches,
                              &count, &response);
    FEATURE_RECORD* sketch = count ? sketches[0] : nullptr;
    SM_free(sketches);
    if (!sketch) return;
    DSS_HILT_unhighlight_object(sketch->tag());
    UNDO_change change("Position Sketch");
    add_rpo_dim_menu(true, sketch->tag(), &sketch, &changed, &response);
    ERROR_raise_if(OrvaneOpen::Update.DoUpdate.journalled(change.mark()));
    change.keep();
}

static void edit_positioning() {
    UNDO_change change("Edit Positioning");
    tag_t sketch = NULL_TAG;
    int response = 0;
    edit_rpo_dim_menu(&sketch, &response);
    ERROR_raise_if(OrvaneOpen::Update.DoUpdate.journalled(change.mark()));
    change.keep();
}

static const Command command{
    {.name = "Edit Positioning",
     .menu = "Edit > Feature",
     .help = "Changes, adds and deletes the dimensions that position a feature.",
     .obstacle =
         [] { return needs_feature("The work part has no feature that dimensions position.", RPO_can_be_edited); },
     .run = edit_positioning}};
static const Command sketch_command{
    {.name = "Position Sketch",
     .menu = "Edit > Feature",
     .help = "Moves and turns a sketch by dimensions to what was there before it.",
     .obstacle = [] { return needs_feature("The work part has no sketch.", is_free_sketch); },
     .run = position_sketch}};
