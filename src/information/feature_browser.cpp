/*
 * Lets the user browse the work part's features in a dialog and prints details of the chosen one.
 * UI_MODL_browse_feature takes the preselected features: several are listed straight away, while
 * one or none starts a FeatureBrowser. Its run() puts the dialog up in a loop, and start() fills
 * the lists each time from members that outlast the dialog. Row choices, graphic picks and double
 * clicks meet in browse(), which calls forget_browsed() first, so that one feature at a time has
 * its highlight, dimensions, relatives and parents shown.
 */
#include "qdutilsint/information/feature_browser.h"

#include <algorithm>
#include <unordered_set>

#include "corebase/l10n.h"
#include "featurecore/frec_names.h"
#include "featurecore/frec_parameters.h"
#include "featurecore/references.h"
#include "qdutilsint/features/feature_selection.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/information/knit_status.h"
#include "qdutilsint/information/object_browser.h"
#include "qdutilsint/measure/dlog_measure_feedback.h"
#include "qdutilsint/positioning/positioning.h"
#include "scriptrec/application_module.h"
#include "scriptrec/information.h"
#include "shapeops/ip.h"
#include "src/features/picks.h"
#include "src/information/shown_parents.h"
#include "src/positioning/feature_dimensions.h"
#include "toolshelf/feature_info.h"
#include "toolshelf/listwin.h"
#include "toolshelf/wildcard.h"
#include "widgetry/dialogs/mt_list.h"
#include "widgetry/dialogs/mt_scroll.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;
using namespace QDS::Features;

namespace {

void tell(int error) {
    if (error) JAM_display_error_message(error);
}
void list_feature(const FEATURE_RECORD* feature, int mode) {
    tell(OrvaneOpen::Information.DisplayFeatureDetails.journalled(feature->tag(), mode));
}

// ---- Which features are listed ----
constexpr int out_of_date = SUP_by_failure | SUP_by_dependency;
bool is_suppressed_by_expression(const FEATURE_RECORD* feature) {
    return SUP_is_feature_suppress_expression_value_set(feature);
}
// The position in this table is the value of m_state, and name_states() fills the option menu in
// the same order. A new entry needs no other change, but moving "All" from the front changes what
// is listed at first, as m_state starts at 0.
const struct {
    const char* name;
    bool (*keeps)(const FEATURE_RECORD*);
} states[] = {{"All", [](auto*) { return true; }},
              {"Unsuppressed", [](auto* feature) { return !feature->IsSuppressed(); }},
              {"##14Suppressed",
               [](auto* feature) {
                   // Leaves out what has an entry of its own further down. A feature suppressed
                   // because its parent failed, for instance, appears under "Out Of Date" and not
                   // here.
                   return feature->IsSuppressed() && !feature->IsSuppressed(out_of_date | SUP_by_insert_mode) &&
                          !is_suppressed_by_expression(feature);
               }},
              {"Suppressed by Expression", is_suppressed_by_expression},
              {"Out Of Date", [](auto* feature) { return feature->IsSuppressed(out_of_date); }},
              {"Inactive", [](auto* feature) { return feature->IsSuppressed(SUP_by_insert_mode); }}};

MT_rows name_states() {
    MT_rows names;
    for (const auto& state : states) names.push_back(nat110(state.name));
    return names;
}

// ---- The browser ----
class FeatureBrowser {
public:
    // Just remembers the feature, since browsing it needs the lists of a dialog; start() does that
    // once the dialog is up.
    explicit FeatureBrowser(FEATURE_RECORD* first) : m_browsed(first) {
        await_features(&m_selection, [this](auto*, auto*) { picked(); });
    }
    // With m_dialog null, forget_browsed() takes down highlights and dimensions but leaves alone
    // the lists of a dialog that has ended.
    ~FeatureBrowser() {
        m_dialog = nullptr;
        forget_browsed();
    }
    // The selection callback holds this object's address, so a copy would have its picks handled
    // by the original.
    FeatureBrowser(const FeatureBrowser&) = delete;

