/*
 * Runs the dialog in which layers are put into a set or taken out of it, with one row for each
 * listed layer. Ranges, categories and picked objects are all turned into a layer set, which
 * toggle_or_select either changes at once or shows as selected rows. With states, every change
 * goes through give_state into the caller's record, after which the rows are written again and OK
 * is enabled. With a plain number list, the selected rows are themselves the answer and reach the
 * record on OK. The items point into the dialog object, which must therefore outlive the dialog.
 */
#include "src/layers/layer_picking.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/displayable.h"
#include "toolshelf/layer_listing.h"
#include "widgetry/dialogs/mt_scroll.h"
#include "widgetry/selection/sel.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/windows/frame.h"

namespace QDS::Layers {
namespace {

// Rows and layer numbers are kept apart: the toolkit speaks of row indexes, the record of layers,
// and rows_of and ask_selected translate between them.
class PickingDialog {
public:
    PickingDialog(bui_layerop_t& record, const PickingForm& form) : m_record(record), m_form(form) {
        constexpr int also_pickable = 158;
        SEL_set_defaults(&m_picks, GIT_GCB_CLASS_LIKE_SELECTION, 0, {}, [this](auto*, auto*) { select_picked(); });
        SEL_enable_all_std_types(&m_picks.filter);
        SEL_enable_rm_types(&m_picks.filter, {also_pickable});
        SEL_disable_filter_triples(&m_picks.filter, {{RM_group}});
    }
    ~PickingDialog() { drop_picked(); }

    MT_items items() {
        // A plain number list has no states to give, so its two buttons are hidden.
        const MT_attribute short_text(MT_MOST_CHARACTERS, longest_entry), has_states(MT_VISIBLE, !m_form.number_list);
        MT_items items{
            {MT_LABEL, m_form.name, MT_attribute(MT_VISIBLE, !m_form.name.empty())},
            {MT_TEXT, "Range or Category", &m_range, short_text, on(MT_ACTIVATED, [this] { range_entered(); })},
            {MT_TEXT, "Filter", &m_record.filter, MT_attribute(MT_MOST_CHARACTERS, m_form.apply ? longest_entry : 0),
             on(MT_ACTIVATED, [this] { change_filter(); })},
            {MT_MULTIPLE_LIST, "Category", &m_category_row,
             MT_attribute(MT_MOST_ROWS, settings().category_list_box_size),
             on(MT_CHANGED, [this] { select_by_categories(false); }),
             on(MT_DOUBLE_CLICK,
                [this] {
                    // A double click on a category changes its layers, where a single click merely
                    // selects them.
                    if (!m_form.number_list) select_by_categories(true);
                })},
            {MT_MULTIPLE_LIST, "Layers", &m_layer_row, MT_attribute(MT_MOST_ROWS, settings().layer_list_box_size),
             on(MT_CHANGED, [this] { enable_buttons(); }),
             on(MT_DOUBLE_CLICK,
                [this] {
                    // If none of the selected layers is included, they all become so; otherwise
                    // they are all taken out. With layer 3 included and 4 not, a double click on
                    // both removes 3 and leaves 4 out.
                    if (!m_form.number_list) give_state(ask_selected(), (ask_selected() & m_record.included).none());
                })},
            {MT_BUTTON, m_form.include, has_states, MT_enabled_if([this] { return m_may_include; }),
             on(MT_ACTIVATED, [this] { button_pressed(true); })},
            {MT_BUTTON, m_form.exclude, has_states, MT_enabled_if([this] { return m_may_exclude; }),
             on(MT_ACTIVATED, [this] { button_pressed(false); })},
            {MT_SELECTION, "", &m_picks},
            {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }},
            {MT_OK_CB,
             [this](auto*, auto*) {
                 // The one place where a number list changes the included layers, so leaving by
                 // another way keeps them. With states, the record already holds the changes.
                 if (m_form.number_list) m_record.included = ask_selected();
             }},
            {MT_BACK_CB, [](auto*, auto*) {}}};
        if (m_form.apply)
            items.emplace_back(MT_APPLY_CB, [this](auto*, auto*) { apply(); });
        else
            items.emplace_back(MT_BUTTON, "Information", on(MT_ACTIVATED, base_Layer_ListInfo));
        return items;
    }

private:
    int category_list() const { return MT_find_item(m_dialog, &m_category_row); }
    int layer_list() const { return MT_find_item(m_dialog, &m_layer_row); }
    static MT_on on(int reason, const std::function<void()>& act) {
        return {reason, [act](auto*, auto*) { act(); }};
    }

