/*
 * Runs the expression dialogs and carries requests and answers between them and their callers.
 * Both sides meet in one static record: a caller's wishes are written there, the command runs
 * while a DialogState is alive, and what the dialog stored is read back once the command returns.
 * An edit with nothing to work on gets a temporary expression, which is deleted again on cancel or
 * on an exception. The navigator is the command used where no dialog is registered for a type, and
 * it is also registered as a persistent navigator created on demand.
 */
#include "qdutilsint/expressions/exp_mgr.h"

#include <array>

#include "corebase/error.h"
#include "corebase/scope.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/unit.h"
#include "qdutilsint/autocomplete/dlog_tools.h"
#include "qdutilsint/nav/Nav_PersistentDialogAdapterApp.h"
#include "scriptrec/expression.h"
#include "toolshelf/ap.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/mt_navigators.h"
#include "widgetry/menus/module_top.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/editf.h"
#include "widgetry/session/interlocks.h"

using OrvaneOpen::ExpressionCollection;
using QDS::EXP_generic;
using QDS::UString;
using QDS::Part::Unit::MeasureRef;

static const char* const source = "exp_mgr_ui_int_utils";

namespace {
struct Manager {
    int caller_id = EXP_MGR_menu;
    int type = EXP_generic::Number;
    MeasureRef measure;
    bool allow_measure = false;
    UString name, formula;

    bool dialog_up = false;
    int response = 0;
    tag_t last_selected = NULL_TAG, last_created = NULL_TAG;

    std::array<UString, EXP_generic::Point + 1> commands;  // by type; empty for the navigator
    tag_t navigator = NULL_TAG;
    bool creates_navigator = false;
} manager;
}  // namespace

// ---- What is wanted, and what came of it ----
int EXP_MGR_ask_caller_id() { return manager.caller_id; }
int EXP_MGR_requested_type() { return manager.type; }
MeasureRef EXP_MGR_measure_type() { return manager.measure; }
bool EXP_MGR_allow_measure() { return manager.allow_measure; }
UString EXP_MGR_ask_param_name() { return manager.name; }
UString EXP_MGR_ask_param_formula() { return manager.formula; }
bool EXP_MGR_is_dialog_up() { return manager.dialog_up; }
int EXP_MGR_ask_response() { return manager.response; }
tag_t EXP_MGR_ask_last_created() { return manager.last_created; }

void EXP_MGR_exp_dialog_up(bool up) { manager.dialog_up = up; }
void EXP_MGR_set_response(int response) { manager.response = response; }
void EXP_MGR_set_param_name(UString name) { manager.name = std::move(name); }
void EXP_MGR_set_param_formula(UString formula) { manager.formula = std::move(formula); }
void EXP_MGR_set_last_selected(tag_t expression) { manager.last_selected = expression; }
void EXP_MGR_set_last_created(tag_t expression) { manager.last_created = expression; }

static bool may_have_command(int type) { return type >= 0 && type < std::ssize(manager.commands); }
// A type outside 0 to EXP_generic::Point is ignored without an error; such a type is edited in the
// navigator.
void EXP_register_expression_dialog(int type, UString command) {
    if (may_have_command(type)) manager.commands[type] = std::move(command);
}

// ---- Running a dialog ----
namespace {
// The destructor makes the button available whatever its state was before. Copying is ruled out
// because the copy's end would enable the button while the first object still holds it back.
class UnavailableButton {
public:
    explicit UnavailableButton(int id) : m_id(id) { MB_main_set_availability(id, false); }
    ~UnavailableButton() { MB_main_set_availability(m_id, true); }
    UnavailableButton(const UnavailableButton&) = delete;

private:
    const int m_id;
};

// The members are built before the constructor's body and destroyed after the destructor's, so the
// button and the UI state enclose everything else done here. Clearing the last selected and
// created tags keeps ask_result from returning an expression of an earlier run.
class DialogState {
public:
    DialogState() {
        if (EDITF_is_update_delayed()) UI_EDITF_monitor_marks(false);
        manager.last_selected = manager.last_created = NULL_TAG;
        manager.dialog_up = true;
    }
    ~DialogState() {
        manager.dialog_up = false;
        DLOG_invalidate_typing_completion_tree();
        if (EDITF_is_update_delayed()) UI_EDITF_monitor_marks(true);
    }

private:
    const UnavailableButton m_button{EXP_MGR_expressions_button};
    const smUI_state m_state{EXP_MGR_dialog_state};
};
}  // namespace

