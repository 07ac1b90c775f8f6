#include "occtree/editor.h"
#include "occtree/shadow.h"

using namespace QDS;
using Component = OCC_part_occurrence;

static const OM::Class<OCC_occurrence, PART_occurrence> occurrence_class{"QDS::OCC_occurrence", "QDS::OCC", 2,
                                                                         OM::abstract_class};
static const OM::Class<Component, OCC_occurrence> component_class{"QDS::OCC_part_occurrence", "QDS::OCC", 3,
                                                                  OM::ordinary | OM::on_demand};
static const OM::Class<OCC_entity_occurrence, OCC_occurrence> entity_class{"QDS::OCC_entity_occurrence", "QDS::OCC", 4,
                                                                           OM::ordinary | OM::on_demand};

// ---- Made on demand ----
static tag_t& known(const OM::Object* parent, const OM::Object* shown) {
    static auto& occurrences = *new std::unordered_map<std::uint64_t, tag_t>;
    return occurrences[std::uint64_t{OM_ask_object_tag(parent)} << 32 | shown->tag()];
}

template <class Occurrence>
Occurrence* OCC_editor::establish(PART_part* assembly, Component* parent, OM::Object* shown) {
    OM::Object* reference = PART_refer(assembly, shown);
    tag_t& tag = known(parent, reference);
    if (auto* found = TAG_ask<Occurrence>(tag)) return found;
    auto* occurrence = OM_create_object<Occurrence>();
    occurrence->SetPart(assembly);
    occurrence->m_parent = parent;
    occurrence->m_shown = reference;
    OM::made_on_demand(*occurrence);
    tag = occurrence->tag();
    return occurrence;
}

OCC_occurrence* OCC_occurrence::GetParent() const { return m_parent; }

void OCC_occurrence::loaded() {
    const bool is_root = m_shown == GetPart() && dynamic_cast<Component*>(this);
    if (!m_shown || (m_parent ? m_parent->tag() >= tag() : !is_root)) OM::Archive::refuse("an occurrence is unsound");
    constexpr int deepest = 200;  // questions recurse along the parents
    int depth = 0;
    for (const OCC_occurrence* above = m_parent; above; above = above->m_parent)
        if (++depth > deepest) OM::Archive::refuse("an assembly is too deep");
    known(m_parent, m_shown) = tag();
}

bool OCC_occurrence::outlives_undo() {
    const auto* stub = dynamic_cast<PART_stub*>(m_shown.get());
    return GetPart() && m_shown && (m_parent || m_shown == GetPart()) && !(stub && stub->IsBroken());
}

void OCC_occurrence::on_reference_deleted(Object*, OM::AttributeId, Object*, int*) { OM_delete_object(this); }

// ---- Components ----
OCC_instance* Component::GetInstance() const {
    auto* instance = dynamic_cast<OCC_instance*>(PART_resolve(m_shown));
    return instance && m_parent && instance->GetPart() == m_parent->GetPrototype() ? instance : nullptr;
}

OM::Object* Component::GetShown() const { return m_parent ? static_cast<Object*>(GetInstance()) : GetPart(); }

OM::Object* Component::GetPrototype() const {
    if (!m_parent) return GetPart();
    const OCC_instance* instance = GetInstance();
    return instance ? instance->GetChild() : nullptr;
}

Math::Transform Component::GetTransform() const {
    const OCC_instance* instance = GetInstance();
    if (!instance) return m_parent ? m_parent->GetTransform() : Math::Transform();
    Math::Transform place = instance->GetPlace();
    if (const PART_part* child = instance->GetChild())
        place.scale = PART_ask_scale(child->tag(), instance->GetPart()->tag());
    return m_parent->GetTransform()(place);
}

std::string Component::GetUserObjectName() const {
    const std::string name = ASSY_ask_name_for_part_occ(tag());
    if (!m_parent) return "all of " + name;  // a body may have the part's name
    return m_parent->m_parent ? m_parent->GetUserObjectName() + "/" + name : name;
}

std::string ASSY_ask_name_for_part_occ(tag_t component) {
    const auto* found = TAG_ask<Component>(component);
    if (!found) return "";
    if (!found->GetParent()) return found->GetPart()->GetUserObjectName();
    return found->GetInstance() ? found->GetInstance()->GetUserObjectName() : "(not loaded)";
}

// ---- Objects of components ----
OM::Object* OCC_entity_occurrence::GetPrototype() const {
    auto* member = dynamic_cast<PART_member*>(PART_resolve(m_shown));
    const bool is_sound = member && member->GetPart() == m_parent->GetPrototype() && !OCC_is_occurrence(member->tag());
    return is_sound ? member : nullptr;
}

std::string OCC_entity_occurrence::GetUserObjectName() const {
    const Object* prototype = GetPrototype();
    return m_parent->GetUserObjectName() + ": " + (prototype ? OM_ask_user_name(prototype->tag()) : "(not loaded)");
}

// ---- Asking ----
bool OCC_is_occurrence(tag_t object) { return TAG_ask<OCC_occurrence>(object); }
bool OCC_is_part_occurrence(tag_t object) { return TAG_ask<Component>(object); }
bool OCC_is_entity_occurrence(tag_t object) { return TAG_ask<OCC_entity_occurrence>(object); }

static tag_t parent_of(tag_t occurrence) {
    const auto* found = TAG_ask<OCC_occurrence>(occurrence);
    return found ? OM_ask_object_tag(found->GetParent()) : NULL_TAG;
}

