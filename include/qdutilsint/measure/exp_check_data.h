// What the checks of a part say about its expressions, gathered once for whoever shows many of them.
#pragma once
#include "proofline/check.h"
#include "qdutilsint/export.h"

struct EXP_check_data_s {
    tag_t exp_tag = NULL_TAG;
    std::string text{};                // the names of its checks, with commas between
    int level = JA_VALIDATION_passed;  // the highest of their results
};

// Each takes the place of the data gathered before. With in_motion, a measure is checked by the value that it has at
// the present step of a motion, if there is one.
QDUTILSINT_EXPORT void EXP__initialize_check_data(tag_t part);
QDUTILSINT_EXPORT void EXP__initialize_check_data(bool in_motion = false);  // of the work part
QDUTILSINT_EXPORT void EXP__delete_check_data();
QDUTILSINT_EXPORT const EXP_check_data_s* EXP__find_check_data(tag_t expression);  // null when it has no check
