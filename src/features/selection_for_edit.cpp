// The smaller dialog in which the user chooses the feature, or the features, that a command is to edit.
#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "corebase/l10n.h"
#include "featurecore/frec_names.h"
#include "featurecore/frec_parameters.h"
#include "featurecore/references.h"
#include "modelaid/picking_facts.h"
#include "qdutilsint/features/feature_selection.h"
#include "src/features/picks.h"
#include "toolshelf/wildcard.h"
#include "widgetry/dialogs/mt_list.h"
#include "widgetry/dialogs/mt_scroll.h"

using namespace QDS;
using namespace QDS::Features;

namespace {

// A set ok or apply makes that button sensitive from the start, and enable_buttons then leaves it
// alone. Otherwise it starts insensitive: OK then follows whether anything is chosen, and Apply
// does so only with apply_follows.
struct Locks {
    bool ok, apply, apply_follows;
};

// Holds the choice while the dialog is up. m_are_chosen decides what is chosen and m_chosen keeps
// the order; the list's rows and the light in the window are brought into line after each change.
// Features can be deleted meanwhile, so the handlers call forget_deleted before they use stored
// pointers.
class SelectionForEdit {
public:
    SelectionForEdit(AskCandidates candidates, bool several, Locks locks, const char* filter)
        : m_ask(std::move(candidates)), m_several(several), m_locks(locks), m_filter(filter) {
        await_features(&m_selection, [this](auto*, auto*) { picked(); });
        if (PICKING_facts().within_part_module) m_selection.scope = SEL_SCOPE_WORK_PART;
    }

    // Shows the dialog and answers its response. The items point at fields of this object, so what
    // was typed and chosen can be asked for afterwards.
    int run(const char* cue, const char* title) {
        const auto changed = [this](auto*, auto*) { rows_changed(); };
        const auto double_clicked = [this](DLG_cb_data_s* dialog, auto*) {
            if (!m_chosen.empty()) mtEndEventLoop(dialog, MT_OK);
        };
        const auto start = [this](DLG_cb_data_s* dialog, auto*) {
            m_dialog = dialog;
            load();
        };
        const auto apply = [this](DLG_cb_data_s* dialog, auto*) {
            // Apply ends the dialog with MT_OK, just as OK does; m_applied is what tells them
            // apart.
            m_applied = true;
            mtEndEventLoop(dialog, MT_OK);
        };
        const int response = mtDialogExtended(
            cue, title,
            {{MT_TEXT, nat110("Filter"), &m_filter, MT_attribute(MT_MOST_CHARACTERS, filter_characters - 1),
              MT_on(MT_ACTIVATED, [this](auto*, auto*) { load(); })},
             {m_several ? MT_MULTIPLE_LIST : MT_LIST, "", &m_row, MT_attribute(MT_MOST_ROWS, in_sight),
              MT_on(MT_CHANGED, changed), MT_on(MT_DOUBLE_CLICK, double_clicked)},
             {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, m_locks.ok, m_locks.apply, 0, 1)},
             {MT_START_CB, start},
             {MT_APPLY_CB, apply},
             {MT_SELECTION, "", &m_selection}});
        // Read before deleted features are dropped. If something was chosen and all of it has
        // since been deleted, OK turns into a cancel; OK with nothing chosen from the start stays
        // OK.
        const bool had_any = !m_chosen.empty();
        forget_deleted();
        return response == MT_OK && had_any && m_chosen.empty() ? MT_CANCEL : response;
    }

    const CM_LIST& ask_chosen() const { return m_chosen; }
    const std::string& ask_filter() const { return m_filter; }
    bool is_applied() const { return m_applied; }

private:
    static constexpr int in_sight = 14;
    // Looks the pointer up by its address alone, so a deleted feature is not read. Its tag must
    // still lead to the same pointer. A null or foreign feature has no tag here and is no
    // candidate.
    bool is_candidate(FEATURE_RECORD* feature) const {
        const auto found = m_tags.find(feature);
        return found != m_tags.end() && TAG_ask_pointer_of_tag(found->second) == feature;
    }
    void forget_deleted() {  // while the dialog was up
        const auto is_gone = [this](FEATURE_RECORD* feature) { return !is_candidate(feature); };
        // m_listed and m_rows keep their deleted features, because their positions have to match
        // the rows on the screen. Whoever reads a feature from m_listed therefore asks
        // is_candidate first.
        if (m_candidates) std::erase_if(*m_candidates, is_gone);
        std::erase_if(m_chosen, is_gone);
        std::erase_if(m_are_chosen, is_gone);
    }
    int list() const { return MT_find_item(m_dialog, &m_row); }

