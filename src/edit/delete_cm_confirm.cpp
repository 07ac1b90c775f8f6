/*
 * Decides whether a delete may go on and asks the user when its effects aren't obvious.
 * Consequences works out in its constructor what goes, what is affected and which links break.
 * DELETE_CM_confirm_delete then either skips the notification or leads through it, the product
 * interface dialog and the question about child features, in that order. Each step can end the
 * delete, and both DELETE_CM_go_on and DELETE_CM_not_notified let it proceed.
 */
#include "qdutilsint/edit/delete_cm_confirm.h"

#include <optional>
#include <set>
#include <span>

#include "corebase/env.h"
#include "corebase/localize.h"
#include "featurecore/fset.h"
#include "featurecore/references.h"
#include "modelaid/delete_approval.h"
#include "modelstore/condemned.h"
#include "modelstore/solid.h"
#include "modelstore/update_failure.h"
#include "qdutilsint/product_interface/prod_int_geometry.h"
#include "qdutilsint/update/bui_update.h"
#include "scriptrec/modeling.h"
#include "scriptrec/update.h"
#include "sheetwork/sx.h"
#include "src/edit/delete_cm_listing.h"
#include "toolshelf/listwin.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/session/answer.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/windows/frame.h"

using QDS::OM::Set;

namespace {

// A null set counts as an empty one.
bool has_members(const Set* set) { return set && !set->empty(); }

// All that a delete comes to.
struct Consequences {
    // The order matters: deleted has to be complete before the affected features and broken links
    // are derived from it. Groups in user-defined features are taken out last, so they still count
    // for both.
    Consequences(std::span<QDS::OM::Object*> objects, const Set* more) {
        for (QDS::OM::Object* object : objects) {
            whole.insert(object->tag());
            // Chosen features don't enter deleted here; they are handed over together below, which
            // lets DELETE_CM_ask_objects_to_be_deleted add what goes with them.
            if (auto* feature = dynamic_cast<FEATURE_RECORD*>(object))
                features.push_back(feature);
            else
                deleted.insert(object->tag());
        }
        if (more) add_objects(*more);
        DELETE_CM_ask_objects_to_be_deleted(features, &deleted);
        add_children_and_entities();
        add_break_lines();
        affected = DELETE_CM_ask_affected_frecs(deleted);
        broken = DELETE_CM_ask_broken_links(deleted);
        spare_udf_groups();
    }

    // Broken links apart. The picks are the user's.
    bool are_obvious(const Set& picks) const {
        // A delete that affects nothing passes the first test, since a condition on all members
        // holds for an empty set. The remaining tests can still make it worth showing.
        return affects_only_groups() && !(DELETE_CM_dumbify_feature() && goes_beyond(picks)) && !breaks_boolean &&
               !has_break_lines;
    }

    std::vector<FEATURE_RECORD*> features;  // that were chosen
    Set whole;                              // all that was chosen
    Set deleted, affected;
    std::vector<DELETE_CM_broken_link_s> broken;

private:
    void add_objects(const Set& objects) {
        // Features that arrive in this set are deleted but don't join features, so they don't
        // count as chosen.
        deleted.add(objects);
        whole.add(objects);
        breaks_boolean = std::ranges::any_of(objects, [](tag_t object) {
            return RM_ask_entity_type(object) == RM_group && GROUP_is_refered_by_boolean(object);
        });
    }

    void add_children_and_entities() {
        // Collected before the children of the features join, so the last loop adds only the
        // entities of references that were in deleted from the start.
        const auto references = deleted.all<CM_named_reference>();
        for (const FEATURE_RECORD* feature : deleted.all<FEATURE_RECORD>()) deleted.add(FREC_ask_rm_children(feature));
        for (const CM_named_reference* reference : references)
            if (reference->GetEntity()) deleted.insert(reference->GetEntity());
    }

    void add_break_lines() {
        // The lines are gathered apart because deleted must not grow while the loop runs over it.
        Set lines;
        for (const tag_t object : deleted)
            if (!RM_ask_condemned_state(object))
                for (const QDS::SX_breakline* line : SX_ask_breaklines_of_object(object)) lines.insert(line->tag());
        deleted.add(lines);
        has_break_lines = !lines.empty();
    }

    void spare_udf_groups() {
        for (const FEATURE_RECORD* feature : deleted.all<FEATURE_RECORD>())
            if (UDFS_is_a_udfs(feature))
                for (const FEATURE_RECORD* member : FSET_ask_group_members(feature))
                    if (UDFS_frec_is_a_group(member)) deleted.erase(member->tag());
    }

