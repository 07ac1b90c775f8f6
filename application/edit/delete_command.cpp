#include "application/edit/delete_command.h"

#include "application/command.h"
#include "application/console/object_names.h"
#include "corebase/error.h"
#include "featurecore/delete_cm.h"
#include "featurecore/fset.h"
#include "featureops/history.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "qdutilsint/edit/delete_cm_confirm.h"
#include "qdutilsint/hooks/ui_feat_pscm.h"
#include "qdutilsint/menus/part_utilities.h"
#include "qdutilsint/modeling/delay_messages.h"
#include "scriptrec/modeling.h"
#include "scriptrec/update.h"
#include "sheetwork/dwg.h"
#include "undoledger/undo.h"
#include "viewkit/dss_temp.h"
#include "viewkit/view.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/modl_feature_ui.h"

int delete_objects(std::vector<tag_t> objects) {
    UNDO_change change("Delete");
    const int count = static_cast<int>(objects.size());
    int error = 0;
    QDUTILSINT_process_delete_list(count, count, objects.data(), objects.data(), &error, nullptr);
    if (error) return error;
    QDS::ModlUtilsUI::ShowUpdateDescendentsMessageForDelete();
    error = OrvaneOpen::Update.DoUpdate.journalled(change.mark());
    if (!error) change.keep();
    return error;
}

// As the user has answered for each group.
static QDS::OM::Set with_members_of_groups(const std::vector<tag_t>& objects) {
    QDS::OM::Set all(objects.begin(), objects.end());
    for (const FEATURE_RECORD* feature : all.all<FEATURE_RECORD>())
        if (FREC_facts(feature).goes_with_members) FSET_GetAllMembersOfFeatureSet(feature, &all);
    return all;
}

bool confirm_delete(const std::vector<tag_t>& tags, std::vector<tag_t> picks) {
    SEL_list_s selection;
    for (const tag_t tag : tags) SEL_add_tag_to_list(&selection, tag);
    FEATURE_RECORD* warned_of = nullptr;
    if (ProcessDeleteFsetAndDerivedFeature(&selection, &warned_of) != QDS::ModlFeatureUI::GoOn) return false;
    const QDS::OM::Set chosen = with_members_of_groups(tags);
    std::vector<QDS::OM::Object*> objects;
    for (const tag_t tag : chosen) objects.push_back(TAG_ask_pointer_of_tag(tag));
    DELETE_CM_options().delete_child_features = true;  // unless the user says otherwise
    const int answer = DELETE_CM_confirm_delete(static_cast<int>(objects.size()), objects.data(), nullptr, nullptr,
                                                nullptr, false, static_cast<int>(picks.size()), picks.data(),
                                                OrvaneOpen::SessionModeling.AskAboutChildFeatures.IsOn());
    if (answer != DELETE_CM_go_on && answer != DELETE_CM_not_notified) return false;
    const std::string obstacle = DELETE_CM_ask_obstacle(chosen);
    if (!obstacle.empty()) UI_print(obstacle);
    return obstacle.empty();
}

// Only what the work part has itself can go: another part may have users whom nobody sees here.
static tag_t find_in_work_part(tag_t object) {
    const std::string name = OM_ask_user_name(object);
    tag_t own = object;
    if (OCC_is_part_occurrence(object)) own = OCC_ask_instance_of_part_occ(object);
    if (OCC_is_entity_occurrence(object)) own = OCC_ask_prototype_of_occ(object);
    if (VIEW_ask_type(own) == VIEW_sheet) own = DWG_ask_drawing_of_view(own);
    const tag_t part = PART_ask_part_of_object(own);
    if (!part || part == own) throw UI_refused(name + " can't be deleted from here.");
    if (part != CONTEXT_ask_work_part())
        throw UI_refused(name + " belongs to " + PART_name_for_display(part) + ". Make that the work part first.");
    if (const auto* entity = TAG_ask<QDS::RM_entity>(own); entity && entity->GetFeature())
        throw UI_refused(name + " goes with its feature only.");
    return own;
}

// The feature that made the geometry in the work part. None for faces and edges, which are only pieces.
static MODL_feature* ask_maker(tag_t picked) {
    const auto* entity = PART_ask_shown<QDS::RM_entity>(picked);
    if (!entity || entity->GetWhole() || PART_ask_part_of_object(entity->tag()) != CONTEXT_ask_work_part())
        return nullptr;
    return dynamic_cast<MODL_feature*>(entity->GetFeature());
}

// Whoever has picked all that a feature has made, as after Paste, means the feature; with a body, all that shaped it.
static std::vector<tag_t> put_features_for_geometry(std::vector<tag_t> picked) {
    std::map<MODL_feature*, std::set<const QDS::RM_entity*>, FREC_earlier> made;
    for (const tag_t object : picked)
        if (MODL_feature* maker = ask_maker(object)) made[maker].insert(PART_ask_shown<QDS::RM_entity>(object));
    MODL_features meant;
    for (const auto& [maker, entities] : made) {
        const auto is_picked = [&](const QDS::RM_entity* own) { return own->GetWhole() || entities.contains(own); };
        if (!std::ranges::all_of(RM_ask_entities_of_feature(maker->tag()), is_picked)) continue;
        for (const QDS::RM_entity* entity : entities) meant.merge(MODL_ask_features_of_body(entity));
    }
    std::erase_if(picked, [&](tag_t object) {
        MODL_feature* feature = TAG_ask<MODL_feature>(object);
        if (!feature) feature = ask_maker(object);
        return feature && meant.contains(feature);
    });
    std::ranges::transform(meant, back_inserter(picked), &MODL_feature::tag);
    return picked;
}

static void ask_and_delete(std::vector<tag_t> objects) {
    if (objects.empty()) throw UI_refused("Pick what to delete first.");
    std::vector<tag_t> picks = objects;
    for (tag_t& pick : picks) pick = OM_ask_object_tag(PART_ask_shown<QDS::RM_entity>(pick));
    objects = put_features_for_geometry(std::move(objects));
    std::ranges::transform(objects, objects.begin(), find_in_work_part);
    if (!confirm_delete(objects, picks)) return UI_print("Nothing was deleted.");
    if (const int error = delete_objects(objects)) throw UI_refused("Nothing was deleted: " + ERROR_decode(error));
}

static void delete_named(const UI_dialogs& dialogs, const UI_words& words) {
    UI_need_no_dialog(dialogs);
    DSS_TEMP_delete_unlabelled();
    ask_and_delete(words.empty() ? SEL_PSCM_ask_tags_in_persistent_list() : find_objects(words));
}

static const Command command{{.name = "Delete",
                              .menu = "Edit",
                              .help = "Deletes what is selected.",
                              .obstacle = needs_work_part,
                              .run = [] { ask_and_delete(SEL_PSCM_ask_tags_in_persistent_list()); },
                              .id = UI_FEAT_delete_button}};

static const UI_verb verb{
    {.name = "delete",
     .usage = "[OBJECT...]",
     .help = "Deletes features, expressions and components, or what is picked, and asks first when more would go.",
     .run = delete_named,
     .offers = offer_objects}};
