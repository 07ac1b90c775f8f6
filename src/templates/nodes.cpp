/*
 * Keeps the nodes of the template tree and the template instances in two containers that live as
 * long as the process. Lookups share one search that takes the first match in list order and gives
 * it as a pointer, or as an id with 0 for none. The nodes lie in a std::list, so adding and
 * sorting leave pointers to them valid, while deleting a node or freeing the tree ends them.
 * Relations are stored as ids on both nodes they join.
 */
#include <algorithm>

#include "corebase/text.h"
#include "internal.h"
#include "qdutilsint/templates/simulation.h"

std::list<KHC_TE_tree_data_t>& KHC_TE_ask_nodes() {
    // Allocated once and not destroyed, so the reference stays usable while other statics are torn
    // down at exit.
    static auto& nodes = *new std::list<KHC_TE_tree_data_t>;
    return nodes;
}
std::vector<KHC_TE_template_instance_s>& KHC_TE__ask_template_instances() {
    static auto& entries = *new std::vector<KHC_TE_template_instance_s>;
    return entries;
}

static bool is_same(const std::string& a, const std::string& b) { return STR_compare_i(a, b) == 0; }

template <class Suits> static KHC_TE_tree_data_t* find(Suits suits) {
    const auto found = std::ranges::find_if(KHC_TE_ask_nodes(), suits);
    return found == KHC_TE_ask_nodes().end() ? nullptr : &*found;
}
static unsigned id_of(const KHC_TE_tree_data_t* node) { return node ? node->id : 0; }

KHC_TE_tree_data_t* KHC_TE_find_node(unsigned id) {
    return find([&](const auto& node) { return node.id == id; });
}
KHC_TE_tree_data_t* KHC_TE_find_node_from_part(tag_t part) {
    // A placeholder with the same part is passed over, and the search goes on to the next node.
    return find([&](const auto& node) { return node.part == part && node.kind != KHC_TE_placeholder; });
}
unsigned KHC_TE_find_node_tag(const char* class_name) {
    return id_of(
        find([&](const auto& node) { return node.kind == KHC_TE_template && is_same(node.name, class_name); }));
}
unsigned KHC_TE__find_attribute_node(const std::string& class_name, const std::string& object_name) {
    return id_of(find([&](const auto& node) {
        // The parent is tested first because a node may have none, and its name is read right
        // after.
        return node.kind == KHC_TE_attribute && node.parent && is_same(node.parent->name, class_name) &&
               is_same(node.object_name, object_name);
    }));
}

// ---- Changing the list ----
KHC_TE_tree_data_t* KHC_TE__create_node(unsigned id, KHC_TE_end end) {
    auto& nodes = KHC_TE_ask_nodes();
    // The end matters to lookups, since the first match wins: a node put at the head hides a later
    // one that matches too.
    KHC_TE_tree_data_t& node = end == KHC_TE_end::head ? nodes.emplace_front() : nodes.emplace_back();
    node.id = id;
    return &node;
}

void KHC_TE__delete_node(unsigned id) {
    KHC_TE_ask_nodes().remove_if([&](const auto& node) { return node.id == id; });
}

void KHC_TE__sort_nodes() {
    // std::list sorts stably, so nodes of equal order keep their sequence.
    KHC_TE_ask_nodes().sort([](const auto& a, const auto& b) { return a.order < b.order; });
}

KHC_TE_status_t KHC_TE_free_node_tree() {
    // Has to be asked before the list is cleared. If there were such nodes, the caller gets a
    // status of its own and TidyUp isn't called here.
    const bool had_simulation_nodes =
        find([](const auto& node) { return node.part_kind == KHC_TE_simulation_part; }) != nullptr;
    KHC_TE_ask_nodes().clear();
    KHC_TE__ask_template_instances().clear();
    if (had_simulation_nodes) return KHC_TE_had_simulation_nodes;
    auto* simulation = KHC_TE__ask_cae_utils();
    return simulation ? static_cast<KHC_TE_status_t>(simulation->TidyUp()) : KHC_TE_done;
}

// ---- Relations ----
void KHC_TE__add_relation(unsigned from, unsigned to) {
    // Each end is recorded by itself: if one id is unknown, the other node still gets its entry.
    // Repeated calls add repeated entries.
    if (auto* source = KHC_TE_find_node(from)) source->outgoing.push_back(to);
    if (auto* target = KHC_TE_find_node(to)) target->incoming.push_back(from);
}

void KHC_TE_ask_relations(unsigned id, int* outgoing_count, const unsigned** outgoing, int* incoming_count,
                          const unsigned** incoming) {
    // Stands in for an unknown id, so that both counts come out as 0. Otherwise the pointers lead
    // into the node's own vectors and hold until its relations change or it is deleted.
    static const KHC_TE_tree_data_t none;
    const KHC_TE_tree_data_t* found = KHC_TE_find_node(id);
    const KHC_TE_tree_data_t& node = found ? *found : none;
    *outgoing_count = static_cast<int>(node.outgoing.size());
    *outgoing = node.outgoing.data();
    *incoming_count = static_cast<int>(node.incoming.size());
    *incoming = node.incoming.data();
}
