// Closest points of what assembly motion has taken elsewhere, where one transform for each object is not enough.
#pragma once
#include "gaugework/inputs.h"

// Of components, sets of them or single objects, with each body where the motion has it. Answers the points and the
// bodies that they lie on; or an error code, with those as they were.
int MEASURE_distance_between_components(tag_t a, tag_t b, QDS::Math::Point3 closest[2], tag_t closest_objects[2]);

// For the axis of a face that was moved, a new line where that axis is now; the caller deletes it. Else the object.
tag_t MEASURE_check_centerline(tag_t object);
