// Finding the templates of the work part and of its components.
#include <algorithm>
#include <cmath>
#include <set>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/text.h"
#include "groupwork/family.h"
#include "internal.h"
#include "modelstore/duc.h"
#include "modelstore/exp.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "qdutilsint/templates/simulation.h"
#include "reusekit/kru.h"
#include "rules.h"
#include "widgetry/dialogs/message.h"

using namespace templates;
using QDS::Math::Transform;

// State of one discovery. KHC_TE__discover resets all of it, so ids restart at 1 and a refused
// class is reported again next time; KHC_TE__expand_placeholders doesn't reset it, so nodes added
// later go on with fresh ids.
static struct {
    unsigned next_id = 1;
    bool has_placeholders = false;
    std::set<std::string> refused;  // classes that the user was told of, however many components have them
} session;

unsigned KHC_TE__take_id() { return session.next_id++; }

// Asks the node at the front, which until the list is sorted is the one put at the head last, not
// necessarily the root.
static bool is_force_quick() { return !KHC_TE_ask_nodes().empty() && KHC_TE_ask_nodes().front().force_quick; }

// ---- One template ----
static double read_number(const std::string& text, double usual) {  // which stays where the text is no plain number
    // strtod reads a leading number and ignores what follows: "2.5 mm" gives 2.5, while "abc" and
    // "" leave end at the start and give the usual value. Infinity and NaN are turned down too.
    char* end = nullptr;
    const double number = std::strtod(text.c_str(), &end);
    return end == text.c_str() || !std::isfinite(number) ? usual : number;
}

static std::array<double, 9> read_numbers(const std::vector<std::string>& items, std::array<double, 9> numbers = {}) {
    // Missing or unreadable items keep their default and items after the ninth are ignored. With
    // the identity matrix as default, {"2", "x"} changes only the first entry.
    for (std::size_t i = 0; i < std::min(numbers.size(), items.size()); ++i)
        numbers[i] = read_number(items[i], numbers[i]);
    return numbers;
}

static void read_view(KHC_TE_tree_data_t& node, const Rules& rules) {
    // Without this rule the other view rules aren't read either; KHC_TE_setView does nothing for a
    // node whose default_view is empty.
    if (!rules.has(default_view)) return;
    node.default_view = rules.text(default_view);
    node.view_scale = read_number(rules.formula(view_scale), node.view_scale);
    const auto origin = read_numbers(rules.items(view_origin));
    // Stored with its signs turned: an origin of 10, 0, 0 becomes -10, 0, 0. KHC_TE_setView turns
    // them back, so both places must change together.
    node.view_origin = {-origin[0], -origin[1], -origin[2]};
    const auto m = read_numbers(rules.items(view_matrix), {1, 0, 0, 0, 1, 0, 0, 0, 1});
    node.view_matrix = {{m[0], m[1], m[2]}, {m[3], m[4], m[5]}, {m[6], m[7], m[8]}};
}

static std::vector<KHC_TE_layer_s> read_layers(const std::vector<std::string>& items) {
    static constexpr std::pair<const char*, int> states[] = {{"ON", 0}, {"OFF", 1}, {"SEL", 3}};
    std::vector<KHC_TE_layer_s> layers;
    // Items alternate between category and state. A last category without a state is dropped:
    // {"Bolts", "OFF", "Pins"} gives one setting, Bolts with 1.
    for (std::size_t i = 0; i + 1 < items.size(); i += 2) {
        // Stands for any unknown word. KHC_TE_setLayers has no layer state for this number and so
        // leaves such layers as they are.
        constexpr int other = 2;
        const auto state = std::ranges::find_if(
            states, [&](const auto& known) { return STR_compare_i(items[i + 1], known.first) == 0; });
        layers.push_back({items[i], state == std::end(states) ? other : state->second});
    }
    return layers;
}

static std::string evaluate_help(tag_t part, std::string formula) {
    // Cuts from the last semicolon on. Without one rfind gives npos, for which erase would throw;
    // the smaller of the two is then the length, and nothing is erased.
    formula.erase(std::min(formula.rfind(';'), formula.size()));
    const auto value = EXP_ask_value_of_exp_str(part, formula, QDS::EXP_generic::String);
    // The value may be of another type than text, in which case the pointer is null and the help
    // stays undefined.
    const auto* text = std::get_if<std::string>(&value);
    return text ? *text : "";
}

// Templates come from anyone: a page of the web, or a file beside the part.
static std::string need_harmless(tag_t part, const std::string& address) {
    if (address.starts_with("https://") || address.starts_with("http://")) return address;
    // What isn't a web address must be a bare file name, which is then looked for in the part's
    // own directory. "help.html" passes, but "sub/help.html" and "C:help.html" give an empty
    // address, which counts as no help.
    if (address.empty() || address.find_first_of(":/\\") != std::string::npos) return "";
    return CFI_append_delimiter(CFI_split_filespec(PART_ask_filename_of_part(part)).directory) + address;
}

