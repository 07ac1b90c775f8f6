#include "application/dlog_comp/edit_parameters.h"

#include "application/command.h"
#include "application/dlog_comp/expression_field.h"
#include "application/features/place_axes.h"
#include "application/features/simplify_body.h"
#include "application/handles/height_handle.h"
#include "application/measure/measure_dialog.h"
#include "application/start.h"
#include "application/wizard/solid_wizard.h"
#include "corebase/error.h"
#include "featurecore/delete_cm.h"
#include "featureops/way_back.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/solid_kinds.h"
#include "modelstore/update.h"
#include "modelstore/update_failure.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "qdutilsint/modeling/delay_messages.h"
#include "qdutilsint/modeling/menu_bar.h"
#include "scriptrec/expression.h"
#include "scriptrec/feature.h"
#include "scriptrec/update.h"
#include "spacework/scalar.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "widgetry/selection/pscm.h"

using QDS::EXP_generic;

namespace {
struct Parameter : ExpressionField {
    std::unique_ptr<HeightHandle> handle;  // of an extrusion's height
};
}  // namespace

// What fields refer to is made for them: measures, attributes' values and those of other parts. Some that the dialog
// has made since it opened are not needed, since the user then filled the field in another way.
static bool is_made_for_fields(const EXP_generic* expression) {
    return SCALAR_ask_of_expression(expression) || EXP_jq_is_attribute_exp(expression) ||
           (EXP_is_a_system_exp(expression) && EXP_jq_is_rhs_interpart_exp(expression));
}
static int delete_unused_references(const PART_part* part, int last_known) {
    for (int number = last_known + 1; number <= part->GetLastNumber(); ++number) {
        const auto* expression = dynamic_cast<EXP_generic*>(part->GetMember(number));
        if (expression && is_made_for_fields(expression) && expression->GetUsers().empty())
            if (const int error = OrvaneOpen::Update.AddToDeleteList.journalled(expression->tag())) return error;
    }
    return 0;
}

// ---- The dialog ----
// All changes or none. Answers why nothing has changed, or nothing.
static std::string store(FEATURE_RECORD* feature, const std::string& name, const std::vector<Parameter>& parameters,
                         int last_known) {
    if (name.find_first_not_of(' ') == name.npos) return "A feature needs a name.";
    UNDO_change change("Edit Parameters", UNDO_hidden);
    for (const Parameter& parameter : parameters)
        if (const std::string refusal = parameter.Store(); !refusal.empty()) return refusal;
    if (name != feature->GetUserObjectName())
        if (const int error = OrvaneOpen::Feature.SetName.journalled(feature->tag(), name.c_str()))
            return ERROR_decode(error);
    if (const int error = delete_unused_references(feature->GetPart(), last_known)) return ERROR_decode(error);
    feature->SetSuppressed(false, SUP_by_failure);  // one that has failed is tried again, whatever has changed
    if (const int error = OrvaneOpen::Update.DoUpdate.journalled(change.mark())) return ERROR_decode(error);
    change.keep();
    return "";
}

static void add_field(MT_items* items, Parameter* parameter, EXP_generic* expression) {
    parameter->Show(expression, "EDIT_PARAMETERS");
    const auto show_value = [](DLG_cb_data_s* dialog, Parameter* entered, QDUI_value_cb_s* value) {
        DLOG_comp_set_formula(dialog, value->item, entered->formula.c_str());
        if (entered->handle) entered->handle->follow_field();
    };
    items->emplace_back(DLOG_EXPRESSION, expression->GetVarName(), &parameter->data,
                        MT_on(MT_ACTIVATED, show_value, parameter));
}