// With a function try block, state is already destroyed when the handler runs, so dialog_up is
// false and the button is available again before an error travels on.
static void run_dialog(const std::string& command, EXP_generic* expression, UIFW_panic_s* panic) try {
    const DialogState state;
    UIFW_create_command(command, expression, panic);
} catch (...) { ERROR_rethrow_severe(source); }

static void pass_on(const UIFW_panic_s& panic) {
    constexpr int gateway = 1;
    if (panic.m_panicErrorCode) ERROR_raise(panic.m_panicErrorCode, source, __LINE__);
    ERROR_assertion_failed(source, __LINE__, "Always condition false: %s", "userData.m_panicErrorCode != ERROR_OK");
    if (AP_ask_application() == gateway) qdUIsetModuleTop();
}

// Returning is how these two get back to the event loop.
void EXP_MGR_create_expression_dialog() {
    manager.caller_id = EXP_MGR_menu;
    manager.name = manager.formula = "";
    manager.allow_measure = true;
    manager.type = EXP_generic::Number;
    UIFW_panic_s panic;
    run_dialog(EXP_MGR_navigator_command, nullptr, &panic);
    // Inside EXP_MGR_no_loop_state the panic is left alone; elsewhere it is raised as an error, or
    // reported as a failed assertion if it carries no code.
    if (panic.panic && !smUI_is_in(EXP_MGR_no_loop_state)) pass_on(panic);
}

void EXP_MGR_create_paramTables_dialog() {
    const UnavailableButton button(EXP_MGR_tables_button);
    qdUIbeginException();
    // Declared after the button, so the exception bracket is closed before the button becomes
    // available again.
    const QDS::AtEnd ended(qdUIendException);
    UIFW_create_command(EXP_MGR_tables_command, nullptr, nullptr);
}

// ---- An expression for a caller ----
static void delete_temporary(tag_t part, tag_t expression) {
    JAM_log_failure(ExpressionCollection.Delete(part, expression));
}

static std::string define(const std::string& formula) { return EXP_fake_name + ("=" + formula); }

// Makes an expression under the reserved name EXP_fake_name for a dialog to edit. It tries the
// wanted formula first and the type's default second; if both fail, the failure is logged and the
// tag stays null.
static tag_t create_temporary(tag_t part, int type, MeasureRef measure, const std::string& formula) {
    // Indexed by type, so the order must follow the type numbers and there must be an entry for
    // each number below EXP_type_count.
    static const char* const default_formulas[] = {"0", "\"\"", "true", "0", "Point(0,0,0)", "Vector(0,0,1)", "{}"};
    const QDS::AtEnd restored([before = EXP_setAllowExpFakeName(true)] { EXP_setAllowExpFakeName(before); });
    // The name is the same on each call, so an expression still bearing it has to go before a new
    // one can be made.
    if (const EXP_generic* left_over = EXP_generic_ask_exp_of_var_no_foreign(part, EXP_fake_name))
        delete_temporary(part, left_over->tag());
    if (type < 0 || type >= EXP_type_count) return NULL_TAG;

    // A rejected formula becomes "0" whatever the type. For type 4 the first attempt is then the
    // name followed by "=0", and if creation refuses that, the second attempt uses "Point(0,0,0)".
    const std::string definition = define(EXP_is_valid_syntax(formula) ? formula : "0");
    const std::string fallback = define(default_formulas[type]);
    tag_t made = NULL_TAG;
    if (type == EXP_generic::Number) {
        const bool has_unit = measure.IsValid() && measure != MEASURE_UNITLESS;
        const tag_t unit = has_unit ? OM_ask_object_tag(AskObject(GetDefaultType(part, measure))) : NULL_TAG;
        // Creation returns nonzero on failure. The second attempt drops the unit as well, so a
        // formula that does not suit the unit still leaves a plain number.
        if (ExpressionCollection.CreateNumber(part, definition, unit, &made))
            JAM_log_failure(ExpressionCollection.CreateNumber(part, fallback, NULL_TAG, &made));
    } else if (const char* name = QDS::ExpJq::TypeString(type);
               ExpressionCollection.Create(part, definition, name, &made)) {
        JAM_log_failure(ExpressionCollection.Create(part, fallback, name, &made));
    }
    return made;
}

