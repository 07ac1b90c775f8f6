// Tools > Interpart Expressions: references to several expressions of another part at once.
#include "application/command.h"
#include "application/expressions/changes.h"
#include "application/expressions/references.h"
#include "groupwork/part_lists.h"
#include "modelaid/prod_int.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_interpart.h"
#include "qdutilsint/expressions/edit_exp_data.h"
#include "qdutilsint/expressions/exp_links.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "scriptrec/expression.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/answer.h"

namespace {

using OrvaneOpen::ExpressionCollection;
using QDS::EXP_generic;
constexpr char title[] = "Interpart Expressions";

// It is called like its source, where that name is free.
int refer_to(tag_t part, const EXP_generic* source, const std::string& prefix, std::string* name) {
    // The next free name has to be asked for before the reference is made, as making it uses that
    // name up.
    const std::string next_name = EXP_ask_next_ustring_name_of_exp(part), wanted = prefix + source->GetVarName();
    if (const int error = ExpressionCollection.CreateInterpart.journalled(part, source->tag(), name)) return error;
    // Only an automatic name is replaced, and only by one that is free. With the prefix "a_" and
    // the source "len", a reference made as "p7" becomes "a_len"; if the part has an "a_len"
    // already, it stays "p7".
    if (*name != next_name || EXP_generic_ask_exp_of_var(part, wanted)) return 0;
    // The exchange looks the expression up by its old name and leaves the new one for the caller
    // in the same step.
    const EXP_generic* made = EXP_generic_ask_exp_of_var(part, std::exchange(*name, wanted));
    return ExpressionCollection.Rename.journalled(part, made->tag(), wanted);
}

// The caller has the mark, and updates.
bool refer_for_caller(edit_exp_data_s* data, const EXP_generic* source, const std::string& prefix) {
    // Each way out before keep() takes the change back, so a reference that was made but could not
    // be renamed does not stay behind.
    UNDO_change change(title, UNDO_hidden);
    std::string name;
    if (const int error = refer_to(data->part, source, prefix, &name)) {
        EXP_UI_show_error_box(title, error);
        return false;
    }
    data->interpart_name = name;
    change.keep();
    return true;
}

// An empty answer means that nothing is in the way. The work part counts as an open part too,
// hence more than one.
std::string needs_other_part() {
    if (const std::string obstacle = needs_work_part(); !obstacle.empty()) return obstacle;
    return PART_ask_num_parts() > 1 ? "" : "No other part is open. Open the one to refer to first.";
}

int create_references(const UIFW_start_s& start) {
    // Asked again here, since a dialog can start this command without passing through the menu.
    if (const std::string obstacle = needs_other_part(); !obstacle.empty()) {
        mtErrorDialog(title, {obstacle});
        return MT_CANCEL;
    }
    // With a caller's record, the reference goes into that record's part and one expression can be
    // chosen. From the menu there is none, and several can be chosen for the work part.
    auto* const callers = static_cast<edit_exp_data_s*>(start.object);
    const tag_t work = callers ? callers->part : CONTEXT_ask_work_part();
    std::vector<tag_t> parts = PART_ask_parts();
    // The row of the menu is an index into both the parts and their names, so the work part has to
    // go before the names are collected.
    std::erase(parts, work);
    MT_rows names;
    for (const tag_t part : parts) names.push_back(PART_name_for_display(part));
    names = ASSY_label_parts(parts, names);

    // The callbacks share these by reference, and the dialog writes the rows and the prefix into
    // them. They must outlive the call at the end.
    int row = 0, source_row = -1;
    std::string prefix;
    std::vector<EXP_generic*> listed;
    const auto fill = [&](DLG_cb_data_s* dialog, QDUI_value_cb_s*) {
        listed = EXP_ask_sorted_exps(parts[row]);
        // References are left out, so that none is made to another reference. What remains must
        // match the rows of the list one for one, because the choice is looked up by row.
        std::erase_if(listed, [&](const EXP_generic* expression) {
            return EXP_jq_is_lhs_interpart_exp(expression) ||
                   !PROD_INT_is_prod_int_selectable(parts[row], expression->tag());
        });
        const int list = MT_find_item(dialog, &source_row);
        mtChangeItemRows(dialog, list, rows_of(listed));
        // The old row would point at some expression of the part shown before.
        source_row = -1;
        mtSetItemValue(dialog, list, nullptr);
    };
    const auto create = [&](DLG_cb_data_s* dialog, QDUI_value_cb_s*) {
        const std::vector<EXP_generic*> chosen = ask_chosen(dialog, MT_find_item(dialog, &source_row), listed);
        if (chosen.empty()) {
            mtErrorDialog(title, {"Choose an expression to refer to, or press Cancel."});
            return false;
        }
        // The caller's list allows a single choice, so the first is all of it.
        if (callers) return refer_for_caller(callers, chosen.front(), prefix);
        std::vector<std::string> made;
        const bool good = change_expressions(title, [&] {
            // The pointer to the new name is used only during this call, so the vector may move
            // its strings when it grows. The first code ends the loop.
            for (const EXP_generic* source : chosen)
                if (const int error = refer_to(work, source, prefix, &made.emplace_back())) return error;
            return 0;
        });
        if (good) UI_print("To refer by: " + UI_list(made) + ".");
        return good;
    };
    // The same function fills the list at the start and after each change of the source part.
    return mtDialogExtended("Choose the expressions to refer to", title,
                            {{MT_OPTION_MENU, "Source Part", &row, names, MT_on(MT_CHANGED, fill)},
                             {callers ? MT_LIST : MT_MULTIPLE_LIST, "Expressions", &source_row},
                             {MT_TEXT, "Name Prefix", &prefix},
                             {MT_START_CB, fill},
                             {MT_OK_CB, create}});
}

// The menu only starts the registered command, so both ways in end in create_references().
const Command command{{.name = title,
                       .menu = "Tools",
                       .help = "Makes expressions that follow those of another part.",
                       .obstacle = needs_other_part,
                       .run = [] { UIFW_create_command(EXP_interpart_command); }}};

}  // namespace

void register_interpart_command() { UIFW_register_command(EXP_interpart_command, create_references); }
