// The dialogs that write expressions to a file and read them from one.
#pragma once
#include "modelstore/exp_group.h"
#include "qdutilsint/export.h"
#include "scriptrec/expression.h"

struct edit_exp_data_s;

QDUTILSINT_EXPORT void EXP__export(tag_t part, JA_EXPRESSION_sort_type sort_type);
QDUTILSINT_EXPORT void EXP__export(edit_exp_data_s* data);
// Empties the vector. Answers 0.
QDUTILSINT_EXPORT int EXP_UI__export_expression_groups(tag_t part, EXP_sort_t sort_type,
                                                       std::vector<QDS::ExpJq::ExpGroup*>& groups);

// The import joins the changes under the caller's mark, or sets one, which goes when the user rejects the import.
// What the caller's mark held before stays. The caller updates the model.
QDUTILSINT_EXPORT void EXP__import(tag_t part, int* undo_mark, bool* undo_mark_set);
QDUTILSINT_EXPORT void EXP__import(edit_exp_data_s* data);  // and refills the list
