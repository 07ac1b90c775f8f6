// Drawing sheets. A sheet is measured in the unit of its part from its lower left corner, and its member views put
// the model on it by a scale and a shift (viewkit/map.h).
#pragma once
#include <string>
#include <vector>

#include "viewkit/dss_view.h"

// None for a size that isn't above zero, or a name that is empty or that another sheet of the part has.
tag_t DWG_create_drawing(tag_t part, const std::string& name, double width, double height);
// Looks at the middle of what the part shows now, and is clipped around that; or at its origin. None for a scale or a
// place that can't be.
tag_t DWG_add_member_view(tag_t drawing, const std::string& name, const QDS::Math::Matrix3& axes, double scale,
                          const QDS::Math::Point3& place);

// Seen from the side on which it lies of its parent, by the sheet's projection angle, and in the same scale.
tag_t DWG_project_view(tag_t parent, const std::string& name, const QDS::Math::Point3& place);

std::vector<tag_t> DWG_ask_drawings(tag_t part);  // the oldest first
void DWG_ask_size(tag_t drawing, double* width, double* height);
void DWG_ask_scale(tag_t drawing, double* sheet, double* model);  // 2 : 1 where the drawing is twice as large as life
void DWG_set_scale(tag_t drawing, double sheet, double model);    // for what is said of it; its views have their own
enum DWG_projection_angle_e { DWG_first_angle = 1, DWG_third_angle = 2 };
int DWG_ask_projection_angle(tag_t drawing);
void DWG_set_projection_angle(tag_t drawing, DWG_projection_angle_e angle);
tag_t DWG_ask_drawing_view(tag_t drawing);                   // the view of the sheet itself
std::vector<tag_t> DWG_ask_views_of_drawing(tag_t drawing);  // its members
tag_t DWG_ask_drawing_of_view(tag_t view);
tag_t DWG_ask_layout(tag_t drawing);
bool DWG_is_point_on_dwg(tag_t drawing, const QDS::Math::Point3& point);
constexpr double DWG_ask_part_to_drawing_factor(tag_t) { return 1; }  // sheets have the unit of their part

// ---- In the current window ----
tag_t DWG_ask_current_drawing();  // none while the model is shown
void DWG_display_drawing(tag_t drawing);
void DWG_display_model();
