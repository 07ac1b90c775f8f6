// What the checks of templates and of their attributes say.
#include <algorithm>

#include "corebase/scope.h"
#include "corebase/text.h"
#include "internal.h"
#include "qdutilsint/templates/simulation.h"
#include "qdutilsint/templates/tree.h"
#include "rules.h"

using QDS::Formula;

// ---- One rule ----
static std::string ask_instance(tag_t part, const std::string& class_name) {  // the first; empty without one
    const std::vector<tag_t> instances = KBL_ask_instances_of_class(part, class_name);
    return instances.empty() ? "" : OM_ask_user_name(instances.front());
}

static JA_VALIDATION_result evaluate_check(tag_t part, const std::string& class_name, const std::string& rule) {
    static constexpr std::pair<const char*, JA_VALIDATION_result> answers[] = {
        {"failed", JA_VALIDATION_failed},
        {"information", JA_VALIDATION_information},
        {"warning", JA_VALIDATION_warning},
        {"unknown", JA_VALIDATION_unknown},
        {"skipped", JA_VALIDATION_skipped}};
    const std::string instance = ask_instance(part, class_name);
    if (instance.empty()) return JA_VALIDATION_unknown;
    const Formula::Value value = KBL_evaluate_rule_to_value(part, instance + ":" + rule + ":");
    if (std::holds_alternative<Formula::Error>(value)) return JA_VALIDATION_unknown;
    const std::string text = Formula::to_text(value);
    const auto found =
        std::ranges::find_if(answers, [&](const auto& answer) { return STR_compare_i(text, answer.first) == 0; });
    return found == std::end(answers) ? JA_VALIDATION_passed : found->second;
}

bool KHC_TE__is_attribute_visible(const KHC_TE_tree_data_t& attribute) {
    const std::string instance = ask_instance(attribute.part, attribute.class_name);
    if (instance.empty()) return true;
    const Formula::Value value =
        KBL_evaluate_rule_to_value(attribute.part, instance + ":" + attribute.rule_name + ":Visibility:");
    return STR_compare_i(Formula::to_text(value), "FALSE") != 0;
}

// ---- One template ----
JA_VALIDATION_result KHC_TE_determineCheckStatus(KHC_TE_tree_data_t* node) {
    return evaluate_check(node->part, node->name, templates::checking_process);
}

static void check_attribute(KHC_TE_tree_data_t& attribute) {
    if (attribute.has_check)
        attribute.check_status = evaluate_check(attribute.part, attribute.class_name, attribute.check_rule);
}

void KHC_TE_determineChildCheckStatus(KHC_TE_tree_data_t* node) {
    node->check_status = KHC_TE_determineCheckStatus(node);
    for (KHC_TE_tree_data_t& other : KHC_TE_ask_nodes())
        if (other.kind == KHC_TE_attribute && other.parent == node) check_attribute(other);
}

void KHC_TE_askForCheckInformation(unsigned id) {
    const KHC_TE_tree_data_t* node = KHC_TE_find_node(id);
    if (!node || node->kind != KHC_TE_template || !node->has_check) return;
    const std::string instance = ask_instance(node->part, node->name);
    if (!instance.empty()) KBL_evaluate_rule_to_value(node->part, instance + ":information:");
}

void KHC_TE_checkInstances(KHC_TE_tree_data_t* node) {
    node->has_instances = !KBL_ask_instances_of_class(node->part, node->name).empty();
}
void KHC_TE_checkAllInstances() {
    for (KHC_TE_tree_data_t& node : KHC_TE_ask_nodes())
        if (!node.has_instances && node.all_occurrences) KHC_TE_checkInstances(&node);
}

// ---- All templates ----
// From what says nothing to what the user has to see to.
static int rank(JA_VALIDATION_result result) {
    static constexpr JA_VALIDATION_result order[] = {JA_VALIDATION_unknown,     JA_VALIDATION_passed,
                                                     JA_VALIDATION_information, JA_VALIDATION_skipped,
                                                     JA_VALIDATION_warning,     JA_VALIDATION_failed};
    return static_cast<int>(std::ranges::find(order, result) - order);
}
static void take_worse(KHC_TE_tree_data_t& node, JA_VALIDATION_result result) {
    node.check_status = std::max(node.check_status, result, [](auto a, auto b) { return rank(a) < rank(b); });
}

static JA_VALIDATION_result ask_status(KHC_TE_tree_data_t& node) {
    if (node.part) return KHC_TE_determineCheckStatus(&node);
    auto* simulation = node.part_kind == KHC_TE_simulation_part ? KHC_TE__ask_cae_utils() : nullptr;
    if (!simulation || node.check_status != JA_VALIDATION_unknown) return node.check_status;
    simulation->LoadPart(&node);
    const QDS::AtEnd released([&] { simulation->ReleasePart(&node, false); });
    return node.part ? KHC_TE_determineCheckStatus(&node) : JA_VALIDATION_unknown;
}

void KHC_TE__determine_all_check_status() {
    auto& nodes = KHC_TE_ask_nodes();
    for (KHC_TE_tree_data_t& node : nodes)
        if (node.kind == KHC_TE_attribute) {
            if (node.part) check_attribute(node);  // else the simulation library knows
        } else if (node.part_kind == KHC_TE_own_part) {
            node.check_status = JA_VALIDATION_unknown;
        }
    // Those below come later in the list.
    for (auto node = nodes.rbegin(); node != nodes.rend(); ++node) {
        if (node->kind == KHC_TE_template && node->has_check) take_worse(*node, ask_status(*node));
        if (!node->parent || node->check_status == JA_VALIDATION_unknown) continue;
        take_worse(*node->parent, node->check_status);
        node->parent->has_child_status = true;
    }
}