    int run() {
        for (;;) {
            const int answer = mtDialogExtended(nat110("Select feature to browse"), nat110("Feature Browser"), items());
            m_dialog = nullptr;
            // Apply ended the dialog to make room for a long listing. It comes up again with the
            // same feature, and start() reads the flag to show the parents once more.
            m_shows_parents = answer == listed_meanwhile;
            if (m_shows_parents) continue;
            // Kept in a local because forget_browsed() sets m_browsed to null, while the listing
            // or the object browser still needs the feature.
            FEATURE_RECORD* browsed = m_browsed;
            forget_browsed();
            if (answer == MT_OK && browsed) list_feature(browsed, m_list_mode);
            if (answer == MT_OK) return UI_MODL_ok;
            // A zero answer from ODB_create_dialog goes round the loop and brings up the dialog
            // again, now with no feature browsed. Any other way out counts as cancel.
            if (answer != object_browser || ODB_create_dialog(browsed)) return UI_MODL_cancel;
        }
    }

private:
    enum { object_browser = 12, listed_meanwhile = 99 };  // ways in which the dialog ends
    // The feature list gets this height, and show_row() scrolls by the same number, so the two
    // must agree.
    static constexpr int features_in_sight = 7, relatives_in_sight = 10;

    // The controls write straight into the members whose addresses they get. The same addresses
    // serve as keys later, when list() looks up an item.
    MT_items items() {
        const auto on = [this](int reason, void (FeatureBrowser::*act)()) {
            return MT_on(reason, [this, act](auto*, auto*) { (this->*act)(); });
        };
        const auto list_part = [](const auto& listing) {
            return MT_on(MT_ACTIVATED, [&listing](auto*, auto*) { tell(listing.journalled(CONTEXT_ask_work_part())); });
        };
        // The response is captured by value because the returned callback runs long after this
        // call has ended.
        const auto end_with = [](int response) {
            return [response](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, response); };
        };
        return {
            {MT_OPTION_MENU, nat110("Show"), &m_state, name_states(), on(MT_CHANGED, &FeatureBrowser::state_changed)},
            {MT_TEXT, nat110("Filter"), &m_filter, MT_attribute(MT_MOST_CHARACTERS, filter_characters - 1),
             on(MT_ACTIVATED, &FeatureBrowser::list_anew)},
            {MT_LIST, nat110("Features"), &m_row, MT_attribute(MT_MOST_ROWS, features_in_sight),
             on(MT_CHANGED, &FeatureBrowser::row_chosen), MT_on(MT_DOUBLE_CLICK, end_with(MT_OK))},
            {MT_TOGGLE, nat110("Display Dimensions"), &m_with_dimensions,
             on(MT_CHANGED, &FeatureBrowser::show_dimensions)},
            {MT_SEPARATOR},
            {MT_RADIO_BOX, nat110("Feature Dependency"), &m_kind, MT_rows{nat110("Children"), nat110("Parent(s)")},
             on(MT_CHANGED, &FeatureBrowser::list_relatives)},
            {MT_LIST, MT_text_of([this] { return nat110(m_kind == MODL_children ? "Children" : "Parent(s)"); }),
             &m_relative_row, MT_attribute(MT_MOST_ROWS, relatives_in_sight),
             on(MT_CHANGED, &FeatureBrowser::relative_chosen), on(MT_DOUBLE_CLICK, &FeatureBrowser::browse_relative)},
            {MT_SEPARATOR},
            {MT_OPTION_MENU, nat110("List"), &m_list_mode,
             MT_rows{nat110("All"), nat110("Expressions"), nat110("Parameters"), nat110("Dependencies"),
                     nat110("Features in Body")}},
            {MT_SEPARATOR},
            {MT_BUTTON, nat110("Update Status Report"), MT_enabled_if([this] { return m_has_current; }),
             MT_on(MT_ACTIVATED, [](auto*, auto*) { UI_MODL_list_feature_update_status(); })},
            {MT_BUTTON, nat110("Object Dependency Browser"), MT_enabled_if([this] { return m_browsed != nullptr; }),
             MT_on(MT_ACTIVATED, end_with(object_browser))},
            {MT_SEPARATOR},
            {MT_LABEL, nat110("Interpart Dependencies")},
            {MT_BUTTON, nat110("Child Parts"), MT_enabled_if([] { return PART_ask_num_parts() > 1; }),
             list_part(OrvaneOpen::Information.DisplayChildParts)},
            {MT_BUTTON, nat110("Parent Parts"), MT_enabled_if([this] { return m_has_links; }),
             list_part(OrvaneOpen::Information.DisplayParentParts)},
            {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 1)},
            {MT_APPLY_CB, [this](auto*, auto*) { apply(); }},
            {MT_SELECTION, "", &m_selection},
            {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }}};
    }

    // ---- The dialog is there, for the first time or again ----
    void start(DLG_cb_data_s* dialog) {
        m_dialog = dialog;
        // Asked anew each time the dialog comes up, as the part may have changed while it was
        // down.
        m_features = MODL_ask_browse_features(CONTEXT_ask_work_part());
        // The same features as a set, for the quick membership tests in picked() and
        // list_relatives().
        m_are_browseable = {m_features.begin(), m_features.end()};
        m_has_current = CM_part_get_current_feature(CONTEXT_ask_work_part());
        m_has_links = IP_has_extractions(CONTEXT_ask_work_part());
        FEATURE_RECORD* browsed = m_browsed;
        fill_features();
        // Either nothing was browsed or the feature is no longer in the list. Forgetting also
        // empties the list of relatives and disables OK and Apply.
        if (!m_are_browseable.contains(browsed)) return forget_browsed();
        browse(browsed);
        // Has to follow browse(), which clears the shown parents on its way through
        // forget_browsed().
        if (m_shows_parents) m_parents.show(browsed);
    }

    void fill_features() {
        // m_listed and the rows grow in step, so that row i of the list stands for m_listed[i].
        // row_chosen() and show_row() depend on it.
        m_listed.clear();
        MT_rows rows;
        for (FEATURE_RECORD* feature : m_features) {
            const std::string name = FREC_ask_feature_name_with_mark(feature);
            // A feature must pass both the chosen state and the name filter; the filter sees the
            // name with its mark, as it is displayed.
            if (!states[m_state].keeps(feature) || !l1021a_text(m_filter, name)) continue;
            m_listed.push_back(feature);
            rows.push_back(name);
        }
        mtDeleteAllListItems(m_dialog, list(&m_row));
        mtInsertListItems(m_dialog, list(&m_row), MT_LIST_END, rows);
    }
    int list(const int* row) const { return MT_find_item(m_dialog, row); }

    // ---- What the user does ----
    void state_changed() {
        // Choosing the entry that is already listed keeps the rows and the browsed feature. Going
        // from 0 to 2, the exchange stores 2 and returns 0, which differs from 2, so the list is
        // filled again.
        if (std::exchange(m_listed_state, m_state) != m_state) list_anew();
    }
    void list_anew() {
        // The new rows may lack the browsed feature, so it is let go before they are built.
        forget_browsed();
        fill_features();
    }
    void row_chosen() {
        const std::vector<int> rows = mtQueryList(m_dialog, list(&m_row));
        // No rows come back when the selection in the list is gone; the browsed feature then stays
        // as it is.
        if (!rows.empty()) browse(m_listed.at(rows.front()));
    }

    void picked() {
        mtStatusAreaImmediate("");
        FEATURE_RECORD* feature = ask_picked(&m_selection);
        // This test comes first, so an object without a browseable feature is refused even when
        // the gesture was a deselection. A feature that the filter hides is accepted, since the
        // set holds the unfiltered features.
        if (!m_are_browseable.contains(feature))
            refuse_pick(&m_selection, "%s is invalid for this operation", "Object is invalid for this operation");
        else if (SEL_is_deselect_gesture(m_selection.gesture.code))
            forget_browsed();
        else if (feature != m_browsed)
            browse(feature);
    }

    void apply() {
        // Takes down the parents of whichever feature showed them last, perhaps a relative, before
        // those of the browsed feature are drawn.
        m_parents.clear();
        if (!m_browsed) return;
        // Behind a long listing the dialog would be in the way, so it comes up again after it.
        if (m_list_mode == INFO_feature_all || m_list_mode == INFO_feature_parameters)
            mtEndEventLoop(m_dialog, listed_meanwhile);
        // Also runs when the loop was just told to end: run() then leaves m_browsed alone, and
        // start() browses it again. In the other modes the dialog stays up and the next line is
        // what shows the parents.
        list_feature(m_browsed, m_list_mode);
        m_parents.show(m_browsed);
    }

    // ---- The feature that is browsed ----
    void browse(FEATURE_RECORD* feature) {
        // Undoes highlight, dimensions and relatives of the previous feature while m_browsed still
        // names it.
        if (m_browsed) forget_browsed();
        m_browsed = feature;
        UI_MODL_select_feature(feature, &m_selection, UI_MODL_add_to_selection, 0);
        // Zero disjoint sheets means that just the open edges are drawn, without a message about
        // sheets left out.
        if (feature->GetType() == "Sew") display_knit_status(FREC_ask_body_eid(feature), 0);
        m_parents.draw_hidden(feature);
        m_parents.show_normal(feature);
        // From here on the steps read m_browsed, so it must be set by now.
        if (m_with_dimensions) show_dimensions();
        list_relatives();
        show_row(feature);
        enable_buttons();
    }

    void forget_browsed() {
        m_parents.clear();
        // The exchange clears m_browsed before list_relatives() reads it, which is how the
        // relatives come to be emptied below. A second call finds null and skips the deselection.
        if (FEATURE_RECORD* browsed = std::exchange(m_browsed, nullptr)) {
            UI_MODL_select_feature(browsed, &m_selection, UI_MODL_take_from_selection, 1);
            if (m_with_dimensions) hide_dimensions(browsed);
        }
        // Without a dialog there are no lists or buttons to reset, but a highlighted relative must
        // still lose its highlight.
        if (!m_dialog) return drop_relative();
        mtDeselectAllListItems(m_dialog, list(&m_row));
        list_relatives();
        enable_buttons();
    }

    void show_row(const FEATURE_RECORD* feature) {
        const auto found = std::ranges::find(m_listed, feature);
        // A feature picked in the graphics may be hidden by state or filter; it is browsed all the
        // same, without a row.
        if (found == m_listed.end()) return;
        const int row = static_cast<int>(found - m_listed.begin()), size = static_cast<int>(m_listed.size());
        mtSelectFromListItem(m_dialog, list(&m_row), row);
        const MT_row_range_s sight = MT_ask_rows_in_sight(m_dialog->item(list(&m_row)));
        if (size <= features_in_sight || (row >= sight.first && row < sight.end)) return;
        // Puts three rows above the chosen one where possible and keeps the last page full. With
        // 20 rows and row 18, 15 is clamped to 13, which brings rows 13 to 19 into view. The test
        // above guarantees more than seven rows, so the upper limit is not below 0.
        mtSetListPosition(m_dialog, list(&m_row), std::clamp(row - 3, 0, size - features_in_sight));
    }
    void enable_buttons() const {
        for (const MT_nav_button button : {MT_OK_BUTTON, MT_APPLY_BUTTON})
            mtChangeNavButtonSensitivity(m_dialog, button, m_browsed);
    }
    void show_dimensions() {
        // The toggle may be set while nothing is browsed; browse() then shows the dimensions of
        // the next feature.
        if (!m_browsed) return;
        if (!m_with_dimensions) return hide_dimensions(m_browsed);
        // Has to be noted before the dimensions are brought up, because hide_dimensions() judges
        // by what was there earlier.
        m_had_label = DLOG_find_feature(m_browsed) != DLOG_no_label;
        inquire_dimensions_feature(m_browsed, true);
    }
    void hide_dimensions(FEATURE_RECORD* feature) const {
        if (!m_had_label) hide_dimensions_feature(feature);
    }

    // ---- Its children or parents ----
    void list_relatives() {
        // The highlight goes first, while m_relative still belongs to the rows about to be
        // replaced.
        drop_relative();
        m_relatives.clear();
        MT_rows rows;
        // With nothing browsed the loop runs over an empty list, so the old rows are removed and
        // none are added.
        for (FEATURE_RECORD* relative : m_browsed ? filter_browse_feature(m_kind, m_browsed) : CM_LIST()) {
            // Relatives that could not be browsed themselves are dropped, unless they are members
            // of a feature set.
            if (!m_are_browseable.contains(relative) && !FSET_frec_is_a_member(relative)) continue;
            m_relatives.push_back(relative);
            rows.push_back(FREC_ask_feature_name_with_mark(relative));
        }
        mtDeleteAllListItems(m_dialog, list(&m_relative_row));
        mtInsertListItems(m_dialog, list(&m_relative_row), MT_LIST_END, rows);
    }
    void drop_relative() {
        // Calling this twice does no harm: the exchange leaves null behind, and the second call
        // has nothing to switch off.
        if (const FEATURE_RECORD* relative = std::exchange(m_relative, nullptr)) highlight(relative, false);
    }

    void relative_chosen() {
        const std::vector<int> rows = mtQueryList(m_dialog, list(&m_relative_row));
        if (rows.empty()) return;
        m_parents.clear();
        drop_relative();
        // Just the highlight moves to the relative. m_browsed stays, so OK and Apply still list
        // the feature above and not its relative.
        UI_MODL_select_feature(m_browsed, &m_selection, UI_MODL_take_from_selection, 1);
        m_relative = m_relatives.at(rows.front());
        highlight(m_relative, true);
        m_parents.show(m_relative);
        m_parents.show_normal(m_relative);
    }
    void browse_relative() {
        // browse() takes the pointer by value, so it survives drop_relative() setting m_relative
        // to null on the way.
        if (m_relative) browse(m_relative);
    }

    DLG_cb_data_s* m_dialog = nullptr;  // null while it is not up
    QDUI_selection_s m_selection;
    // m_state follows the option menu, while m_listed_state is the state that state_changed() last
    // acted on.
    int m_state = 0, m_listed_state = 0, m_list_mode = INFO_feature_all;
    MODL_relatives_e m_kind = MODL_children;
    std::string m_filter = "*";
    bool m_with_dimensions = false, m_has_current = false, m_has_links = false;
    bool m_shows_parents = false;  // since its feature was listed
    bool m_had_label = false;      // a measure that is browsed; so that label stays
    int m_row = -1, m_relative_row = -1;

    CM_LIST m_features;
    std::unordered_set<FEATURE_RECORD*> m_are_browseable;
    CM_LIST m_listed, m_relatives;  // by row
    FEATURE_RECORD *m_browsed, *m_relative = nullptr;
    ShownParents m_parents;
};

