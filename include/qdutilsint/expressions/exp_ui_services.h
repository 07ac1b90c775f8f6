// Small services that the expression dialogs share: undo marks, error boxes, records.
#pragma once
#include "qdutilsint/export.h"
#include "qdutilsint/expressions/edit_exp_data.h"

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

// As many whole characters as fit, and an ending zero. Answers their bytes.
QDUTILSINT_EXPORT int EXP__utf8_buffer(const QDS::UString& text, char* buffer, std::size_t size);

// For choosing an expression of another part: no list, no fields, no dialog.
QDUTILSINT_EXPORT void EXP__init_exp_data_for_interpart_link(edit_exp_data_s* data);