    bool affects_only_groups() const {  // or only what is inside the user-defined features that go
        const auto is_group = [](tag_t object) {
            const auto* feature = TAG_ask<FEATURE_RECORD>(object);
            return feature && FSET_FrecIsFeatureGroup(feature);
        };
        if (std::ranges::all_of(affected, is_group)) return true;
        Set inner;
        for (const FEATURE_RECORD* feature : features)
            if (UDFS_is_a_udfs(feature)) FSET_GetAllMembersOfFeatureSet(feature, &inner);
        // Both sets are in ascending order, as includes requires. With inner {5, 7, 9}, an
        // affected set {7, 9} is covered, but {7, 12} is not.
        return std::ranges::includes(inner, affected);
    }

    bool goes_beyond(const Set& picks) const {  // a body or a feature goes that the user hasn't named
        // Picks may name bodies instead of features, so every top body of a chosen feature has to
        // be among them.
        for (const FEATURE_RECORD* feature : features)
            for (const tag_t body : BREF_ask_top_eids_of_frec(feature))
                if (!picks.contains(body)) return true;
        const Set chosen = DELETE_CM__as_set(features);
        return std::ranges::any_of(deleted.all<FEATURE_RECORD>(), [&](const FEATURE_RECORD* feature) {
            return FREC_is_browseable(feature) && !DELETE_CM__is_chosen(feature, chosen);
        });
    }

    bool breaks_boolean = false, has_break_lines = false;
};

// While the dialogs are up, nothing else can be begun.
class Interruption {
public:
    // The members are initialised before this body runs, so the update mode has been read and the
    // lock taken before the wrap or the exception mode begins. Just one of the two is engaged,
    // depending on whether a feature is being edited.
    Interruption() {
        if (TAG_ask<FEATURE_RECORD>(UPDATE_ask_edited_object()))
            m_wrap.emplace();
        else
            m_exception.emplace();
    }
    ~Interruption() {
        // True makes the buttons unavailable. This runs before the members are destroyed, so the
        // lock and the two states still hold here.
        if (m_update_mode == UI_EDITF_update_without_buttons) QDS::ModlUI::SetUpdateButtons(true);
        BASE_LISTWIN_close_device();
    }

private:
    std::optional<BUI_UPDATE__edu_ui_wrap> m_wrap;
    std::optional<MT_exception_mode> m_exception;
    const int m_update_mode = UI_EDITF_get_update_mode();
    const smUI_state m_confirming{smUI_confirming_delete}, m_updating{smUI_updating};
    const UNDO_button_lock m_lock;
};

std::string name_parts_with_broken_links(const std::vector<DELETE_CM_broken_link_s>& broken) {
    // The set names a part once, however many of its links break.
    std::set<std::string> names;  // one doesn't see these while working in this part
    for (const auto& [user, parents] : broken) names.insert(PART_name_for_display(user->GetPart()->tag()));
    return names.empty() ? "" : "Links in " + UI_list({names.begin(), names.end()}) + " will break.";
}

// The listing comes by value: the first call composes the text into this copy, and each press of
// the button then finds text and shows it.
int notify(DELETE_CM_listing_s listing) {
    DELETE_CM__compose_or_show(&listing);
    if (!listing.listed) return DELETE_CM_go_on;
    const MT_item_s information{MT_BUTTON, "Information",
                                MT_on(MT_ACTIVATED, [&](auto*, auto*) { DELETE_CM__compose_or_show(&listing); })};
    // After an edit there is nothing left to refuse, so the response is ignored and the delete
    // goes on.
    if (listing.after_edit) {
        mtDialogExtended(nat110("Select Close to continue"), nat110("Notification"),
                         {{MT_LABEL, "The previous edit may affect or delete other features."},
                          {MT_LABEL, ""},
                          {MT_LABEL, ""},
                          information,
                          {MT_BUTTON, "Close"},
                          {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 0)}});
        return DELETE_CM_go_on;
    }
    const bool has_ok = !QDS::System::EnvironmentVariable("QDII_DISABLE_PREDEL_OK").HasValue("1");
    // The response is returned as it is and compared with the DELETE_CM_ codes, so the two sets of
    // values have to agree.
    return mtDialogExtended(nat110("Select OK to continue delete"), nat110("Notification"),
                            {{MT_LABEL, "Deleting or editing these objects will affect other"},
                             {MT_LABEL, "features or constraints in sketches."},
                             {MT_LABEL, name_parts_with_broken_links(listing.broken)},
                             information,
                             {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, has_ok, 0, 1, 1)}});
}

bool lists_anything(DELETE_CM_listing_s listing) {
    DELETE_CM__compose_or_show(&listing);
    return listing.listed;
}

// The extra tags join the sets only here, after the affected features and broken links were worked
// out, so they have no influence on those.
int confirm_product_interface(Consequences* all, const Set* extra) {
    if (extra) {
        all->deleted.add(*extra);
        all->whole.add(*extra);
    }
    return PROD_INT_confirm_delete_dialog(&all->deleted, &all->whole) ? DELETE_CM_go_on : DELETE_CM_stop;
}

}  // namespace