// Each once, in the order in which they were picked.
CM_LIST take_preselected() {
    CM_LIST features;
    if (!is_anything_preselected()) return features;
    for (const tag_t object : SEL_PSCM_ask_tags_in_persistent_list()) {
        FEATURE_RECORD* feature = kq_ask_feature_of_eid(object);
        // Features of other parts are left out, as the browser and its lists deal with the work
        // part.
        const bool fits =
            feature && FREC_is_browseable(feature) && OM_ask_object_tag(feature->GetPart()) == CONTEXT_ask_work_part();
        // Several picked objects can belong to one feature. Picks on A, B and A again give A, B.
        if (fits && !std::ranges::count(features, feature)) features.push_back(feature);
    }
    // Cleared even if none of the objects fitted, so that a later command does not find them
    // again.
    clear_preselection();
    return features;
}

}  // namespace

void UI_MODL_browse_feature(int* response) {
    const HELP_context help("gwy_infoFeaturebrowser");
    CM_LIST picked = take_preselected();
    *response = UI_MODL_ok;
    // Several features go to the listing without a dialog, and the response stays UI_MODL_ok. With
    // one or none, the response is whatever run() returns.
    if (picked.size() > 1)
        UI_MODL_browse_features(static_cast<int>(picked.size()), picked.data());
    else
        *response = FeatureBrowser(picked.empty() ? nullptr : picked.front()).run();
}

void UI_MODL_browse_features(int count, FEATURE_RECORD** features) {
    // Held for the whole loop, so that the listings of all features share one device.
    const BASE_LISTWIN_device device;
    for (int i = 0; i < count; ++i) list_feature(features[i], INFO_feature_all);
}

void UI_MODL_list_feature_update_status() {
    tell(OrvaneOpen::Information.DisplayFeatureUpdateStatus.journalled(CONTEXT_ask_work_part()));
}
