#include <algorithm>
#include <map>
#include <unordered_set>

#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/free_number.h"
#include "modelstore/update.h"
#include "occtree/editor.h"

using namespace QDS;

static const OM::Class<OCC_instance, DisplayableObject> instance_class{"QDS::OCC_instance", "QDS::OCC", 1};

static const ERROR_texts texts{{OCC_would_contain_itself, "An assembly cannot be a component of itself."}};

// Undo brings instances back, so nothing is taken out: whoever looks one up checks.
static auto& instances_of_part = *new std::unordered_map<tag_t, std::vector<tag_t>>;
static auto& names_in_part = *new std::multimap<std::pair<tag_t, std::string>, tag_t>;

PART_part* OCC_instance::GetChild() const { return m_child ? static_cast<PART_part*>(m_child->GetTarget()) : nullptr; }

void OCC_instance::loaded() {
    if (!m_child || !m_child->IsForPart() || !m_place->is_sound()) OM::Archive::refuse("a component is unsound");
    instances_of_part[GetPart()->tag()].push_back(tag());
    names_in_part.emplace(std::pair(GetPart()->tag(), GetName()), tag());
}

// ---- Adding and changing ----
static bool is_taken(tag_t parent, const std::string& name) {
    const auto [first, end] = names_in_part.equal_range({parent, name});
    return std::any_of(first, end, [&](const auto& entry) { return OM_ask_user_name(entry.second) == name; });
}

static std::string free_name(tag_t parent, tag_t child) {
    std::string stem = PART_name_for_display(child);
    stem.erase(std::min(stem.find('/'), stem.size()));  // a revision: between components, "/" leads a level down
    std::ranges::transform(stem, stem.begin(), [](unsigned char letter) { return std::toupper(letter); });
    const auto numbered = [&](int number) { return number == 1 ? stem : stem + " " + std::to_string(number); };
    return numbered(find_free_number(1, [&](int number) { return is_taken(parent, numbered(number)); }));
}

OCC_instance* OCC_editor::create(PART_part* parent, PART_part* child) {
    PART_stub* stub = PART_stub::For(parent, child);
    auto* instance = OM_create_object<OCC_instance>();
    instance->InitDisplayable(parent);
    instance->m_child = stub;
    instances_of_part[parent->tag()].push_back(instance->tag());
    return instance;
}

int OCC_add_instance(tag_t parent, tag_t child, const Math::Transform& place, std::string name, tag_t* added) {
    auto *parent_part = TAG_ask<PART_part>(parent), *child_part = TAG_ask<PART_part>(child);
    if (!parent_part || !child_part) ERROR_internal("instance", __LINE__, "a component needs two parts");
    if (OCC_is_descendant(parent, child)) return OCC_would_contain_itself;
    if (name.empty()) name = free_name(parent, child);
    const tag_t instance = OCC_editor::create(parent_part, child_part)->tag();
    OCC_set_name(instance, name);
    OCC_set_place(instance, place);
    if (added) *added = instance;
    return 0;
}

void OCC_set_name(tag_t component, const std::string& name) {
    auto* instance = PART_ask_shown<OCC_instance>(component);
    if (!instance) return;
    instance->SetName(name);
    names_in_part.emplace(std::pair(instance->GetPart()->tag(), name), instance->tag());
}

void OCC_set_place(tag_t component, const Math::Transform& place) {
    if (!ERROR_check(place.is_sound(), "instance", "place.is_sound()")) return;
    auto* instance = PART_ask_shown<OCC_instance>(component);
    if (!instance) return;
    OCC_editor::place(instance) = {place.origin, place.axes};
    UPDATE_log_entity_to_update(instance->tag(), UPDATE_geometry_change);
}

int OCC_substitute_component(tag_t component, tag_t part) {
    auto* instance = PART_ask_shown<OCC_instance>(component);
    auto* child = TAG_ask<PART_part>(part);
    if (!instance || !child) ERROR_internal("instance", __LINE__, "a component needs two parts");
    if (OCC_is_descendant(instance->GetPart()->tag(), part)) return OCC_would_contain_itself;
    OCC_editor::child(instance) = PART_stub::For(instance->GetPart(), child);
    UPDATE_log_entity_to_update(instance->tag(), UPDATE_geometry_change);
    return 0;
}