int DELETE_CM_confirm_delete(int object_count, QDS::OM::Object** objects, Set* object_set, Set* sketch_curves,
                             Set* extra_tags, bool after_edit, int body_count, unsigned int* body_tags,
                             bool ask_child_features) {
    const bool notifies = OrvaneOpen::SessionModeling.NotifyOnDelete.IsOn();
    // With no notification wanted and no question to ask, the delete goes on without any analysis.
    if (!notifies && !ask_child_features) return DELETE_CM_go_on;
    if (!PART_ask_cm_part(CONTEXT_ask_work_part()).confirms_deletes) return DELETE_CM_go_on;
    if (!object_count && !has_members(object_set) && !has_members(sketch_curves) && !has_members(extra_tags))
        return DELETE_CM_go_on;

    Consequences all({objects, objects + object_count}, object_set);
    // Sketch curves rule out the short way, because their constraints have to be listed. If the
    // delete is obvious but breaks links, the notification still comes, without the question about
    // child features.
    if (!has_members(sketch_curves) && all.are_obvious(Set(body_tags, body_tags + body_count))) {
        ask_child_features = false;
        if (all.broken.empty()) return confirm_product_interface(&all, extra_tags);
    }

    mtStatusAreaImmediate(notifies ? nat110("Pre Delete Notification") : "");
    // Has to live to the end of the function, so that the question about child features is covered
    // as well.
    const Interruption interruption;
    const DELETE_CM_listing_s listing{all.features, all.broken, all.affected, all.deleted, sketch_curves, after_edit};
    // With notification off, the answer is DELETE_CM_not_notified: the product interface dialog
    // and the approval of links are skipped, yet the question about child features may still
    // follow.
    int answer = notifies ? notify(listing) : DELETE_CM_not_notified;
    if (answer == DELETE_CM_go_on) answer = confirm_product_interface(&all, extra_tags);
    if (auto* links = QDS::Assy::Plexa::UpdateUtils::Instance(); links && answer == DELETE_CM_go_on)
        links->SetUserApprovedDelete();
    mtClearStatusArea();

    const bool goes_on = answer == DELETE_CM_go_on || answer == DELETE_CM_not_notified;
    // The listing is composed again on a copy, just to learn whether it has an entry. The answer
    // about child features then replaces the earlier one.
    if (ask_child_features && goes_on && lists_anything(listing)) return DELETE_CM_confirm_delete_child_features(true);
    return answer;
}

// Only pieces in the sleep state are asked about. If there are none, the set is empty and the
// answer is true without a dialog.
bool DELETE_CM_confirm_removed(const std::vector<tag_t>& pieces) {
    Set removed;
    std::ranges::copy_if(pieces, std::inserter(removed, removed.end()), RM_ask_sleep_state);
    const int answer = DELETE_CM_confirm_delete(0, nullptr, &removed, nullptr, nullptr, false, 0, nullptr, false);
    return answer == DELETE_CM_go_on || answer == DELETE_CM_not_notified;
}

int DELETE_CM_confirm_delete_child_features(bool ask) {
    if (!ask) return DELETE_CM_go_on;
    constexpr QDS::System::L10N::Localizer localize{DELETE_CM__source};
    const char* const button = "Modeling: Navigation button label on Delete child features message box";
    const int response =
        mtWarningDialog(localize("DeleteChildFeaturesTitle", "Delete Child Features",
                                 "Modeling: Delete Child features message box title"),
                        {localize("DeleteChildFeaturesWarnMsg", "Do you want to delete child features?",
                                  "Modeling: Delete Child features message box message")},
                        {{localize("DeleteChildFeaturesButton1", "&Yes", button)},
                         {localize("DeleteChildFeaturesButton2", "&No", button)},
                         {}});
    // Yes and No both let the delete go on and differ only in the value recorded below. A response
    // other than these three goes on with nothing recorded.
    if (response == MT_CANCEL) return DELETE_CM_stop;
    if (response != MT_OK && response != MT_BACK) return DELETE_CM_go_on;
    // With the answer unrecorded, the children would go or stay by an earlier one.
    const int error = OrvaneOpen::Update.SetDeleteChildFeatures.journalled(response == MT_OK);
    JAM_log_failure(error);
    return error ? DELETE_CM_stop : DELETE_CM_go_on;
}

// The parameter is inverted: true makes the buttons unavailable, false brings them back.
void QDS::ModlUI::SetUpdateButtons(bool off) {
    constexpr int update_buttons[] = {18627, 18619, 18621, 18622, 18623, 18774, 18646};
    for (const int button : update_buttons) MB_main_set_availability(button, !off);
}
