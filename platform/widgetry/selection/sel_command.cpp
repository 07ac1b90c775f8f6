/*
 * Carries what was selected before a command over into the command's own selection, and tidies
 * selection lists. Two paths lead there: SEL_pick_preselected delivers objects as if they were
 * picked in an open dialog, while SEL_select_class_or_inherit fills the list directly and opens a
 * dialog only if that yields nothing. Both rely on SEL_ask_refusal to decide what fits, and empty
 * the session's list only once something was taken. The namespace at the end keeps additions to
 * dialogs in one shared map.
 */
#include "widgetry/selection/sel_command.h"

#include <algorithm>
#include <map>

#include "featurecore/frec_facts.h"
#include "modelaid/px.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"
#include "widgetry/gestures/git.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_refusal.h"
#include "widgetry/session/answer.h"

SEL_selected_object_s SEL_ask_meant(QDUI_selection_s* selection, const SEL_selected_object_s& feature) {
    if (RM_ask_entity_type(feature.tag) != RM_feature) return feature;
    std::vector<SEL_selected_object_s> wholes, pieces;
    for (const QDS::RM_entity* made : RM_ask_entities_of_feature(feature.tag)) {
        SEL_selected_object_s object = SEL_make_selected_object(made->tag());
        // GetWhole() gives null for an object that is a whole itself. Pieces count only if no
        // whole is accepted: one accepted body among six accepted faces gives the body, but six
        // faces with no body give back the feature.
        if (SEL_ask_refusal(selection, &object).empty()) (made->GetWhole() ? pieces : wholes).push_back(object);
    }
    const auto& candidates = wholes.empty() ? pieces : wholes;
    return candidates.size() == 1 ? candidates.front() : feature;
}

// ---- What was selected before the command ----
static void tell(const std::vector<tag_t>& preselected, QDUI_selection_s* selection) {
    SEL_left_out_t left_out;
    for (const tag_t one : preselected) {
        SEL_selected_object_s object = SEL_make_selected_object(one);
        // The reason for the refusal is the key, so objects refused for the same reason are
        // gathered under one entry.
        left_out[SEL_ask_refusal(selection, &object)].push_back(one);
    }
    SEL_tell_left_out(left_out);
}

void SEL_pick_preselected(DLG_cb_data_s* dialog, QDUI_selection_s* selection) {
    const int vseq = DSS_VIEW_ask_work_vseq();
    bool taken = false;
    std::vector<tag_t> left_out;
    // The loop runs over a copy, because delivering a pick may change the session's list. An
    // object that has left that list by its turn is skipped.
    for (SEL_selected_object_s object : SEL_list_s(SEL_ask_persistent_context()->selected)) {
        if (!PSCM_is_on_list(object.tag)) continue;
        // Kept before SEL_ask_meant can put another object in its place, so that the user is told
        // about what was really selected.
        const tag_t preselected = object.tag;
        if (!selection->filter.admits(object)) object = SEL_ask_meant(selection, object);
        // An object with neither a view nor a point was not picked at a place. It is marked as
        // coming from a list and given a point that lies on it.
        object.from_list |= !object.view && object.point == QDS::Math::Point3();
        if (object.from_list) object.point = PX_ask_point_on(object.tag);
        const SEL_gesture_s pick{.code = SEL_SELECTED, .vseq = vseq, .object = object};
        // An object that is already selected counts neither as taken nor as left out, as when two
        // features both stand for the same body.
        if (selection->selected.find(object.tag)) continue;
        if (SEL_deliver(selection, pick, dialog).empty())
            taken = true;
        else
            left_out.push_back(preselected);
    }
    if (!taken) return;
    tell(left_out, selection);
    PSCM_remove_all_objects(-1);
}

MT_item_s SEL_start_with_preselected(QDUI_selection_s* selection) {
    // The callback keeps only the pointer, so the selection must live until the dialog has
    // started.
    return {MT_START_CB, [selection](DLG_cb_data_s* dialog, auto*) { SEL_pick_preselected(dialog, selection); }};
}

void SEL_keep_latest(QDUI_selection_s* selection) {
    while (selection->selected.size() > 1) {
        // The tag is copied first, since removing the entry ends the life of what front() refers
        // to. With three objects selected, the first two go and the third stays.
        const tag_t former = selection->selected.front().tag;
        selection->selected.remove(former);
        DSS_HILT_unhighlight_object(former);
    }
}

