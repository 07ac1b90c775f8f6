/*
 * Shows the records of a query in a sortable table and returns the keys of those that the user
 * selects. The entry function checks its input and runs a SearchResults, whose start callback
 * fills the table. After that on_row keeps m_is_selected and m_selected up to date, and the OK
 * button, the status line and the preview follow from them. When the dialog ends with OK or a
 * double-click, copy_selection packs the keys into one block for the caller.
 */
#include "qdutilsint/part_library/search_results.h"

#include <algorithm>
#include <cstdlib>

#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "src/part_library/internal.h"
#include "viewkit/dss_temp.h"
#include "widgetry/dialogs/mt_tree.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/trees/easytl_app.h"
#include "widgetry/windows/frame.h"

using namespace QDS;

// The least room given to a key in the result; longer keys enlarge the slots of all of them.
constexpr std::size_t usual_key_size = 769;
constexpr int least_rows = 5, most_rows = 20;

static const ERROR_texts texts{{UI_LIB_no_record_set, "Invalid rset input (NULL pointer)"},
                               {UI_LIB_wrong_extra_rows, "Incorrect number of additional rows"}};

namespace {

class SearchResults {
public:
    // No record is selected at first. The number of flags comes from m_rset, which therefore has
    // to be declared before m_is_selected.
    SearchResults(ui_lib_search_res_data_s* record, bool multiple)
        : m_record(record), m_rset(record->rset), m_multiple(multiple), m_is_selected(m_rset->AskRowCount()) {}
    int run();
    char** copy_selection() const;

private:
    // Stays inside this class: run turns it into MT_OK.
    static constexpr int double_clicked = 4;  // a response

    MT_items make_items();
    void fill(DLG_cb_data_s* dialog);
    void on_row(DLG_cb_data_s* dialog, int row, EASYTL_event event);
    void display() const;

    ui_lib_search_res_data_s* const m_record;
    RSET* const m_rset;
    const bool m_multiple;
    std::vector<bool> m_is_selected;  // by record
    // The number of true entries in m_is_selected; on_row has to change both together.
    int m_selected = 0;
    static bool m_has_preview;  // as the user left it in the last dialog
};
bool SearchResults::m_has_preview = false;

}  // namespace

// A cell without a number comes first: were it equal to all others, these would stay unsorted around it.
static int compare_numbers(TL_tree_list* tree, long column, TL_item_s* first, TL_item_s* second) {
    const std::string &one = tree->GetCellText(first, column), &other = tree->GetCellText(second, column);
    // An empty first cell gives 0 - 1 = -1, an empty second one 1, and two empty ones 0.
    if (one.empty() || other.empty()) return other.empty() - one.empty();
    const double difference = std::atof(one.c_str()) - std::atof(other.c_str());
    // Returning the difference as an int would make 0.5 a 0, and so make 1.5 equal to 1.
    return difference < 0 ? -1 : difference > 0;
}

MT_items SearchResults::make_items() {
    const bool has_class = m_record->class_name && *m_record->class_name;
    MT_items items;
    // Uses dbc without a test, so a class name requires a library; without a name dbc may be null.
    if (has_class) items = part_library::describe_class(*m_record->dbc, m_record->class_name, "rset");
    items.push_back({MT_GROUP, nat110("Matching Items")});
    // 3 records still get 5 rows, and 50 records get 20.
    items.push_back({MT_TREE, "", MT_attribute(MT_HEIGHT, std::clamp(m_rset->AskRowCount(), least_rows, most_rows))});
    // The table needs the dialog's tree, so it is filled from the start callback and not here.
    items.push_back({MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { fill(dialog); }});
    items.push_back({MT_GROUP_END});
    if (m_record->display_cb) {
        // The preview shows one record, so its button is off for none and for several.
        const auto one_is_selected = [this] { return m_selected == 1; };
        items.push_back({MT_GROUP, nat110("Preview")});
        items.push_back({MT_TOGGLE, nat110("Preview"), &m_has_preview});
        items.push_back({MT_BUTTON, "", MT_attribute(MT_BITMAP, "flashlight"), MT_enabled_if(one_is_selected),
                         MT_on(MT_ACTIVATED, [this](auto*, auto*) { display(); })});
        items.push_back({MT_LABEL, nat110(m_record->display_label ? m_record->display_label : "Display"),
                         MT_attribute(MT_IN_SAME_ROW)});
        items.push_back({MT_GROUP_END});
    }
    items.push_back({MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 1, 1)});
    return items;
}

