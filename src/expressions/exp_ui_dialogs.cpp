// Two little dialogs: the comment of an expression, and the choice of expressions for a product interface.
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "scriptrec/expression.h"
#include "src/expressions/exp_private.h"

using namespace QDS;

void EXP__launch(void (*dialog)(void*), void* data) { dialog(data); }  // loops nest

// ---- The comment ----
namespace {
// Passed as one void pointer through the launch and the dialog to the OK callback. Its text is
// both what the field starts with and where the dialog puts what was typed.
struct Comment {
    TL_item_s* item;
    EXP_generic* exp;
    std::string text;
};
}  // namespace

static bool comment_dialog_up = false;
bool EXP__is_comment_dialog_up() { return comment_dialog_up; }

static int EXP__comment_ok(DLG_cb_data_s*, Comment* comment, QDUI_value_cb_s*) {
    TL_tree_list* tree = TL_tree_list::GetTreeOfItem(comment->item);
    // For blank or empty text find_last_not_of gives npos, and npos + 1 wraps to 0, so the whole
    // text goes. For "ab \n" it gives 1, and erasing starts at 2.
    comment->text.erase(comment->text.find_last_not_of(" \t\r\n") + 1);
    if (comment->text == tree->GetCellText(comment->item, EXP_column_comment)) return true;  // which has no line breaks
    EXP__ensure_record_exp_mark(EXP__app_of(tree)->AskExpData());
    if (const int error = OrvaneOpen::Expression.SetComment.journalled(comment->exp->tag(), comment->text)) {
        EXP_UI_show_error_box("Comment", error);
        return false;
    }
    tree->SetCellText(comment->item, EXP_column_comment, comment->text);
    return true;
}

static void EXP__comment_dialog(void* data) {
    constexpr int width = 50;
    auto* comment = static_cast<Comment*>(data);
    mtDialogExtended("", nat110("Comment"),
                     {{MT_WIDE_TEXT, nat110("Comment"), &comment->text, MT_attribute(MT_WIDTH, width)},
                      {MT_OK_CB, EXP__comment_ok, comment}});
}

void EXP__launch_comment_dialog(TL_item_s* item, EXP_generic* exp) {
    Comment comment{item, exp, TL_tree_list::GetTreeOfItem(item)->GetCellText(item, EXP_column_comment)};
    // The stack holds the data and the guard until EXP__launch returns, which is after the dialog
    // function has run.
    const Meanwhile up(comment_dialog_up, true);
    EXP__launch(EXP__comment_dialog, &comment);
}

// ---- Expressions for a product interface ----
int EXP__get_multi_exp_dialog(tag_t part, const OM::Set* present, OM::Set* chosen) {
    std::vector<EXP_generic*> exps = EXP_ask_sorted_exps_w_gexp(part, EXP_generic_c, EXP_by_name);
    std::erase_if(exps, [](const EXP_generic* exp) { return EXP__is_foreign_name(exp->GetVarName()); });
    // Taken between the two filters, so that the message can tell them apart: three expressions
    // that are all present give true, a part with foreign names alone gives false.
    const bool has_any = !exps.empty();
    std::erase_if(exps, [&](const EXP_generic* exp) { return present && present->contains(exp->tag()); });
    if (exps.empty()) {
        mtMessage(nat110("Pick Expressions for Product Interface"),
                  {nat110(has_any ? "All expressions are already in the Product Interface."
                                  : "The work part does not contain any expressions.")});
        return MT_BACK;
    }
    // Not reached when there is nothing to offer, so MT_BACK from above leaves the caller's set as
    // it was.
    chosen->clear();
    MT_rows rows;
    // Row i must stand for exps[i], as take turns row numbers back into expressions; sort or
    // filter exps only before this.
    for (const EXP_generic* exp : exps) rows.push_back(EXP_get_assignment(exp));
    int first_row = EXP_no_index;
    const auto take = [&](DLG_cb_data_s* dialog, auto*) {
        // The address of first_row serves to find the list in the dialog; the rows chosen come
        // from the query.
        for (const int row : mtQueryList(dialog, MT_find_item(dialog, &first_row))) chosen->insert(exps[row]->tag());
    };
    return mtDialogExtended(nat110("Select expressions to put in Product Interface"), nat110("Expression List"),
                            {{MT_LABEL, nat110("Expressions not in Product Interface:")},
                             {MT_MULTIPLE_LIST, "", &first_row, rows},
                             {MT_OK_CB, take}});
}