static std::vector<std::string> read_parts(const Rules& rules, tag_t part, const char* root_rule, const char* rule) {
    // A list found under root_rule wins as a whole; the class's own rule is read only when that
    // list is empty, and the two are never merged.
    std::vector<std::string> names = ask_list(part, root_rule);
    if (names.empty()) return rules.unquoted(rule);
    std::ranges::transform(names, names.begin(), KHC_TE_extract_string);
    return names;
}

static void note_template_instances(const std::vector<std::string>& entries) {
    auto& known = KHC_TE__ask_template_instances();
    for (const std::string& entry : entries) {
        KHC_TE_parse_data_t items = KHC_TE_parse_child_rule(entry);
        if (items.empty()) continue;
        // Pads a short entry with empty strings, so that the five indexes below are valid, and
        // cuts a longer one.
        items.resize(5);
        // The third item is the key. An entry whose key is already listed is skipped, so the one
        // noted first stays; new keys go to the front, where KHC_TE__match_template_instances
        // meets them first.
        const auto is_same = [&](const auto& other) { return STR_compare_i(other.key, items[2]) == 0; };
        if (std::ranges::none_of(known, is_same))
            known.insert(known.begin(), {items[0], items[1], items[2], items[3], items[4]});
    }
}

static void read_switches(KHC_TE_tree_data_t& node, const Rules& rules) {
    node.all_occurrences = rules.is_on(all_occurrences);
    node.family_update = rules.is_on(family_update);
    node.quick_access = rules.is_on(quick_access);
    node.force_quick = rules.is_on(force_quick);
    node.deep_copy = rules.is_on(deep_copy);
    node.drop_position = rules.is_on(drop_position, true);
    node.auto_constrain = rules.is_on(auto_constrain, true);
    // Needs has_instances, so read_template must set that before it calls this. A part that
    // already holds an instance of its template class isn't frozen.
    node.frozen = !node.has_instances && rules.is_on(freeze);
    if (node.frozen) DUC_freeze_part(node.part);
}

static void read_template(KHC_TE_tree_data_t& node, const Rules& rules) {
    std::vector<std::string> sets = rules.unquoted(reference_sets);
    // Makes both indexes valid: with one reference set given, the second is empty.
    sets.resize(2);
    node.reference_set_after = sets[0];
    node.reference_set_while_edited = sets[1];
    // Asked before read_switches, which may freeze the part, so that the node keeps the status in
    // which the part was found.
    node.discovered_part_status = DUC_ask_part_status(node.part);
    node.has_instances = !KBL_ask_instances_of_class(node.part, node.name).empty();
    read_switches(node, rules);
    read_view(node, rules);
    node.help_label = evaluate_help(node.part, rules.formula(help_label));
    node.help_url = need_harmless(node.part, evaluate_help(node.part, rules.formula(help_url)));
    node.help_image = need_harmless(node.part, evaluate_help(node.part, rules.formula(help_image)));
    node.layers = read_layers(rules.items(layer_settings));
    note_template_instances(rules.items(template_instance));
    node.simulation_parts = read_parts(rules, node.part, root_simulation_parts, simulation_parts);
    node.motion_parts = read_parts(rules, node.part, root_motion_parts, motion_parts);
    // The title is used only where its formula starts with a quote, as a plain string does. Any
    // other formula, or none, gives the class name as label.
    node.label = rules.formula(title).starts_with('"') ? rules.text(title) : node.name;
    node.has_check = rules.has(checking_process);
}

// Returns false in every case, so that callers can return its result directly. The set is keyed by
// class alone: a class refused for one reason isn't reported again for another.
static bool refuse(const char* what, const std::string& class_name) {
    if (!session.refused.insert(class_name).second) return false;
    const std::string message = nat110(what) + (" " + class_name);
    ERROR_lprintf("\n***%s\n\n", message.c_str());
    mtErrorDialog(nat110("Template Explorer"), {message});
    return false;
}

