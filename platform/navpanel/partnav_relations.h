// How features, bodies and other objects hang together, as navigators show it.
#pragma once
#include "featurecore/references.h"

enum PARTNAV_direction_e { PARTNAV_children = 0, PARTNAV_parents = 1 };

// The next features up or down.
std::vector<FEATURE_RECORD*> PARTNAV_askFeatureDependency(const FEATURE_RECORD* feature, PARTNAV_direction_e direction);
// The features that stand on a face, a curve, a point or the like, also by way of smart objects.
std::vector<FEATURE_RECORD*> PARTNAV_ask_children_features_of_general_object(tag_t object);
// All that a feature is built from: its parents, the geometry that it refers to as far as that is still there, and its
// expressions.
std::vector<PART_member*> PARTNAV_ask_parent_objects_of_feature(FEATURE_RECORD* feature);

// Other bodies that were built from this one, or from which it was; links lead to other parts.
std::vector<QDS::RM_entity*> PARTNAV_ask_dependent_bodies_of_body(PARTNAV_direction_e direction, tag_t body);
std::vector<FEATURE_RECORD*> PARTNAV_ask_browseable_features_of_body(tag_t body);  // that have a hand in it

void PN_refresh_for_objects(const std::vector<tag_t>& objects);  // at the next update, although they haven't changed
