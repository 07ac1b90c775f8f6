// Assemblies: the instances that a part stores, and their occurrences in an assembly.
//
// Occurrences belong to the assembly at the top, and are made when they are first asked for. Their tags last as long as
// what they show does, through undo and through closing and opening a component. A part is its own "occurrence part".
// Every function answers none, false or nothing for a tag of another kind.
#pragma once
#include <functional>

#include "modelstore/displayable.h"
#include "modelstore/stub.h"

namespace QDS {

// A part as a component of its parent.
class OCC_instance final : public DisplayableObject {
public:
    std::string GetUserObjectName() const override { return GetName(); }
    RM_kind_s GetEntityKind() const override { return {RM_component}; }
    PART_part* GetChild() const;  // null while it is not loaded
    std::string GetChildFile() const { return m_child ? m_child->GetFile() : ""; }
    const Math::Transform& GetPlace() const { return m_place; }  // rigid, in the parent's unit
    bool IsSuppressed() const { return m_suppressed; }
    const std::string& GetReferenceSet() const { return m_reference_set; }  // see occtree/reference_set.h

private:
    friend struct OCC_editor;
    void loaded() override;
    OM::Ref<PART_stub> m_child{1, "child"};
    OM::Value<Math::Transform> m_place{3, "place"};
    OM::Value<bool> m_suppressed{4, "suppressed"};
    OM::String m_reference_set{5, "reference_set"};
};

class OCC_part_occurrence;

class OCC_occurrence : public PART_occurrence {
public:
    OCC_occurrence* GetParent() const override;

protected:
    friend struct OCC_editor;
    void loaded() override;
    bool outlives_undo() override;
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override;
    OM::Ref<OCC_part_occurrence> m_parent{1, "parent"};
    OM::Ref<Object> m_shown{2, "prototype"};  // an instance or an object, by PART_refer; the assembly for the root
};

// A component, or the root of an assembly. Its prototype is a part.
class OCC_part_occurrence final : public OCC_occurrence {
public:
    std::string GetUserObjectName() const override;  // the path from the root: "AXLE/WHEEL 2"
    Object* GetPrototype() const override;
    Math::Transform GetTransform() const override;
    OCC_instance* GetInstance() const;  // null for the root, and while its parent is not loaded
    Object* GetShown() const override;

    // Facts of the session, for applications that have such components.
    bool IsTemporary() const { return facts.temporary; }
    bool IsPrimaryDesignOccurrence() const { return facts.primary_design; }
    struct {
        bool temporary = false, primary_design = false, lightweight = false, shadow = false;
    } facts;

private:
    void cascade_destroy() override { CONTEXT_leave(tag()); }
};

// An object of a component.
class OCC_entity_occurrence final : public OCC_occurrence {
public:
    std::string GetUserObjectName() const override;  // "AXLE/WHEEL 2: Extrude(3) top"
    Object* GetPrototype() const override;
    Object* GetShown() const override { return GetPrototype(); }
    Math::Transform GetTransform() const override { return m_parent->GetTransform(); }
};

}  // namespace QDS

// ---- Instances ----
constexpr int OCC_would_contain_itself = 720050;

// Without a name it gets that of its part in capitals, with a number from the second on. 0, or an error code.
[[nodiscard]] int OCC_add_instance(tag_t parent, tag_t child, const QDS::Math::Transform& place, std::string name = "",
                                   tag_t* instance = nullptr);
// These take an instance or one of its occurrences. Deleting an instance deletes its occurrences.
void OCC_set_name(tag_t component, const std::string& name);
void OCC_set_place(tag_t component, const QDS::Math::Transform& place);
// Shows another part in its place; what the assembly has of the former one's objects is not loaded then.
[[nodiscard]] int OCC_substitute_component(tag_t component, tag_t part);  // 0, or an error code
void OCC_suppress_component(tag_t component);
void OCC_unsuppress_component(tag_t component);

