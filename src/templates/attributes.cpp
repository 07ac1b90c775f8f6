// What a template exposes of itself, and how templates hang together.
#include <charconv>

#include "corebase/text.h"
#include "featurecore/frec.h"
#include "internal.h"
#include "modelstore/exp.h"
#include "rulebase/kbl.h"
#include "rules.h"

using templates::Rules;

// "format("Length: %g", x)" is a label, too: Length.
static std::string read_label(const KHC_TE_parse_data_t& items) {
    constexpr std::string_view format = "format(\"";
    for (const char* key : {"Title", "LabelString", "Label"}) {
        if (!KHC_TE__ask_parse_value(items, key)) continue;
        const std::string label = KHC_TE__ask_parse_string(items, key);
        if (STR_ncompare_i(label, format, format.size()) != 0) return label;
        return label.substr(format.size(), label.find_first_of(":\"", format.size()) - format.size());
    }
    return "";
}

static std::array<int, 4> read_keys(const std::string& list) {
    std::array<int, 4> keys{-1, -1, -1, -1};
    const KHC_TE_parse_data_t items = KHC_TE_parse_child_rule(list);
    for (std::size_t i = 0; i < std::min(keys.size(), items.size()); ++i)
        std::from_chars(items[i].data(), items[i].data() + items[i].size(), keys[i]);
    return keys;
}

static tag_t find_feature(tag_t part, const std::string& name) {
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (feature->GetUserObjectName() == name) return feature->tag();
    return NULL_TAG;
}

static void read_simulation_object(KHC_TE_tree_data_t& node, const KHC_TE_parse_data_t& items, KHC_TE_part_types kind) {
    node.part_kind = kind;
    node.handle_text = KHC_TE__ask_parse_string(items, "OrvaneHandle");
    node.object = JQ_get_tag_from_hostpointer(node.handle_text);
    node.property_name = KHC_TE__ask_parse_string(items, "PropertyName");
    node.dimension_name = KHC_TE__ask_parse_string(items, "DimName");
    node.unit_name = KHC_TE__ask_parse_string(items, "UnitName");
    node.owner_number = node.parent->owner_number;
    node.owner_text = node.parent->owner_text;
}

static void add_attribute(const KBL_rule_s& rule, KHC_TE_tree_data_t* owner, KHC_TE_part_types kind) {
    const KHC_TE_parse_data_t items = KHC_TE_parse_child_rule(rule.formula);
    const bool is_input = KHC_TE__ask_parse_flag(items, "isExternal");
    const bool is_output = KHC_TE__ask_parse_flag(items, "isOutput");
    const std::optional<std::string> key_list = KHC_TE__ask_parse_value(items, "Keys");
    const std::array<int, 4> keys = read_keys(key_list.value_or(""));
    const bool is_unknown_kind = key_list && keys[0] != 0 && keys[0] != 5;
    if ((!is_input && !is_output) || is_unknown_kind) return;

    KHC_TE_tree_data_t& node = *KHC_TE__create_node(KHC_TE__take_id(), KHC_TE_end::tail);
    node.kind = KHC_TE_attribute;
    node.parent = owner;
    node.part = owner->part;
    node.name = read_label(items);
    node.rule_name = rule.name;
    node.is_input = is_input;
    node.is_output = is_output;
    node.object_name =
        KHC_TE__ask_parse_string(items, KHC_TE__ask_parse_value(items, "Object") ? "Object" : "TargetObject");
    node.feature_name = KHC_TE__ask_parse_string(items, "FeatureName");
    node.check_rule = rule.name + "_check";
    node.has_check = !KHC_TE__ask_parse_string(items, "RequirementName").empty();
    node.class_name = owner->name;
    node.keys = keys;
    if (key_list) {
        read_simulation_object(node, items, kind);
    } else {
        node.expression = OM_ask_object_tag(EXP_generic_ask_exp_of_var(node.part, node.object_name));
        if (!node.feature_name.empty()) node.object = find_feature(node.part, node.feature_name);
    }
    const std::optional<std::string> titles = KHC_TE__ask_parse_value(items, "Titles");
    if (titles && !KHC_TE__ask_parse_value(items, "EnumType") && KHC_TE__ask_parse_flag(items, "ReturnIndex"))
        node.titles = KHC_TE_parse_child_rule(*titles);
}

void KHC_TE_addDetailNodesToTree(const std::string& class_name, unsigned owner, KHC_TE_part_types kind) {
    KHC_TE_tree_data_t* node = KHC_TE_find_node(owner);
    if (!node) return;
    const Rules rules(node->part, class_name);
    for (const KBL_rule_s& rule : rules.all()) {
        if (STR_compare_i(rule.name, templates::connections) == 0)
            node->connections = KHC_TE_parse_child_rule(rule.formula);
        if (rule.is_child) add_attribute(rule, node, kind);
    }
}

// ---- Relations: "Door:width->Frame:opening" ----
namespace {
struct End {
    std::string class_name, object;
};
}  // namespace

static std::optional<End> read_end(const std::string& text) {
    const std::size_t colon = text.find(':');
    if (colon == std::string::npos) return std::nullopt;
    return End{text.substr(0, colon), text.substr(colon + 1)};
}

static void connect(const std::string& text) {
    constexpr std::string_view arrow = "->";
    const std::size_t middle = text.find(arrow);
    if (middle == std::string::npos) return;
    const auto source = read_end(text.substr(0, middle)), target = read_end(text.substr(middle + arrow.size()));
    if (!source || !target) return;
    for (const unsigned from : {KHC_TE_find_node_tag(source->class_name.c_str()),
                                KHC_TE__find_attribute_node(source->class_name, source->object)})
        for (const unsigned to : {KHC_TE_find_node_tag(target->class_name.c_str()),
                                  KHC_TE__find_attribute_node(target->class_name, target->object)})
            if (from && to) KHC_TE__add_relation(from, to);
}

void KHC_TE__add_connections() {
    for (const KHC_TE_tree_data_t& node : KHC_TE_ask_nodes())
        for (const std::string& item : node.connections) connect(KHC_TE_extract_string(item));
}
