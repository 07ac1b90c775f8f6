// Planes as a menu offers them: by the work coordinate system, by the view, or any other. All are in the space of the
// work part.
#pragma once
#include <optional>

#include "numerix/transform.h"

enum UI_plane_e { UI_x_plane, UI_y_plane, UI_z_plane, UI_general_plane, UI_view_plane };
inline constexpr const char* UI_plane_names[] = {"XC Plane", "YC Plane", "ZC Plane", "General Plane", "View Plane"};

UI_plane_e UI_name_plane(const QDS::Math::Vector3& normal);
std::optional<QDS::Math::Transform> UI_ask_named_plane(
    int name);  // asks the user for a general one; none: he cancelled
