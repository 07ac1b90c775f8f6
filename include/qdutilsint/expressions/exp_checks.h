// What the checks of one expression say, and what else refers to it. measure/exp_check_data.h has them for a whole
// part.
#pragma once
#include "corebase/text.h"
#include "proofline/check.h"
#include "qdutilsint/export.h"

// The names of its checks, sorted and with commas between. The highest result may be null.
QDUTILSINT_EXPORT QDS::UString EXP_GetCheckList(QDS::EXP_generic* exp, JA_VALIDATION_result* highest);
// The icon for a result; with the flag, the one that says "out of date" whatever the result is.
QDUTILSINT_EXPORT const char* EXP__decode_check_error_level(JA_VALIDATION_result result, int flag);
// Before a new check for the formula `first`, in place of one for `second` or of none: asks whether a further one is
// wanted. MT_OK also where there is nothing to ask.
QDUTILSINT_EXPORT int EXP__warn_about_other_checks(const QDS::UString& first, const QDS::UString& second);

// These free the array that comes in, which may be null. The caller frees the new one with SM_free.
QDUTILSINT_EXPORT void EXP__ask_validations_of_exp(QDS::EXP_generic* exp, int* count, QDS::VALIDATION*** validations);
QDUTILSINT_EXPORT void EXP__ask_referencing_objects(QDS::OM::Object* object, int* count,
                                                    QDS::OM::MethodicObject*** objects);
QDUTILSINT_EXPORT int EXP__count_referencing_pm_texts(QDS::OM::Object* object);
