// The tools of the "Expressions" dialog that bring a measurement or an attribute into the formula, or work on the list.
#include "application/expressions/expressions_dialog.h"
#include "modelstore/attr.h"
#include "modelstore/exp_attribute.h"
#include "modelstore/exp_queries.h"
#include "qdutilsint/expressions/exp_files.h"
#include "qdutilsint/expressions/exp_links.h"
#include "qdutilsint/expressions/exp_ui_services.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "widgetry/sel.h"
#include "widgetry/uifw.h"

using QDS::EXP_generic;

static void refer_to(edit_exp_data_s* data, const std::string& name) {
    EXP__regen_exp_list(data, true);
    if (data->dialog->item(EXP_item_formula).sensitive) EXP__insert_into_formula(data, name);
}

// ---- Measuring: anew, or again what the loaded expression measures ----
static void measure(edit_exp_data_s* data) {
    const EXP_generic* loaded = EXP__find_loaded_exp(data);
    const bool again = loaded && EXP_jq_is_measure_exp(loaded);
    DLOG_measurement_data_t result{.unit_type = AskObject(ask_chosen_unit(data)),
                                   .formula = again ? loaded->GetVarName() : ""};
    const auto type = again ? DLOG_MEASURE_FROM_MEASURE : static_cast<DLOG_measurement_types>(data->measurement_type);
    EXP__ensure_record_exp_mark(data);
    const int response = DLOG_measure(type, DLOG_FOR_EXPRESSION | DLOG_USES_OK, &result);
    if (response == 0 || response == MT_OK) refer_to(data, result.formula);
}

// ---- Attributes ----
static tag_t pick_owner() {
    QDUI_selection_s selection;
    SEL_enable_all_std_types(&selection.filter);
    SEL_enable_all_faces(&selection.filter);
    selection.scope = SEL_SCOPE_WORK_PART;
    selection.callback = [](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, MT_OK); };
    const int response = mtDialogExtended("Pick the object", "Attribute", {{MT_SELECTION, "", &selection}});
    const tag_t owner = response == MT_OK && !selection.selected.empty() ? selection.selected.back().tag : NULL_TAG;
    SEL_free_list(&selection.selected);
    return owner;
}

static std::optional<std::string> choose_attribute(tag_t owner) {
    MT_rows titles;
    if (const auto* attributes = TAG_ask<QDS::Attr::Owner>(owner))
        for (const auto& attribute : attributes->GetUserAttributes()) titles.push_back(attribute.title);
    if (titles.empty()) {
        mtErrorDialog("Attribute", {OM_ask_user_name(owner) + " has no attributes."});
        return std::nullopt;
    }
    int row = 0;
    if (mtDialogExtended("", "Attribute", {{MT_LIST, "Attribute", &row, titles}}) != MT_OK) return std::nullopt;
    return titles.at(row);
}

static EXP_generic* make_attribute_expression(edit_exp_data_s* data) {
    if (const QDS::UString command = EXP_GetOverrideAttributeDialog(); !command.empty()) {
        tag_t chosen = NULL_TAG;
        EXP__ensure_record_exp_mark(data);
        return UIFW_choose_by_command(command.to_locale(), &chosen) == MT_OK ? TAG_ask<EXP_generic>(chosen) : nullptr;
    }
    const tag_t owner = data->object_attribute ? pick_owner() : EXP__ask_record_part(data);
    const std::optional<std::string> title = owner ? choose_attribute(owner) : std::nullopt;
    EXP_generic* made = nullptr;
    const auto create = [&] { return EXP_create_attribute_exp(owner, *title, &made); };
    return title && change_in_dialog(data, create) ? made : nullptr;
}

static void refer_to_attribute(edit_exp_data_s* data) {
    if (const EXP_generic* made = make_attribute_expression(data)) refer_to(data, made->GetVarName());
}

// ---- The list ----
static void refresh(edit_exp_data_s* data) {
    if (!EXP__update_expression_data(data, true)) EXP__regen_exp_list(data, true);
}

static void open_referenced_parts(edit_exp_data_s* data) {
    EXP__open_linked_for_expnav(data);
    refresh(data);
}

static void import_file(edit_exp_data_s* data) {
    const bool had_changes = data->undo_mark_set;
    EXP__import(data);
    if (data->undo_mark_set)
        EXP__update_expression_data(data, false);
    else if (had_changes)  // an unreadable file takes their mark away, and leaves them
        EXP__ensure_record_exp_mark(data);
    EXP__regen_exp_list(data, false);
}

static const ExpressionTool tools[] = {{EXP_item_open_parts, open_referenced_parts},
                                       {expressions_import, import_file},
                                       {expressions_export, [](edit_exp_data_s* data) { EXP__export(data); }},
                                       {EXP_item_measurement, measure},
                                       {EXP_item_attribute, refer_to_attribute},
                                       {EXP_item_refresh, refresh}};
