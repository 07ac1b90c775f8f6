// Tools > Interpart Expressions: references to several expressions of another part at once.
#include "application/command.h"
#include "application/expressions/changes.h"
#include "application/start.h"
#include "modelaid/prod_int.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_interpart.h"
#include "scriptrec/expression.h"
#include "widgetry/mt.h"
#include "widgetry/uifw.h"

namespace {

using OrvaneOpen::ExpressionCollection;
using QDS::EXP_generic;
constexpr char title[] = "Interpart Expressions", command_class[] = "QDS::ExpUtilsUI::InterpartExpressions";

// It is called like its source, where that name is free.
int refer_to(tag_t part, const EXP_generic* source, const std::string& prefix) {
    const std::string next_name = EXP_ask_next_ustring_name_of_exp(part), wanted = prefix + source->GetVarName();
    std::string name;
    if (const int error = ExpressionCollection.CreateInterpart.journalled(part, source->tag(), &name)) return error;
    if (name != next_name || EXP_generic_ask_exp_of_var(part, wanted)) return 0;
    return ExpressionCollection.Rename.journalled(part, EXP_generic_ask_exp_of_var(part, name)->tag(), wanted);
}

std::string needs_other_part() {
    if (const std::string obstacle = needs_work_part(); !obstacle.empty()) return obstacle;
    return PART_ask_num_parts() > 1 ? "" : "No other part is open. Open the one to refer to first.";
}

int create_references(const UIFW_start_s&) {
    enum { part_item, list_item };
    if (const std::string obstacle = needs_other_part(); !obstacle.empty()) {
        mtErrorDialog(title, {obstacle});
        return MT_CANCEL;
    }
    const tag_t work = CONTEXT_ask_work_part();
    std::vector<tag_t> parts = PART_ask_parts();
    std::erase(parts, work);
    MT_rows names;
    for (const tag_t part : parts) names.push_back(PART_name_for_display(part));

    int row = 0;
    std::string prefix;
    std::vector<EXP_generic*> listed;
    const auto fill = [&](DLG_cb_data_s* dialog, QDUI_value_cb_s*) {
        listed = EXP_ask_sorted_exps(parts[row]);
        std::erase_if(listed, [&](const EXP_generic* expression) {
            return EXP_jq_is_lhs_interpart_exp(expression) ||
                   !PROD_INT_is_prod_int_selectable(parts[row], expression->tag());
        });
        mtChangeItemRows(dialog, list_item, rows_of(listed));
    };
    const auto create = [&](DLG_cb_data_s* dialog, QDUI_value_cb_s*) {
        const std::vector<EXP_generic*> chosen = ask_chosen(dialog, list_item, listed);
        return chosen.empty() || change_expressions(title, [&] {
                   for (const EXP_generic* source : chosen)
                       if (const int error = refer_to(work, source, prefix)) return error;
                   return 0;
               });
    };
    return mtDialogExtended("Choose the expressions to refer to", title,
                            {{MT_OPTION_MENU, "Source Part", &row, names, MT_on(MT_CHANGED, fill)},
                             {MT_MULTIPLE_LIST, "Expressions"},
                             {MT_TEXT, "Name Prefix", &prefix},
                             {MT_START_CB, fill},
                             {MT_OK_CB, create}});
}

const SessionStep step{
    {.name = "interpart expressions", .start = [] { UIFW_register_command(command_class, create_references); }}};
const Command command{{.name = title,
                       .menu = "Tools",
                       .help = "Makes expressions that follow those of another part.",
                       .obstacle = needs_other_part,
                       .run = [] { UIFW_create_command(command_class); }}};

}  // namespace
