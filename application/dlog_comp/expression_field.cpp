#include "application/dlog_comp/expression_field.h"

#include "corebase/error.h"
#include "modelstore/exp_text.h"
#include "scriptrec/expression.h"

void ExpressionField::Show(QDS::EXP_generic* expression, const char* dialog_id) {
    name = expression->GetVarName();
    formula = EXP_GetRhsString(expression);
    data.text = &formula;
    data.expression = expression;
    data.type = EXP_ask_type_name(expression->GetType());
    data.dimensionality = expression->GetUnit().IsValid() ? GetMeasure(expression->GetUnit()) : MEASURE_UNITLESS;
    data.show_units = true;
    DLOG_name_owner(&data, dialog_id);
}

std::string ExpressionField::Store() const {
    const QDS::EXP_generic& expression = *data.expression;
    if (formula == EXP_GetRhsString(&expression) && data.unit_type == AskObject(expression.GetUnit())) return "";
    std::string reason;
    const int error = OrvaneOpen::Expression.EditWithUnits.journalled(
        expression.tag(), OM_ask_object_tag(data.unit_type), formula.c_str(), &reason);
    if (!error) return "";
    return name + ": " + (reason.empty() ? ERROR_decode(error) : reason);
}
