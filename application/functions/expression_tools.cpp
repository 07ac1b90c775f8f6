// The buttons "Functions" and "Extended Text" of the "Expressions" dialog.
#include "application/expressions/expressions_dialog.h"
#include "modelstore/entry_unit.h"
#include "qdutilsint/functions/extended_text.h"
#include "qdutilsint/functions/function_builder.h"
#include "widgetry/dialogs/mt.h"

// The formula's entry is a part with items of its own, and the first of these holds the text and
// the cursor.
static const MT_item_s& ask_formula_box(const edit_exp_data_s* data) {
    return data->dialog->item(EXP_item_formula).part->item(0);
}

static void insert_function(edit_exp_data_s* data) {
    const MT_item_s& box = ask_formula_box(data);
    // Made before the dialog opens and alive until the function returns, so the chosen unit is in
    // force both while the call is built and while it is inserted.
    const QDS::Part::Unit::EntryUnit of_plain_numbers(CONTEXT_ask_work_part(), ask_chosen_unit(data));
    const std::string call =
        DLOG_ask_function_call(false, box.shown, box.editing.selection_start, box.editing.selection_end);
    if (!call.empty()) EXP__insert_into_formula(data, call);
}

static void edit_extended_text(edit_exp_data_s* data) {
    const MT_item_s& box = ask_formula_box(data);
    const auto formula = DLOG_edit_extended_text(box.shown, box.editing.insert_position);
    // Replaces the formula only if the dialog returned one and it differs from what is shown, so
    // an unchanged text causes no edit.
    if (formula && *formula != box.shown) EXP__replace_formula(data, *formula);
}

static const ExpressionTool tools[] = {{EXP_item_functions, insert_function},
                                       {EXP_item_extended_text, edit_extended_text}};
