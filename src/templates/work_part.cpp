#include "qdutilsint/templates/work_part.h"

#include "internal.h"
#include "occtree/occ.h"
#include "scriptrec/part.h"
#include "widgetry/selection/pscm.h"

KHC_TE_original_s& KHC_TE__ask_original() {
    static KHC_TE_original_s original;
    return original;
}
void KHC_TE__remember_original() { KHC_TE__ask_original() = {CONTEXT_ask_work_part(), CONTEXT_ask_work_occ()}; }

static void set_component(tag_t component) {
    JAM_log_failure(OrvaneOpen::PartCollection.SetWorkComponent.journalled(component));
}

void KHC_TE_setWorkPart(tag_t part, tag_t component) {
    if (component) return set_component(component);
    const std::vector<tag_t> components = OCC_ask_occs_of_part_in_assy(part, CONTEXT_ask_root_part());
    if (!components.empty()) return set_component(components.front());
    CONTEXT_set_work_part(part);
}

void KHC_TE_set_work_part_back() {
    const auto [part, component] = std::exchange(KHC_TE__ask_original(), {});
    if (!part) return;
    if (CONTEXT_ask_work_occ() != component) set_component(component);
    if (CONTEXT_ask_work_part() != part) CONTEXT_set_work_part(part);
}

static std::vector<tag_t> ask_picked_components() {
    std::vector<tag_t> picked = SEL_PSCM_ask_tags_in_persistent_list();
    std::erase_if(picked, [](tag_t object) { return !OCC_is_part_occurrence(object); });
    return picked;
}

bool KHC_TE_set_work_part_for_ant_selection(tag_t component) {
    const std::vector<tag_t> picked = ask_picked_components();
    if (!component && picked.size() == 1) component = picked.front();
    if (!component) return false;
    for (const tag_t object : picked) PSCM_tag_deselected(object);
    KHC_TE__remember_original();
    if (CONTEXT_ask_work_occ() != component) CONTEXT_set_work_occ(component);
    return true;
}

void KHC_TE_set_work_part_to_child(tag_t component) { set_component(component); }

void KHC_TE_set_work_part_to_parent(tag_t component) {
    const auto [part, original] = KHC_TE__ask_original();
    CONTEXT_set_work_part(part);
    if (original && original != component) CONTEXT_set_work_occ(original);
}

void KHC_TE_set_work_part_to_parent_with_ja(tag_t component) {
    if (const tag_t original = KHC_TE__ask_original().component; original != component) set_component(original);
}
