// What dialogs tell each other about expressions, and their users: descriptions, choices, drops.
#include <optional>

#include "corebase/sm.h"
#include "qdutilsint/autocomplete/dlog_tools.h"
#include "scriptrec/expression.h"

using QDS::EXP_generic;
using QDS::UString;

// ---- Descriptions ----
UString DLOG_get_exp_description(EXP_generic* expression) {
    std::string text;
    // A failure is logged and not passed on; callers read an empty text as no description.
    JAM_log_failure(OrvaneOpen::Expression.GetDescription(OM_ask_object_tag(expression), &text));
    return text;
}

// Lists the variables of a formula from the last to the first, one line each. If the formula
// cannot be read, the error is passed on with an empty list.
UString DLOG_format_exp_description_list(const UString& formula, int* error) {
    constexpr int most_lines = 6;
    UString list;
    std::vector<std::string> names;
    *error = EXP_ask_vars_of_exp_str(formula.to_locale(), &names);
    if (*error) return list;
    int lines = 0;
    for (auto name = names.rbegin(); name != names.rend() && lines < most_lines; ++name) {
        EXP_generic* expression = EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), *name);
        const UString description = expression ? DLOG_get_exp_description(expression) : "";
        // Names without an expression in the work part or without a description take up none of
        // the six lines.
        if (description.empty()) continue;
        list += (lines++ ? "\n" : "") + *name + "  " + description.to_locale();
    }
    if (lines == most_lines) list += "\n...";
    return list;
}
char* DLOG_format_exp_description_list(const char* formula) {
    int error = 0;
    const UString list = DLOG_format_exp_description_list(formula, &error);
    // Null stands both for a formula in error and for nothing described. Otherwise the caller owns
    // the copy.
    return list.empty() ? nullptr : SM_string_copy(list.c_str());
}

// ---- Choices and drops ----
static void (*exp_select_function)(EXP_generic*) = nullptr;
void DLOG_register_exp_select_function(void (*function)(EXP_generic*)) { exp_select_function = function; }
void DLOG_call_exp_select_function(EXP_generic* expression) {
    if (exp_select_function) exp_select_function(expression);
}

// Optional, so that an empty name differs from none at all.
static std::optional<std::string> req_drop_exp;
void DLOG_set_req_drop_exp(const char* name) { req_drop_exp = name ? std::optional<std::string>(name) : std::nullopt; }
// The pointer holds only until the next DLOG_set_req_drop_exp.
const char* DLOG_get_req_drop_exp() { return req_drop_exp ? req_drop_exp->c_str() : nullptr; }
