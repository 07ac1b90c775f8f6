/*
 * Shows an error code in a box by handing it to EXP__show_code_error with a fixed title.
 */
#include "expression_errors.h"

#include "qdutilsint/expressions/exp_ui_services.h"

void EXP_display_error(int code) { EXP__show_code_error("Expression", code); }