    void load() {
        // The candidate function is asked for the whole list only once; a later filter works on
        // the same list. A refusal counts as an empty list. The tags are taken now, while the
        // features surely exist.
        if (!m_candidates) {
            m_candidates = ask(m_ask, all_candidates).features.value_or(CM_LIST());
            for (FEATURE_RECORD* feature : *m_candidates) m_tags[feature] = feature->tag();
        }
        forget_deleted();
        m_listed.clear();
        m_rows.clear();
        MT_rows rows;
        for (FEATURE_RECORD* feature : *m_candidates) {
            const std::string name = FREC_ask_feature_name_with_mark(feature);
            if (!l1021a_text(m_filter, name)) continue;
            // The size before the name is added is the number of its row.
            m_rows[feature] = static_cast<int>(rows.size());
            m_listed.push_back(feature);
            rows.push_back(name);
        }
        mtDeleteAllListItems(m_dialog, list());
        mtInsertListItems(m_dialog, list(), MT_LIST_END, rows);
        // A new filter starts with an empty choice, even for features that are still listed. This
        // also gives the buttons their first state.
        clear_choice();
    }

    void rows_changed() {
        forget_deleted();
        CM_LIST wanted;
        for (const int row : mtQueryList(m_dialog, list()))
            if (is_candidate(m_listed.at(row))) wanted.push_back(m_listed[row]);
        const std::unordered_set<FEATURE_RECORD*> selected(wanted.begin(), wanted.end());
        // Runs over a copy, as remove changes m_chosen. One removal can take others along: if X
        // and Y are both deselected and Y goes with X, Y is no longer chosen when its turn comes,
        // and is skipped.
        for (FEATURE_RECORD* feature : CM_LIST(m_chosen))
            if (!selected.contains(feature) && is_chosen(feature)) remove(feature, to_remove);
        add(wanted, true);
        // add may have brought in features whose rows were not clicked, and this selects them as
        // well.
        if (m_several) select_rows();
    }

    void picked() {
        mtStatusAreaImmediate("");
        forget_deleted();
        FEATURE_RECORD* feature = ask_picked(&m_selection);
        const int gesture = m_selection.gesture.code;
        if (!is_candidate(feature)) return refuse_pick(&m_selection, not_valid, object_not_valid);
        // The gesture's own code goes to the candidate function as the mode, where a change in the
        // list sends to_remove.
        if (SEL_is_deselect_gesture(gesture)) return remove(feature, gesture);
        if (is_chosen(feature)) return;
        // The old choice goes before the new feature is asked about, so a refused pick leaves
        // nothing chosen.
        if (!m_several) clear_choice();
        // The window has lit the picked feature itself; only those that come with it still need
        // light.
        add({feature}, false);
        select_rows();
        scroll_to_last();
    }

    // ---- The choice ----
    bool is_chosen(FEATURE_RECORD* feature) const { return m_are_chosen.contains(feature); }
    void take_off(FEATURE_RECORD* feature) {
        UI_MODL_select_feature(feature, &m_selection, UI_MODL_take_from_selection, 1);
    }
    void clear_choice() {
        m_are_chosen.clear();
        // m_chosen is emptied by the exchange before the light of each feature is taken off.
        for (FEATURE_RECORD* feature : std::exchange(m_chosen, {})) take_off(feature);
        enable_buttons();
    }

    // Asks for each feature what is to be chosen with it, and appends whatever is a candidate and
    // not yet chosen. A refusal puts out the light and is told in the status line; an empty answer
    // adds nothing, without a message. Rows are left to the caller.
    void add(const CM_LIST& features, bool highlights) {
        for (FEATURE_RECORD* feature : features) {
            if (is_chosen(feature)) continue;
            const Answer answer = ask(m_ask, to_select, feature);
            if (!answer.features) {
                take_off(feature);
                tell_invalid(feature);
            }
            for (FEATURE_RECORD* one : answer.features.value_or(CM_LIST())) {
                if (!is_candidate(one) || !m_are_chosen.insert(one).second) continue;
                m_chosen.push_back(one);
                if (highlights || one != feature)
                    UI_MODL_select_feature(one, &m_selection, UI_MODL_add_to_selection, 0);
            }
        }
        enable_buttons();
    }

