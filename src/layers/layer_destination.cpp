// The dialog that asks for the layer to which objects are moved or copied.
#include <algorithm>

#include "corebase/l10n.h"
#include "modelaid/looks.h"
#include "modelstore/displayable.h"
#include "src/layers/layer_move_copy.h"
#include "widgetry/dialogs/mt_response.h"
#include "widgetry/dialogs/mt_scroll.h"

namespace QDS::Layers {
namespace {

// ---- Rows ----
class LayerRows {
public:
    // Counting goes through the whole root part, so it is done only if the counts are shown or
    // decide which layers are listed.
    LayerRows() {
        base_Layer_AskStates(m_states.data());
        if (settings().show_object_count || settings().layers_in_list == BUI_LAYER_WITH_OBJECTS) count_objects();
        if (settings().show_category_names) bui_Layer_BuildCategoryNames();
    }

    // An unknown option keeps the layers that were listed last.
    LAYER_set bui_Layer_ComputeListedLayers() const {
        // Static, because a fresh LayerRows is made for each listing and the fallback has to
        // survive it.
        static LAYER_set listed;
        for (int i = 0; i < LAYER_count; ++i) {
            // The option is the index: 0 lists every layer, 1 those with objects, 2 those that are
            // exactly selectable, 3 those that are not invisible.
            const bool by_option[] = {true, m_counts[i] > 0, m_states[i] == LAYER_selectable,
                                      m_states[i] != LAYER_invisible};
            // As an unsigned number a negative option becomes a huge one, so this single
            // comparison rejects values on both sides of the table.
            if (const unsigned option = settings().layers_in_list; option < std::size(by_option))
                listed[i] = by_option[option];
            // The work layer has a state of its own, so option 2 would drop it, and option 1 would
            // do so while it is empty.
            if (m_states[i] == LAYER_work) listed[i] = true;
        }
        return listed;
    }

    // Takes the layer's number, which starts at 1, while the arrays start at 0. The label tables
    // are indexed by state, so their order has to follow the state values.
    std::string bui_Layer_FormatRow(int layer) const {
        static constexpr const char *long_labels[] = {" ", "Visible", "Selectable", "##08Work"},
                                    *short_labels[] = {"   ", "Vis", "Sel", "Wrk"};
        const int i = layer - 1;
        const bool with_names = settings().show_category_names;
        const char* label = nat110((with_names ? short_labels : long_labels)[m_states[i]]);
        if (m_count_width && m_counts[i]) {
            // The column width is built into the format. If the fullest layer holds 1250 objects,
            // the width is 4 and the format ends in %4d, so a count of 37 gets two blanks before
            // it.
            const std::string format =
                (with_names ? "%3d %-3s %" : "%3d %-10s %") + std::to_string(m_count_width) + "d";
            return UString::format(format, layer, label, m_counts[i]).to_locale() + m_names[i];
        }
        // An empty layer gets blanks in place of its count, so that the category names stay in one
        // column: with a width of 4 that is five, one for the separating blank.
        const std::string no_count(m_count_width && with_names ? m_count_width + 1 : 0, ' ');
        return UString::format("%3d %s", layer, label).to_locale() + no_count + m_names[i];
    }

private:
    void count_objects() {
        m_counts = LOOK_count_objects_on_layers(CONTEXT_ask_root_part());
        // The width is the number of digits in the largest count. It stays 0 if the counts were
        // taken only to choose the layers, or if no layer holds an object, and the rows then leave
        // out the column.
        const int most = std::ranges::max(m_counts);
        if (settings().show_object_count && most) m_count_width = std::to_string(most).size();
    }
    // Appends each category's name to the layers it holds. The first name on a layer brings four
    // blanks and later ones a comma, so a layer in A and B ends its row with "    A, B". The
    // category of all layers is left out, as it would stand in every row.
    void bui_Layer_BuildCategoryNames() {
        for (const std::string& name : base_Layer_CreateCategoryList()) {
            if (name == LAYER_all) continue;
            for (const int layer : LAYER_ask_numbers(base_Layer_AskCategory(name)))
                m_names[layer - 1] += (m_names[layer - 1].empty() ? "    " : ", ") + name;
        }
    }

