// Changing expressions as a user may: locks are heeded. Each function answers 0, or with nothing changed a code of
// exp_errors.h. What uses the expression follows at the next update.
#pragma once
#include "modelstore/exp.h"
#include "modelstore/exp_errors.h"

// ---- Creating ----
// From "name=formula". The new expression joins the part's active group.
[[nodiscard]] int EXP_create_from_assignment(tag_t part, const std::string& assignment, QDS::EXP_generic::Type type,
                                             QDS::Part::Unit::TypeRef unit, QDS::EXP_generic** made);
// A number that the application needs, from an assignment or from a formula alone, which gets the next free name.
[[nodiscard]] int EXP_create_sys_exp_with_units(tag_t part, const std::string& text, QDS::Part::Unit::TypeRef unit,
                                                QDS::EXP_generic** made);
std::string EXP_ask_next_ustring_name_of_exp(tag_t part);                   // "p12"
std::string EXP_create_system_name(const std::string& suffix, tag_t part);  // "p12_x"
// False also while a formula waits for a lost one of that name: another number mustn't take its place unasked.
bool EXP_is_free_name(tag_t part, const std::string& name);

// Stands for the parameter of a dialog that has no expression yet. Others get this name only while it is allowed.
constexpr char EXP_fake_name[] = "this_param";
bool EXP_setAllowExpFakeName(bool allow);  // answers the former setting

// ---- Editing ----
enum EXP_edit_option_e {
    EXP_edit_only = 0,
    EXP_edit_and_evaluate = 1  // it and the expressions that use it get their values at once; features still wait
};
std::string EXP_ask_why_locked(const QDS::EXP_generic* expression);  // a sentence; empty where its formula isn't
// A formula without a comment keeps the one that the expression has.
[[nodiscard]] int EXP_generic_edit_exp_with_units(QDS::EXP_generic* expression, QDS::Part::Unit::TypeRef unit,
                                                  const std::string& formula, int option = EXP_edit_and_evaluate);
[[nodiscard]] int EXP_generic_edit_exp_with_option(tag_t part, QDS::EXP_generic* expression, const std::string& formula,
                                                   int option);
[[nodiscard]] inline int EXP_edit_exp(tag_t part, QDS::EXP_expression* expression, const std::string& formula) {
    return EXP_generic_edit_exp_with_option(part, expression, formula, EXP_edit_and_evaluate);
}
[[nodiscard]] int EXP_rename_exp(QDS::EXP_generic* expression, const std::string& name);
void EXP_set_comment(QDS::EXP_generic* expression, const std::string& comment);  // even of a locked formula
// The formulas of the part that use the one name use the other from now on, locked ones too.
[[nodiscard]] int EXP_replace_references(tag_t part, const std::string& old_name, const std::string& new_name);

// ---- Deleting ----
[[nodiscard]] int EXP_delete_exp(QDS::EXP_generic* expression);  // EXP_referenced while something needs it
