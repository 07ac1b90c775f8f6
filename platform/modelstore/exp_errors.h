// Why expressions refuse. A code has a general text (ERROR_decode); the latest refusal also says what exactly was
// wrong.
#pragma once
#include <string>

#include "corebase/archive.h"

enum EXP_error_e {
    EXP_first_error = 1050000,
    EXP_bad_formula = 1050001,  // it is wrongly written, or has no value
    EXP_bad_name = 1050002,
    EXP_circular = 1050004,
    EXP_not_found = 1050005,
    EXP_empty_formula = 1050006,
    EXP_locked = 1050007,
    EXP_unknown_type = 1050008,
    EXP_name_in_use = 1050017,
    EXP_referenced = 1050029,
    EXP_no_part = 1050033,
    EXP_cannot_override = 1050034,
    EXP_same_part = 1050035,
    EXP_bad_group_name = 1050062,
    EXP_group_exists = 1050063,
    EXP_group_not_found = 1050064,
    EXP_group_in_itself = 1050065,
    EXP_cannot_rename_default_group = 1050073,
    EXP_cannot_remove_default_group = 1050074,
    EXP_not_an_expressions_file = 1050080,
    EXP_not_in_utf8 = 1050081,
    EXP_end_of_errors = 1050120
};

// A code of expressions, of the rule language or of units: one that an editor shows, and then goes on.
bool EXP_is_expression_error(int code);

struct EXP_error_data_s {
    int code = 0;
    std::string detail{};   // a sentence; may be empty
    tag_t part = NULL_TAG;  // of the expression that failed
};
const EXP_error_data_s& EXP_ask_error_data();                              // of the latest refusal
int EXP_refuse(int code, tag_t part = NULL_TAG, std::string detail = "");  // notes it, and answers the code
std::string EXP_describe_error(int code);  // the detail where the latest refusal has one for this code, else its text
