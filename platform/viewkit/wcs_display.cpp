#include "viewkit/wcs_display.h"

#include <set>

#include "viewkit/disp_obj.h"

static bool displayed = true, off_plane_not_selectable = false;
static std::set<tag_t> views_without;

bool WCS_ask_wcs_display() { return displayed; }
void base_WCS_Display(bool shown) { displayed = shown; }

bool VIEW_ask_wcs_visibility_status(tag_t view) { return !views_without.contains(view); }
void VIEW_set_wcs_visibility_status(tag_t view, bool visible) {
    if (visible)
        views_without.erase(view);
    else
        views_without.insert(view);
    DISP_OBJ_update_all_objects();
}

bool QDS::Display::Emphasis::GetObjectsOffWorkPlaneNonSelectable() { return off_plane_not_selectable; }
void QDS::Display::Emphasis::SetObjectsOffWorkPlaneNonSelectable(bool on) { off_plane_not_selectable = on; }
