// Where a line of sight meets a curve or a face, as the user sees them in the displayed part. The line is endless.
#pragma once
#include <optional>

#include "corebase/om.h"
#include "numerix/vec3.h"

struct POINT_surface_data_s {
    tag_t face = NULL_TAG;
};

// Of the places where the line goes through the face, the nearest to the point. None where it passes by.
std::optional<QDS::Math::Point3> POINT_project_to_closest_on_surface(const POINT_surface_data_s& surface,
                                                                     const QDS::Math::Point3& point,
                                                                     const QDS::Math::Vector3& direction);
// The place of a curve or a face that comes nearest to the line. None where there is no such object.
std::optional<QDS::Math::Point3> POINT_ask_closest_to_line(tag_t object, const QDS::Math::Point3& point,
                                                           const QDS::Math::Vector3& direction);
