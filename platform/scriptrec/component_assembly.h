// The automation class for the components of an assembly. Each operation takes an instance or one of its occurrences,
// and leaves the update to its caller.
#pragma once
#include "modelstore/part_file.h"
#include "scriptrec/jam.h"

constexpr int ASSY_other_units = 720022;            // a component that may not be mixed with its assembly's units
constexpr int ASSY_component_not_visible = 720176;  // it is not loaded, or suppressed

namespace OrvaneOpen::Assemblies {

struct Component {                              // as it is added
    std::string file, name{}, reference_set{};  // without a name it gets its part's
    QDS::Math::Transform place{};
    int layer = 0;  // 0: the parent's work layer
};
std::string JAM_text(const Component& component);

extern const struct ComponentAssemblyClass {
    JAM_operation<int(tag_t parent, Component, KQ_PART_load_status_s*, tag_t* instance)> AddComponent;
    // Opens the file if need be; the place stays, and so do the name and the reference set if these are empty.
    JAM_operation<int(tag_t component, Component)> SubstituteComponent;
    // As seen by its parent: turned about the origin there, and then moved.
    JAM_operation<int(tag_t component, QDS::Math::Vector3 translation, std::vector<QDS::Math::Vector3> axes)>
        MoveComponent;
    JAM_operation<int(tag_t component, const std::string& reference_set)> ReplaceReferenceSet;
} ComponentAssembly;

}  // namespace OrvaneOpen::Assemblies
