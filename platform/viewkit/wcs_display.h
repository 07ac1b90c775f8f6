// How the session shows the work coordinate system, and what it does with objects off its plane.
#pragma once
#include "viewkit/dss_prim.h"

bool WCS_ask_wcs_display();
void base_WCS_Display(bool shown);
bool VIEW_ask_wcs_visibility_status(tag_t view);
void VIEW_set_wcs_visibility_status(tag_t view, bool visible);
std::vector<DSS_primitive_s> WCS_draw(tag_t view);  // nothing where the view doesn't show it; drawings never do
void WCS_set_has_handles(bool has_handles);         // whoever shows these draws the system along with them

namespace QDS::Display::Emphasis {
bool GetObjectsOffWorkPlaneNonSelectable();
void SetObjectsOffWorkPlaneNonSelectable(bool on);
}  // namespace QDS::Display::Emphasis
