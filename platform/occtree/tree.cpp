#include <algorithm>
#include <set>

#include "corebase/om_cast.h"
#include "modelstore/members.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "occtree/editor.h"

using namespace QDS;

// ---- Downwards ----
// Files that were renamed behind our back can make an assembly its own component. The walk ends there.
static tag_t part_to_enter(tag_t component) {
    const tag_t part = OCC_ask_part_of_part_occ_tol(component);
    for (tag_t above = OCC_ask_parent_of_part_occ(component); above; above = OCC_ask_parent_of_part_occ(above))
        if (OCC_ask_part_of_part_occ_tol(above) == part) return NULL_TAG;
    return part;
}

static bool is_wanted(tag_t instance, int traversal) {
    return traversal == OCC_with_suppressed || !TAG_ask<OCC_instance>(instance)->IsSuppressed();
}

std::vector<tag_t> OCC_ask_children_of_part_occ(tag_t component, int traversal) {
    std::vector<tag_t> children;
    for (const tag_t instance : OCC_ask_instances_of_part(part_to_enter(component)))
        if (is_wanted(instance, traversal)) children.push_back(OCC_find_occurrence(component, instance));
    return children;
}

tag_t OCC_cycle_children_of_part_occ(tag_t component, tag_t previous, int traversal) {
    const tag_t part = part_to_enter(component);
    tag_t instance = OCC_ask_instance_of_part_occ(previous);
    do instance = OCC_cycle_instances_of_part(part, instance);
    while (instance && !is_wanted(instance, traversal));
    return OCC_find_occurrence(component, instance);
}

void OCC_apply_to_part_occ_tree(tag_t component, const std::function<bool(tag_t)>& visit, int traversal) {
    if (!OCC_is_part_occurrence(component) || !visit(component)) return;
    for (const tag_t child : OCC_ask_children_of_part_occ(component, traversal))
        OCC_apply_to_part_occ_tree(child, visit, traversal);
}

std::vector<tag_t> OCC_ask_bodies_of_part_occ(tag_t component) {
    std::vector<tag_t> bodies;
    OCC_apply_to_part_occ_tree(component, [&](tag_t below) {
        for (const RM_entity* entity : RM_ask_entities_of_part(OCC_ask_prototype_of_occ(below)))
            if (entity->GetType() == RM_solid && !entity->GetWhole())
                bodies.push_back(OCC_find_occurrence(below, entity->tag()));
        return true;
    });
    return bodies;
}

// ---- From a part up to the assembly ----
// The path is the instances that lead down to the part that is sought, the lowest first. False once the visitor has
// had enough.
static bool visit_uses(const PART_part* part, tag_t assembly, std::vector<const OCC_instance*>& path,
                       const std::function<bool(tag_t)>& visit) {
    if (part->tag() == assembly) {
        tag_t component = OCC_ask_root_of_occ_part(assembly);
        for (auto step = path.rbegin(); step != path.rend(); ++step)
            component = OCC_find_occurrence(component, (*step)->tag());
        return !component || visit(component);
    }
    if (std::ranges::count(path, part, &OCC_instance::GetChild)) return true;
    for (const OCC_instance* use : OCC_ask_uses_of_part(part)) {
        path.push_back(use);
        if (!visit_uses(use->GetPart(), assembly, path, visit)) return false;
        path.pop_back();
    }
    return true;
}

static void visit_uses(tag_t part, tag_t assembly, const std::function<bool(tag_t)>& visit) {
    std::vector<const OCC_instance*> path;
    if (const auto* found = TAG_ask<PART_part>(part)) visit_uses(found, assembly, path, visit);
}

std::vector<tag_t> OCC_ask_occs_of_part_in_assy(tag_t part, tag_t assembly) {
    std::vector<tag_t> components;
    visit_uses(part, assembly, [&](tag_t component) {
        components.push_back(component);
        return true;
    });
    // Whoever needs any one takes the first.
    std::ranges::stable_partition(components, std::not_fn(OCC_is_part_occ_or_parent_suppressed));
    return components;
}

