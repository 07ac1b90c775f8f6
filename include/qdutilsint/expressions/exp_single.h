// Editing one expression, with its errors shown to the user.
#pragma once
#include "corebase/text.h"
#include "modelstore/exp.h"
#include "qdutilsint/export.h"

class FEATURE_RECORD;

// 0, or the code that the user has been shown. The option is an EXP_edit_option_e.
QDUTILSINT_EXPORT int EXP_UI_edit_exp(tag_t part, QDS::EXP_expression* exp, const QDS::UString& formula);
QDUTILSINT_EXPORT int EXP_UI_generic_edit_exp(tag_t part, QDS::EXP_generic* exp, const QDS::UString& formula,
                                              int option);

// ---- Dialogs. They answer MT_OK, MT_CANCEL or MT_BACK; the caller updates the model. ----
// The value of a dimension that positions a feature. Only MT_OK writes the expression.
QDUTILSINT_EXPORT int EXP_create_single_exp(tag_t part, FEATURE_RECORD* feature, tag_t dimension, const char* cue,
                                            double value, QDS::EXP_expression** exp);
QDUTILSINT_EXPORT int EXP_edit_single_exp(tag_t part, FEATURE_RECORD* feature, tag_t dimension, const char* cue,
                                          QDS::EXP_expression* exp);
QDUTILSINT_EXPORT int EXP_edit_rename_single_exp(tag_t part, const char* cue, QDS::EXP_expression* exp);
