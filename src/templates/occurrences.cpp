// Where templates are in the displayed part.
#include "corebase/sm.h"
#include "occtree/occ.h"
#include "qdutilsint/templates/tree.h"

static tag_t ask_part(tag_t object) {
    return OCC_is_part_occurrence(object) ? OCC_ask_prototype_of_occ(object) : object;
}

void KHC_TE_find_best_occurrence(tag_t root, tag_t part, tag_t* occurrence, tag_t* parent) {
    *occurrence = *parent = NULL_TAG;
    // The first candidate that isn't suppressed is taken in any case, and a later one replaces it
    // if it suits better. With a work occurrence W and candidates A below R, B below W and C below
    // R, A is taken, B replaces it and C is skipped. Without one, the choice moves on to
    // candidates whose parent lies deeper.
    const tag_t work = CONTEXT_ask_work_occ();
    for (const tag_t candidate : OCC_ask_occs_of_part_in_assy(ask_part(part), ask_part(root))) {
        if (OCC_is_part_occ_or_parent_suppressed(candidate)) continue;
        const tag_t around = OCC_ask_parent_of_part_occ(candidate);
        const bool is_deeper = around != *parent && OCC_is_descendant_of_part_occ(around, *parent);
        const bool suits = work ? work == candidate || work == around : is_deeper;
        if (*occurrence && !suits) continue;
        *occurrence = candidate;
        *parent = around;
    }
}

static std::vector<tag_t> find_occurrences(const KHC_TE_tree_data_t& node) {
    if (node.kind != KHC_TE_template || !node.part) return {};
    // The node's own component answers at once, unless all occurrences are wanted. Both searches
    // below need the node to have an instance.
    if (node.component && !node.all_occurrences) return {node.component};
    if (!node.instance) return {};
    if (node.all_occurrences) return OCC_ask_occs_of_part_in_assy(node.part, CONTEXT_ask_root_part());
    tag_t best = NULL_TAG, parent = NULL_TAG;
    KHC_TE_find_best_occurrence(CONTEXT_ask_root_part(), node.part, &best, &parent);
    return best ? std::vector{best} : std::vector<tag_t>();
}

void KHC_TE_getHighlightObject(unsigned id, int* count, tag_t** occurrences) {
    const KHC_TE_tree_data_t* node = KHC_TE_find_node(id);
    const std::vector<tag_t> found = node ? find_occurrences(*node) : std::vector<tag_t>();
    *count = static_cast<int>(found.size());
    *occurrences = found.empty() ? nullptr : SM_alloc_array<tag_t>(found.size());
    // With nothing found, this copies an empty range and doesn't touch the null pointer. Otherwise
    // the array is the caller's, as no pointer to it is kept here.
    std::ranges::copy(found, *occurrences);
}
