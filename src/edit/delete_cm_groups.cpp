// Feature groups go alone or with their members.
#include <sstream>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "featurecore/fset.h"
#include "qdutilsint/edit/delete_cm_confirm.h"
#include "scriptrec/feature_set.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/session/modl_feature_ui.h"

using OrvaneOpen::Features::FeatureGroup;
using QDS::ModlFeatureUI::GoOn, QDS::ModlFeatureUI::Stop;

namespace {

// Takes the selected features and groups from the selection once, then ask leads through up to
// three dialogs. The choice is recorded on each group, where the later steps of the same call read
// it.
class GroupQuestion {
public:
    explicit GroupQuestion(const SEL_list_s& selection) {
        for (const SEL_selected_object_s& entry : selection) {
            auto* feature = TAG_ask<FEATURE_RECORD>(entry.tag);
            // The insertion fails for a repeated entry, so a group selected twice is handled once.
            // Objects that aren't features are ignored.
            if (feature && m_selected.insert(entry.tag).second && FrecIsFeatureGroupOnly(feature))
                m_groups.push_back(feature);
        }
    }

    int ask() const {
        const auto is_selected_whole = [&](const FEATURE_RECORD* group) {
            return are_selected(FSET_ask_group_members(group));
        };
        // If all members are selected too, they go anyway and there is nothing to choose. This
        // also holds when no group is selected.
        if (std::ranges::all_of(m_groups, is_selected_whole)) return GoOn;
        const int response = mtWarningDialog(
            nat110("Delete Feature Group"),
            {"Do you want to delete only the feature group, or the feature group and all its members?"},
            {{"Feature Group Only", MT_OK}, {"Feature Group and Members", MT_BACK}, {"&Cancel", MT_CANCEL}});
        // MT_OK stands for the group alone and MT_BACK for the group with its members. Cancel is
        // tested first, so it leaves nothing recorded.
        if (response == MT_CANCEL || !record_and_check_members(response != MT_OK)) return Stop;
        if (!FSET_AllowMakeTimestampedFGSequential()) return GoOn;
        // Must come after the recording above, since changes_order reads the value back from each
        // group.
        const bool reorders = std::ranges::any_of(m_groups, [&](auto* group) { return changes_order(group); });
        return !reorders || accepts_new_order() ? GoOn : Stop;
    }

private:
    bool are_selected(const std::vector<FEATURE_RECORD*>& features) const {
        return std::ranges::all_of(features, [&](auto* feature) { return m_selected.contains(feature->tag()); });
    }

    bool record_and_check_members(bool with_members) const {
        std::vector<std::string> lines{ERROR_decode(FSET_member_of_other_group)};
        QDS::OM::Set noted;
        for (const FEATURE_RECORD* group : m_groups) {
            const QDS::Ship::ModuleRoot* ship = QDS::Part::AskShipModuleRoot(PART_ask_part_of_object(group->tag()));
            // Groups listed in the part's module root go with their members even if the user chose
            // the group only.
            const bool goes_whole = with_members || (ship && ship->groups.contains(group->tag()));
            if (const int error = FeatureGroup.SetDeleteMembers.journalled(group->tag(), goes_whole)) {
                mtErrorDialog(nat110("Delete Feature Group"), {ERROR_decode(error)});
                // Groups handled before the failing one keep the value they were given.
                return false;
            }
            if (!goes_whole) continue;
            // A member is reported if a group that holds it isn't selected. If it belongs to A and
            // B and only A is selected, it is listed; with both selected it isn't. The set keeps a
            // member of two selected groups from being listed twice.
            for (const FEATURE_RECORD* member : FSET_ask_group_members(group))
                if (!are_selected(FSET_frec_ask_groups_of_member(member)) && noted.insert(member->tag()).second)
                    lines.push_back(FREC_ask_displayed_name(member));
        }
        return noted.empty() ||
               mtErrorDialog(nat110("Membership Error"), lines, {{"Continue", GoOn}, {"Cancel", Stop}}) == GoOn;
    }

    bool changes_order(const FEATURE_RECORD* group) const {  // since a group inside it comes free
        // If the query fails, the error is logged and the group is treated as going without its
        // members.
        bool with_members = false;
        JAM_log_failure(FeatureGroup.GetDeleteMembers(group->tag(), &with_members));
        if (FREC_facts(group).floating || with_members) return false;
        QDS::OM::Set members;
        FSET_GetAllMembersOfFeatureSet(group, &members);
        return std::ranges::any_of(members.all<FEATURE_RECORD>(), [&](const FEATURE_RECORD* member) {
            return FrecIsFeatureGroupOnly(member) && FREC_is_browseable(member) && !m_selected.contains(member->tag());
        });
    }

    static bool accepts_new_order() {
        // The message is translated as a whole and split afterwards. The English text gives four
        // lines, the third of them empty.
        std::istringstream text(
            nat110("The action will cause a change to the relative\norder of feature groups in this part.\n\nDo you "
                   "want to continue?\n"));
        std::vector<std::string> lines;
        for (std::string line; std::getline(text, line);) lines.push_back(line);
        return MT_user_controlled_question("Modeling_ChangeRelativeOrderOfFeatureGroup", nat110("Delete Feature Group"),
                                           lines) == MT_OK;
    }

    QDS::OM::Set m_selected;  // features
    std::vector<FEATURE_RECORD*> m_groups;
};

}  // namespace

int ProcessDeleteFsetAndDerivedFeature(SEL_list_s* selection, FEATURE_RECORD** feature) {
    // The first answer other than GoOn ends the chain, and the later warnings aren't shown.
    int answer = GroupQuestion(*selection).ask();
    if (answer == GoOn) answer = QDS::ModlFeatureUI::WarnForDeletePartModule(selection, feature);
    if (answer == GoOn) answer = QDS::ModlFeatureUI::WarnForDeleteDesignGroup(selection, feature);
    return answer;
}
