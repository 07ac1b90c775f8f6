/*
 * Declares ways to refill and reset an expression list; a default request holds EXP_refill_dialog
 * and null data.
 */
#pragma once
#include "qdutilsint/expressions/edit_exp_data.h"

enum { EXP_refill_dialog = 4980, EXP_refill_drafting = 5101 };
struct EXP_refill_request_s {
    int code = EXP_refill_dialog;
    edit_exp_data_s* data = nullptr;
};
void EXP__refill_expression_list(const EXP_refill_request_s& request);
void EXP__RegenExpList(bool keep_selection);
void EXP__reset_fields(edit_exp_data_s* data);