// A command that takes no features takes what the selected ones have made: whole objects, or else their faces.
static int inherit_from_features(QDUI_selection_s* selection) {
    int count = 0;
    const auto inherit = [&](const QDS::RM_entity* made) {
        SEL_selected_object_s object = SEL_make_selected_object(made->tag());
        const bool taken = !made->IsAsleep() && SEL_ask_refusal(selection, &object).empty();
        // The count follows what SEL_add_to_list returns, but the object counts as taken either
        // way. A body that an earlier feature has already brought in thus still keeps this feature
        // from falling back to its faces.
        if (taken) count += SEL_add_to_list(&selection->selected, &object);
        return taken;
    };
    for (const tag_t feature : SEL_PSCM_ask_tags_in_persistent_list()) {
        // A feature that the selection holds itself is not replaced by what it made.
        if (RM_ask_entity_type(feature) != RM_feature || selection->selected.find(feature)) continue;
        const std::vector<QDS::RM_entity*> made = RM_ask_entities_of_feature(feature);
        const auto is_whole = [](const QDS::RM_entity* one) { return !one->GetWhole(); };
        const auto is_face = [](const QDS::RM_entity* one) { return one->GetWhole() && one->GetSubtype() == RM_face; };
        bool any = false;
        // inherit stands to the right of is_whole alone, not of any, so every whole is tried even
        // after one is taken: two accepted bodies both go in.
        for (const QDS::RM_entity* one : made) any |= is_whole(one) && inherit(one);
        // any is not updated here, so once no whole was taken all accepted faces go in, not just
        // the first.
        for (const QDS::RM_entity* one : made) any || (is_face(one) && inherit(one));
    }
    return count;
}

void SEL_tell_left_out(QDUI_selection_s* selection) {
    const auto is_taken = [selection](const auto* made) { return selection->selected.find(made->tag()); };
    std::vector<tag_t> left_out;
    for (const tag_t preselected : SEL_PSCM_ask_tags_in_persistent_list()) {
        if (selection->selected.find(preselected)) continue;
        // A feature is not reported if at least one of the objects it made is in the selection,
        // even if others were refused.
        if (RM_ask_entity_type(preselected) == RM_feature &&
            std::ranges::any_of(RM_ask_entities_of_feature(preselected), is_taken))
            continue;
        SEL_selected_object_s object = SEL_make_selected_object(preselected);
        if (!SEL_ask_refusal(selection, &object).empty()) left_out.push_back(preselected);
    }
    tell(left_out, selection);
}

int SEL_select_class_or_inherit(const std::string& cue, QDUI_selection_s* selection) {
    if (!selection->selected.empty()) return SEL_select_class(cue, selection);
    const int count = SEL_inherit_persistent_list(selection) + inherit_from_features(selection);
    // This reads the session's list, so it has to come before PSCM_remove_all_objects. If nothing
    // was inherited, that list stays as it is and the dialog opens.
    SEL_tell_left_out(selection);
    if (count <= 0) return SEL_select_class(cue, selection);
    PSCM_remove_all_objects(-1);
    SEL_unhighlight_list(&selection->selected);
    return SEL_class_ok;
}

void SEL_inherit_selection_list(const QDUI_selection_s* seed, QDUI_selection_s* selection) {
    // Each object is copied, because the checks take a pointer through which they can change it,
    // and the seed must stay as it is.
    for (SEL_selected_object_s object : seed->selected)
        if (SEL_ask_refusal(selection, &object).empty()) SEL_add_to_list(&selection->selected, &object);
    SEL_highlight_list(&selection->selected);
}

void SEL_remove_component_members(SEL_list_s* list) {
    for (const tag_t object : SEL_ask_tags_in_list(list)) {
        if (!OCC_is_entity_occurrence(object)) continue;
        // The search climbs from the component that holds the object through its parents, so a
        // body is also removed if only an assembly two levels above it is listed.
        tag_t component = OCC_ask_part_occurrence(object);
        while (component && !list->find(component)) component = OCC_ask_parent_of_part_occ(component);
        if (component) list->remove(object);
    }
}

void SEL_preprocess_datum_csys(SEL_list_s* list) {
    // remove reports whether the feature was listed, so only listed features bring in their
    // components. One without known components stays in the list.
    for (const auto& [feature, facts] : FREC_ask_all_facts())
        if (!facts.components.empty() && list->remove(feature))
            for (const tag_t component : facts.components) SEL_add_tag_to_list(list, component);
}

namespace QDS::SEL::DialogFilterManager {

Entry& EntryOf(int dialog) {
    // The map is never destroyed, so it can still be used while the program shuts down. Asking for
    // an unknown dialog creates an empty entry, and references to entries stay valid when others
    // are added.
    static auto& entries = *new std::map<int, Entry>;
    return entries[dialog];
}
void AppendSelFilterListFromOtherApps(int dialog, SEL_filter_s* filter) {
    SEL_enable_filter_triples(filter, EntryOf(dialog).kinds);
}
// The entry's replaces flag is not looked at here; callers ask IsFilterReplaceAllowed first. With
// no kinds in the entry, the filter ends up admitting nothing.
void ReplaceSelFilterListFromOtherApps(int dialog, SEL_filter_s* filter) {
    SEL_enable_filter_triples(filter, EntryOf(dialog).kinds, true);
}
bool FilterCallBackFromOtherApps(SEL_selected_object_s* object, QDUI_selection_s* selection, int dialog) {
    const SEL_filter_procedure_t& procedure = EntryOf(dialog).procedure;
    // A dialog without a procedure accepts every object.
    return !procedure || procedure(object, selection);
}

}  // namespace QDS::SEL::DialogFilterManager
