#include "qdutilsint/functions/extended_text.h"

#include <algorithm>

#include "corebase/error.h"
#include "corebase/scope.h"
#include "corebase/sm.h"
#include "corebase/trim.h"
#include "ruledesk/classed.h"
#include "src/functions/call.h"
#include "widgetry/dialogs/mt.h"

// ---- Which dialog is at work ----
static int reference_dialog = DLOG_no_dialog, subdialog = DLOG_extended_text_dialog;
static DLG_cb_data_s* builder_dialog = nullptr;
static bool is_shown = false;

void DLOG_set_reference_dialog(int state) { reference_dialog = state; }
int DLOG_ask_reference_dialog() { return reference_dialog; }
void DLOG_set_subdialog_active(int state) { subdialog = state; }
int DLOG_ask_subdialog_active() { return subdialog; }
void DLOG_set_builder_dialog_data(DLG_cb_data_s* dialog) { builder_dialog = dialog; }
DLG_cb_data_s* DLOG_get_builder_dialog_data() { return builder_dialog; }
bool DLOG_ask_bigtext_active() { return is_shown; }

// ---- The store ----
constexpr int no_caret = -1;
static std::span<TEXT_s*> stored_lines;
static int stored_caret = no_caret;

void DLOG_free_bigtext_data() {
    for (const TEXT_s* line : stored_lines) delete line;
    SM_free(stored_lines.data());
    stored_lines = {};
    stored_caret = no_caret;
}

void DLOG_set_bigtext_data(TEXT_s** lines, int count, int caret) {
    if (lines != stored_lines.data()) DLOG_free_bigtext_data();
    stored_lines = std::span(lines, lines ? std::max(count, 0) : 0);
    stored_caret = caret;
}

int DLOG_ask_bigtext_data(TEXT_s*** lines, int* caret) {
    *lines = stored_lines.data();
    *caret = stored_caret;
    return static_cast<int>(stored_lines.size());
}

static void store(const BIGTEXT__cb_data_t& record) {
    TEXT_s** lines = SM_alloc_array<TEXT_s*>(record.lines.size());
    std::ranges::transform(record.lines, lines, TEXT_create_string);
    DLOG_set_bigtext_data(lines, static_cast<int>(record.lines.size()), record.caret);
}

static void load(BIGTEXT__cb_data_t* record) {
    record->lines.clear();
    for (const TEXT_s* line : stored_lines) record->lines.push_back(line->to_locale());
    record->caret = stored_caret;
}

// ---- The dialog ----
constexpr int text_columns = 100, text_rows = 25;

static void read_text(BIGTEXT__cb_data_t* record, int field) {
    const MT_item_s& item = record->dialog->item(field);
    record->set_text(item.shown);
    record->caret = static_cast<int>(item.editing.insert_position);
    record->sel_start = static_cast<int>(item.editing.selection_start);
    record->sel_end = static_cast<int>(item.editing.selection_end);
}

static void insert(int field, DLOG_subdialog_t builder, const std::function<void()>& run) {
    BIGTEXT__cb_data_t* record = CLASSED__get_bigtext_data();
    read_text(record, field);
    store(*record);
    subdialog = builder;
    run();
    DLOG_free_bigtext_data();
    for (std::string& line : std::exchange(record->to_insert, {})) {
        std::ranges::replace(line, '\n', ' ');
        MT_insert_text(record->dialog, field, line);
    }
    subdialog = reference_dialog = DLOG_extended_text_dialog;
}

static MT_items make_items(bool methods, std::string* text) {
    BIGTEXT__cb_data_t* record = CLASSED__get_bigtext_data();
    const auto inserts = [text](DLOG_subdialog_t builder, std::function<void()> run) {
        return MT_on(MT_ACTIVATED,
                     [=](DLG_cb_data_s* dialog, auto*) { insert(MT_find_item(dialog, text), builder, run); });
    };
    const auto start = [record, text](DLG_cb_data_s* dialog, auto*) {
        const int field = MT_find_item(dialog, text);
        record->dialog = dialog;
        CLASSED_set_multi_line_text(field);
        const auto caret = static_cast<std::size_t>(record->caret);  // without one, at the end
        MT_text_set_selection(dialog, field, caret, caret);
    };
    return {{MT_BUTTON, methods ? "Insert Function/Method" : "Insert Function", MT_attribute(MT_BITMAP, "function"),
             inserts(DLOG_function_dialog, [=] { FUNCBLD__create_dialog(methods); })},
            {MT_BUTTON, "Insert Conditional", MT_attribute(MT_BITMAP, "builder_conditional"),
             inserts(DLOG_conditional_dialog, [=] { CONDBLD__create_dialog(methods); })},
            {MT_BUTTON, "Insert Loop", MT_attribute(MT_BITMAP, "builder_loop"), MT_attribute(MT_VISIBLE, methods),
             inserts(DLOG_loop_dialog, LOOPBLD__create_dialog)},
            {MT_WIDE_TEXT, "Text", text, MT_attribute(MT_WIDTH, text_columns), MT_attribute(MT_HEIGHT, text_rows),
             MT_on(MT_LEFT, [](auto*, auto*) { reference_dialog = DLOG_extended_text_dialog; })},
            {MT_OK_CB, [=](DLG_cb_data_s* dialog, auto*) { read_text(record, MT_find_item(dialog, text)); }},
            {MT_BACK_CB, [](auto*, auto*) {}},
            {MT_START_CB, start}};
}

int DLOG_do_big_textbox(bool methods) {
    BIGTEXT__cb_data_t* record = CLASSED__get_bigtext_data();
    // Its builders lead to fields that open it once more.
    const QDS::Meanwhile own_record(*record);
    const QDS::Meanwhile reference(reference_dialog);
    const QDS::Meanwhile shown(is_shown, true);
    const QDS::AtEnd closed([] { subdialog = DLOG_extended_text_dialog; });
    load(record);
    record->to_insert.clear();
    std::string text;
    const int response = mtDialogExtended("Enter extended text", "Extended Text Entry", make_items(methods, &text));
    ERROR_check(response >= MT_BACK && response <= MT_OK, FUNC_source, "FALSE");
    if (response == MT_OK)
        store(*record);
    else
        DLOG_free_bigtext_data();
    return response;
}

std::optional<std::string> DLOG_edit_extended_text(const std::string& formula, std::size_t caret) {
    BIGTEXT__cb_data_t text;
    text.set_text(formula);
    text.caret = static_cast<int>(caret);
    store(text);
    if (DLOG_do_big_textbox(false) != MT_OK) return {};
    load(&text);
    DLOG_free_bigtext_data();
    return std::string(STR_trim(text.text()));
}