// A choosing caller gets the selected expression, or failing that the created one. A creating
// caller gets the created one even if another was selected, and other callers get null, which
// leaves their expression as it was.
static tag_t ask_result(int caller_id) {
    if (caller_id == EXP_MGR_chooses && manager.last_selected) return manager.last_selected;
    return caller_id == EXP_MGR_chooses || caller_id == EXP_MGR_creates ? manager.last_created : NULL_TAG;
}

// A null *exp on entry asks for a temporary, unless the caller creates or chooses. After a cancel,
// *exp is null again if a temporary was made and otherwise unchanged. After acceptance the
// temporary stays in the part, with *exp pointing to it.
void EXP_MGR_invoke_expression_edit(int type, MeasureRef measure, int*, const UString& name, const UString& formula,
                                    bool allow_measure, int caller_id, EXP_generic** exp) {
    const tag_t part = CONTEXT_ask_work_part();
    // Runs on each way out, exceptions included. The code below therefore uses the parameter
    // caller_id, not the record's field.
    const QDS::AtEnd answered([] { manager.caller_id = EXP_MGR_menu; });
    manager.caller_id = caller_id;
    manager.name = name;
    manager.formula = formula;
    manager.allow_measure = allow_measure;
    manager.type = type;
    manager.measure = measure;

    tag_t temporary = NULL_TAG;
    if (!*exp && caller_id != EXP_MGR_creates && caller_id != EXP_MGR_chooses) {
        temporary = create_temporary(part, type, measure, formula.to_locale());
        *exp = TAG_ask<EXP_generic>(temporary);
    }
    // The temporary may have been deleted while the dialog was up, so its tag is looked up again
    // first. *exp is cleared in either case, or it would point to a deleted object.
    const auto drop_temporary = [&] {
        if (!temporary) return;
        if (TAG_ask<EXP_generic>(temporary)) delete_temporary(part, temporary);
        *exp = nullptr;
    };

    const bool has_command = may_have_command(type) && !manager.commands[type].empty();
    try {
        run_dialog(has_command ? manager.commands[type].to_locale() : EXP_MGR_navigator_command, *exp, nullptr);
    } catch (...) {
        drop_temporary();
        throw;
    }
    if (manager.response == MT_CANCEL) return drop_temporary();
    const tag_t result = ask_result(caller_id);
    if (result && ERROR_check(TAG_ask<EXP_generic>(result), source, "OM_check_tag_class ( tag, EXP_generic_c )"))
        *exp = TAG_ask<EXP_generic>(result);
}

// ---- The navigator ----
bool EXP_MGR_is_navigator(void* dialog) {
    // While the navigator is being created its tag is not yet stored, so the flag answers for it.
    // During that time the answer is true for whatever dialog is passed.
    return manager.creates_navigator || (dialog && dialog == TAG_ask<QDS::UICOMP>(manager.navigator));
}

static void create_navigator() {
    // Asking for the object, not just for a nonzero tag, lets the navigator be created again after
    // the earlier one is gone.
    if (TAG_ask<QDS::UICOMP>(manager.navigator)) return;
    auto* application = QDS::Nav::PersistentDialogAdapterAppFactory::Create(EXP_MGR_navigator_command, "Exp Nav",
                                                                            "Expression Navigator");
    const QDS::Meanwhile creating(manager.creates_navigator, true);
    manager.navigator = OM_ask_object_tag(application->CreateNavigatorCommand(EXP_MGR_navigator_command, nullptr));
    if (!manager.navigator) OM_delete_object(application);
}

void EXP_MGR_register_navigator() {
    const UString title =
        QDS::System::L10N::Localize(source, "NavTitle", "Expression Navigator", "Expression Navigator");
    MT_register_navigator(
        EXP_MGR_navigator_command, "expressions", title.to_locale(),
        [] { return CONTEXT_ask_work_part() && !manager.dialog_up; }, create_navigator);
}