void SearchResults::fill(DLG_cb_data_s* dialog) {
    const auto& columns = m_rset->AskColumns();
    const auto title_of = [this](const RSET::Column& column) -> std::string {
        return nat110(m_record->dbc ? m_record->dbc->AskColumnTitle(column.name).c_str() : column.name);
    };
    // Null leaves text columns to the table's own order.
    const auto order_of = [](const RSET::Column& column) {
        return column.type == RSET_text ? nullptr : compare_numbers;
    };
    const auto show = [](const RSET::Column& column, int row) {
        // Real numbers lose their trailing zeros here; the other types appear as they were stored.
        return column.type == RSET_real ? UI_LIB_format_real_value(column.values[row]) : column.values[row];
    };

    auto* table =
        EASYTL_appFactory::Create(MT_find_tree(dialog), title_of(columns.front()),
                                  {.sortable = true,
                                   .compare = order_of(columns.front()),
                                   .multiple = m_multiple,
                                   .on_row = [=, this](int row, EASYTL_event event) { on_row(dialog, row, event); }});
    // Starts at 1 because the first column was given when the table was created. The record set
    // needs at least one column.
    for (std::size_t i = 1; i < columns.size(); ++i) table->AddColumn(title_of(columns[i]), 0, order_of(columns[i]));
    // With a default value in place of a null pointer, the loops below need no test.
    const ui_lib_extra_columns_s extra = m_record->extra_columns ? *m_record->extra_columns : ui_lib_extra_columns_s{};
    for (int i = 0; i < extra.count; ++i) table->AddColumn(nat110(extra.columns[i].title));

    for (int row = 0; row < m_rset->AskRowCount(); ++row) {
        // The table counts the rows from 1, and on_row subtracts it again. The number stays with
        // the record when the user sorts.
        TL_item_s* item = table->AddRow(EASYTL_app::top, row + 1, show(columns.front(), row));
        // Runs on from the record's columns into the extra ones: with 3 and 2 of them, cells 1 and
        // 2 are followed by 3 and 4.
        int cell = 0;
        for (std::size_t i = 1; i < columns.size(); ++i)
            table->GetTree()->SetCellText(item, ++cell, show(columns[i], row));
        for (int i = 0; i < extra.count; ++i) table->GetTree()->SetCellText(item, ++cell, extra.columns[i].values[row]);
    }
}

void SearchResults::on_row(DLG_cb_data_s* dialog, int row, EASYTL_event event) {
    if (event == EASYTL_double_click) return mtEndEventLoop(dialog, double_clicked);
    // Events other than a selection count as a deselection, both here and in the sum below.
    m_is_selected.at(row - 1) = event == EASYTL_selected;
    m_selected += event == EASYTL_selected ? 1 : -1;
    mtStatusAreaImmediate(
        UString::format(nat110("%d of %d records selected"), m_selected, m_rset->AskRowCount()).to_locale());
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, m_selected > 0);
    // Going from two selected records back to one shows nothing; the preview follows a selection,
    // not a deselection.
    if (m_record->display_cb && m_selected == 1 && m_has_preview && event == EASYTL_selected) display();
}

void SearchResults::display() const {
    // Relies on a selected record, which both callers make sure of by testing that m_selected is
    // 1.
    const auto first = std::ranges::find(m_is_selected, true) - m_is_selected.begin();
    // A copy, which keeps the text valid throughout the callback.
    const std::string key = m_rset->AskValue(static_cast<int>(first), m_rset->AskKeyColumn());
    DSS_REFRSH_refresh_display();
    m_record->display_cb(m_rset, key.c_str(), m_record->display_cb_data);
}

// The pointers, and behind them the texts.
char** SearchResults::copy_selection() const {
    // One pointer more than there are keys, for the null at the end. With 2 records, 8-byte
    // pointers and the usual slots, the block takes 24 + 1538 = 1562 bytes.
    const std::size_t pointers = (m_selected + 1) * sizeof(char*);
    std::size_t slot_size = usual_key_size;
    // Looks at all records, not just the selected ones; the 1 is for the terminator.
    for (int row = 0; row < m_rset->AskRowCount(); ++row)
        slot_size = std::max(slot_size, m_rset->AskValue(row, m_rset->AskKeyColumn()).size() + 1);
    // A single block, so the caller releases the pointers and texts together and must not free a
    // key by itself.
    auto* block = static_cast<char*>(SM_alloc(pointers + m_selected * slot_size));
    auto** keys = reinterpret_cast<char**>(block);
    char* slot = block + pointers;
    int count = 0;
    // The keys come in the order of the record set, not in that of the clicks or of the sorted
    // table.
    for (int row = 0; row < m_rset->AskRowCount(); ++row) {
        if (!m_is_selected[row]) continue;
        const std::string& key = m_rset->AskValue(row, m_rset->AskKeyColumn());
        // copy writes no terminator but returns the length, which is just where it belongs.
        slot[key.copy(slot, key.size())] = '\0';
        keys[count++] = slot;
        slot += slot_size;
    }
    keys[count] = nullptr;
    return keys;
}

int SearchResults::run() {
    struct Areas {
        // Runs on every way out of run, an exception included, so no old text stays in the two
        // areas.
        ~Areas() {
            mtClearPromptArea();
            mtClearStatusArea();
        }
    } const areas;
    const bool has_cue = m_record->cue && *m_record->cue;
    mtClearPromptArea();
    mtStatusAreaImmediate(UString::format(nat110("0 of %d records selected"), m_rset->AskRowCount()).to_locale());
    const int response =
        mtDialogExtended(nat110(has_cue ? m_record->cue : "Select record"), nat110("Search Result"), make_items());
    return response == double_clicked ? MT_OK : response;
}

int UI_LIB_search_res_dialog(ui_lib_search_res_data_s* record, bool multiple, void* selection) {
    // Comes first because the checks below reach through rset.
    if (!record->rset) ERROR_raise(UI_LIB_no_record_set, part_library::source, __LINE__);
    // fill reads an extra value for each record, so a shorter column would be read past its end.
    if (record->extra_columns && record->extra_columns->row_count != record->rset->AskRowCount())
        ERROR_raise(UI_LIB_wrong_extra_rows, part_library::source, __LINE__);
    if (!record->rset->AskRowCount()) {
        mtErrorDialog(nat110("Error"), {nat110("No record found!")});
        // Leaves selection as it was, so the caller must look at the response before reading it.
        return UI_LIB_nothing_found;
    }
    SearchResults dialog(record, multiple);
    // selection must point to a char**. It receives the list of keys after OK, also for a single
    // choice, and null after other responses.
    const int response = dialog.run();
    *static_cast<char***>(selection) = response == MT_OK ? dialog.copy_selection() : nullptr;
    return response;
}
