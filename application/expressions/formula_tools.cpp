// The tools of the "Expressions" dialog that bring a measurement or a reference into the formula, or work on the list.
#include "application/expressions/expressions_dialog.h"
#include "corebase/error.h"
#include "gaugework/inputs.h"
#include "modelaid/reference_commands.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_units.h"
#include "modelstore/update.h"
#include "qdutilsint/expressions/exp_commands.h"
#include "qdutilsint/expressions/exp_files.h"
#include "qdutilsint/expressions/exp_links.h"
#include "qdutilsint/expressions/exp_ui_services.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "scriptrec/expression.h"
#include "scriptrec/update.h"
#include "spacework/scalar.h"

using QDS::EXP_generic;

// The list is made anew first, so an expression that has just been made is in it before its name
// goes into the formula. If the formula cannot be typed in, only the list changes.
static void refer_to(edit_exp_data_s* data, const std::string& name) {
    EXP__regen_exp_list(data, true);
    if (data->dialog->item(EXP_item_formula).sensitive) EXP__insert_into_formula(data, name);
}

// ---- Measuring: anew, or again what the loaded expression measures ----
// Volume and surface area are results of bodies, found by the unit that is asked for.
static QDS::Part::Unit::TypeRef ask_unit_for(int measurement, const edit_exp_data_s* data) {
    static constexpr std::pair<DLOG_measurement_types, KQ_UNIT_MEASURE_TYPE_e> measures[] = {
        {DLOG_MEASURE_DISTANCE, MEASURE_LENGTH},
        {DLOG_MEASURE_LENGTH, MEASURE_LENGTH},
        {DLOG_MEASURE_ANGLE, MEASURE_ANGLE},
        {DLOG_MEASURE_VOLUME, MEASURE_VOLUME},
        {DLOG_MEASURE_SURFACE_AREA, MEASURE_AREA}};
    const QDS::Part::Unit::TypeRef chosen = ask_chosen_unit(data);
    // The chosen unit is kept as long as it measures the right thing. With millimetres chosen and
    // an angle wanted, the row for angles finds a length instead, and the part's default unit of
    // angle is answered. A measurement that has no row here keeps the chosen unit.
    for (const auto& [type, measure] : measures)
        if (type == measurement && GetMeasure(chosen) != measure)
            return QDS::Part::Unit::GetDefaultType(EXP__ask_record_part(data), measure);
    return chosen;
}

// Puts the outcome of a measurement into the formula. If the loaded expression is itself a
// measure, it is measured again, starting from its own name, unit and feature, and the type wanted
// in the dialog gives way to that.
static void measure(edit_exp_data_s* data) {
    const EXP_generic* loaded = EXP__find_loaded_exp(data);
    const bool again = loaded && EXP_jq_is_measure_exp(loaded);
    const int wanted = data->measurement_type;
    const std::string name = again ? loaded->GetVarName() : "";
    const SCALAR_so* measured = again ? SCALAR_ask_of_expression(loaded) : nullptr;
    DLOG_measurement_data_t result{.unit_type = AskObject(again ? loaded->GetUnit() : ask_unit_for(wanted, data)),
                                   .feature = measured ? measured->GetFeature() : nullptr,
                                   .formula = name};
    const bool of_body = wanted == DLOG_MEASURE_VOLUME || wanted == DLOG_MEASURE_SURFACE_AREA;
    const auto type = again     ? DLOG_MEASURE_FROM_MEASURE
                      : of_body ? DLOG_MEASURE_MASS_PROPS
                                : static_cast<DLOG_measurement_types>(wanted);
    // The mark has to be there before the measuring, which may itself make an expression in the
    // part.
    EXP__ensure_record_exp_mark(data);
    const int response = DLOG_measure(type, DLOG_FOR_EXPRESSION | DLOG_USES_OK, &result);
    // Any other response leaves the formula and the list as they were.
    if (response != 0 && response != MT_OK) return;
    if (again && result.formula != name) {  // a number, but what is a measure stays one
        mtErrorDialog("Expressions", {ERROR_decode(MEASURE_in_other_part)});
        return;
    }
    // The outcome may be a plain number, which names no expression, so nothing is noted. A new
    // expression is noted for reject() to delete if it stays unused; one that was measured again
    // existed before and must not be.
    if (const auto* made = again ? nullptr : EXP_generic_ask_exp_of_var(EXP__ask_record_part(data), result.formula))
        data->new_measures.push_back(made->tag());
    refer_to(data, result.formula);
}

