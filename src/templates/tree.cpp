#include "qdutilsint/templates/tree.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "corebase/l10n.h"
#include "featurecore/frec.h"
#include "groupwork/family.h"
#include "internal.h"
#include "modelstore/duc.h"
#include "modelstore/exp_text.h"
#include "modelstore/part_facts.h"
#include "occtree/occ.h"
#include "planecurve/sket.h"
#include "qdutilsint/expressions/exp_checks.h"
#include "qdutilsint/templates/simulation.h"
#include "shapeops/ip.h"

using namespace QDS;

enum { value_column = 1, lock_column = 2 };
constexpr char broken[] = "Broken";

// ---- Values ----
static std::string format_value(const EXP_generic& expression, const std::vector<std::string>& titles) {
    const Formula::Value& value = expression.GetValue();
    if (std::holds_alternative<Formula::Error>(value)) return nat110("(Error)");
    if (const auto* text = std::get_if<std::string>(&value)) return '"' + *text + '"';
    const auto* number = std::get_if<Formula::Number>(&value);
    if (!number) return Formula::to_text(value);
    const double choice = std::trunc(number->value);
    const bool has_title = choice >= 0 && choice < static_cast<double>(titles.size());
    return has_title ? titles[static_cast<std::size_t>(choice)] : EXP_format_value(number->value);
}

static void update_value(KHC_TE_tree_data_t& attribute) {
    if (const auto* expression = TAG_ask<EXP_generic>(attribute.expression))
        attribute.value_text = format_value(*expression, attribute.titles);
    else if (!attribute.object)
        attribute.value_text.clear();
    else if (attribute.part_kind == KHC_TE_own_part)
        attribute.value_text = IP_ask_status_of_tag(attribute.object) == IP_broken ? broken : "Linked";
    else if (auto* simulation = KHC_TE__ask_cae_utils())
        simulation->FillValue(&attribute);
}

void KHC_TE_determineChildValues(KHC_TE_tree_data_t* node) {
    for (KHC_TE_tree_data_t& other : KHC_TE_ask_nodes())
        if (other.kind == KHC_TE_attribute && other.parent == node) update_value(other);
}

// ---- What has a row ----
static bool is_suppressed(const FEATURE_RECORD* feature) { return SUP_is_feature_suppressed(feature); }

static bool drives_suppressed_sketch(tag_t part, const EXP_generic& expression) {
    return std::ranges::any_of(FREC_ask_features_of_part(part), [&](const FEATURE_RECORD* feature) {
        return SKET_ask_con_of_exp(feature->tag(), expression.tag()) && is_suppressed(feature);
    });
}

// A number that only suppressed features need has no effect.
static bool has_effect(const KHC_TE_tree_data_t& attribute) {
    const auto* expression = TAG_ask<EXP_generic>(attribute.expression);
    if (!expression || !EXP__is_number_type(expression)) return true;
    std::vector<const FEATURE_RECORD*> users;
    for (OM::MethodicObject* reference : EXP_ask_referencing_objects(expression))
        if (const auto* feature = dynamic_cast<FEATURE_RECORD*>(reference)) users.push_back(feature);
    return users.empty() ? !drives_suppressed_sketch(attribute.part, *expression)
                         : !std::ranges::all_of(users, is_suppressed);
}

static bool is_node_shown(const KHC_TE_tree_data_t& node) {
    if (node.part_kind != KHC_TE_own_part) return true;
    const std::vector<tag_t> components = OCC_ask_occs_of_part_in_assy(node.part, CONTEXT_ask_root_part());
    return components.empty() ? PART_is_family_template(node.part)
                              : !std::ranges::all_of(components, OCC_is_part_occ_or_parent_suppressed);
}

// ---- Looks ----
static std::string ask_icon(const KHC_TE_tree_data_t& node) {
    const tag_t child = node.instance && node.family_member ? OCC_ask_child_of_instance(node.instance) : NULL_TAG;
    if (child && FAM_ask_template_of_member(child)) return "part_family";
    return node.check_status == JA_VALIDATION_unknown ? "" : EXP__decode_check_error_level(node.check_status, 0);
}