    LAYER_states_t m_states;
    std::array<int, LAYER_count> m_counts{};
    std::size_t m_count_width = 0;  // 0: rows show no count
    std::array<std::string, LAYER_count> m_names;
};

// ---- The dialog ----
int lowest_or_work_layer(const LAYER_set& layers) {
    // Counts on LAYER_ask_numbers giving the numbers in rising order: layers 5 and 12 give 5. An
    // empty set has no front, hence the work layer.
    return layers.any() ? LAYER_ask_numbers(layers).front() : base_Layer_AskWork();
}

// Keeps one destination in step across the text field, the category list and the layer list.
// Whichever way the user names a layer, it ends in updateEditDestLayer, which writes the text; OK
// and Apply then read that text alone, not the selected rows.
class DestinationDialog {
public:
    // Set once the dialog has started and cleared by the destructor, so whoever finds it set can
    // count on m_dialog being there for refresh.
    static inline DestinationDialog* open = nullptr;

    explicit DestinationDialog(Destination& destination) : m_destination(destination) {}
    ~DestinationDialog() { open = nullptr; }

    // The handlers hold objects, apply and the local picks by reference, so these have to live
    // until mtDialogExtended returns.
    int run(bool copy, const SEL_list_s& objects, const std::function<void()>& apply) {
        QDUI_selection_s picks{.callback = [this](auto*, auto* pick) { picked(pick->selection->selected); }};
        bui_Layer_SetupEditSelection(&picks, copy);
        constexpr int longest_destination = 384;
        return mtDialogExtended(
            "Choose layer on which selected objects will be placed", copy ? "Layer Copy" : "Layer Move",
            {{MT_WIDE_TEXT, "Destination Layer or Category", &m_destination.text,
              MT_attribute(MT_MOST_CHARACTERS, longest_destination)},
             {MT_TEXT, "Filter", &m_destination.filter,
              MT_on(MT_ACTIVATED, [this](auto*, auto*) { applyEditFilter(); })},
             {MT_LIST, "Category", &m_category_row, MT_attribute(MT_MOST_ROWS, settings().category_list_box_size),
              MT_on(MT_CHANGED, [this](auto*, auto*) { selectDestCategory(); })},
             {MT_LIST, "Layer", &m_layer_row, MT_attribute(MT_MOST_ROWS, settings().layer_list_box_size),
              MT_on(MT_CHANGED, [this](auto*, auto*) { row_selected(); })},
             {MT_BUTTON, "Re-highlight Objects",
              MT_on(MT_ACTIVATED, [&](auto*, auto*) { SEL_highlight_list(&objects); })},
             MT_make_response_button("Select New Objects", select_new_objects),
             {MT_SELECTION, "Take an Object's Layer", &picks},
             {MT_OK_CB, [this](auto*, auto*) { return getEditLayerDestination(); }},
             {MT_APPLY_CB, [&](auto*, auto*) { editApply(apply); }},
             {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) {
                  // Must come first, since refresh finds the list items through m_dialog.
                  m_dialog = dialog;
                  open = this;
                  refresh();
              }}});
    }

    void refresh() {
        list_layers();
        applyEditFilter();
    }

private:
    // Items are found by the address of the variable they are bound to, so the object must stay in
    // place while the dialog is up.
    int category_list() const { return MT_find_item(m_dialog, &m_category_row); }
    int layer_list() const { return MT_find_item(m_dialog, &m_layer_row); }