std::vector<tag_t> OCC_ask_instances_of_part(tag_t parent);  // the oldest first
tag_t OCC_cycle_instances_of_part(tag_t parent, tag_t previous);
tag_t OCC_ask_child_of_instance(tag_t instance);
std::vector<tag_t> OCC_ask_parents_of_part(tag_t part);   // the open parts that have it as a component
std::vector<tag_t> OCC_ask_assemblies_above(tag_t part);  // those parents, and theirs: each once, the nearest first
std::vector<tag_t> OCC_ask_parts_in_assembly(tag_t top);  // the loaded ones, each once and before its parents; top too
bool OCC_is_descendant(tag_t part, tag_t assembly);       // true for a part and itself

inline tag_t PART_ask_occ_part_of_part(tag_t part) { return part; }
inline tag_t OCC_ask_part_of_occ_part(tag_t occ_part) { return occ_part; }

// ---- One occurrence ----
bool OCC_is_occurrence(tag_t object);
bool OCC_is_part_occurrence(tag_t object);
bool OCC_is_entity_occurrence(tag_t object);
tag_t OCC_ask_prototype_of_occ(tag_t occurrence);  // none while it is not loaded
tag_t OCC_ask_part_occurrence(tag_t occurrence);   // of an object its component, of a component itself
tag_t OCC_ask_parent_of_part_occ(tag_t component);
tag_t OCC_ask_instance_of_part_occ(tag_t component);
tag_t OCC_ask_part_of_part_occ_tol(tag_t component);
bool OCC_is_part_of_part_occ_loaded(tag_t component);
bool OCC_is_part_occ_or_parent_suppressed(tag_t component);
bool OCC_is_descendant_of_part_occ(tag_t occurrence, tag_t component);  // true for a component and itself
std::string OCC_ask_full_name(tag_t occurrence);
std::string ASSY_ask_name_for_part_occ(tag_t component);  // the last step of its full name

// From the prototype's space and unit to the assembly's; the identity for what is no occurrence.
QDS::Math::Transform OCC_ask_transform_of_occurrence(tag_t occurrence);

// ---- Finding occurrences ----
tag_t OCC_ask_root_of_occ_part(tag_t part);  // none for a part without components
tag_t OCC_ask_whole_part(tag_t part);        // the root for any part: all that is in it, now and later
tag_t OCC_find_child_part_occ_for_instance(tag_t parent_component, tag_t instance);
// Of an object of the component's part, which may be an occurrence there. Under the root an object stands for itself.
tag_t OCC_find_occurrence(tag_t component, tag_t object);
inline tag_t OCC_establish_occurrence(tag_t component, tag_t object) { return OCC_find_occurrence(component, object); }
// What lies below one component, at the same place below another one of the same part; none when it doesn't.
tag_t OCC_remap_occurrence(tag_t from, tag_t to, tag_t occurrence);

// ---- Walking ----
enum OCC_traversal_e { OCC_unsuppressed = 0, OCC_with_suppressed = 2 };
std::vector<tag_t> OCC_ask_children_of_part_occ(tag_t component, int traversal = OCC_unsuppressed);
tag_t OCC_cycle_children_of_part_occ(tag_t component, tag_t previous, int traversal = OCC_unsuppressed);
// Each component before its children, the first one too. The visitor answers whether to go on below it.
void OCC_apply_to_part_occ_tree(tag_t component, const std::function<bool(tag_t)>& visit,
                                int traversal = OCC_unsuppressed);
// The occurrences of the bodies in a component and below it, but not of those in suppressed components.
std::vector<tag_t> OCC_ask_bodies_of_part_occ(tag_t component);
// Suppressed ones too. The cost follows how often the part is used, not the size of the assembly.
std::vector<tag_t> OCC_ask_occs_of_part_in_assy(tag_t part, tag_t assembly);
std::vector<tag_t> OCC_ask_part_occs_of_instance_in_part(tag_t instance, tag_t assembly);
std::vector<tag_t> OCC_ask_occs_of_entity_in_part(tag_t object, tag_t assembly);
