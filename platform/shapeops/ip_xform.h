// Where a link's copy goes: the way through an assembly from the component of its source to that of its own part.
#pragma once
#include <optional>

#include "modelstore/part.h"

class IP_xform final : public PART_member {
public:
    enum State { sound, suppressed, not_loaded, changed };  // of the components on the way; the worst counts
    State GetState() const;
    std::string GetMissingFile() const;  // of the assembly, or a component on the way, that is not loaded
    bool IsPositionIndependent() const { return m_independent; }  // the copy lies in its part as the source in its own
    // From the space and unit of the source's part to those of this one. None while a component is missing.
    std::optional<QDS::Math::Transform> GetTransform(tag_t source_part) const;

    tag_t GetContextAssembly() const;  // the lowest that holds both ends; none without one, or while it is not loaded
    // From that down to the source's component: instances, by PART_refer.
    std::vector<Object*> GetWayToSource() const { return m_to_source.get(); }
    // The source's component as seen from a component of this part (none: from the part itself). None where that
    // doesn't lie in the context assembly as this one has it.
    tag_t AskSourceComponent(tag_t own_component) const;
    // As the context assembly calls it, "STACK/SPACER 2", if that has its part more than once. Else empty.
    std::string GetSourceComponentName() const;
    bool LeadsTo(tag_t own_component) const;  // from the context assembly
    bool IsSameAs(const IP_xform& other) const;

private:
    friend IP_xform* IP_create_xform(tag_t part, tag_t source, const IP_xform* former);
    friend IP_xform* IP_create_pilo_xform(tag_t part);
    friend IP_xform* IP_create_xform_at_assembly(tag_t part, tag_t source);
    bool is_kept_for_itself() const override { return false; }

    // Instances, by PART_refer, from the context assembly down.
    QDS::OM::RefArray<Object> m_to_source{1, "to_source"}, m_to_target{2, "to_target"};
    QDS::OM::Value<bool> m_independent{3, "independent"};
};

// For a source as the user has picked it. The part counts as the component to which the former one led, else as the
// work component where that is one of its own, else as its first. Where no assembly holds both, the result is position
// independent.
IP_xform* IP_create_xform(tag_t part, tag_t source, const IP_xform* former = nullptr);
IP_xform* IP_create_pilo_xform(tag_t part);                       // position independent
IP_xform* IP_create_xform_at_assembly(tag_t part, tag_t source);  // as if the part lay at the origin of that assembly
