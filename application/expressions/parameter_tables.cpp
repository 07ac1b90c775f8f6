// Tools > Parameter Tables: keeping the formulas of some expressions under a name, and bringing them back.
#include "application/command.h"
#include "application/expressions/changes.h"
#include "application/start.h"
#include "gaugework/self_measure.h"
#include "modelstore/entry_unit.h"
#include "modelstore/exp_table.h"
#include "modelstore/exp_text.h"
#include "qdutilsint/expressions/exp_mgr.h"
#include "qdutilsint/services/button_callbacks.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/menus/uifw.h"

namespace {

using Table = QDS::Expression::ExpressionParameterTable;
// Keeps the formulas of chosen expressions as named tables of the work part, and lets the user
// activate, deactivate, delete and create such tables in one dialog. show_tables runs that dialog;
// its list row is the shared state that tells the buttons which table they act on. Each action
// goes through change_expressions, after which the list is filled anew from the part. The steps
// lie within one outer undo change, which is kept only on OK.
constexpr char title[] = "Parameter Tables";

void create_table(tag_t part) {
    std::vector<QDS::EXP_generic*> expressions = EXP_ask_sorted_exps(part);
    std::erase_if(expressions, [](const auto* expression) {  // these follow an object, and never take a formula back
        return EXP_jq_is_measure_exp(expression) || EXP_jq_is_attribute_exp(expression);
    });
    std::string name;
    // No row is chosen at first, so pressing OK at once leads to the message about choosing at
    // least one expression.
    int first_chosen = -1;
    const auto create = [&](DLG_cb_data_s* dialog, QDUI_value_cb_s*) {
        const std::vector<QDS::EXP_generic*> chosen =
            ask_chosen(dialog, MT_find_item(dialog, &first_chosen), expressions);
        if (chosen.empty()) {
            mtErrorDialog("New Table", {"Choose at least one expression."});
            return false;
        }
        // Create wants a place for the new table; nothing here reads it, since show_tables asks
        // the part for its tables again.
        Table* made = nullptr;
        return change_expressions("New Table", [&] { return Table::Create(name, chosen, &made); });
    };
    mtDialogExtended("Choose the expressions whose present formulas the table keeps", "New Table",
                     {{MT_TEXT, "Name", &name},
                      {MT_MULTIPLE_LIST, "Expressions", &first_chosen, rows_of(expressions)},
                      {MT_OK_CB, create}});
}

// The check comes after the activation because only then do the expressions have the table's
// formulas, which could make one depend on a measurement of itself. Any nonzero result is handed
// to change_expressions as the error.
int activate(Table* table) {
    if (const int error = table->Activate()) return error;
    std::vector<QDS::EXP_generic*> expressions;
    for (const Table::Row& row : table->GetRows()) expressions.push_back(row.expression);
    return MEASURE_check_none_measured_on_itself(expressions);
}
// Answers 0 so that it has the same signature as activate and fits the function pointer that
// button takes.
int deactivate(Table* table) {
    table->Deactivate();
    return 0;
}
int remove_table(Table* table) {
    OM_delete_object(table);
    return 0;
}

// Writes a table as one list row: an active table Small with the formulas 10 for a and 2*a for b
// reads like "Small: (active) a=10 b=2*a", with the units as NameWithUnit adds them.
std::string describe(const Table* table) {
    std::string text = table->GetUserObjectName() + (table->IsActive() ? ": (active)" : ":");
    for (const Table::Row& row : table->GetRows())
        text += " " + NameWithUnit(row.expression->GetVarName(), row.unit) + "=" + row.formula;
    return EXP_trim_newlines(text);
}

int show_tables(const UIFW_start_s&) {
    const tag_t part = CONTEXT_ask_work_part();
    int row = -1;
    // Rebuilds the rows and finds the chosen table again. The pointer is only compared and not
    // followed, so it may be that of a table just deleted. With tables A, B and C, activating B
    // gives row 1 again; once B is deleted it is not found, row becomes -1 and the three buttons
    // are disabled.
    const auto fill = [&](DLG_cb_data_s* dialog, const Table* chosen) {
        const std::vector<Table*> tables = Table::Of(part);
        MT_rows rows;
        for (const Table* table : tables) rows.push_back(describe(table));
        const int list = MT_find_item(dialog, &row);
        mtChangeItemRows(dialog, list, rows);
        const auto found = std::ranges::find(tables, chosen);
        row = found == tables.end() ? -1 : static_cast<int>(found - tables.begin());
        mtSetItemValue(dialog, list, nullptr);
    };
    // label and act are captured by value because the handler runs long after this call has
    // returned; row, part and fill belong to show_tables and last as long as the dialog.
    const auto button = [&](const char* label, int (*act)(Table*)) -> MT_item_s {
        return {MT_BUTTON, label, MT_enabled_if([&] { return row >= 0; }),
                MT_on(MT_ACTIVATED, [&, label, act](DLG_cb_data_s* dialog, auto*) {
                    // Row counts in the order of Table::Of, the same that fill used for the list.
                    // The button is enabled only from row 0 on, so -1 does not get here.
                    Table* table = Table::Of(part).at(row);
                    change_expressions((label + std::string(" Table")).c_str(), [&] { return act(table); });
                    fill(dialog, table);
                })};
    };
    const auto create = [&](DLG_cb_data_s* dialog, auto*) {
        create_table(part);
        fill(dialog, nullptr);
    };
    UNDO_change all(title, UNDO_hidden);  // Cancel takes every step back
    const int response =
        mtDialogExtended("Choose a table", title,
                         {{MT_LIST, "Tables", &row},
                          button("Activate", activate),
                          button("Deactivate", deactivate),
                          button("Delete", remove_table),
                          {MT_BUTTON, "New...", MT_on(MT_ACTIVATED, create)},
                          {MT_START_CB, [&](DLG_cb_data_s* dialog, auto*) { fill(dialog, nullptr); }}});
    if (response == MT_OK) all.keep();
    return response;
}

const SessionStep step{
    {.name = "parameter tables", .start = [] { UIFW_register_command(EXP_MGR_tables_command, show_tables); }}};
const Command command{{.name = title,
                       .menu = "Tools",
                       .help = "Keeps sets of formulas under names, and switches between them.",
                       .obstacle = needs_work_part,
                       .run = [] { bcbCreate_DLParamTables(EXP_MGR_tables_button, nullptr, nullptr); },
                       .id = EXP_MGR_tables_button}};

}  // namespace
