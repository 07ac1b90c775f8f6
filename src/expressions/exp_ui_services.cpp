#include "qdutilsint/expressions/exp_ui_services.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "modelaid/prod_int.h"
#include "modelstore/context.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "qdutilsint/expressions/exp_checks.h"
#include "qdutilsint/product_interface/prod_int_geometry.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/message.h"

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

// ---- Texts ----
int EXP__utf8_buffer(const QDS::UString& text, char* buffer, std::size_t size) {
    const bool took_size_of_pointer = size == sizeof(char*) && text.to_locale().size() > size;
    ERROR_check(!took_size_of_pointer, source,
                "This Temporary function has been called with invalid buf_size argument.");
    if (!size) return 0;
    STR_copy_nchars(buffer, text, size);
    return static_cast<int>(STR_cut(text, size - 1).size());
}

void EXP__split_assignment(const QDS::UString& assignment, QDS::UString* name, QDS::UString* formula,
                           QDS::UString* comment) {
    std::string left, right;
    EXP_dissect_assignment(assignment.to_locale(), &left, &right);
    const std::size_t start = EXP_find_comment_position(right);
    *name = left;
    *formula = EXP_remove_comment(right);
    *comment = start == std::string::npos ? "" : EXP__clean_up_comment(right.substr(start));
}

// ---- About an expression ----
// Lenient: it knows which characters may follow each other, not what makes a number.
static bool looks_constant(std::string_view text) {
    bool in_string = false, may_be_negative = true, has_separator = false, has_exponent = false;
    for (std::size_t at = 0; at < text.size(); ++at) {
        const char character = text[at];
        if (character == '"') {
            in_string = !in_string;
        } else if (in_string) {
            if (text.substr(at).starts_with(R"(\")")) ++at;
        } else if ((character >= '0' && character <= '9') || (character == '-' && may_be_negative)) {
            may_be_negative = false;
        } else if ((character == '.' || character == ',') && !has_separator && !has_exponent) {
            has_separator = true;
            may_be_negative = false;
        } else if ((character == 'e' || character == 'E') && !has_exponent) {
            has_exponent = may_be_negative = true;
        } else {
            return false;
        }
    }
    return true;
}

int EXP__find_best_edit_method(QDS::EXP_generic* exp) {
    if (looks_constant(QDS::ExpJq::RemoveBlankAndComment(exp->GetFormula()))) return EXP_edit_as_constant;
    return QDS::ExpJq::IsRhsMeasureOnly(exp) ? EXP_edit_as_measure : EXP_edit_as_formula;
}

JA_VALIDATION_result EXP__get_checks_for_expression(QDS::EXP_generic* exp, char** names) {
    JA_VALIDATION_result highest = JA_VALIDATION_passed;
    *names = SM_string_copy(EXP_GetCheckList(exp, &highest).c_str());
    return highest;
}

bool EXP__is_locked_by_product_interface(tag_t object) {
    return PROD_INT_is_prod_int_enabled() && PROD_INT_get_product_interface_of_tag(object) &&
           !PROD_INT_confirm_delete_of_object(object, true);
}

// ---- Records ----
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
