// Expressions that have the value of a user attribute, and follow it. Once its owner is deleted, they keep their last
// value, and are the user's to edit.
#pragma once
#include "modelstore/exp.h"

// The owner is a part or one of its objects; the expression belongs to that part. An attribute that has one already
// gets no second. 0, or a code of exp_errors.h.
[[nodiscard]] int EXP_create_attribute_exp(tag_t owner, const std::string& title, QDS::EXP_generic** made);
// For a copy of such an expression: it follows the same attribute of another owner, which gets that if it has none of
// the title. False, with nothing changed, where the owner has another value there.
bool EXP_follow_attribute_of(QDS::EXP_generic* copy, const QDS::EXP_generic* original, tag_t owner);
std::vector<QDS::EXP_generic*> EXP_ask_attribute_exps(tag_t owner);
tag_t EXP_ask_attribute_owner(const QDS::EXP_generic* expression);  // none unless it follows an attribute
bool EXP_jq_is_part_attribute_exp(const QDS::EXP_generic* expression);