    void start(DLG_cb_data_s* dialog) {
        // Must come first, as the steps below find their items through it.
        m_dialog = dialog;
        write_rows();
        // A number list shows the included layers as selected rows; otherwise the label in the row
        // tells, and nothing is selected at first.
        if (m_form.number_list) select(m_record.included);
        const std::vector<int> included = rows_of(m_record.included);
        mtSetListPosition(m_dialog, layer_list(), included.empty() ? 0 : included.front());
        applyFilter(m_dialog, category_list(), m_record.filter, Offer::categories_with_layers);
    }

    // ---- The list of layers ----
    void write_rows() {
        // The selection is read before the rows are replaced and put back afterwards. Row indexes
        // stay good for this because the number and order of the rows are fixed while the dialog
        // lives.
        const std::vector<int> selected = mtQueryList(m_dialog, layer_list());
        MT_rows rows;
        for (const int layer : m_layer_of_row) {
            const char* label = m_record.included[layer - 1] ? nat110(m_form.label) : " ";
            rows.push_back(m_form.number_list ? std::to_string(layer)
                                              : UString::format("%3d %s", layer, label).to_locale());
        }
        mtChangeItemRows(m_dialog, layer_list(), rows);
        for (const int row : selected) mtSelectFromListItem(m_dialog, layer_list(), row);
    }
    // Gives rising row indexes and passes over layers without a row: with rows for 2, 5 and 9, the
    // set of 5 and 7 gives just row 1.
    std::vector<int> rows_of(const LAYER_set& layers) const {
        std::vector<int> rows;
        for (int row = 0; row < std::ssize(m_layer_of_row); ++row)
            if (layers[m_layer_of_row[row] - 1]) rows.push_back(row);
        return rows;
    }
    LAYER_set ask_selected() const {
        LAYER_set layers;
        for (const int row : mtQueryList(m_dialog, layer_list())) layers.set(m_layer_of_row.at(row) - 1);
        return layers;
    }
    void select(const LAYER_set& layers) {
        for (const int row : rows_of(layers)) mtSelectFromListItem(m_dialog, layer_list(), row);
    }
    // Takes the span from the first to the last of these rows; with no row the list stays where it
    // is.
    void scroll_to(const LAYER_set& layers) {
        if (const std::vector<int> rows = rows_of(layers); !rows.empty())
            MT_scroll_to_rows(m_dialog, layer_list(), rows.front(), rows.back());
    }
    void drop_picked() { SEL_free_list(&m_picks.selected); }
    void deselect_all() {
        mtDeselectAllListItems(m_dialog, layer_list());
        drop_picked();
    }

    // ---- States ----
    void give_state(const LAYER_set& layers, bool included) {
        // The record changes before the rows are written, since their labels come from it. With 1
        // and 2 included, excluding 2 and 3 leaves 1.
        m_record.included = included ? m_record.included | layers : m_record.included & ~layers;
        write_rows();
        set_pending(true);
        mtStatusAreaImmediate(nat110(m_form.choose_ok_message));
    }
    // Layers that share a state take the other one; else the user has to say which.
    void toggle_or_select(LAYER_set layers, bool toggle) {
        // Layers without a row are dropped first, so that the user changes nothing unseen and they
        // do not count as a mixed state. With 1 and 2 included, toggling 1 and 2 takes both out,
        // while 2 and 3 differ and are merely selected, which leaves the choice to the buttons.
        layers &= m_record.listed;
        const LAYER_set included = layers & m_record.included;
        if (toggle && layers.any() && (included.none() || included == layers)) {
            give_state(layers, included.none());
        } else {
            select(layers);
            enable_buttons();
        }
        scroll_to(layers);
    }

