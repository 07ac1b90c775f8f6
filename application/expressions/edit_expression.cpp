// Edit > Edit Expression: the formula and the name of one expression.
#include "application/command.h"
#include "application/expressions/changes.h"
#include "qdutilsint/expressions/exp_single.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt.h"

namespace {

constexpr char title[] = "Edit Expression";

void edit_expression() {
    const tag_t part = CONTEXT_ask_work_part();
    const std::vector<QDS::EXP_generic*> expressions = EXP_ask_sorted_exps(part);
    int row = -1;
    const MT_items items{{MT_LIST, "Expressions", &row, rows_of(expressions)}};
    if (mtDialogExtended("Choose an expression", "Choose Expression", items) != MT_OK || row < 0) return;
    const FormerNumbers former(expressions[row]);
    UNDO_change change(title);
    if (EXP_edit_rename_single_exp(part, "Enter its formula and its name", expressions[row]) != MT_OK) return;
    if (const int error = OrvaneOpen::Update.DoUpdate.journalled(change.mark()))
        return EXP_UI_show_error_box(title, error);
    change.keep();
    former.tell();
}

std::string needs_expression() {
    if (!CONTEXT_ask_work_part()) return needs_work_part();
    return EXP_ask_sorted_exps(CONTEXT_ask_work_part()).empty()
               ? "The work part has no expression; \"Expressions\" makes some."
               : "";
}

const Command command{{.name = title,
                       .menu = "Edit",
                       .help = "Changes the formula and the name of one expression.",
                       .obstacle = needs_expression,
                       .run = edit_expression}};

}  // namespace
