// The steps that the builders of all kinds of links share. Each builder takes them in its own order.
#pragma once
#include <functional>

#include "featureops/history.h"
#include "qdutilsint/links/ui_extract_engine.h"
#include "shapeops/extract_utils.h"
#include "widgetry/selection/sel_list.h"

struct UI_EXTRACT_state_s {
    bool position_independent = false;  // such a run is under way
    bool has_warned_of_interface = false;
    FEATURE_RECORD** recorded_feature = nullptr;
    tag_t* recorded_object = nullptr;
};
UI_EXTRACT_state_s& UI_EXTRACT__state();

bool UI_EXTRACT__confirm_duplicate(tag_t object, bool* skip_all);
// The entry of the object's feature where all that this makes is selected, else the object's own; or none.
tag_t UI_EXTRACT__infer_product_interface(tag_t object, const QDS::OM::Set& selected_prototypes);
void UI_EXTRACT__warn_product_interface(int validity_code);
void UI_EXTRACT__roll_back_failed_link(int mark, int code, std::set<int>* reported_errors);

class LinkCycle {
public:
    struct Made {
        EXTRACT_link* link = nullptr;  // null: the object was passed over
        tag_t first = NULL_TAG;        // for the caller, if it is the first
        tag_t recorded = NULL_TAG;     // for the output recorder
    };
    struct Texts {
        const char *before, *one, *several;
    };
    using Step = std::function<Made(tag_t object)>;

    LinkCycle(const UI_EXTRACT_options_s& options, const IP_distinct_extracts& existing, UI_EXTRACT_run_s* run,
              tag_t* first_created, const Texts& texts);

    // ---- Going through the objects ----
    // Those that are still there, each under a mark of its own, until the user wants no more.
    void link_each(const SEL_list_s& list, const char* mark_name, const Step& step);
    // False when the change has failed and is rolled back. Errors that are not about the geometry are raised.
    bool attempt(const char* mark_name, const std::function<void()>& change);
    void link_one(tag_t object, const Step& step);  // updates, counts and records
    void forget_all();                              // they were rolled back
    int count() const { return m_count; }
    int finish() const;  // tells and answers the count
    bool is_stopped() const { return m_run.skip_all; }
    static bool is_there(tag_t object);

    // ---- For a step ----
    void place(tag_t object);  // the links that follow go where the work part has this
    bool declines_duplicate(tag_t object, const std::vector<tag_t>& sources);
    bool declines_interface(tag_t object, tag_t entry);  // likewise, where the work part uses that already
    bool is_valid_interface(tag_t entry) const;          // else the user may be warned
    // Raises an error unless the sources are of one of these kinds.
    EXTRACT_link* create(const std::vector<tag_t>& sources, std::initializer_list<EXTRACT_kind> kinds);
    // These two only if that is wanted. It stays hidden for as long as its link is there.
    void hide(tag_t source);
    void hide_and_tell(tag_t source);

    const UI_EXTRACT_options_s options;

private:
    const IP_distinct_extracts& m_existing;
    UI_EXTRACT_run_s& m_run;
    tag_t* const m_first_created;
    const Texts m_texts;
    tag_t m_xform = NULL_TAG;
    MODL_feature_names m_names{CONTEXT_ask_work_part()};
    std::vector<tag_t> m_hidden;  // for the present object
    bool m_has_agreed = false;    // to another copy of the present object
    int m_count = 0;
};
