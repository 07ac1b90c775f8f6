// "Simplify Body", and editing what it has made.
#include "application/features/simplify_body.h"

#include "application/command.h"
#include "corebase/c_msg.h"
#include "corebase/error.h"
#include "corebase/tags_of.h"
#include "featureops/modl.h"
#include "modelstore/exp_text.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "qdutilsint/edit/delete_cm_confirm.h"
#include "qdutilsint/simplify/simplify_body.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/session/simplify_body.h"

static void simplify_body() {
    QDS::UICOMP_simplify_body command;
    UI_SIMPL_create_feature(&command);
    if (const int error = OrvaneOpen::Update.DoUpdate.journalled(UNDO_no_mark))  // sheets may have to go
        mtErrorDialog(simplify_body_type, {ERROR_decode(error)});
}

static FEATURE_RECORD* ask_previous(const FEATURE_RECORD* feature) {
    const std::vector<FEATURE_RECORD*> features = FREC_ask_features_of_part(feature->GetPart()->tag());
    const auto found = std::ranges::find(features, feature);
    return found == features.begin() ? nullptr : found[-1];
}

// All that it is made from. Rolling the part back and forth is a change, too, but none to the user.
static std::vector<std::vector<std::string>> describe(const FEATURE_RECORD* record) {
    const auto* feature = static_cast<const MODL_feature*>(record);
    std::vector<std::vector<std::string>> lists{{EXP_GetRhsString(feature->GetExpression("hole_diameter"))}};
    for (const SIMPL_del_faces_parms::Ids* ids : feature->GetKept().all()) {
        lists.push_back(*ids);
        std::ranges::sort(lists.back());
    }
    return lists;
}

void edit_simplify_body(FEATURE_RECORD* feature) {
    const tag_t part = feature->GetPart()->tag();
    const auto before = describe(feature);
    const tag_t body = OM_ask_object_tag(static_cast<MODL_feature*>(feature)->GetBody());
    const std::vector<tag_t> pieces = OM_tags_of(RM_ask_entities_of_body(body));
    const auto ask_last = [part] { return FREC_ask_features_of_part(part).back(); };
    const FEATURE_RECORD *current = CM_part_get_current_feature(part), *last = ask_last();
    UNDO_change change("Edit Simplify Body");
    const auto roll_to = [&](const FEATURE_RECORD* place) {
        CM_part_set_current_feature(place);
        const int error = OrvaneOpen::Update.DoUpdate.journalled(change.mark());
        if (error) mtErrorDialog(simplify_body_type, {ERROR_decode(error)});
        return !error;
    };
    const auto return_to_present = [&] { return roll_to(current == last ? ask_last() : current); };
    const auto is_changed = [&] { return describe(feature) != before; };
    if (!roll_to(ask_previous(feature))) return;
    QDS::UICOMP_simplify_body command{
        .accepts_edit = [&] { return !is_changed() || (return_to_present() && DELETE_CM_confirm_removed(pieces)); }};
    const bool is_kept = UI_SIMPL_edit_feature(feature, &command) == RESPONSE_OK && is_changed();
    const bool keeps_sheets = ask_last() != last && !UPDATE_is_entity_logged_to_delete(ask_last()->tag());
    if ((is_kept || keeps_sheets) && return_to_present()) change.keep();
}

static const Command command{{.name = simplify_body_type,
                              .menu = "Edit > Feature",
                              .help = "Keeps the faces that you pick, and closes the body over all others.",
                              .obstacle = needs_work_part,
                              .run = simplify_body}};
