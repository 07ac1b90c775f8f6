// The dialog for a template's parameters: a field for each input. Whoever has pressed OK in it uses the template.
#include "application/dlog_comp/expression_field.h"
#include "application/start.h"
#include "corebase/error.h"
#include "modelstore/duc.h"
#include "modelstore/update.h"
#include "qdutilsint/templates/reuse.h"
#include "qdutilsint/templates/tree.h"
#include "rulebase/classes.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_entry.h"
#include "widgetry/menus/uifw.h"

using QDS::EXP_generic;

namespace {

struct Input : ExpressionField {
    Input(const KHC_TE_tree_data_t& attribute, EXP_generic* expression);
    MT_item_s Item(const std::string& label);
    std::string Store();

    const std::vector<std::string>& choices;
    MT_entry<int> chosen;
};

class TemplateParameters {
public:
    explicit TemplateParameters(KHC_TE_tree_data_t& node);
    int run();

private:
    bool finish();
    std::string store();

    KHC_TE_tree_data_t& m_template;
    std::vector<std::unique_ptr<Input>> m_inputs;
    MT_items m_items;
};

}  // namespace

// ---- One input ----
Input::Input(const KHC_TE_tree_data_t& attribute, EXP_generic* expression) : choices(attribute.titles) {
    Show(expression, "TEMPLATE_PARAMETERS");
    if (!attribute.name.empty()) name = attribute.name;
    const auto* number = std::get_if<QDS::Formula::Number>(&expression->GetValue());
    if (number)
        chosen.value = std::clamp(static_cast<int>(number->value), 0, std::max<int>(std::ssize(choices) - 1, 0));
}

MT_item_s Input::Item(const std::string& label) {
    if (!choices.empty()) return {MT_OPTION_MENU, label, &chosen.value, MT_rows(choices), chosen.note()};
    const auto show_value = [this](DLG_cb_data_s* dialog, QDUI_value_cb_s* value) {
        DLOG_comp_set_formula(dialog, value->item, formula.c_str());
    };
    return {DLOG_EXPRESSION, label, &data, MT_on(MT_ACTIVATED, show_value)};
}

std::string Input::Store() {
    if (!choices.empty()) {
        if (!chosen.is_entered) return "";
        data.unit_type = AskObject(data.expression->GetUnit());
        formula = std::to_string(chosen.value);
    }
    return ExpressionField::Store();
}

// ---- The dialog ----
TemplateParameters::TemplateParameters(KHC_TE_tree_data_t& node) : m_template(node) {
    for (const KHC_TE_tree_data_t& attribute : KHC_TE_ask_nodes()) {
        auto* expression = TAG_ask<EXP_generic>(attribute.expression);
        if (attribute.parent != &node || !attribute.is_input || !expression) continue;
        if (!KHC_TE__is_attribute_visible(attribute)) continue;
        m_inputs.push_back(std::make_unique<Input>(attribute, expression));
        m_items.push_back(m_inputs.back()->Item(attribute.name));
    }
}

std::string TemplateParameters::store() {
    UNDO_change change("Template Parameters", UNDO_hidden);
    for (const auto& input : m_inputs)
        if (const std::string refusal = input->Store(); !refusal.empty()) return refusal;
    const tag_t part = m_template.part;
    if (KBL_ask_instances_of_class(part, m_template.name).empty())
        KBL_create_instance(part, m_template.name, m_template.name);
    if (std::exchange(m_template.frozen, false)) DUC_unfreeze_part(part);  // it only waited for its parameters
    if (const int error = OrvaneOpen::Update.DoUpdate.journalled(change.mark())) return ERROR_decode(error);
    change.keep();
    if (!m_template.family_update) return "";
    const int error = KHC_TE_invoke_family_update();
    return error ? ERROR_decode(error) : "";
}

bool TemplateParameters::finish() {
    const std::string refusal = store();
    if (!refusal.empty()) mtErrorDialog(m_template.label, {refusal});
    return refusal.empty();
}

int TemplateParameters::run() {
    const auto start = [this](DLG_cb_data_s* dialog, auto*) {
        for (int i = 0; i < std::ssize(m_inputs); ++i)
            if (m_inputs[i]->choices.empty()) DLOG_comp_set_unit_menu(dialog, i, true);
    };
    m_items.push_back({MT_START_CB, start});
    m_items.push_back({MT_OK_CB, [this](auto*, auto*) { return finish(); }});
    return mtDialogExtended("Enter the parameters", m_template.label, m_items);
}

static const SessionStep step{{.name = "template parameters", .start = [] {
                                   UIFW_register_command("QDS::UI::Comp::JQcomp", [](const UIFW_start_s& start) {
                                       const auto& class_name = *static_cast<std::string*>(start.object);
                                       auto* node = KHC_TE_find_node(KHC_TE_find_node_tag(class_name.c_str()));
                                       return node ? TemplateParameters(*node).run() : MT_CANCEL;
                                   });
                               }}};