    // The candidate function decides what goes, which can be more than the feature given, or
    // nothing if it refuses. Those it names that are not chosen are passed over, and rows are
    // deselected only for features the filter lets through.
    void remove(FEATURE_RECORD* feature, int mode) {
        const CM_LIST going = ask(m_ask, mode, feature).features.value_or(CM_LIST());
        for (FEATURE_RECORD* one : going) {
            if (!m_are_chosen.erase(one)) continue;
            if (const auto row = m_rows.find(one); row != m_rows.end())
                mtDeselectFromListItem(m_dialog, list(), row->second);
            take_off(one);
        }
        // The set was changed in the loop, and the ordered list follows it here in one go.
        std::erase_if(m_chosen, [this](FEATURE_RECORD* one) { return !is_chosen(one); });
        enable_buttons();
    }

    // ---- The dialog ----
    void enable_buttons() const {
        if (!m_locks.ok) mtChangeNavButtonSensitivity(m_dialog, MT_OK_BUTTON, !m_chosen.empty());
        if (!m_locks.apply && m_locks.apply_follows)
            mtChangeNavButtonSensitivity(m_dialog, MT_APPLY_BUTTON, !m_chosen.empty());
    }
    void select_rows() {
        // Rows are cleared first, so afterwards exactly the chosen features that are listed are
        // selected.
        mtDeselectAllListItems(m_dialog, list());
        for (FEATURE_RECORD* feature : m_chosen)
            if (const auto row = m_rows.find(feature); row != m_rows.end())
                mtSelectFromListItem(m_dialog, list(), row->second);
    }
    void scroll_to_last() {
        const int size = static_cast<int>(m_listed.size());
        const auto row = m_chosen.empty() ? m_rows.end() : m_rows.find(m_chosen.back());
        // There is nothing to scroll to when nothing is chosen, the filter hides the last one, or
        // all rows are in sight.
        if (row == m_rows.end() || size <= in_sight) return;
        // Puts the row near the middle of the 14 in sight. Of 40 rows, row 20 gives position 13;
        // row 38 would give 31, past the last full view, so it becomes 26; row 3 gives 0.
        const int top = std::max(row->second - in_sight / 2, 0);
        mtSetListPosition(m_dialog, list(), top + in_sight > size ? size - in_sight : top);
    }

    DLG_cb_data_s* m_dialog = nullptr;
    const AskCandidates m_ask;
    const bool m_several;
    const Locks m_locks;
    std::string m_filter;
    QDUI_selection_s m_selection;
    int m_row = -1;  // the list's own value, which says too little
    bool m_applied = false;

    std::optional<CM_LIST> m_candidates;                // asked for when they are first listed
    std::unordered_map<FEATURE_RECORD*, tag_t> m_tags;  // of the candidates, by which deleted ones are known
    CM_LIST m_listed;                                   // by row
    std::unordered_map<FEATURE_RECORD*, int> m_rows;    // of those that are listed
    CM_LIST m_chosen;
    std::unordered_set<FEATURE_RECORD*> m_are_chosen;
};

// ---- Several at once ----
bool is_edited_alone(const FEATURE_RECORD* feature) { return FREC_ask_parameter_facts(feature).edited_alone; }
bool has_part_modules(const std::vector<FEATURE_RECORD*>& features) {
    return std::ranges::any_of(features, FSET_IsPartModuleFeature);
}
// With two or more features accepted beforehand, only these count: none may be one that is edited
// alone. Otherwise the whole work part decides. Without part module features several are allowed;
// with them, the owner of no feature may be edited alone.
bool can_be_several(const Preselection& preselection) {
    if (preselection.accepted >= 2) return std::ranges::none_of(preselection.features, is_edited_alone);
    const auto all = FREC_ask_features_of_part(CONTEXT_ask_work_part());
    return !has_part_modules(all) || std::ranges::none_of(all, [](const FEATURE_RECORD* feature) {
        return is_edited_alone(FREC_FindHiddenFeatureOwner(feature));
    });
}

