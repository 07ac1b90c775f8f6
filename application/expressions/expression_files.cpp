// File > Export > Export Expressions and File > Import > Import Expressions.
#include "application/command.h"
#include "qdutilsint/expressions/exp_files.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "qdutilsint/expressions/exp_ui_services.h"
#include "scriptrec/update.h"
#include "undoledger/undo_marks.h"
#include "userwords/user.h"

namespace {

void import_expressions() {
    int mark = 0;
    bool imported = false;
    EXP__import(CONTEXT_ask_work_part(), &mark, &imported);
    if (const int error = imported ? OrvaneOpen::Update.DoUpdate.journalled(mark) : 0) {
        EXP__undo_and_delete_mark(mark);
        EXP_UI_show_error_box("Import Expressions", error);
    } else if (imported) {
        UI_print(UNDO_QD_has_changes(mark) ? "The expressions are imported." : "Nothing has changed.");
    }
}

const Command commands[] = {Command{{.name = "Export Expressions",
                                     .menu = "File > Export",
                                     .help = "Writes expressions to a text file.",
                                     .obstacle = needs_work_part,
                                     .run = [] { EXP__export(CONTEXT_ask_work_part(), EXP_by_name); }}},
                            Command{{.name = "Import Expressions",
                                     .menu = "File > Import",
                                     .help = "Reads expressions from a text file.",
                                     .obstacle = needs_work_part,
                                     .run = import_expressions}}};

}  // namespace