    // ---- Buttons ----
    void enable_buttons() {
        constexpr int removing_allowed = 96;
        m_may_include = true;
        // Within the sketch task, Remove stays off unless the state for removing_allowed holds
        // too.
        m_may_exclude = !smUI_is_in(smUI_sketch_task) || smUI_is_in(removing_allowed);
        mtStatusAreaImmediate(nat110(m_form.choose_buttons_message));
    }
    // The include and exclude buttons go off after a change or an Apply and return with the next
    // selection. OK follows pending, and so does Apply, provided that the form has one.
    void set_pending(bool pending) {
        m_may_include = m_may_exclude = false;
        mtChangeNavButtonSensitivity(m_dialog, MT_OK_BUTTON, pending);
        mtChangeNavButtonSensitivity(m_dialog, MT_APPLY_BUTTON, pending && m_form.apply);
    }

    // ---- What the user does ----
    std::optional<LAYER_set> take_range() {  // the field keeps a wrong text
        const std::optional<LAYER_set> layers = read_layers(m_range);
        const std::string empty;
        if (layers) mtSetItemValue(m_dialog, MT_find_item(m_dialog, &m_range), &empty);
        return layers;
    }
    void range_entered() {
        // A new range replaces the selection instead of adding to it, so pressing Enter in an
        // empty field just clears it.
        deselect_all();
        if (m_range.empty()) return;
        if (const auto layers = take_range()) toggle_or_select(*layers, !m_form.number_list);
    }
    void button_pressed(bool include) {
        if (!m_range.empty() && !take_range()) return;  // its layers count once Enter is pressed
        // Read before anything changes and kept, because the selection is cleared at the end while
        // the list still has to scroll to these layers.
        const LAYER_set layers = ask_selected();
        give_state(layers, include);
        scroll_to(layers);
        deselect_all();
    }
    void select_by_categories(bool toggle) {
        const std::vector<std::string> names = ask_selected_texts(m_dialog, category_list());
        // In a number list the rows are the answer, so giving up the last category empties them;
        // with states the selected rows stay.
        if (names.empty()) {
            if (m_form.number_list) mtDeselectAllListItems(m_dialog, layer_list());
            return;
        }
        deselect_all();
        LAYER_set layers;
        for (const std::string& name : names) layers |= base_Layer_AskCategory(name);
        toggle_or_select(layers, toggle);
        // After a toggle the category selection has served its purpose and is cleared; after a
        // single click it stays, to show where the rows came from.
        if (toggle) mtDeselectAllListItems(m_dialog, category_list());
    }
    // Adds to the selected rows instead of replacing them. Layers that are not the user's are
    // passed over, since their numbers may lie outside the set.
    void select_picked() {
        LAYER_set layers;
        for (const SEL_selected_object_s& object : m_picks.picked)
            if (const int layer = ES_ask_entity_layer(object.tag); base_Layer_IsUserLayer(layer)) layers.set(layer - 1);
        if (layers.any()) toggle_or_select(layers, false);
    }
    // Besides filtering the list, this stores the filter in the shared settings; the filtering at
    // the start does not.
    void change_filter() {
        applyFilter(m_dialog, category_list(), m_record.filter, Offer::categories_with_layers);
        settings().common_filter = m_record.filter;
    }
    void apply() {
        // The caller reads the record here, so it must run before the pending state and the
        // selection are reset.
        m_form.apply();
        set_pending(false);
        mtClearStatusArea();
        deselect_all();
    }

    bui_layerop_t& m_record;
    // Held by reference, so the caller's form has to last as long as the dialog.
    const PickingForm& m_form;
    // Built from the record, so m_record has to be declared before it. Later changes to the listed
    // layers do not reach the rows.
    const std::vector<int> m_layer_of_row = LAYER_ask_numbers(m_record.listed);
    DLG_cb_data_s* m_dialog = nullptr;
    QDUI_selection_s m_picks;
    std::string m_range;
    int m_category_row = -1, m_layer_row = -1;
    bool m_may_include = true, m_may_exclude = true;
};

}  // namespace

int buildViewOrCategoryDialog(bui_layerop_t& record, const PickingForm& form) try {
    const Trace traced("buildViewOrCategoryDialog");
    readCustDefs();
    PickingDialog dialog(record, form);
    return mtDialogExtended(form.cue, form.title, dialog.items());
} catch (...) { ERROR_rethrow_severe("bui_layer"); }

}  // namespace QDS::Layers
