// Reference sets: named selections of a part's objects. A component shows all of its part, or only the objects of the
// set that it names. Names go without regard to letter case.
#pragma once
#include <optional>

#include "occtree/occ.h"

inline constexpr char ASSY_entire_part[] = "Entire Part";  // the name of the set that every part has

// The place is where a component's origin is in that set; without one, it is the part's own.
tag_t ASSY_create_reference_set(tag_t part, const std::string& name, const std::vector<tag_t>& members,
                                const std::optional<QDS::Math::Transform>& place = {});
tag_t ASSY_find_ref_from_name(tag_t part, const std::string& name);  // none for that of the entire part
std::optional<QDS::Math::Matrix3> ES_ask_ref_set_matrix(tag_t set);
QDS::Math::Point3 ES_ask_ref_set_origin(tag_t set);

// A component whose part doesn't have the set shows all of it.
void OCC_set_reference_set(tag_t component, const std::string& name);
// Whether a component shows an object of its part, or a component in it; the object is the part's own, or an instance.
bool OCC_is_in_reference_set(tag_t component, const PART_member* member);
