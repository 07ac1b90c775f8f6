// "Insert Function": the user finds a function, fills in its arguments, and the caller gets the text of the call.
#pragma once
#include <vector>

#include "corebase/text.h"
#include "qdutilsint/export.h"

struct DLOG_func_interface_t {
    TEXT_s* text;            // the formula
    int sel_start, sel_end;  // in characters; a call that stands between them is edited
    TEXT_s* result;          // null or empty: nothing is to be inserted
};
QDUTILSINT_EXPORT void DLOG_init_func_interface(DLOG_func_interface_t* data);
QDUTILSINT_EXPORT void DLOG_free_func_interface(DLOG_func_interface_t* data);

// For rules it offers all functions and methods, else those that expressions may call. It frees the name of the class
// whose methods are wanted, which may be null.
QDUTILSINT_EXPORT void DLOG_FUNCBLD__create_dialog(bool for_rules, DLOG_func_interface_t* data, TEXT_s* instance_class);
// The same for a text field, whose selection is in bytes. Empty where the user gives up.
QDUTILSINT_EXPORT std::string DLOG_ask_function_call(bool for_rules, const std::string& formula, std::size_t start,
                                                     std::size_t end);

QDUTILSINT_EXPORT char* GetFuncDesc(const char* name);  // null for an unknown function; SM_free frees it
// From now on only the categories of these names are offered, or all but these.
QDUTILSINT_EXPORT void SetCategories(const std::vector<QDS::UString>& names, bool include_only);

// The item of a rule's argument that was typed in last, with its caret and its selection.
QDUTILSINT_EXPORT int CLASSED__ask_funcparm_current_typein(int* caret, int* sel_start, int* sel_end);
