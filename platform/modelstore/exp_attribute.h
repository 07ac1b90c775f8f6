// Expressions that have the value of a user attribute, and follow it. Without the attribute they keep their last value.
#pragma once
#include "modelstore/exp.h"

// The owner is a part or one of its objects; the expression belongs to that part. An attribute that has one already
// gets no second. 0, or a code of exp_errors.h.
[[nodiscard]] int EXP_create_attribute_exp(tag_t owner, const std::string& title, QDS::EXP_generic** made);
bool EXP_jq_is_part_attribute_exp(const QDS::EXP_generic* expression);
