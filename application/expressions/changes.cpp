#include "application/expressions/changes.h"

#include "modelstore/exp_text.h"
#include "modelstore/exp_units.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_change.h"

using QDS::EXP_generic;

static int try_change(const char* name, const std::function<int()>& change) {
    UNDO_change mark(name);
    if (const int error = change()) return error;
    if (const int error = OrvaneOpen::Update.DoUpdate.journalled(mark.mark())) return error;
    mark.keep();
    return 0;
}

bool change_expressions(const char* name, const std::function<int()>& change) {
    const int error = try_change(name, change);
    if (error) EXP_UI_show_error_box(name, error);
    return !error;
}

FormerNumbers::FormerNumbers(const EXP_generic* expression)
    : m_expression(expression),
      m_units(expression->GetPlainUnits()),
      m_description(EXP_describe_plain_units(expression)) {}

void FormerNumbers::tell() const {
    if (m_description.empty() || !EXP_may_differ_in(m_expression, m_units)) return;
    mtStatusAreaImmediate(nat110("The former formula had ") + m_description +
                          (EXP_is_unit_of_size(m_expression->GetUnit())
                               ? nat110(". Those of the new one are in the unit beside it.")
                               : nat110(". Those of the new one are in the part's units.")));
}

MT_rows rows_of(const std::vector<EXP_generic*>& expressions) {
    MT_rows rows;
    for (const EXP_generic* expression : expressions)
        rows.push_back(EXP_trim_newlines(expression->GetVarName() + "=" + EXP_GetRhsString(expression)));
    return rows;
}

std::vector<EXP_generic*> ask_chosen(DLG_cb_data_s* dialog, int list, const std::vector<EXP_generic*>& listed) {
    std::vector<EXP_generic*> chosen;
    for (const int row : mtQueryList(dialog, list)) chosen.push_back(listed.at(row));
    return chosen;
}
