// The dialog that other libraries start for the value of a positioning dimension.
#include "featureops/edit_position.h"

#include "application/features/place_axes.h"
#include "application/start.h"
#include "featureops/position.h"
#include "modelstore/exp_edit.h"
#include "modelstore/unit.h"
#include "qdutilsint/expressions/exp_single.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/menus/uifw.h"

namespace {

QDS::Part::Unit::TypeRef ask_unit(const EDIT_position_parms_data& data) {
    if (data.edits) return EXP_generic_ask_exp_of_var(data.part, data.name)->GetUnit();
    const auto* dimension = TAG_ask<QDS::RPO_dimension>(data.dimension);
    return QDS::Part::Unit::GetDefaultType(data.part,
                                           dimension && dimension->IsAngle() ? MEASURE_ANGLE : MEASURE_LENGTH);
}

bool store(EDIT_position_parms_data& data) {
    if (data.edits) {
        data.made = EXP_generic_ask_exp_of_var(data.part, data.name);
        return EXP_UI_edit_exp(data.part, data.made, data.formula) == 0;
    }
    if (const int error =
            EXP_create_sys_exp_with_units(data.part, data.name + "=" + data.formula, ask_unit(data), &data.made)) {
        EXP_display_error(error);
        return false;
    }
    if (data.feature) data.feature->AddExpression(data.made);
    return true;
}

int edit_position(const UIFW_start_s& start) {
    auto& data = *static_cast<EDIT_position_parms_data*>(start.object);
    const std::string unit = GetLocalizedSymbol(ask_unit(data));
    MT_items items{{MT_TEXT, "Name", &data.name, MT_attribute(MT_EDITABLE, !data.edits)},
                   {MT_WIDE_TEXT, unit.empty() ? "Formula" : "Formula (" + unit + ")", &data.formula},
                   {MT_OK_CB, [&](auto*, auto*) { return store(data); }}};
    if (const auto* dimension = TAG_ask<QDS::RPO_dimension>(data.dimension))
        items.emplace_back(MT_LABEL, describe_dimension(*dimension));
    return mtDialogExtended(data.cue, data.title, items);
}

const SessionStep step{{.name = "edit position", .start = [] {
                            UIFW_register_command(EDIT_position_command, edit_position);
                            EXP_register_fail_display_fns();
                        }}};

}  // namespace
