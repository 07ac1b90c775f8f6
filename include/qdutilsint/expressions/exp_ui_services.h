// Small services that the expression dialogs share: undo marks, error boxes, texts, two little dialogs.
#pragma once
#include "corebase/om_set.h"
#include "proofline/check.h"
#include "qdutilsint/export.h"
#include "qdutilsint/expressions/edit_exp_data.h"

struct TL_item_s;

// ---- Undo marks; 0 is none. What fails is an internal error ----
QDUTILSINT_EXPORT int EXP__set_mark(const char* name);  // hidden
QDUTILSINT_EXPORT void EXP__delete_mark(int mark);
QDUTILSINT_EXPORT void EXP__undo_to_mark(int mark);
QDUTILSINT_EXPORT void EXP__undo_and_delete_mark(int mark);
// Sets the user's mark "Expression", unless that is set and still there.
QDUTILSINT_EXPORT void EXP__ensure_exp_mark(int* mark, bool* mark_set);
QDUTILSINT_EXPORT void EXP__ensure_record_exp_mark(edit_exp_data_s* data);

// ---- Error boxes ----
QDUTILSINT_EXPORT void EXP__show_error_lines(int code, const QDS::UString& text);  // the code's text, then this one
QDUTILSINT_EXPORT void EXP__report_string_too_long(const QDS::UString& first, const QDS::UString& second);
QDUTILSINT_EXPORT void EXP__show_code_error(const char* title, int code);

// ---- Texts ----
// As many whole characters as fit, and an ending zero. Answers their bytes.
QDUTILSINT_EXPORT int EXP__utf8_buffer(const QDS::UString& text, char* buffer, std::size_t size);
QDUTILSINT_EXPORT void EXP__split_assignment(const QDS::UString& assignment, QDS::UString* name, QDS::UString* formula,
                                             QDS::UString* comment);

// ---- About an expression ----
enum { EXP_edit_as_formula = 0, EXP_edit_as_measure = 1, EXP_edit_as_constant = 3 };
QDUTILSINT_EXPORT int EXP__find_best_edit_method(QDS::EXP_generic* exp);
// The highest result of its checks. The caller frees their names.
QDUTILSINT_EXPORT JA_VALIDATION_result EXP__get_checks_for_expression(QDS::EXP_generic* exp, char** names);
QDUTILSINT_EXPORT bool EXP__is_locked_by_product_interface(tag_t object);  // asks the user, where it is in one

// ---- Dialogs ----
QDUTILSINT_EXPORT void EXP__launch(void (*dialog)(void* data), void* data);  // from a callback of another one
QDUTILSINT_EXPORT void EXP__launch_comment_dialog(TL_item_s* item, QDS::EXP_generic* exp);  // of that row
QDUTILSINT_EXPORT bool EXP__is_comment_dialog_up();
// Lets the user choose among those that are not in the product interface yet. MT_BACK where there are none.
QDUTILSINT_EXPORT int EXP__get_multi_exp_dialog(tag_t part, const QDS::OM::Set* present, QDS::OM::Set* chosen);

// For choosing an expression of another part: no list, no fields, no dialog.
QDUTILSINT_EXPORT void EXP__init_exp_data_for_interpart_link(edit_exp_data_s* data);