// On success appends the class name and puts one filled node at the head of the list, where
// callers fetch it with front(). On false, neither the classes nor the list have changed.
bool KHC_TE_getTemplatesInPart(tag_t part, int order, bool, std::vector<std::string>* classes) {
    start_rules(part);
    const std::string name = ask_template_class(part);
    if (name.empty()) return false;
    if (compile(part, name)) return refuse("Failed to compile the class", name);
    const Rules rules(part, name);
    // A template class has this rule, so its absence is taken as a sign that the class didn't
    // load.
    if (!rules.has(reference_sets)) return refuse("Failed to load the template class", name);
    const KHC_TE_tree_data_t* known = KHC_TE_find_node(KHC_TE_find_node_tag(name.c_str()));
    // A class gets a second node only if the node found for it has all_occurrences set. Otherwise
    // the further component counts as an ordinary one, whose own components are still searched.
    if (known && !known->all_occurrences) return false;

    classes->push_back(name);
    KHC_TE_tree_data_t& node = *KHC_TE__create_node(KHC_TE__take_id(), KHC_TE_end::head);
    node.kind = KHC_TE_template;
    node.name = name;
    node.part = part;
    node.order = order;
    read_template(node, rules);
    return true;
}

// ---- Those of the components ----
namespace {
// Passed down the recursion. The parent and the list are borrowed, so both must outlive the search
// below them; callers keep the list in a local variable or in a node.
struct Level {
    tag_t component;                    // where the instances are
    KHC_TE_tree_data_t* parent;         // the nearest template above
    const KHC_TE_parse_data_t& listed;  // the classes that it wants below it, in this order
};
}  // namespace

// Declared ahead because this and add_instance_templates call each other while they walk down the
// assembly.
static void add_child_templates(tag_t part, const Level& level);

static void note_place(KHC_TE_tree_data_t& node, tag_t component) {
    const Transform place = OCC_ask_transform_of_occurrence(component);
    node.component_origin = place.origin;
    node.component_orientation = place.axes;
}

static KHC_TE_parse_data_t ask_template_order(tag_t part, const std::string& class_name) {
    return Rules(part, class_name).items(template_order);
}

static tag_t need_child(tag_t instance) {
    if (const tag_t child = OCC_ask_child_of_instance(instance)) return child;
    // The child may be missing merely because its file isn't loaded, so it is loaded and asked for
    // once more. If loading fails, the caller skips this instance.
    const bool loaded = PART_load(TAG_ask<QDS::OCC_instance>(instance)->GetChildFile(), nullptr, nullptr) == 0;
    return loaded ? OCC_ask_child_of_instance(instance) : NULL_TAG;
}

static void add_instance_templates(tag_t instance, const Level& level) {
    const tag_t child = need_child(instance);
    if (!child) return;
    // For a family member the rules are read from the family's template part, while the component
    // below still comes from the instance itself.
    const tag_t family = FAM_ask_template_of_member(child), part = family ? family : child;
    const tag_t component = OCC_find_child_part_occ_for_instance(level.component, instance);
    std::vector<std::string> classes;
    const bool is_template = KHC_TE_getTemplatesInPart(part, KHC_TE_unlisted, true, &classes);
    // The class may be read only after success, since the vector is empty otherwise.
    const auto place =
        is_template ? std::ranges::find(level.listed, classes.front()) : level.listed.end();  // letter case counts
    // An ordinary component, or a template not listed, is passed through: what lies below it is
    // still matched against the same parent and list. The unlisted template keeps its node with
    // KHC_TE_unlisted, but gets no parent here.
    if (place == level.listed.end()) return add_child_templates(part, {component, level.parent, level.listed});

    KHC_TE_tree_data_t& node = KHC_TE_ask_nodes().front();
    node.parent = level.parent;
    node.instance = instance;
    // Places the node behind its parent in the order of the parent's list: with a parent of order
    // 1, the third class listed gets 1 + 1 + 2 = 4.
    node.order = level.parent->order + 1 + static_cast<int>(place - level.listed.begin());
    node.family_member =
        !PART_is_family_template(child) && KRU_TE_get_part_attributes(PART_ask_filename_of_part(part)).family_member;
    note_place(node, component);
    KHC_TE_addDetailNodesToTree(node.name, node.id, KHC_TE_own_part);
    const KHC_TE_parse_data_t listed = ask_template_order(part, node.name);
    // From here on this node is the parent and its own list applies. A template that lists no
    // classes, or forces quick access, ends the search on this branch.
    if (!listed.empty() && !is_force_quick()) add_child_templates(part, {component, &node, listed});
}

static void add_placeholder(tag_t part, tag_t instance, const Level& level) {
    KHC_TE_tree_data_t& node = *KHC_TE__create_node(KHC_TE__take_id(), KHC_TE_end::head);
    node.kind = KHC_TE_placeholder;
    node.part = part;
    node.instance = instance;
    node.component = level.component;
    node.parent = level.parent;
    // Copied, because the list in level lives only as long as the search. Together with component
    // and parent it lets KHC_TE__expand_placeholders resume at this spot.
    node.child_values = level.listed;
    session.has_placeholders = true;
}

