#include "application/assembly/components.h"

#include <algorithm>

#include "application/console/object_names.h"
#include "application/console/shapes.h"
#include "corebase/text.h"
#include "modelstore/behind.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;

static void for_all_components(const std::function<void(tag_t)>& visit) {
    const tag_t root = OCC_ask_root_of_occ_part(CONTEXT_ask_root_part());
    const auto below_root = [&](tag_t component) {
        if (component != root) visit(component);
        return !OCC_is_part_occ_or_parent_suppressed(component);
    };
    OCC_apply_to_part_occ_tree(root, below_root, OCC_with_suppressed);
}

// ---- Names ----
// Only a component that the user speaks of has its objects named, since each name makes an occurrence.
static void name_components(UI_names<tag_t>& names, const std::string& said) {
    const std::string folded = UI_fold(said);
    for_all_components([&](tag_t component) {
        const std::string name = OCC_ask_full_name(component);
        names.add(name, component, 2);  // the work part's own objects come first
        if (folded.find(UI_fold(name) + ":") == std::string::npos || OCC_is_part_occ_or_parent_suppressed(component))
            return;
        for (const RM_entity* entity : RM_ask_entities_of_part(OCC_ask_prototype_of_occ(component)))
            names.add(name + ": " + entity->GetUserObjectName(), OCC_find_occurrence(component, entity->tag()));
    });
}
static const ObjectNames components{name_components};
// Where the whole part can be picked, its name means that, whatever else bears it.
static const ObjectNames whole_part{[](UI_names<tag_t>& names) {
    const QDUI_selection_s* selection = SEL_ask_current_selection_context();
    if (!selection || !selection->takes_whole_part) return;
    const tag_t part = CONTEXT_ask_root_part(), whole = OCC_ask_whole_part(part);
    names.add(OM_ask_user_name(part), whole, -1);
    names.add(OM_ask_user_name(whole), whole, -1);
}};

// ---- Lists ----
static void print(tag_t object, const std::string& remarks = "") {
    UI_print("  " + OM_ask_user_name(object) + remarks + (PSCM_is_on_list(object) ? " *" : ""));
}

static std::string describe(tag_t component) {
    const auto* instance = PART_ask_shown<OCC_instance>(component);
    const tag_t part = OCC_ask_prototype_of_occ(component);
    std::string text = part ? PART_name_for_display(part) : PART_get_leaf(instance->GetChildFile());
    const std::pair<bool, const char*> remarks[] = {{part && PART_ask_units(part) == PART_english, "inches"},
                                                    {!part, "not loaded"},
                                                    {PART_is_partially_loaded(part), "partly loaded"},
                                                    {DUC_is_behind(part), "out of date"},
                                                    {instance->IsSuppressed(), "suppressed"},
                                                    {ES_is_blanked(component), "blanked"},
                                                    {component == CONTEXT_ask_work_occ(), "work part"}};
    for (const auto& [holds, remark] : remarks)
        if (holds) text += std::string(", ") + remark;
    return "  (" + text + ")";
}

void print_components() {
    for_all_components([](tag_t component) { print(component, describe(component)); });
}

bool print_occurrences(tag_t owner) {
    if (!OCC_is_occurrence(owner)) return false;
    const tag_t prototype = OCC_ask_prototype_of_occ(owner);
    std::vector<RM_entity*> entities;
    if (OCC_is_part_occurrence(owner)) {
        for (const tag_t child : OCC_ask_children_of_part_occ(owner, OCC_with_suppressed))
            print(child, describe(child));
        std::ranges::remove_copy_if(RM_ask_entities_of_part(prototype), back_inserter(entities), &RM_entity::GetWhole);
    } else {
        entities = RM_ask_entities_of_body(prototype);
        if (auto* piece = TAG_ask<RM_entity>(prototype); piece && entities.empty()) entities = {piece};
        std::ranges::sort(entities, UStringAlphanumericCollation(), &RM_entity::GetUserObjectName);
        std::ranges::stable_sort(entities, {}, &RM_entity::GetSubtype);
    }
    for (const RM_entity* entity : entities) {
        const tag_t occurrence = OCC_find_occurrence(OCC_ask_part_occurrence(owner), entity->tag());
        std::string remarks = describe_shape(occurrence);
        if (ES_is_blanked(occurrence)) remarks += remarks.empty() ? "blanked" : ", blanked";
        print(occurrence, remarks.empty() ? "" : "  (" + remarks + ")");
    }
    return true;
}