std::vector<tag_t> OCC_ask_occs_of_entity_in_part(tag_t object, tag_t assembly) {
    std::vector<tag_t> occurrences = OCC_ask_occs_of_part_in_assy(PART_ask_part_of_object(object), assembly);
    for (tag_t& occurrence : occurrences) occurrence = OCC_find_occurrence(occurrence, object);
    std::erase_if(occurrences, [](tag_t found) { return !OCC_is_occurrence(found); });
    return occurrences;
}

std::vector<tag_t> OCC_ask_part_occs_of_instance_in_part(tag_t instance, tag_t assembly) {
    return TAG_ask<OCC_instance>(instance) ? OCC_ask_occs_of_entity_in_part(instance, assembly) : std::vector<tag_t>();
}

static tag_t first_component(tag_t part, tag_t assembly) {
    tag_t first = NULL_TAG;
    visit_uses(part, assembly, [&](tag_t component) {
        if (!OCC_is_part_occ_or_parent_suppressed(component)) first = component;
        return !first;
    });
    return first;
}

// ---- A component changes with the bodies and the components in it ----
static void report_occurrences(const OM::Object& shown) {
    for (const OM::Link* link = shown.links(); link; link = link->next()) {
        OM::Object& holder = link->holder->owner();
        if (holder.is_being_deleted()) continue;
        if (typeid(holder) == typeid(PART_stub)) report_occurrences(holder);
        if (typeid(holder) == typeid(OCC_part_occurrence)) UPDATE_log_entity_to_update(holder.tag(), UPDATE_any_change);
    }
}

static bool is_content(const DisplayableObject& object) {
    return object.GetType() == RM_component || object.GetType() == RM_solid;
}
static void report_root(const PART_part* part) {
    if (const tag_t root = OCC_editor::find_root(part)) UPDATE_log_entity_to_update(root, UPDATE_any_change);
}
static void follow_loss(const PART_member* member) {
    const PART_part* part = member->GetPart();
    const auto* object = OM_cast<DisplayableObject>(member);
    if (!part || part->is_being_deleted() || !object || object->GetWhole() || !is_content(*object)) return;
    report_root(part);
    if (!OCC_ask_parents_of_part(part->tag()).empty())  // else the update would ask all members for nothing
        UPDATE_log_entity_to_update(part->tag(), UPDATE_geometry_change);
}

static int follow_contents(const std::vector<tag_t>& changed) {
    std::set<const PART_part*> reached;
    std::vector<const PART_part*> waiting;
    const auto reach = [&](const PART_part* part) {
        if (!part || !reached.insert(part).second) return;
        waiting.push_back(part);
        report_root(part);
    };
    const auto pass_on = [&](const OCC_instance* use) {
        report_occurrences(*use);
        reach(use->GetPart());
    };
    for (const tag_t tag : changed)
        if (const auto* object = OM_cast_tag<DisplayableObject>(tag); object && is_content(*object))
            reach(object->GetPart());
    for (const tag_t tag : changed)  // a part has lost some
        if (UPDATE_ask_changed_flags(tag).ToInt() & UPDATE_geometry_change) reach(TAG_ask<PART_part>(tag));
    for (const tag_t tag : changed)  // a part has been opened or closed
        if (const auto* stub = OM_cast_tag<PART_stub>(tag))
            for (const OCC_instance* use : OM_ask_referrers<OCC_instance>(stub, "child")) pass_on(use);
    while (!waiting.empty()) {
        const PART_part* part = waiting.back();
        waiting.pop_back();
        for (const OCC_instance* use : OCC_ask_uses_of_part(part)) pass_on(use);
    }
    return 0;
}

[[maybe_unused]] static const bool registered = [] {
    UPDATE_register_evaluator(UPDATE_links, follow_contents);
    PART_when_member_goes().add(follow_loss);
    CONTEXT_register_component_finder(first_component);
    return true;
}();
