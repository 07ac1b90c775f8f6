/*
 * Adds, replaces and moves components of an assembly for automation. Adding and replacing load the
 * component's file first and touch the assembly only once that has worked; the first error ends
 * the operation and is returned. Moving works on an instance that is already there. JAM_text gives
 * the text form of a component description.
 */
#include "scriptrec/component_assembly.h"

#include "corebase/error_texts.h"
#include "groupwork/new_component.h"
#include "modelstore/part_facts.h"
#include "occtree/reference_set.h"

using namespace QDS;
using OrvaneOpen::Assemblies::Component;

static const ERROR_texts texts{{ASSY_takes_no_components, "This part may have no components."},
                               {ASSY_other_units, "The component has other units than the displayed part."},
                               {ASSY_component_not_visible, "The component is not loaded, or it is suppressed."}};

// The parent is checked before anything is loaded. The name and place go in with the new instance,
// while reference set and layer are applied to it afterwards, as they need its tag.
static int add_component(tag_t parent, Component component, KQ_PART_load_status_s* status, tag_t* added) {
    if (PART_ask_facts(parent).piece_part) return ASSY_takes_no_components;
    tag_t part = NULL_TAG, instance = NULL_TAG;
    if (const int error = PART_load(component.file, &part, status)) return error;
    if (const int error = OCC_add_instance(parent, part, component.place, component.name, &instance)) return error;
    OCC_set_reference_set(instance, component.reference_set);
    // A layer of 0 or less means none was asked for, and the instance keeps the one it got.
    if (component.layer > 0) TAG_ask<OCC_instance>(instance)->SetLayer(component.layer);
    if (added) *added = instance;
    return 0;
}

// The instance keeps its tag and place in this code: only its part is exchanged, and
// component.place and component.layer aren't used. An empty name or reference set means that the
// present one stays, unlike in add_component, which passes both on even when empty.
static int substitute_component(tag_t replaced, Component component) {
    tag_t part = NULL_TAG;
    if (const int error = PART_load(component.file, &part, nullptr)) return error;
    if (const int error = OCC_substitute_component(replaced, part)) return error;
    if (!component.name.empty()) OCC_set_name(replaced, component.name);
    if (!component.reference_set.empty()) OCC_set_reference_set(replaced, component.reference_set);
    return 0;
}

static int move_component(tag_t component, Math::Vector3 translation, std::vector<Math::Vector3> axes) {
    const auto* instance = PART_ask_shown<OCC_instance>(component);
    // A wrong number of axes gives the same error as an instance that isn't shown. The check also
    // guards the three accesses below.
    if (!instance || axes.size() != 3) return ASSY_component_not_visible;
    // The move is applied on top of the present place, not instead of it: with the standard axes
    // and a translation of (10, 0, 0), an origin at x = 5 goes to x = 15.
    const Math::Transform move{Math::Point3() + translation, {axes[0], axes[1], axes[2]}};
    OCC_set_place(component, move(instance->GetPlace()));
    return 0;
}

static int replace_reference_set(tag_t component, const std::string& reference_set) {
    OCC_set_reference_set(component, reference_set);
    return 0;
}

namespace OrvaneOpen::Assemblies {

// The text has the file, name, reference set and origin, in this order, without the layer or the
// axes of the place. The global JAM_text must be written with "::", because this function hides it
// inside the namespace.
std::string JAM_text(const Component& component) {
    std::string text = ::JAM_text(component.file);
    for (const std::string& name : {component.name, component.reference_set}) text += ", " + ::JAM_text(name);
    return text + ", " + ::JAM_text(component.place.origin);
}

const ComponentAssemblyClass ComponentAssembly{
    {"OrvaneOpen.Assemblies.ComponentAssembly.AddComponent", add_component},
    {"OrvaneOpen.Assemblies.ComponentAssembly.SubstituteComponent", substitute_component},
    {"OrvaneOpen.Assemblies.ComponentAssembly.MoveComponent", move_component},
    {"OrvaneOpen.Assemblies.ComponentAssembly.ReplaceReferenceSet", replace_reference_set}};

}  // namespace OrvaneOpen::Assemblies
