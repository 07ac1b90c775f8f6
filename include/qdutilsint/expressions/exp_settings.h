// What the expressions dialog and the function builder remember from one session to the next.
#pragma once
#include <vector>

#include "corebase/text.h"
#include "qdutilsint/export.h"

// Where the tree keeps the widths of its columns.
constexpr char EXP_columns_key[] =
    R"(HKEY_CURRENT_USER\Software\Quadrel Solutions\###\@@@@\General\Expressions\Columns\)";
constexpr char EXP_columns_value[] = "Columns";

// Despite its name, hide_groups is 1 while groups are shown as folders: it hides the column of their names.
QDUTILSINT_EXPORT void EXP__ask_dialog_toggles(int* locked_formula, int* active_part_module, int* hide_groups,
                                               int* hide_inactive_groups, bool* group_reorder);
QDUTILSINT_EXPORT void EXP__set_dialog_toggles(int locked_formula, int active_part_module, int hide_groups,
                                               int hide_inactive_groups, bool group_reorder);

constexpr int EXP_most_recent = 8;  // filters of a kind, and functions
using EXP_filters_t = std::vector<QDS::UString>;
// A kind of which none is stored has the one filter "*".
QDUTILSINT_EXPORT void EXP__ask_recent_filters(EXP_filters_t& names, EXP_filters_t& values, EXP_filters_t& formulas,
                                               EXP_filters_t& strings, EXP_filters_t& comments,
                                               EXP_filters_t& selected_objects);
// Behind a list that is shorter than the stored one, the rest of that stays.
QDUTILSINT_EXPORT void EXP__set_recent_filters(const EXP_filters_t& names, const EXP_filters_t& values,
                                               const EXP_filters_t& formulas, const EXP_filters_t& strings,
                                               const EXP_filters_t& comments, const EXP_filters_t& selected_objects);

// Eight texts that stay ours, of which the first `count` are functions. Unless they are wanted as stored, those that
// the rule language doesn't know are dropped.
QDUTILSINT_EXPORT void EXP__ask_recent_functions(TEXT_s*** functions, int* count, bool as_stored);
QDUTILSINT_EXPORT void EXP__set_recent_functions(TEXT_s* const* functions, int count);
