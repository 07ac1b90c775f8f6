// What "Insert Function" and "Insert Conditional" of the extended text do.
#include "application/functions/builders.h"

#include "application/start.h"
#include "qdutilsint/functions/function_builder.h"
#include "ruledesk/classed.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/menus/uifw.h"

// The selection's bounds go to the dialog along with the text, and the finished call goes back
// through to_insert.
static int build_call(const UIFW_start_s&) {
    BIGTEXT__cb_data_t* text = CLASSED__get_bigtext_data();
    const std::string call = DLOG_ask_function_call(true, text->text(), text->sel_start, text->sel_end);
    // Without a call, to_insert keeps what it had, and the command counts as cancelled.
    if (call.empty()) return MT_CANCEL;
    text->to_insert = {call};
    return MT_OK;
}

static int build_conditional(const UIFW_start_s&) {
    std::string condition, then, otherwise;
    // Runs at OK, when the dialog has filled the three strings; it sees them by reference, so they
    // must be declared before it and outlive the dialog.
    const auto is_complete = [&](auto*, auto*) {
        if (!condition.empty() && !then.empty() && !otherwise.empty()) return true;
        mtErrorDialog("Insert Conditional", {"A conditional needs its condition and both of its values."});
        return false;
    };
    const MT_items items{
        {MT_TEXT, "If", &condition}, {MT_TEXT, "Then", &then}, {MT_TEXT, "Else", &otherwise}, {MT_OK_CB, is_complete}};
    const int response = mtDialogExtended("Enter a condition and two values", "Insert Conditional", items);
    // Each part gets its own parentheses, so operators inside it can't mix with the rest: a > b, 1
    // and 2 give "if (a > b) (1) else (2)". After any other response nothing is handed over.
    if (response == MT_OK)
        CLASSED__get_bigtext_data()->to_insert = {"if (" + condition + ") (" + then + ") else (" + otherwise + ")"};
    return response;
}

void register_formula_builders() {
    UIFW_register_command(FUNCBLD_command, build_call);
    UIFW_register_command(CONDBLD_command, build_conditional);
}

static const SessionStep step{{.name = "builders of formulas", .start = register_formula_builders}};