// Answers 0 or a code, as change_in_dialog() expects. An expression that is gone, or that refers
// to another part, has no formula to give back, and that counts as success.
static int give_formula_back(const EXP_overridden_s& overridden) {
    const auto* expression = TAG_ask<EXP_generic>(overridden.expression);
    if (!expression || EXP_jq_ask_lhs_interpart_exp(expression)) return 0;
    // It has a name so that it lasts until the edit is done: the old formula is to be read with
    // the units setting under which it was written.
    const EXP_written_in former_units(overridden.plain_units);
    return OrvaneOpen::ExpressionCollection.Edit.journalled(
        expression->tag(), OM_ask_object_tag(AskObject(expression->GetUnit())), overridden.formula);
}

static void reject(edit_exp_data_s* data) {
    // Both are taken out of the record at once, so a second press finds neither the same measures
    // nor the same formula again.
    std::vector<tag_t> unused = std::exchange(data->new_measures, {});
    const EXP_overridden_s overridden = std::exchange(data->overridden, {});
    EXP__reset_fields(data);
    // What is gone already needs no deletion, and what another expression uses by now has to stay.
    // Of three new measures with one in use, two are deleted.
    std::erase_if(unused, [](tag_t made) {
        const auto* expression = TAG_ask<EXP_generic>(made);
        return !expression || !expression->GetUsers().empty();
    });
    if (unused.empty()) return;
    change_in_dialog(data, [&] {
        // The deletions are only queued here, and the one update after the loop carries them out.
        // The former formula is written back only if that update succeeds; the first code other
        // than 0 makes change_in_dialog() take back the whole.
        for (const tag_t made : unused)
            if (const int error = OrvaneOpen::Update.AddToDeleteList.journalled(made)) return error;
        const int error = UPDATE_do_update();
        return error ? error : give_formula_back(overridden);
    });
    EXP__regen_exp_list(data, true);
}

// ---- Attributes ----
static void refer_to_attribute(edit_exp_data_s* data) {
    const tag_t part = EXP__ask_record_part(data);
    // For an attribute of an object the choice starts with no object; otherwise it starts with the
    // part itself.
    QDS::Gateway::AttributePropertiesDialogData chosen{.object = data->object_attribute ? NULL_TAG : part};
    tag_t made = NULL_TAG;
    const auto create = [&] {
        return OrvaneOpen::ExpressionCollection.CreateForAttribute.journalled(part, chosen.object, chosen.title, &made);
    };
    // The order matters: the lambda refers to the choice, so it may run only once the user has
    // made one. After a cancelled choice or a refused change there is no tag to look up below.
    if (!EXP__choose_attribute(&chosen) || !change_in_dialog(data, create)) return;
    refer_to(data, TAG_ask<EXP_generic>(made)->GetVarName());
    data->new_measures.push_back(made);
}

// ---- Other parts, and checks ----
static void refer_to_other_part(edit_exp_data_s* data) {
    EXP__ensure_record_exp_mark(data);
    EXP__interpart_step_dialog(data);
}

static void add_check(edit_exp_data_s* data) {
    int existing = 0;
    mtAskItemValue(data->dialog, EXP_item_check, &existing);
    EXP__requirement_step_dialog(data, existing);
}

// ---- The list ----
static void refresh(edit_exp_data_s* data) {
    // The update goes before the list, so that the rows show what is left after it.
    EXP__update_expression_data(data, false);  // which takes back what is refused
    EXP__regen_exp_list(data, true);
}

static void open_referenced_parts(edit_exp_data_s* data) {
    EXP__open_linked_for_expnav(data);
    refresh(data);
}

static void import_file(edit_exp_data_s* data) {
    // The import answers no code here, so only the update that follows in change_in_dialog() can
    // still refuse it.
    change_in_dialog(data, [data] {
        EXP__import(data);
        return 0;
    });
    EXP__regen_exp_list(data, data->input_state == EXP_input_edited);
}

// Nothing in this file reads the array. Building its entries is what ties each item to its
// function, so it must not be removed as unused.
static const ExpressionTool tools[] = {{EXP_item_reject, reject},
                                       {EXP_item_open_parts, open_referenced_parts},
                                       {expressions_import, import_file},
                                       {expressions_export, [](edit_exp_data_s* data) { EXP__export(data); }},
                                       {EXP_item_measurement, measure},
                                       {EXP_item_attribute, refer_to_attribute},
                                       {EXP_item_interpart, refer_to_other_part},
                                       {EXP_item_check, add_check},
                                       {EXP_item_delete, EXP__delete_selected_exps},
                                       {EXP_item_refresh, refresh}};
