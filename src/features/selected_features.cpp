/*
 * Keeps three views of one choice in step: the list of candidates, the list of chosen features and
 * the light in the graphics window. The choice itself is m_entries, in the order of the rows on
 * the screen, where each head is followed by its members up to the next head; m_occurrences counts
 * the entries of each feature. Clicks, picks and criteria all end in add, or in a Removal that
 * take_group fills and finish carries out. Afterwards dissolve_duplicates drops groups that have
 * become needless, and synchronise selects the candidates' rows to match.
 */
#include "src/features/selected_features.h"

#include <algorithm>

#include "corebase/l10n.h"
#include "featurecore/frec_names.h"
#include "featurecore/iset.h"
#include "modelstore/part_facts.h"
#include "qdutilsint/features/feature_selection.h"
#include "qdutilsint/selection/criteria.h"
#include "toolshelf/wildcard.h"
#include "widgetry/dialogs/mt_list.h"
#include "widgetry/dialogs/mt_scroll.h"

namespace QDS::Features {

using FeatureSet = std::unordered_set<FEATURE_RECORD*>;

static const char* children_stay() { return nat110("Children features cannot be removed from the list"); }
static void clear_status() { mtStatusAreaImmediate(""); }

// The set of candidates is built from m_candidates, not from the parameter, which has been moved
// from by then. The callback holds this, so the object must stay in place while its selection is
// in use.
SelectedFeatures::SelectedFeatures(CM_LIST candidates, AskCandidates related, std::string filter, bool in_groups)
    : m_candidates(std::move(candidates)),
      m_related(std::move(related)),
      m_filter(std::move(filter)),
      m_in_groups(in_groups) {
    await_features(&m_selection, [this](auto*, auto*) { picked(); });
}

// ---- The dialog's items ----
MT_item_s SelectedFeatures::filter_item() {
    return {MT_TEXT, nat110("Filter"), &m_filter, MT_attribute(MT_MOST_CHARACTERS, filter_characters - 1),
            MT_on(MT_ACTIVATED, [this](auto*, auto*) { load(); })};
}
MT_item_s SelectedFeatures::candidates_item() {
    const auto changed = [this](auto*, auto*) { candidates_changed(); };
    return {MT_MULTIPLE_LIST,           "",
            &m_candidate_row,           MT_attribute(MT_MOST_ROWS, candidates_in_sight),
            MT_on(MT_CHANGED, changed), MT_on(MT_DOUBLE_CLICK, changed)};
}
MT_item_s SelectedFeatures::groups_item(const std::string& label) {
    return {MT_TOGGLE, label, &m_in_groups, MT_on(MT_CHANGED, [this](auto*, auto*) { groups_toggled(); })};
}
MT_item_s SelectedFeatures::chosen_item() {
    const auto picked = [this](auto*, auto*) { rows_picked(); };
    return {MT_MULTIPLE_LIST,
            nat110("Selected Features"),
            &m_chosen_row,
            MT_attribute(MT_MOST_ROWS, chosen_in_sight),
            MT_on(MT_CHANGED, picked),
            MT_on(MT_DOUBLE_CLICK, picked)};
}
MT_item_s SelectedFeatures::criteria_item() {
    return {MT_BUTTON, nat110("Selection Criteria"),
            MT_attribute(MT_VISIBLE, PART_is_scenario_part(CONTEXT_ask_work_part())),
            MT_on(MT_ACTIVATED, [this](auto*, auto*) { return ask_criteria(); })};
}
// Whatever touches a list needs m_dialog, so it is set before the first load.
void SelectedFeatures::start(DLG_cb_data_s* dialog) {
    m_dialog = dialog;
    load();
}

// A feature can be a member of several groups; it counts where it comes first.
CM_LIST SelectedFeatures::ask_chosen() const {
    CM_LIST chosen;
    FeatureSet seen;
    for (const Entry& entry : m_entries)
        if (seen.insert(entry.feature).second) chosen.push_back(entry.feature);
    return chosen;
}

// ---- What the user does ----
void SelectedFeatures::candidates_changed() {
    CM_LIST wanted;
    for (const int row : mtQueryList(m_dialog, candidates_row())) wanted.push_back(m_listed.at(row));
    const FeatureSet listed(m_listed.begin(), m_listed.end());  // what the filter hides stays chosen
    std::ranges::copy_if(m_added, back_inserter(wanted), [&](auto* feature) { return !listed.contains(feature); });
    take_candidates(std::move(wanted));
}

// Compares the wanted features with m_added and carries out the difference, removals first. In
// groups, a deselected member cannot go by itself. Take head A with members B and C: deselecting
// only B changes nothing, and synchronise selects its row again. Deselecting A and B removes the
// group, and only C comes back, as a head of its own.
void SelectedFeatures::take_candidates(CM_LIST wanted) {
    clear_status();
    const FeatureSet selected(wanted.begin(), wanted.end());
    FeatureSet members, not_again;
    for (const Entry& entry : m_entries)
        if (!entry.is_head) members.insert(entry.feature);
    CM_LIST to_remove;
    // This loop only collects, since remove changes m_added.
    for (FEATURE_RECORD* feature : m_added) {
        if (selected.contains(feature)) continue;
        if (m_in_groups && members.contains(feature))
            not_again.insert(feature);
        else
            to_remove.push_back(feature);
    }
    std::erase_if(wanted, [&](FEATURE_RECORD* feature) { return m_added.contains(feature); });

    std::ranges::sort(to_remove, FREC_earlier());
    if (!to_remove.empty()) remove(to_remove, not_again);
    std::ranges::sort(wanted, FREC_earlier());
    if (!wanted.empty()) add(wanted, Way::listed);
    // Without groups, a click in the list has already left the right rows selected.
    if (!m_in_groups) return;
    dissolve_duplicates();
    synchronise(false);
    if (!not_again.empty() && to_remove.empty() && wanted.empty()) mtStatusAreaImmediate(children_stay());
}

void SelectedFeatures::rows_picked() {
    clear_status();
    remove_rows(mtQueryList(m_dialog, chosen_row()));
    dissolve_duplicates();
    synchronise(false);
}

// The chosen features are read before the entries are cleared, then added again under the new
// setting. Leaving groups, A with members B and C becomes three heads; going back, A brings B and
// C along if they still belong to it, and add then skips them. The light stays, as m_marked is not
// cleared.
void SelectedFeatures::groups_toggled() {
    const CM_LIST chosen = ask_chosen();
    if (chosen.empty()) return;
    m_entries.clear();
    m_occurrences.clear();
    show_entries();
    add(chosen, Way::listed);
    if (m_in_groups) synchronise(false);
}

int SelectedFeatures::ask_criteria() {
    SEL_selection_criteria_s criteria{};
    const int response = sel_selection_criteria_dialog(&criteria);
    if (response != MT_OK) return response;
    CM_LIST small;
    for (FEATURE_RECORD* feature : m_candidates)
        if (SEL_meets_criteria(feature, criteria)) small.push_back(feature);
    take_candidates(std::move(small));
    // Here no click has set the rows, and take_candidates leaves them alone when there are no
    // groups.
    if (!m_in_groups) synchronise(false);
    return 0;
}

void SelectedFeatures::picked() {
    clear_status();
    FEATURE_RECORD* feature = ask_picked(&m_selection);
    if (!m_are_candidates.contains(feature)) return refuse_pick(&m_selection, not_valid, object_not_valid);
    if (!SEL_is_deselect_gesture(m_selection.gesture.code)) {
        // Nothing new was entered: the feature was chosen already or has been refused.
        if (!add({feature}, Way::picked)) return;
        dissolve_duplicates();
        synchronise(true);
    } else if (remove({feature})) {
        synchronise(false);
    } else {  // it only goes with another, and stays
        // The window has already taken its light away, while mark does nothing for a feature that
        // m_marked still holds. So it is forgotten first.
        m_marked.erase(feature);
        mark(feature);
    }
}

// ---- Adding ----
bool SelectedFeatures::enter(FEATURE_RECORD* feature, const CM_LIST& group, Way way, MT_rows* rows) {
    // The first member of the group that is a candidate becomes the head; others that are no
    // candidates are left out. The answer is false when that leaves no entry at all.
    bool is_head = true;
    for (FEATURE_RECORD* one : group) {
        if (!m_are_candidates.contains(one)) continue;
        m_entries.push_back({one, std::exchange(is_head, false)});
        rows->push_back(ask_text(m_entries.back()));
        ++m_occurrences[one];
        m_added.insert(one);
        // The pick itself has lit this one, so it is only noted.
        if (one == feature && way == Way::picked)
            m_marked.insert(one);
        else
            mark(one);
    }
    return !is_head;
}

bool SelectedFeatures::add(const CM_LIST& features, Way way) {
    MT_rows rows;
    for (FEATURE_RECORD* feature : features) {
        // This also skips what came in earlier in the same call: with A and B wanted and B a
        // member of A, B gets no group of its own.
        if (m_occurrences.contains(feature)) continue;
        const Answer answer = m_in_groups ? ask(m_related, to_select, feature) : Answer{CM_LIST{feature}};
        if (answer.features && enter(feature, *answer.features, way, &rows)) continue;
        unmark(feature, true);
        if (way == Way::picked) tell_invalid(feature);
    }
    if (rows.empty()) return false;
    // The rows go to the end of the list, as enter put the entries at the end of m_entries. Row
    // numbers and entry indices have to stay equal.
    mtInsertListItems(m_dialog, chosen_row(), MT_LIST_END, rows);
    enable_buttons();
    // Brings the newest rows into sight: 15 entries with room for 12 give position 3.
    if (std::ssize(m_entries) > chosen_in_sight)
        mtSetListPosition(m_dialog, chosen_row(), static_cast<int>(m_entries.size()) - chosen_in_sight);
    return true;
}

// ---- Removing ----
std::unordered_map<FEATURE_RECORD*, std::size_t> SelectedFeatures::find_heads() const {
    std::unordered_map<FEATURE_RECORD*, std::size_t> heads;  // the first of each
    for (std::size_t i = 0; i < m_entries.size(); ++i)
        if (m_entries[i].is_head) heads.emplace(m_entries[i].feature, i);
    return heads;
}

// Answers where the group ends. Its members are chosen again unless they are to go with it.
std::size_t SelectedFeatures::take_group(std::size_t head, Removal* removal, bool keep_lit,
                                         const FeatureSet& not_again) {
    // Only notes what is to go. m_entries stays as it is until finish, so indices found beforehand
    // hold for several groups in turn.
    FEATURE_RECORD* first = m_entries[head].feature;
    const bool is_set = ISET_is_an_iset_frec(first);
    std::size_t end = head;
    do {
        FEATURE_RECORD* feature = m_entries[end].feature;
        const bool comes_again = end != head && !not_again.contains(feature);
        m_added.erase(feature);
        // Instances of a pattern that are chosen again right away keep their light, and so does a
        // whole group that is dissolved as a duplicate.
        unmark(feature, !keep_lit && !(is_set && comes_again));
        if (comes_again) removal->to_add_again.push_back(feature);
        removal->gone[end++] = true;
    } while (end < m_entries.size() && !m_entries[end].is_head);
    removal->any = true;
    return end;
}

bool SelectedFeatures::remove(const CM_LIST& features, const FeatureSet& not_again) {
    // Only heads are looked up. A feature that is merely a member is not found, and finish then
    // answers false.
    Removal removal{std::vector<bool>(m_entries.size())};
    const auto heads = find_heads();
    for (FEATURE_RECORD* feature : features)
        if (const auto found = heads.find(feature); found != heads.end())
            take_group(found->second, &removal, false, not_again);
    return finish(std::move(removal));
}

// From the last: members that are picked together with their head go with it.
bool SelectedFeatures::remove_rows(const std::vector<int>& rows) {
    if (rows.empty()) return false;
    Removal removal{std::vector<bool>(m_entries.size())};
    FeatureSet not_again;
    // A head stands above its members, so going backwards meets the members first. With rows 4 and
    // 5 picked, 4 a head and 5 its member, 5 is in not_again by the time the group at 4 is taken.
    // This relies on rows in ascending order.
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
        if (m_entries.at(*row).is_head)
            take_group(*row, &removal, false, not_again);
        else
            not_again.insert(m_entries[*row].feature);
    // Clicking a row asks for its removal, and finish does not rewrite the list when nothing goes,
    // so the row would stay selected.
    mtDeselectAllListItems(m_dialog, chosen_row());
    return finish(std::move(removal));
}

// A head that now also goes with another one needs no group of its own.
void SelectedFeatures::dissolve_duplicates() {
    if (!m_in_groups) return;
    Removal removal{std::vector<bool>(m_entries.size())};
    FeatureSet later;
    std::vector<std::size_t> duplicates;
    // Going from the end, a head is a duplicate when its feature stands in a later row too. If A
    // was chosen alone in row 0 and B then brought A along in row 2, row 0 goes.
    for (std::size_t i = m_entries.size(); i-- > 0;)
        if (!later.insert(m_entries[i].feature).second && m_entries[i].is_head) duplicates.push_back(i);
    for (const std::size_t head : duplicates) take_group(head, &removal, true, {});
    if (removal.any) finish(std::move(removal));
}

bool SelectedFeatures::finish(Removal removal) {
    if (!removal.any) {
        if (m_in_groups) mtStatusAreaImmediate(children_stay());
        return false;
    }
    std::vector<Entry> staying;
    CM_LIST gone;
    // The count falls with each entry that goes, and a feature leaves m_occurrences at zero, so
    // being contained there means being chosen.
    for (std::size_t i = 0; i < m_entries.size(); ++i)
        if (!removal.gone[i])
            staying.push_back(m_entries[i]);
        else if (FEATURE_RECORD* feature = gone.emplace_back(m_entries[i].feature); !--m_occurrences[feature])
            m_occurrences.erase(feature);
    m_entries = std::move(staying);
    // The list has to show the remaining entries before add appends to it.
    show_entries();

    for (FEATURE_RECORD* feature : gone) {
        if (!m_occurrences.contains(feature)) continue;  // else it also goes with another one
        // take_group has struck this feature from m_added and may have put out its light; both are
        // restored.
        m_added.insert(feature);
        mark(feature);
    }
    // Each former member is asked about anew and can bring a group of its own. Those still held by
    // another group are skipped.
    add(removal.to_add_again, Way::orphaned);
    // Patterns are lit only now, when m_marked is settled. The buttons follow separately, because
    // add leaves them alone if it enters nothing.
    refresh_sets();
    enable_buttons();
    return true;
}

// ---- Marking ----
void SelectedFeatures::mark(FEATURE_RECORD* feature) {
    FEATURE_RECORD* set = ISET_ask_iset_of_instance(feature);
    const bool is_lit_by_its_set = set && m_marked.contains(set);
    if (!m_marked.insert(feature).second) return;
    UI_MODL_select_feature(feature, &m_selection, UI_MODL_add_to_selection, is_lit_by_its_set ? 2 : 0);
    if (!ISET_is_an_iset_frec(feature)) return;
    FEATURE_RECORD* master = ISET_ask_master_of_iset(feature);
    // Unless the master is chosen itself, it is lit for a pattern without children and put out for
    // one that has some.
    if (master && !m_marked.contains(master)) highlight(master, feature->GetChildren().empty());
}

void SelectedFeatures::unmark(FEATURE_RECORD* feature, bool also_light) {
    const bool is_set = ISET_is_an_iset_frec(feature);
    // Noted even when the light stays, since the pattern's instances may change before
    // refresh_sets looks.
    if (is_set) m_stale_sets.insert(feature);
    if (!also_light) return;
    m_marked.erase(feature);
    UI_MODL_select_feature(feature, &m_selection, UI_MODL_take_from_selection, is_set ? 2 : 1);
}

// A pattern's light is that of its instances.
void SelectedFeatures::refresh_sets() {
    const auto is_marked = [this](FEATURE_RECORD* feature) { return m_marked.contains(feature); };
    for (const FEATURE_RECORD* set : std::exchange(m_stale_sets, {})) {
        const std::vector<FEATURE_RECORD*> instances = set->GetChildren();
        // The test for empty is needed because all_of holds for an empty list. Putting out the
        // pattern darkens its instances too, so with only the second of three marked, that one is
        // lit again.
        if (instances.empty() || !std::ranges::all_of(instances, is_marked)) {
            highlight(set, false);
            for (FEATURE_RECORD* instance : instances)
                if (is_marked(instance)) highlight(instance, true);
        }
        FEATURE_RECORD* master = ISET_ask_master_of_iset(set);
        if (master && !is_marked(master)) highlight(master, false);
    }
}

// ---- The lists on the screen ----
std::string SelectedFeatures::ask_text(const Entry& entry) const {
    return (entry.is_head ? "" : "   ") + FREC_ask_feature_name_with_mark(entry.feature);
}

void SelectedFeatures::load() {
    m_added.clear();
    m_listed.clear();
    MT_rows rows;
    // Just these two spellings list the suppressed features; any other text is matched against the
    // names. What is suppressed by insert mode is left out either way.
    const bool only_suppressed = m_filter == "SUPPRESS" || m_filter == "suppress";
    for (FEATURE_RECORD* feature : m_candidates) {
        if (feature->IsSuppressed(SUP_by_insert_mode)) continue;
        const std::string name = FREC_ask_feature_name_with_mark(feature);
        if (only_suppressed ? !feature->IsSuppressed() : !l1021a_text(m_filter, name)) continue;
        // m_listed and rows grow together, so a row number from the list is an index into
        // m_listed.
        m_listed.push_back(feature);
        rows.push_back(name);
    }
    mtDeleteAllListItems(m_dialog, candidates_row());
    mtInsertListItems(m_dialog, candidates_row(), MT_LIST_END, rows);
    if (!m_entries.empty()) synchronise(true);
}

void SelectedFeatures::show_entries() {
    MT_rows rows;
    for (const Entry& entry : m_entries) rows.push_back(ask_text(entry));
    mtDeleteAllListItems(m_dialog, chosen_row());
    mtInsertListItems(m_dialog, chosen_row(), MT_LIST_END, rows);
}

void SelectedFeatures::enable_buttons() const {
    for (const MT_nav_button button : {MT_OK_BUTTON, MT_APPLY_BUTTON})
        mtChangeNavButtonSensitivity(m_dialog, button, !m_entries.empty());
}

// The candidates that are chosen are the selected rows of their list.
void SelectedFeatures::synchronise(bool scroll) {
    const int list = candidates_row(), size = static_cast<int>(m_listed.size());
    const std::vector<int> rows = mtQueryList(m_dialog, list);
    const std::unordered_set<int> selected(rows.begin(), rows.end());
    int last = -1;
    for (int row = 0; row < size; ++row) {
        const bool is_chosen = m_occurrences.contains(m_listed[row]);
        // Only rows that differ are touched.
        if (is_chosen != selected.contains(row))
            (is_chosen ? mtSelectFromListItem : mtDeselectFromListItem)(m_dialog, list, row);
        if (!m_entries.empty() && m_listed[row] == m_entries.back().feature) last = row;
    }
    if (!scroll || last < 0 || size <= candidates_in_sight) return;
    // Keeps three rows above the last chosen one where possible. Of 20 rows with 7 in sight, row
    // 10 gives position 7, row 18 gives 13, the last full view, and row 1 gives 0.
    const int top = last + 4 > size ? size - candidates_in_sight : std::max(last - 3, 0);
    mtSetListPosition(m_dialog, list, top);
}

}  // namespace QDS::Features
