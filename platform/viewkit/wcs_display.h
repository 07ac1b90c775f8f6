// Settings of the session about the work coordinate system and its plane. They are kept for those who ask: pictures
// show the system only through its handles.
#pragma once
#include "corebase/om.h"

bool WCS_ask_wcs_display();
void base_WCS_Display(bool shown);
bool VIEW_ask_wcs_visibility_status(tag_t view);
void VIEW_set_wcs_visibility_status(tag_t view, bool visible);

namespace QDS::Display::Emphasis {
bool GetObjectsOffWorkPlaneNonSelectable();
void SetObjectsOffWorkPlaneNonSelectable(bool on);
}  // namespace QDS::Display::Emphasis