static void add_child_templates(tag_t part, const Level& level) {
    for (const tag_t instance : OCC_ask_instances_of_part(part))
        if (TAG_ask<QDS::OCC_instance>(instance)->IsSuppressed())
            add_placeholder(part, instance, level);
        else
            add_instance_templates(instance, level);
    // Simulation templates are added after those of the components, and only if the library is
    // there and quick access isn't forced.
    if (auto* simulation = is_force_quick() ? nullptr : KHC_TE__ask_cae_utils())
        simulation->AddTemplates(CONTEXT_ask_work_part(), part, level.parent->id, level.parent->order, true,
                                 level.listed);
}

void KHC_TE__discover(tag_t work_part, tag_t work_occurrence) {
    session = {};
    std::vector<std::string> classes;
    if (!KHC_TE_getTemplatesInPart(work_part, KHC_TE_root_order, true, &classes)) return;
    // Taken at once, because the templates found next go to the head and front() would then give
    // one of them.
    KHC_TE_tree_data_t& root = KHC_TE_ask_nodes().front();
    const tag_t component = work_occurrence ? work_occurrence : OCC_ask_root_of_occ_part(work_part);
    if (work_occurrence) note_place(root, work_occurrence);
    KHC_TE_addDetailNodesToTree(root.name, root.id, KHC_TE_own_part);
    const KHC_TE_parse_data_t listed = ask_template_order(work_part, root.name);
    add_child_templates(work_part, {component, &root, listed});
    // Nodes were put at the head as they were found, so the list is out of order until now.
    // ask_root in explorer.cpp relies on the root being in front.
    KHC_TE__sort_nodes();
    KHC_TE__add_connections();
}

// ---- Later ----
void KHC_TE__expand_placeholders() {
    // Clears the flag and asks for its old value in one step; the loop sets it again if a
    // component is still suppressed.
    if (!std::exchange(session.has_placeholders, false)) return;
    // The ids are collected first, since the second loop adds nodes to the list and deletes others
    // from it.
    std::vector<unsigned> placeholders;
    for (const KHC_TE_tree_data_t& node : KHC_TE_ask_nodes())
        if (node.kind == KHC_TE_placeholder) placeholders.push_back(node.id);
    for (const unsigned id : placeholders) {
        const KHC_TE_tree_data_t& node = *KHC_TE_find_node(id);
        const auto* instance = TAG_ask<QDS::OCC_instance>(node.instance);
        if (instance && instance->IsSuppressed()) {
            session.has_placeholders = true;
            continue;
        }
        // The level refers to the placeholder's own child_values, so the placeholder may be
        // deleted only after this call. If its instance no longer exists, it is just deleted.
        if (instance) add_instance_templates(node.instance, {node.component, node.parent, node.child_values});
        KHC_TE__delete_node(id);
    }
    KHC_TE__sort_nodes();
}

static tag_t find_component(const std::string& name) {
    const tag_t component = CONTEXT_ask_work_occ();
    if (!component) return NULL_TAG;
    // Looks only at the direct components of the work part, and the first with this name wins.
    for (const tag_t instance : OCC_ask_instances_of_part(CONTEXT_ask_work_part()))
        if (OM_ask_user_name(instance) == name) return OCC_find_child_part_occ_for_instance(component, instance);
    return NULL_TAG;
}

// Climbs the chain of parents. A node counts as below itself, which also keeps it from becoming
// its own parent.
static bool is_below(const KHC_TE_tree_data_t* node, const KHC_TE_tree_data_t& other) {
    while (node && node != &other) node = node->parent;
    return node;
}

void KHC_TE__match_template_instances() {
    auto& nodes = KHC_TE_ask_nodes();
    for (KHC_TE_tree_data_t& node : nodes) {
        if (node.kind != KHC_TE_template) continue;
        // Cleared first, so that each run matches afresh against the components as they are now.
        node.component = NULL_TAG;
        for (const KHC_TE_template_instance_s& entry : KHC_TE__ask_template_instances()) {
            // The first entry that yields a component settles it. Templates with all_occurrences
            // are left without one, as a single component couldn't stand for them.
            if (node.component || node.all_occurrences) break;
            if (STR_compare_i(entry.template_class, node.name) != 0) continue;
            node.component = find_component(entry.component);
            if (node.parent && node.parent->name == entry.parent_class) continue;
            // Moves the node below a template of the class that the entry names. Templates below
            // the node itself are passed over, as they would close a circle and is_below would
            // never end; if several fit, the last one wins.
            for (KHC_TE_tree_data_t& other : nodes)
                if (other.kind == KHC_TE_template && other.name == entry.parent_class && !is_below(&other, node))
                    node.parent = &other;
        }
    }
}
