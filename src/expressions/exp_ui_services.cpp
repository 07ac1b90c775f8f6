#include "qdutilsint/expressions/exp_ui_services.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "undoledger/undo.h"
#include "widgetry/message.h"

static const char* const source = "exp_ui_services";

// ---- Undo marks ----
int EXP__set_mark(const char* name) {
    int error = 0;
    const int mark = UNDO_QD_set_mark(UNDO_hidden, name, &error);
    if (error) ERROR_internal(source, __LINE__, "Failed to set mark - code  %d", error);
    return mark;
}

void EXP__delete_mark(int mark) {
    if (mark) UNDO_QD_delete_mark(mark);
}

void EXP__undo_to_mark(int mark) {
    if (UNDO_QD_undo_to_mark(mark)) ERROR_internal(source, __LINE__, "Undo failed");
}

void EXP__undo_and_delete_mark(int mark) {
    EXP__undo_to_mark(mark);
    EXP__delete_mark(mark);
}

void EXP__ensure_exp_mark(int* mark, bool* mark_set) {
    if (*mark_set && UNDO_QD_ask_mark_exist(*mark)) return;
    *mark = UNDO_QD_set_mark(UNDO_visible, "Expression");
    *mark_set = true;
}

void EXP__ensure_record_exp_mark(edit_exp_data_s* data) {
    EXP__ensure_exp_mark(&data->undo_mark, &data->undo_mark_set);
}

// ---- Error boxes ----
void EXP__show_error_lines(int code, const QDS::UString& text) {
    mtErrorDialog(nat110("Expressions"), {ERROR_decode(code), text.to_locale()});
}

void EXP__report_string_too_long(const QDS::UString& first, const QDS::UString& second) {
    mtErrorDialog(nat110("Expressions"),
                  {nat110("Combining the following strings would produce a string that is too long:"),
                   first.to_locale(), second.to_locale()});
}

void EXP__show_code_error(const char* title, int code) { mtErrorDialog(title, {ERROR_decode(code)}); }

// ---- Texts and records ----
int EXP__utf8_buffer(const QDS::UString& text, char* buffer, std::size_t size) {
    const bool took_size_of_pointer = size == sizeof(char*) && text.to_locale().size() > size;
    ERROR_check(!took_size_of_pointer, source,
                "This Temporary function has been called with invalid buf_size argument.");
    if (!size) return 0;
    STR_copy_nchars(buffer, text, size);
    return static_cast<int>(STR_cut(text, size - 1).size());
}

void EXP__init_exp_data_for_interpart_link(edit_exp_data_s* data) {
    data->part = data->other_part = CONTEXT_ask_work_part();
    data->exps.clear();
    data->selected_index = data->num_listed = data->undo_mark = data->override_in_component = 0;
    data->undo_mark_set = data->dialog_up = data->updating = data->plain_filter = false;
    data->input_state = EXP_input_empty;
    data->cur_name = data->cur_formula = data->orig_name = data->orig_formula = data->filter_text = "";
    data->show_locked = data->active_module_only = data->group_display = data->hide_inactive_groups = 0;
    data->group_reorder = data->reordering = false;
    data->sort_type = EXP_by_name;
    data->dialog = nullptr;
}