tag_t OCC_ask_prototype_of_occ(tag_t occurrence) {
    const auto* found = TAG_ask<OCC_occurrence>(occurrence);
    return found ? OM_ask_object_tag(found->GetPrototype()) : NULL_TAG;
}
tag_t OCC_ask_part_occurrence(tag_t occurrence) {
    return OCC_is_part_occurrence(occurrence) ? occurrence : parent_of(occurrence);
}
tag_t OCC_ask_parent_of_part_occ(tag_t component) {
    return OCC_is_part_occurrence(component) ? parent_of(component) : NULL_TAG;
}
tag_t OCC_ask_instance_of_part_occ(tag_t component) {
    const auto* found = TAG_ask<Component>(component);
    return found ? OM_ask_object_tag(found->GetInstance()) : NULL_TAG;
}
tag_t OCC_ask_part_of_part_occ_tol(tag_t component) {
    return OCC_is_part_occurrence(component) ? OCC_ask_prototype_of_occ(component) : NULL_TAG;
}
bool OCC_is_part_of_part_occ_loaded(tag_t component) { return OCC_ask_part_of_part_occ_tol(component); }

bool OCC_is_part_occ_or_parent_suppressed(tag_t component) {
    for (const auto* step = TAG_ask<OCC_occurrence>(component); step; step = step->GetParent())
        if (const auto* instance = dynamic_cast<OCC_instance*>(step->GetShown()); instance && instance->IsSuppressed())
            return true;
    return false;
}

bool OCC_is_descendant_of_part_occ(tag_t occurrence, tag_t component) {
    for (; occurrence; occurrence = parent_of(occurrence))
        if (occurrence == component) return OCC_is_part_occurrence(component);
    return false;
}

std::string OCC_ask_full_name(tag_t occurrence) {
    return parent_of(occurrence) ? OM_ask_user_name(occurrence) : ASSY_ask_name_for_part_occ(occurrence);
}

// ---- Places ----
static OCC_displaced_scope::Displacement displacement;

OCC_displaced_scope::OCC_displaced_scope(Displacement now) : m_before(std::exchange(displacement, std::move(now))) {}
OCC_displaced_scope::OCC_displaced_scope(tag_t component)
    : OCC_displaced_scope([component, outer = displacement](tag_t below) {
          const tag_t part = PART_ask_part_of_object(below);
          if (part != OCC_ask_prototype_of_occ(component)) return outer(below);
          const auto ask_place = [&outer](tag_t seen) {
              return outer(seen)(TAG_ask<OCC_occurrence>(seen)->GetTransform());
          };
          const tag_t seen = OCC_remap_occurrence(OCC_ask_root_of_occ_part(part), component, below);
          const Math::Transform own = TAG_ask<OCC_occurrence>(below)->GetTransform();
          return ask_place(component).inverse()(ask_place(seen))(own.inverse());
      }) {}
OCC_displaced_scope::~OCC_displaced_scope() { displacement = std::move(m_before); }
bool OCC_displaced_scope::is_there() { return displacement != nullptr; }

Math::Transform OCC_ask_transform_of_occurrence(tag_t occurrence) {
    const auto* found = TAG_ask<OCC_occurrence>(occurrence);
    if (!found) return {};
    return displacement ? displacement(occurrence)(found->GetTransform()) : found->GetTransform();
}

tag_t OCC_ask_shadow_part_occ(tag_t shadow_root, tag_t component) {
    return OCC_is_descendant_of_part_occ(component, shadow_root) ? component : NULL_TAG;
}

// ---- Finding ----
tag_t OCC_ask_root_of_occ_part(tag_t part) {
    return OCC_cycle_instances_of_part(part, NULL_TAG) ? OCC_ask_whole_part(part) : NULL_TAG;
}
tag_t OCC_ask_whole_part(tag_t part) {
    auto* whole = TAG_ask<PART_part>(part);
    return whole ? OCC_editor::establish<Component>(whole, nullptr, whole)->tag() : NULL_TAG;
}
tag_t OCC_editor::find_root(const PART_part* part) {
    return OM_ask_object_tag(TAG_ask<Component>(known(nullptr, part)));
}

tag_t OCC_find_child_part_occ_for_instance(tag_t parent_component, tag_t instance) {
    return TAG_ask<OCC_instance>(instance) ? OCC_find_occurrence(parent_component, instance) : NULL_TAG;
}

tag_t OCC_find_occurrence(tag_t component, tag_t object) {
    auto* parent = TAG_ask<Component>(component);
    auto* member = TAG_ask<PART_member>(object);
    if (!parent || !member || member->GetPart() != parent->GetPrototype()) return NULL_TAG;
    if (dynamic_cast<OCC_instance*>(member))
        return OCC_editor::establish<Component>(parent->GetPart(), parent, member)->tag();
    if (!parent->GetParent()) return object;
    if (OCC_is_occurrence(object))
        return OCC_remap_occurrence(OCC_ask_whole_part(member->GetPart()->tag()), component, object);
    return OCC_editor::establish<OCC_entity_occurrence>(parent->GetPart(), parent, member)->tag();
}

tag_t OCC_remap_occurrence(tag_t from, tag_t to, tag_t occurrence) {
    if (!occurrence || occurrence == from) return occurrence ? to : NULL_TAG;
    const tag_t shown = OCC_is_part_occurrence(occurrence) ? OCC_ask_instance_of_part_occ(occurrence)
                                                           : OCC_ask_prototype_of_occ(occurrence);
    return OCC_find_occurrence(OCC_remap_occurrence(from, to, parent_of(occurrence)), shown);
}
