// Planes as a menu offers them: by the work coordinate system, by the view, or any other. All are in the space of the
// work part.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "corebase/archive.h"
#include "numerix/transform.h"

enum UI_plane_e { UI_x_plane, UI_y_plane, UI_z_plane, UI_general_plane, UI_view_plane };
std::vector<std::string> UI_ask_plane_names();

UI_plane_e UI_name_plane(const QDS::Math::Vector3& normal);
// Asks for a general one; none: the user cancelled. The object is what that lies on, if any.
std::optional<QDS::Math::Transform> UI_ask_named_plane(int name, tag_t* object = nullptr);
QDS::Math::Transform UI_ask_work_system();  // the work coordinate system