    void list_layers() {
        // Built anew each time, so that states, counts and category names are those of the moment.
        const LayerRows rows;
        // The texts below are made in this same order, which lets a row index lead back to its
        // layer.
        m_layer_of_row = LAYER_ask_numbers(rows.bui_Layer_ComputeListedLayers());
        MT_rows texts;
        for (const int layer : m_layer_of_row) texts.push_back(rows.bui_Layer_FormatRow(layer));
        mtDeleteAllListItems(m_dialog, layer_list());
        mtInsertListItems(m_dialog, layer_list(), MT_LIST_END, texts);
        mtSetListPosition(m_dialog, layer_list(), 0);
    }
    void applyEditFilter() {
        applyFilter(m_dialog, category_list(), m_destination.filter, Offer::categories_with_layers);
    }

    void show_text(const std::string& text) {
        mtSetItemValue(m_dialog, MT_find_item(m_dialog, &m_destination.text), &text);
    }
    // The layer may have no row, because the list can be restricted. The text then still shows it,
    // and clearing the selection first keeps an earlier row from seeming to be the destination.
    void updateEditDestLayer(int layer) {
        show_text(UString::format("%3d", layer).to_locale());
        mtDeselectAllListItems(m_dialog, layer_list());
        const auto found = std::ranges::find(m_layer_of_row, layer);
        if (found == m_layer_of_row.end()) return;
        const int row = static_cast<int>(found - m_layer_of_row.begin());
        mtSelectFromListItem(m_dialog, layer_list(), row);
        MT_scroll_to_rows(m_dialog, layer_list(), row, row);
    }

    // Shows the lowest layer of the selected category, or the work layer if the category is empty.
    // With nothing selected the destination stays.
    void selectDestCategory() {
        for (const std::string& name : ask_selected_texts(m_dialog, category_list()))
            updateEditDestLayer(lowest_or_work_layer(base_Layer_AskCategory(name)));
    }
    void row_selected() {
        // A negative row means that none is selected, and at() would throw on it.
        if (m_layer_row < 0) return;
        mtDeselectAllListItems(m_dialog, category_list());
        updateEditDestLayer(m_layer_of_row.at(m_layer_row));
    }
    void picked(SEL_list_s& objects) {
        // One object is enough to name a layer; an empty pick leaves the destination alone. The
        // list is freed either way, so the next pick starts empty.
        if (!objects.empty()) updateEditDestLayer(ES_ask_entity_layer(objects.front().tag));
        SEL_free_list(&objects);
    }

    // Turns the typed text into m_destination.layer, which keeps its former value if the text is
    // missing or cannot be read. A text that stands for several layers gives the lowest of them.
    bool getEditLayerDestination() {
        if (m_destination.text.empty()) {
            tell_error({"A destination layer has not been supplied.", "Please enter a destination layer."});
            return false;
        }
        const std::optional<LAYER_set> layers = read_layers(m_destination.text);
        if (layers) m_destination.layer = lowest_or_work_layer(*layers);
        return layers.has_value();
    }
    // The layer has to be read before apply, which uses it. The rows are rebuilt afterwards
    // because the move or copy may have changed the counts and with them the choice of listed
    // layers.
    void editApply(const std::function<void()>& apply) {
        if (!getEditLayerDestination()) return;
        apply();
        list_layers();
        mtDeselectAllListItems(m_dialog, category_list());
        show_text("");
    }

    Destination& m_destination;
    DLG_cb_data_s* m_dialog = nullptr;
    std::vector<int> m_layer_of_row;
    int m_category_row = -1, m_layer_row = -1;
};

}  // namespace

int buildLayerEditDialog(Destination& destination, bool copy, const SEL_list_s& objects,
                         const std::function<void()>& apply) {
    const Trace traced("buildLayerEditDialog");
    // The temporary lives until run returns, and its destructor then clears the open pointer.
    return DestinationDialog(destination).run(copy, objects, apply);
}

void refresh_destination_dialog() {
    if (DestinationDialog::open) DestinationDialog::open->refresh();
}

}  // namespace QDS::Layers