static void set_suppressed(tag_t component, bool suppressed) {
    if (auto* instance = PART_ask_shown<OCC_instance>(component); instance && instance->IsSuppressed() != suppressed) {
        OCC_editor::suppressed(instance) = suppressed;
        UPDATE_log_entity_to_update(instance->tag(), UPDATE_suppression_change);
    }
    if (OCC_is_part_occ_or_parent_suppressed(CONTEXT_ask_work_occ())) CONTEXT_leave(CONTEXT_ask_work_occ());
}
void OCC_suppress_component(tag_t component) { set_suppressed(component, true); }
void OCC_unsuppress_component(tag_t component) { set_suppressed(component, false); }

// ---- Downwards ----
std::vector<tag_t> OCC_ask_instances_of_part(tag_t parent) {
    std::vector<tag_t> instances;
    if (const auto found = instances_of_part.find(parent); found != instances_of_part.end())
        std::ranges::copy_if(found->second, back_inserter(instances), TAG_ask_pointer_of_tag);
    return instances;
}

tag_t OCC_cycle_instances_of_part(tag_t parent, tag_t previous) {
    const auto found = instances_of_part.find(parent);
    if (found == instances_of_part.end()) return NULL_TAG;
    const std::vector<tag_t>& all = found->second;
    const auto next = std::find_if(std::ranges::upper_bound(all, previous), all.end(), TAG_ask_pointer_of_tag);
    return next == all.end() ? NULL_TAG : *next;
}

tag_t OCC_ask_child_of_instance(tag_t instance) {
    const auto* found = TAG_ask<OCC_instance>(instance);
    return found ? OM_ask_object_tag(found->GetChild()) : NULL_TAG;
}

static void collect_parts(tag_t part, std::unordered_set<tag_t>& seen, std::vector<tag_t>& parts) {
    if (!part || !seen.insert(part).second) return;
    for (const tag_t instance : OCC_ask_instances_of_part(part))
        collect_parts(OCC_ask_child_of_instance(instance), seen, parts);
    parts.push_back(part);
}
std::vector<tag_t> OCC_ask_parts_in_assembly(tag_t top) {
    std::unordered_set<tag_t> seen;
    std::vector<tag_t> parts;
    if (TAG_ask<PART_part>(top)) collect_parts(top, seen, parts);
    return parts;
}

// ---- Upwards ----
std::vector<OCC_instance*> QDS::OCC_ask_uses_of_part(const PART_part* part) {
    std::vector<OCC_instance*> uses;
    for (const PART_stub* stub : PART_stub::Of(part))
        std::ranges::copy(OM_ask_referrers<OCC_instance>(stub, "child"), back_inserter(uses));
    return uses;
}

static bool has_instance(const PART_stub* stub) {
    for (const OM::Link* link = stub->links(); link; link = link->next())
        if (const OM::Object& holder = link->holder->owner();
            typeid(holder) == typeid(OCC_instance) && !holder.is_being_deleted())
            return true;
    return false;
}

std::vector<tag_t> OCC_ask_parents_of_part(tag_t part) {
    std::vector<tag_t> parents;
    if (const auto* child = TAG_ask<PART_part>(part))
        for (const PART_stub* stub : PART_stub::Of(child))
            if (has_instance(stub) && !std::ranges::count(parents, stub->GetPart()->tag()))
                parents.push_back(stub->GetPart()->tag());
    return parents;
}

std::vector<tag_t> OCC_ask_assemblies_above(tag_t part) {
    std::unordered_set<tag_t> seen{part};
    std::vector<tag_t> above{part};
    for (std::size_t i = 0; i < above.size(); ++i)
        for (const tag_t parent : OCC_ask_parents_of_part(above[i]))
            if (seen.insert(parent).second) above.push_back(parent);
    above.erase(above.begin());
    return above;
}

bool OCC_is_descendant(tag_t part, tag_t assembly) {
    std::unordered_set<tag_t> seen{part};
    for (std::vector<tag_t> waiting{part}; part && !waiting.empty();) {
        const tag_t next = waiting.back();
        waiting.pop_back();
        if (next == assembly) return true;
        for (const tag_t parent : OCC_ask_parents_of_part(next))
            if (seen.insert(parent).second) waiting.push_back(parent);
    }
    return false;
}
