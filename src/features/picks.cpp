#include "src/features/picks.h"

#include <memory>
#include <unordered_set>

#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "featurecore/frec_parameters.h"
#include "featurecore/references.h"
#include "prefstore/pman.h"
#include "qdutilsint/features/feature_selection.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_subscriber.h"

namespace QDS::Features {

Answer ask(const AskCandidates& function, int mode, FEATURE_RECORD* feature) {
    CM_LIST* list = nullptr;
    Answer answer;
    function(mode, feature, &list, &answer.flag);
    const std::unique_ptr<CM_LIST> owned(list);
    if (owned) answer.features = std::move(*owned);
    return answer;
}

void highlight(const FEATURE_RECORD* feature, bool on) {
    (on ? DSS_HILT_highlight_object : DSS_HILT_unhighlight_object)(feature->tag());
}

// ---- Picks ----
static int take_feature_for_object(SEL_selected_object_s* object, QDUI_selection_s*) {
    if (const FEATURE_RECORD* feature = kq_ask_feature_of_eid(object->tag))
        SEL_initialize_selected_object(object, feature->tag(), RM_feature, 0);
    return 1;
}

void await_features(QDUI_selection_s* selection, SEL_callback_t picked) {
    SEL_set_defaults(selection, GIT_GCB_SINGLE_SELECTION | GIT_GCB_SINGLE_DESELECTION, 0, take_feature_for_object,
                     std::move(picked));
    SEL_enable_all_solid_curve_features(&selection->filter);
    SEL_enable_all_dual_features(&selection->filter);
    SEL_enable_filter_triples(&selection->filter, {{RM_datum_plane, 0}, {RM_datum_axis, 0}, {RM_sketch, 0}});
    selection->filter.enable([](const SEL_selected_object_s& object) { return kq_ask_feature_of_eid(object.tag); });
}

FEATURE_RECORD* ask_picked(const QDUI_selection_s* selection) {
    return kq_ask_feature_of_eid(selection->gesture.object.tag);
}

void refuse_pick(QDUI_selection_s* selection, const char* named_text, const char* unnamed_text) {
    const tag_t object = selection->gesture.object.tag;
    selection->selected.remove(object);
    DSS_HILT_unhighlight_object(object);
    const FEATURE_RECORD* feature = ask_picked(selection);
    mtStatusAreaImmediate(
        feature ? UString::format(nat110(named_text), FREC_ask_owner_feature_name_with_mark(feature)).to_locale()
                : nat110(unnamed_text));
}
void tell_invalid(const FEATURE_RECORD* feature) {
    mtStatusAreaImmediate(
        UString::format(nat110(not_valid), FREC_ask_owner_feature_name_with_mark(feature)).to_locale());
}

// ---- What was picked before the command ----
bool searches_hierarchy() { return PMAN_ask_int("QD_searchObjectHierarchy") != 0; }

bool is_anything_preselected() { return SEL_PSCM_pers_is_active() && !SEL_PSCM_ask_tags_in_persistent_list().empty(); }

static bool is_selectable(tag_t object) {
    const auto* shown = PART_ask_shown<DisplayableObject>(object);
    return !shown || shown->IsSelectable();
}

static FEATURE_RECORD* find_feature(tag_t object) {
    const auto* own = PART_ask_shown<RM_object>(object);
    if (!own || OM_ask_object_tag(own->GetPart()) != CONTEXT_ask_work_part()) return nullptr;
    if (auto* feature = TAG_ask<FEATURE_RECORD>(own->tag())) return feature;
    return searches_hierarchy() ? kq_ask_feature_of_eid(own->tag())
                                : TAG_ask<FEATURE_RECORD>(MODL_map_object_to_dual_object(own->tag()));
}

Preselection collect_preselected(const PreselectionRules& rules) {
    Preselection result;
    std::unordered_set<const FEATURE_RECORD*> collected, seen;
    for (const tag_t object : SEL_PSCM_ask_tags_in_persistent_list()) {
        if (!is_selectable(object)) {
            PSCM_tag_deselected(object);
            continue;
        }
        FEATURE_RECORD* feature = find_feature(object);
        if (feature && !seen.insert(feature).second) {  // another of its pieces
            if (!collected.contains(feature)) DSS_HILT_unhighlight_object(object);
            continue;
        }
        ++result.offered;
        if (!feature || !rules.is_candidate(feature)) {
            result.rejected |= feature || RM_ask_entity_type(object) != RM_feature;  // one of another part is ignored
            DSS_HILT_unhighlight_object(object);
            continue;
        }
        const Answer answer = ask(rules.related, to_select, feature);
        bool any = false;
        for (FEATURE_RECORD* one : answer.features.value_or(CM_LIST())) {
            if (!rules.is_wanted(one)) continue;
            any = true;
            if (collected.insert(one).second) result.features.push_back(one);
        }
        result.accepted += any && !answer.flag;
        if (!collected.contains(feature)) DSS_HILT_unhighlight_object(object);
    }
    return result;
}

void clear_preselection() {
    PSCM_remove_all_objects(-1);
    PSCM_notify_user_event(PSCM_user_cleared, -1);
}

void tell_about_preselection(const char* text) {
    mtMessageDialog(nat110("Selection"), {nat110(text)}, QDUI_information_box, {{nat110("OK")}});
}
bool ask_about_preselection(const char* question) {
    return mtMessageDialog(nat110("Selection"),
                           {nat110("The selected objects are not all supported by this operation."), nat110(question)},
                           QDUI_information_box, MT_yes_or_no()) == MT_OK;
}

// ---- For the caller ----
FEATURE_RECORD** hand_out(const CM_LIST& features) {
    auto** array = SM_alloc_array<FEATURE_RECORD*>(features.size());
    std::ranges::copy(features, array);
    return array;
}

}  // namespace QDS::Features

void UI_MODL_select_feature(FEATURE_RECORD* feature, QDUI_selection_s* selection, int mode, int flag) {
    if (mode == UI_MODL_add_to_selection) {
        if (flag == 0) QDS::Features::highlight(feature, true);
        SEL_add_tag_to_list(&selection->selected, feature->tag());
        return;
    }
    if (mode == UI_MODL_take_from_selection && flag == 1) QDS::Features::highlight(feature, false);
    if (const SEL_selected_object_s* entry = selection->selected.find(feature->tag())) {
        selection->deselected.push_back(*entry);
        selection->selected.remove(feature->tag());
    }
}
