// The dialog in which the user chooses the features for a command, some with what belongs to them.
#include "qdutilsint/features/feature_selection.h"

#include <algorithm>

#include "corebase/l10n.h"
#include "featurecore/iset.h"
#include "src/features/selected_features.h"
#include "widgetry/dialogs/mt.h"

using namespace QDS;
using namespace QDS::Features;

namespace {

enum class Preselected { no, unsuitable, enough };

class FeatureSelection {
public:
    using Apply = void (*)(CM_LIST* features, int response, int* keep);
    FeatureSelection(AskCandidates related, Apply apply, CM_LIST candidates, const char* filter, bool in_groups)
        : m_features(std::move(candidates), std::move(related), filter, in_groups), m_apply(apply) {}

    int run(const char* cue, const char* title, const char* toggle_label) {
        const MT_items items{m_features.filter_item(),
                             m_features.candidates_item(),
                             {MT_SEPARATOR},
                             m_features.groups_item(toggle_label),
                             m_features.chosen_item(),
                             m_features.criteria_item(),
                             {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 1)},
                             {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { m_features.start(dialog); }},
                             {MT_APPLY_CB, [this](DLG_cb_data_s* dialog, auto*) { apply(dialog); }},
                             {MT_SELECTION, "", &m_features.selection()}};
        return mtDialogExtended(cue, title, items);
    }

    const SelectedFeatures& features() const { return m_features; }
    bool is_applied() const { return m_applied; }

private:
    void apply(DLG_cb_data_s* dialog) {
        CM_LIST chosen = m_features.ask_chosen();
        int keep = 0;
        if (m_apply && !chosen.empty()) m_apply(&chosen, UI_MODL_apply, &keep);
        if (keep) return;
        m_applied = true;
        mtEndEventLoop(dialog, MT_OK);
    }

    SelectedFeatures m_features;
    const Apply m_apply;
    bool m_applied = false;
};

Preselected take_preselected(const CM_LIST& candidates, const AskCandidates& related, CM_LIST* features) {
    if (!is_anything_preselected()) return Preselected::no;
    const std::unordered_set<const FEATURE_RECORD*> are_candidates(candidates.begin(), candidates.end());
    const auto [offered, accepted, rejected, collected] =
        collect_preselected({related, [&](auto* feature) { return are_candidates.contains(feature); },
                             FREC_is_browseable_with_insert_mode});
    *features = collected;
    if (searches_hierarchy()) {
        if (accepted || rejected) clear_preselection();
        return accepted ? Preselected::enough : Preselected::no;
    }
    if (!offered || collected.empty()) return Preselected::no;
    if (!accepted && !rejected) return Preselected::no;
    if (!accepted) tell_about_preselection("The selected objects are not supported by this operation.");
    const bool agreed =
        accepted == offered ||
        (accepted && rejected &&
         ask_about_preselection("Do you want to operate on the highlighted objects which are suitable?"));
    clear_preselection();
    return agreed ? Preselected::enough : accepted ? Preselected::no : Preselected::unsuitable;
}

// An instance stays lit where its whole pattern is among them.
void unhighlight(const CM_LIST& features) {
    const std::unordered_set<const FEATURE_RECORD*> all(features.begin(), features.end());
    for (const FEATURE_RECORD* feature : features)
        if (const FEATURE_RECORD* set = ISET_ask_iset_of_instance(feature); !set || !all.contains(set))
            highlight(feature, false);
}

}  // namespace

void UI_MODL_frec_selection(char* cue, char* title, char* toggle_label, void (*candidates)(int, void*, CM_LIST**, int*),
                            void (*preselected)(int, void*, CM_LIST**, int*), void (*apply)(CM_LIST*, int, int*),
                            int keep_toggle, char* filter, FEATURE_RECORD*** features, int* count, int* response) {
    static bool in_groups = true;  // as the user has left it
    *features = nullptr;
    *count = 0;
    *response = UI_MODL_cancel;
    const Answer all = ask(candidates, all_candidates);
    if (keep_toggle && !all.features) return;
    const CM_LIST offered = all.features.value_or(CM_LIST());

    CM_LIST chosen;
    const Preselected taken = take_preselected(offered, preselected ? preselected : candidates, &chosen);
    if (taken == Preselected::unsuitable) return;
    bool applied = false;
    if (taken == Preselected::no) {
        FeatureSelection dialog(candidates, apply, offered, filter, in_groups || !keep_toggle);
        const int answer = dialog.run(cue, title, toggle_label);
        in_groups = dialog.features().is_in_groups();
        STR_copy_nchars(filter, dialog.features().ask_filter(), filter_size, filter_characters);
        chosen = dialog.features().ask_chosen();
        applied = dialog.is_applied();
        if (answer != MT_OK) return unhighlight(chosen);
    }
    std::ranges::sort(chosen, FREC_earlier());
    unhighlight(chosen);

    int refused = 0;
    if (taken == Preselected::no && apply && !applied) apply(&chosen, MT_OK, &refused);
    *response = applied ? UI_MODL_apply : UI_MODL_ok;
    if (refused || chosen.empty()) return;
    *features = hand_out(chosen);
    *count = static_cast<int>(chosen.size());
}
