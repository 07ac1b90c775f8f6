#include "application/assembly/components.h"

#include <algorithm>

#include "application/console/object_names.h"
#include "application/console/shapes.h"
#include "corebase/text.h"
#include "featurecore/frec.h"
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
static bool is_spoken_of(tag_t component, const std::string& folded) {
    return folded.find(UI_fold(OCC_ask_full_name(component)) + ":") != folded.npos &&
           !OCC_is_part_occ_or_parent_suppressed(component);
}
static void name_components(UI_names<tag_t>& names, const std::string& said) {
    const std::string folded = UI_fold(said);
    for_all_components([&](tag_t component) {
        const std::string name = OCC_ask_full_name(component);
        names.add(name, component, 2);  // the work part's own objects come first
        if (!is_spoken_of(component, folded)) return;
        for (const RM_entity* entity : RM_ask_entities_of_part(OCC_ask_prototype_of_occ(component)))
            names.add(name + ": " + entity->GetUserObjectName(), OCC_find_occurrence(component, entity->tag()));
    });
}
static const ObjectNames components{name_components};

std::optional<UI_names<ComponentFeature>::Found> match_component_feature(const UI_words& words, std::size_t from) {
    UI_names<ComponentFeature> names("feature");
    const std::string folded = UI_fold(words.all());
    for_all_components([&](tag_t component) {
        if (!is_spoken_of(component, folded)) return;
        for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(OCC_ask_prototype_of_occ(component)))
            names.add(OCC_ask_full_name(component) + ": " + feature->GetUserObjectName(), {component, feature->tag()});
    });
    return names.match(words, from);
}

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

static void print_shown(tag_t component, const std::vector<RM_entity*>& entities) {
    for (const RM_entity* entity : entities) {
        const tag_t occurrence = OCC_find_occurrence(component, entity->tag());
        std::string remarks = describe_shape(occurrence);
        if (ES_is_blanked(occurrence)) remarks += remarks.empty() ? "blanked" : ", blanked";
        print(occurrence, remarks.empty() ? "" : "  (" + remarks + ")");
    }
}
static std::vector<RM_entity*> sort(std::vector<RM_entity*> entities) {
    std::ranges::sort(entities, UStringAlphanumericCollation(), &RM_entity::GetUserObjectName);
    std::ranges::stable_sort(entities, {}, &RM_entity::GetSubtype);
    return entities;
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
        entities = sort(RM_ask_entities_of_body(prototype));
        if (auto* piece = TAG_ask<RM_entity>(prototype); piece && entities.empty()) entities = {piece};
    }
    print_shown(OCC_ask_part_occurrence(owner), entities);
    return true;
}
void print_occurrences(const ComponentFeature& owner) {
    const std::vector<RM_entity*> entities = sort(RM_ask_entities_of_feature(owner.feature));
    print_shown(owner.component, entities);
    if (entities.empty())
        UI_print("  " + OCC_ask_full_name(owner.component) + ": " + OM_ask_user_name(owner.feature) +
                 ": no geometry of its own");
}