bool edit_parameters(FEATURE_RECORD* feature) {
    const std::vector<PART_member*> expressions = feature->GetExpressions();
    std::vector<Parameter> parameters(expressions.size());
    MT_items items;
    for (std::size_t i = 0; i < expressions.size(); ++i)
        add_field(&items, &parameters[i], static_cast<EXP_generic*>(expressions[i]));

    std::string name = feature->GetUserObjectName();
    const auto offer_handles = [&](DLG_cb_data_s* dialog) {
        for (Parameter& parameter : parameters) {
            parameter.handle = HeightHandle::offer(*feature, dialog, &parameter.data);
            if (parameter.handle) DLOG_comp_set_units_activate_cb(dialog, MT_find_item(dialog, &parameter.data), true);
        }
    };
    const auto start = [&](DLG_cb_data_s* dialog, auto*) {
        for (const Parameter& parameter : parameters)
            DLOG_comp_set_unit_menu(dialog, MT_find_item(dialog, &parameter.data), true);
        offer_handles(dialog);
    };
    const int last_known = feature->GetPart()->GetLastNumber();
    const auto check = [&](DLG_cb_data_s* dialog, auto*) {
        // The update may fail, and the user edit this very feature in a second dialog.
        for (Parameter& parameter : parameters) parameter.handle.reset();
        const std::string refusal = store(feature, name, parameters, last_known);
        if (refusal.empty()) return true;
        if (!UPDATE_is_update_in_progress()) UPDATE_do_update_no_message();  // the body still shows the last preview
        mtErrorDialog("Edit Parameters", {refusal});
        offer_handles(dialog);
        return false;
    };
    for (const std::string& line : describe_place(feature)) items.emplace_back(MT_LABEL, line);
    if (const std::string place = describe_solid(feature); !place.empty()) items.emplace_back(MT_LABEL, place);
    const PlaceAxes axes(feature);
    items.insert(items.end(), {{MT_TEXT, "Name", &name}, {MT_START_CB, start}, {MT_OK_CB, check}});
    const MODL_way_back way_back;
    // With what is measured meanwhile. Mending a failed feature is part of the change that made it fail.
    UNDO_change change("Edit Parameters", UPDATE_is_update_in_progress() ? UNDO_hidden : UNDO_visible);
    if (mtDialogExtended("", "Edit Parameters", items) != MT_OK) return false;
    change.keep();
    QDS::ModlUtilsUI::ShowUpdateDescendentsMessageForEdit();
    return true;
}

// ---- The command ----
static std::vector<FEATURE_RECORD*> ask_picked(FEATURE_RECORD* (*ask_feature)(tag_t)) {
    std::vector<FEATURE_RECORD*> features;
    const SEL_selected_object_s* picked = nullptr;
    while ((picked = PSCM_find_next_in_list(0, picked)))
        if (FEATURE_RECORD* feature = ask_feature(picked->tag);
            feature && feature->GetPart()->tag() == CONTEXT_ask_work_part() && !std::ranges::count(features, feature))
            features.push_back(feature);
    return features;
}
// Who picks a hole by its place has its wall, and of a component's sketch or datum plane only what it shows. A body is
// the work of many features.
static FEATURE_RECORD* ask_feature_of_piece(tag_t picked) {
    const auto* piece = PART_ask_shown<QDS::RM_entity>(picked);
    return piece && !RM_is_solid(piece, RM_body) ? frec_by_eid(piece->tag()) : nullptr;
}
static std::vector<FEATURE_RECORD*> ask_picked_features() {
    const std::vector<FEATURE_RECORD*> features = ask_picked(TAG_ask<FEATURE_RECORD>);
    return features.empty() ? ask_picked(ask_feature_of_piece) : features;
}

static void edit_picked_feature() {
    const std::vector<FEATURE_RECORD*> features = ask_picked_features();
    FEATURE_RECORD* feature = features.back();
    if (features.size() > 1) UI_print("Only " + feature->GetUserObjectName() + " is edited, which was picked last.");
    if (DLOG__is_measure_feature(feature))
        edit_measure(feature);
    else if (feature->GetType() == simplify_body_type)
        edit_simplify_body(feature);
    else
        edit_parameters(feature);
}

// A feature that fails in an update can be mended there and then.
static void edit_failed_feature(tag_t failed) {
    if (auto* feature = TAG_ask<FEATURE_RECORD>(failed)) edit_parameters(feature);
}
static const SessionStep step{
    {.name = "editing failed features", .start = [] { UPDATE_set_failure_editor(edit_failed_feature); }}};

static const Command command{
    {.name = "Edit Parameters",
     .menu = "Edit",
     .help = "Changes the name and the expressions of the picked feature.",
     .obstacle = [] { return !ask_picked_features().empty() ? "" : "Pick a feature of the work part first."; },
     .run = edit_picked_feature,
     .id = UI_MODL_edit_parameters_button}};
