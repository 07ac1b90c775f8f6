// The two lists of the dialog in which features are chosen: candidates, and those that are chosen. A feature is chosen
// with what belongs to it, as a group under its head, unless the user wants each for itself.
#pragma once
#include <unordered_map>
#include <unordered_set>

#include "src/features/picks.h"

namespace QDS::Features {

class SelectedFeatures {
public:
    SelectedFeatures(CM_LIST candidates, AskCandidates related, std::string filter, bool in_groups);

    // The dialog's items.
    MT_item_s filter_item(), candidates_item(), groups_item(const std::string&label), chosen_item(), criteria_item();
    void start(DLG_cb_data_s* dialog);
    QDUI_selection_s& selection() { return m_selection; }

    CM_LIST ask_chosen() const;  // each once
    const std::string& ask_filter() const { return m_filter; }
    bool is_in_groups() const { return m_in_groups; }

private:
    struct Entry {
        FEATURE_RECORD* feature;
        bool is_head;
    };
    enum class Way { listed, picked, orphaned };
    static constexpr int candidates_in_sight = 7, chosen_in_sight = 12;

    // ---- What the user does ----
    void candidates_changed();
    void take_candidates(CM_LIST wanted);
    void rows_picked();
    void groups_toggled();
    int ask_criteria();
    void picked();

    // ---- Adding and removing ----
    bool add(const CM_LIST& features, Way way);
    bool enter(FEATURE_RECORD* feature, const CM_LIST& group, Way way, MT_rows* rows);
    struct Removal {
        std::vector<bool> gone;  // by entry
        CM_LIST to_add_again{};
        bool any = false;
    };
    bool remove(const CM_LIST& features, const std::unordered_set<FEATURE_RECORD*>& not_again = {});
    bool remove_rows(const std::vector<int>& rows);
    void dissolve_duplicates();
    std::size_t take_group(std::size_t head, Removal* removal, bool keep_lit,
                           const std::unordered_set<FEATURE_RECORD*>& not_again);
    bool finish(Removal removal);
    std::unordered_map<FEATURE_RECORD*, std::size_t> find_heads() const;

    // ---- Marking ----
    void mark(FEATURE_RECORD* feature);
    void unmark(FEATURE_RECORD* feature, bool also_light);
    void refresh_sets();

    // ---- The lists on the screen ----
    void load();
    void show_entries();
    void enable_buttons() const;
    void synchronise(bool scroll);
    std::string ask_text(const Entry& entry) const;
    int candidates_row() const { return MT_find_item(m_dialog, &m_candidate_row); }
    int chosen_row() const { return MT_find_item(m_dialog, &m_chosen_row); }

    DLG_cb_data_s* m_dialog = nullptr;
    const CM_LIST m_candidates;
    const std::unordered_set<FEATURE_RECORD*> m_are_candidates{m_candidates.begin(), m_candidates.end()};
    const AskCandidates m_related;
    QDUI_selection_s m_selection;
    std::string m_filter;
    bool m_in_groups;
    int m_candidate_row = -1, m_chosen_row = -1;  // the lists' own values, which say too little

    std::vector<Entry> m_entries;                            // by row
    std::unordered_map<FEATURE_RECORD*, int> m_occurrences;  // in how many entries
    CM_LIST m_listed;                                        // the candidates, by row
    std::unordered_set<FEATURE_RECORD*> m_added;             // since the candidates were listed
    std::unordered_set<FEATURE_RECORD*> m_marked;            // shown as selected
    std::unordered_set<FEATURE_RECORD*> m_stale_sets;        // patterns that have to be lit anew
};

}  // namespace QDS::Features
