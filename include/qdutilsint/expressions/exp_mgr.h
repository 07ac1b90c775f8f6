// The expression manager: opens the expression dialogs, and stands between whoever wants an expression and the dialog
// that makes it. The dialogs are another library's commands; they ask here what is wanted, and say what came of it.
#pragma once
#include "corebase/text.h"
#include "modelstore/exp.h"
#include "qdutilsint/export.h"

constexpr char EXP_MGR_navigator_command[] = "QDS::DlogUI::UICompExpressionNavigator";
constexpr char EXP_MGR_tables_command[] = "QDS::ExpressionUI::UICompParameterTablesNavigator";
enum { EXP_MGR_expressions_button = 3075, EXP_MGR_tables_button = 3244 };
enum { EXP_MGR_dialog_state = 16, EXP_MGR_no_loop_state = 90 };  // of the main menu bar

enum EXP_MGR_caller_e {
    EXP_MGR_menu = 0,
    EXP_MGR_parameter = 1,  // edits the formula of a parameter, as all other numbers do
    EXP_MGR_creates = 3,    // wants a new expression
    EXP_MGR_chooses = 4     // wants the selected one, or else a new one
};

// ---- For callers ----
QDUTILSINT_EXPORT void EXP_MGR_create_expression_dialog();
QDUTILSINT_EXPORT void EXP_MGR_create_paramTables_dialog();
// The type is an EXP_generic::Type. A parameter without an expression gets a temporary one, "this_param", which the
// caller deletes; after Cancel it is gone already, and the argument is null. The response is not used.
QDUTILSINT_EXPORT void EXP_MGR_invoke_expression_edit(int type, QDS::Part::Unit::MeasureRef measure, int* response,
                                                      const QDS::UString& name, const QDS::UString& formula,
                                                      bool allow_measure, int caller_id, QDS::EXP_generic** exp);
// A command that edits expressions of this type in place of the navigator. There is none for vectors and lists.
QDUTILSINT_EXPORT void EXP_register_expression_dialog(int type, QDS::UString command);
QDUTILSINT_EXPORT void EXP_MGR_register_navigator();  // offers the dialog as a navigator that stays open
QDUTILSINT_EXPORT bool EXP_MGR_is_navigator(void* dialog);
QDUTILSINT_EXPORT bool EXP_MGR_is_dialog_up();
QDUTILSINT_EXPORT int EXP_MGR_ask_response();  // how the user left the latest dialog

// ---- For the dialog: what is wanted ----
QDUTILSINT_EXPORT int EXP_MGR_ask_caller_id();
QDUTILSINT_EXPORT int EXP_MGR_requested_type();
QDUTILSINT_EXPORT QDS::Part::Unit::MeasureRef EXP_MGR_measure_type();
QDUTILSINT_EXPORT bool EXP_MGR_allow_measure();
QDUTILSINT_EXPORT QDS::UString EXP_MGR_ask_param_name();
QDUTILSINT_EXPORT QDS::UString EXP_MGR_ask_param_formula();

// ---- For the dialog: what came of it ----
QDUTILSINT_EXPORT void EXP_MGR_exp_dialog_up(bool up);
QDUTILSINT_EXPORT void EXP_MGR_set_response(int response);  // it holds until the next is set
QDUTILSINT_EXPORT void EXP_MGR_set_param_name(QDS::UString name);
QDUTILSINT_EXPORT void EXP_MGR_set_param_formula(QDS::UString formula);
QDUTILSINT_EXPORT void EXP_MGR_set_last_selected(tag_t expression);
QDUTILSINT_EXPORT void EXP_MGR_set_last_created(tag_t expression);
QDUTILSINT_EXPORT tag_t EXP_MGR_ask_last_created();