// ---- What was picked before ----
enum class Outcome { ask_user, done, unsuitable };
// Decides whether the earlier picks replace the dialog. The order of the tests matters: too many
// features for a single choice are turned down first, and when objects stand for their features,
// one accepted feature is enough whatever else was offered. With 3 offered, 1 accepted and the
// others rejected, the user is asked; with 3 offered and none accepted, the command is told they
// are unsuitable.
Outcome judge(Preselection& preselection, bool several) {
    const auto& [offered, accepted, rejected, features] = preselection;
    if (accepted >= 2 && !several) {
        tell_about_preselection("Only one feature is allowed in this operation.");
        return Outcome::ask_user;
    }
    if (searches_hierarchy()) return accepted ? Outcome::done : Outcome::ask_user;
    if (!offered) return Outcome::ask_user;
    if (accepted == offered) return Outcome::done;
    if (!rejected) return Outcome::ask_user;
    if (!accepted) {
        tell_about_preselection("The selected objects are not supported by this operation.");
        return Outcome::unsuitable;
    }
    if (!ask_about_preselection("Do you want to operate on the highlighted object which is suitable?"))
        return Outcome::ask_user;
    // On the user's consent only the first feature is kept, even if more were accepted.
    preselection.features.resize(1);
    return Outcome::done;
}

}  // namespace

// True is answered only when the dialog ended with OK or Apply. Features taken from earlier picks
// come with false, UI_MODL_ok and from_preselection set, so a caller has to look at the response
// as well. The outputs start as null, zero and cancel, which is what the early ways out leave
// behind.
bool UI_MODL_frec_sel_for_edit(char* cue, char* title, int mode, int ok_lock, int apply_lock, bool apply_follows,
                               void (*candidates)(int, FEATURE_RECORD*, CM_LIST**, int*), bool* from_preselection,
                               char* filter, FEATURE_RECORD*** features, int* count, int* response) {
    constexpr int several_features = 2;
    *features = nullptr;
    *count = 0;
    *response = UI_MODL_cancel;
    const auto answer = [&](const CM_LIST& chosen, int its_response) {
        *features = hand_out(chosen);
        *count = static_cast<int>(chosen.size());
        *response = its_response;
    };

    Preselection preselection;
    // The flag goes in as a wish to use earlier picks and comes out as whether they were used, so
    // it is reset even when nothing was picked.
    const bool takes_over = std::exchange(*from_preselection, false) && is_anything_preselected();
    if (takes_over) {
        const auto any = [](const FEATURE_RECORD*) { return true; };
        preselection = collect_preselected({candidates, any, any});
        // Cleared once collected, whatever judge decides, so the dialog starts without the earlier
        // picks.
        clear_preselection();
    }
    // Any other mode means a single feature, and then the part is not searched.
    const bool several = mode == several_features && can_be_several(preselection);
    switch (takes_over ? judge(preselection, several) : Outcome::ask_user) {
        case Outcome::unsuitable:
            return false;
        case Outcome::done:
            answer(preselection.features, UI_MODL_ok);
            *from_preselection = true;
            return false;
        case Outcome::ask_user:
            break;
    }

    SelectionForEdit dialog(candidates, several, {ok_lock != 0, apply_lock != 0, apply_follows}, filter);
    const int ended = dialog.run(cue, title);
    // The filter goes back to the caller however the dialog ended, so a cancelled one keeps its
    // text too.
    STR_copy_nchars(filter, dialog.ask_filter(), filter_size, filter_characters);
    if (ended == MT_OK || ended == MT_APPLY) {
        answer(dialog.ask_chosen(), dialog.is_applied() ? UI_MODL_apply : UI_MODL_ok);
        return true;
    }
    // The choice is given up, so its light is put out. run has already dropped deleted features,
    // which must not be touched here.
    for (const FEATURE_RECORD* feature : dialog.ask_chosen()) highlight(feature, false);
    if (ended == MT_BACK) *response = UI_MODL_back;
    return false;
}

// The same without apply_follows: Apply then stays as apply_lock sets it, whatever is chosen.
bool UI_MODL_frec_sel_for_edit(char* cue, char* title, int mode, int ok_lock, int apply_lock,
                               void (*candidates)(int, FEATURE_RECORD*, CM_LIST**, int*), bool* from_preselection,
                               char* filter, FEATURE_RECORD*** features, int* count, int* response) {
    return UI_MODL_frec_sel_for_edit(cue, title, mode, ok_lock, apply_lock, false, candidates, from_preselection,
                                     filter, features, count, response);
}
