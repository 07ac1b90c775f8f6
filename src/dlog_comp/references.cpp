// The entries of an expression field's menu that lead to expressions: the formula editor, and references to attributes,
// to formatted values and to other parts.
#include <functional>

#include "corebase/error.h"
#include "modelaid/reference_commands.h"
#include "modelstore/entry_unit.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/exp_units.h"
#include "qdutilsint/expressions/exp_dlog_ui.h"
#include "qdutilsint/expressions/exp_links.h"
#include "qdutilsint/expressions/exp_mgr.h"
#include "qdutilsint/expressions/exp_ui_services.h"
#include "scriptrec/expression.h"
#include "src/dlog_comp/expression_field.h"
#include "widgetry/menus/uifw.h"

using OrvaneOpen::ExpressionCollection;
using QDS::EXP_generic;
using ui_data_t = DLOG__comp_ui_data_t;

namespace {
// Runs the menu entries that open a dialog for an expression and bring its result back as text for
// the field. The formula editor's result goes through DLOG__comp_apply_text followed by a
// notification, while the other entries hand a name or a formula to DLOG__comp_insert_value. Two
// scope objects prepare the ground: one makes the field's part the work part, the other puts the
// field's own expression in the field's unit while the editor is open. An empty string or a null
// expression means that there is no result, and the field's text then stays as it was.
struct InPartOfField : CONTEXT_quiet_scope {
    explicit InPartOfField(const ui_data_t* ui) {
        if (const tag_t part = DLOG__comp_ask_part(ui); part != CONTEXT_ask_work_part())
            CONTEXT_set_work_part_quiet(part);
    }
};
}  // namespace

// ---- The formula editor ----
namespace {
// It takes numbers in the unit of its expression, which has the field's meanwhile.
class InUnitOfField {
public:
    // Leaves the expression alone if there is none, if the field has no valid unit, if the units
    // already agree or if the right-hand side is locked. Otherwise the old formula, unit and plain
    // units are read before the first edit, because take_back needs them.
    explicit InUnitOfField(const ui_data_t* ui) : m_offered(DLOG__comp_ask_part(ui), ui->unit) {
        EXP_generic* own = ui->comp_data->expression;
        if (!own || !ui->unit.IsValid() || own->GetUnit() == ui->unit || EXP_is_rhs_locked(own)) return;
        const std::string formula = EXP_GetRhsString(own);
        const QDS::Part::Unit::TypeRef unit = own->GetUnit();
        const QDS::Formula::PlainUnits plain = own->GetPlainUnits();
        // The old formula is tried only when the edit with the field's text returns nonzero. If
        // both return nonzero, there is nothing to take back.
        if (EXP_generic_edit_exp_with_units(own, ui->unit, DLOG__comp_ask_text(ui)) &&  // it may be wrong as yet
            EXP_generic_edit_exp_with_units(own, ui->unit, formula))
            return;
        // Holds the tag, not the pointer, and looks the expression up again, as it may be gone by
        // then. The right-hand side is captured after the edit, so an expression that has changed
        // since is not overwritten.
        m_take_back = [=, tag = own->tag(), shown = EXP_GetRhsString(own)] {
            auto* edited = TAG_ask<EXP_generic>(tag);
            const EXP_written_in former_units(plain);
            if (edited && EXP_GetRhsString(edited) == shown)
                std::ignore = EXP_generic_edit_exp_with_units(edited, unit, formula);
        };
    }
    // Called only on the way out without a result; otherwise the expression keeps the field's
    // unit. The test is needed because calling an empty std::function throws.
    void take_back() const {
        if (m_take_back) m_take_back();
    }

private:
    const QDS::Part::Unit::EntryUnit m_offered;  // for one that the editor makes
    std::function<void()> m_take_back;
};
}  // namespace

static std::string edit_formula(const ui_data_t* ui) {  // empty after Cancel
    const InPartOfField context(ui);
    const InUnitOfField in_unit(ui);
    EXP_generic *const own = ui->comp_data->expression, *edited = own;
    // A copy, so that the editor cannot move the field's own index through the pointer.
    int unit_index = ui->unit_index;
    EXP_cre_exp_from_param(DLOG__comp_ask_type(ui).value_or(EXP_generic::Number), ui->comp_data->dimensionality,
                           &unit_index, QDS::UString(own ? own->GetVarName() : ui->identifier),
                           QDS::UString(DLOG__comp_ask_text(ui)), DLOG__comp_may_measure(ui), EXP_MGR_parameter,
                           &edited);
    if (!edited || EXP_MGR_ask_response() == MT_CANCEL) {
        in_unit.take_back();
        return "";
    }
    // Without an expression of its own, the field needs only the formula of the one the editor
    // made, so that one is deleted once its formula has been copied.
    const std::string formula = own ? EXP_GetRhsString(own) : edited->GetFormula();
    if (!own) JAM_log_failure(ExpressionCollection.Delete(DLOG__comp_ask_part(ui), edited->tag()));
    return formula;
}

void DLOG__comp_formula_editor(ui_data_t* ui) {
    if (EXP__ask_in_formula_editor()) return;
    const std::string formula = edit_formula(ui);
    if (formula.empty()) return;
    DLOG__comp_apply_text(ui, formula);
    DLOG__comp_notify_value(ui);
}

// ---- References ----
static std::string refer_to_attribute(const ui_data_t* ui, bool of_object) {
    const InPartOfField context(ui);
    const tag_t part = DLOG__comp_ask_part(ui);
    // With of_object the object starts out null and is left to the chooser; otherwise it is the
    // part itself.
    QDS::Gateway::AttributePropertiesDialogData data{.object = of_object ? NULL_TAG : part};
    tag_t made = NULL_TAG;
    if (!EXP__choose_attribute(&data)) return "";
    if (const int error = ExpressionCollection.CreateForAttribute.journalled(part, data.object, data.title, &made))
        ERROR_raise(error, DLOG_source, __LINE__);
    // This expression stays in the part, since the name put into the field refers to it.
    return TAG_ask<EXP_generic>(made)->GetVarName();
}

void DLOG__comp_attribute_expression(ui_data_t* ui, bool of_object) try {
    if (const std::string name = refer_to_attribute(ui, of_object); !name.empty()) DLOG__comp_insert_value(ui, name);
} catch (...) { ERROR_rethrow_severe(DLOG_source); }

void DLOG__comp_interpart_expression(ui_data_t* ui) try {
    edit_exp_data_s data;
    // Comes before the assignments below, so that it cannot overwrite them.
    EXP__init_exp_data_for_interpart_link(&data);
    data.part = data.other_part = DLOG__comp_ask_part(ui);
    data.interpart_flag = true;
    if (UIFW_create_command(EXP_interpart_command, &data, nullptr) == MT_OK && !data.interpart_name.empty())
        DLOG__comp_insert_value(ui, data.interpart_name);
} catch (...) { ERROR_rethrow_severe(DLOG_source); }

void DLOG__comp_formatted_expression(ui_data_t* ui) {
    QDS::ModlUtilsJA::RelationshipsData data{.part = DLOG__comp_ask_part(ui)};
    UIFW_create_command(data.command, &data, nullptr);
    // The dialog's response is not looked at: whether an expression was made decides.
    const auto* made = TAG_ask<EXP_generic>(data.expression);
    if (!made) return;
    // The formula is inserted, not the name, so the field does not depend on the expression
    // deleted next. The order matters, as made is not to be used after the deletion.
    DLOG__comp_insert_value(ui, EXP_GetRhsString(made));
    JAM_log_failure(ExpressionCollection.Delete.journalled(data.part, data.expression));
}