constexpr int delayed_by_session = 32;
static const char* name_lock(const KHC_TE_tree_data_t& node) {
    constexpr int delayed[] = {DUC_frozen_for_session, delayed_by_session, 64, 128};
    if (std::ranges::find(delayed, node.part_status) != std::end(delayed)) return "delay_interpart_update";
    if (node.part_status != DUC_frozen_persistently) return "unlocked";
    return DUC_is_part_out_of_date(node.part) ? "lock_event" : "lock";
}

void KHC_TE_setStatus(EASYTL_app* app, KHC_TE_tree_data_t* node) {
    node->part_status = DUC_ask_part_status(node->part);
    if (!node->part_status && DUC_is_interpart_update_delayed()) node->part_status = delayed_by_session;
    app->SetCell(static_cast<int>(node->id), lock_column, name_lock(*node));
}

static KHC_TE_row_kind_e ask_row_kind(const KHC_TE_tree_data_t& node) {
    if (node.kind == KHC_TE_template) return node.has_instances ? KHC_TE_used_row : KHC_TE_unused_row;
    if (node.is_input && node.is_output) return KHC_TE_input_output_row;
    return node.is_input ? KHC_TE_input_row : KHC_TE_output_row;
}

// ---- The tree ----
namespace {
class TreeBuilder {
public:
    TreeBuilder(EASYTL_app* app, bool with_attributes, bool without_values)
        : m_app(app), m_with_attributes(with_attributes), m_without_values(without_values) {}
    bool add(KHC_TE_tree_data_t& node);  // below its parent; false: it has no row, and so has nothing below it

private:
    void add_row(const KHC_TE_tree_data_t* above, const KHC_TE_tree_data_t& node, const std::string& label) const;
    void add_attributes(KHC_TE_tree_data_t& owner) const;

    EASYTL_app* const m_app;
    const bool m_with_attributes, m_without_values;
    std::map<unsigned, bool> m_has_row;  // templates, by their ids
};
}  // namespace

void TreeBuilder::add_row(const KHC_TE_tree_data_t* above, const KHC_TE_tree_data_t& node,
                          const std::string& label) const {
    const int row = static_cast<int>(node.id);
    m_app->AddRow(above ? static_cast<int>(above->id) : EASYTL_app::top, row, label);
    m_app->SetKind(row, ask_row_kind(node));
    const bool has_status = !above || node.kind == KHC_TE_attribute || node.has_check || node.has_child_status;
    if (has_status) m_app->SetIcon(row, ask_icon(node));
}

void TreeBuilder::add_attributes(KHC_TE_tree_data_t& owner) const {
    bool any_broken = false;
    for (KHC_TE_tree_data_t& node : KHC_TE_ask_nodes()) {
        if (node.kind != KHC_TE_attribute || node.parent != &owner) continue;
        if (!KHC_TE__is_attribute_visible(node) || !has_effect(node)) continue;
        add_row(&owner, node, node.name);
        if (!m_without_values) update_value(node);
        m_app->SetCell(static_cast<int>(node.id), value_column, node.value_text);
        any_broken |= node.value_text == broken;
    }
    for (const auto* above = any_broken ? &owner : nullptr; above; above = above->parent)
        m_app->SetCell(static_cast<int>(above->id), value_column, broken);
}

bool TreeBuilder::add(KHC_TE_tree_data_t& node) {
    const auto [entry, is_new] = m_has_row.try_emplace(node.id, false);
    if (!is_new) return entry->second;
    KHC_TE_tree_data_t& root = KHC_TE_ask_nodes().front();
    KHC_TE_tree_data_t* above = &node == &root ? nullptr : node.parent ? node.parent : &root;
    if (above && (node.order == KHC_TE_unlisted || !is_node_shown(node) || !add(*above))) return false;
    add_row(above, node, node.label);
    KHC_TE_setStatus(m_app, &node);
    if (m_with_attributes) add_attributes(node);
    return entry->second = true;
}

void KHC_TE_buildTree(EASYTL_app* app, bool with_attributes, bool without_values) {
    app->DeleteAllRows();
    KHC_TE__expand_placeholders();
    KHC_TE__match_template_instances();
    KHC_TE__determine_all_check_status();
    TreeBuilder builder(app, with_attributes, without_values);
    for (KHC_TE_tree_data_t& node : KHC_TE_ask_nodes())
        if (node.kind == KHC_TE_template) builder.add(node);
}
