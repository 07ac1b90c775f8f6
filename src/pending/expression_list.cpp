/*
 * The three calls only log their name; the list and the fields stay unchanged.
 */
#include "src/pending/expression_list.h"

#include "src/pending/pending.h"

void EXP__refill_expression_list(const EXP_refill_request_s&) { pending(); }
void EXP__RegenExpList(bool) { pending(); }
void EXP__reset_fields(edit_exp_data_s*) { pending(); }
