#include "viewkit/wcs_display.h"

#include <set>

#include "corebase/scope.h"
#include "modelstore/context.h"
#include "numerix/wcs.h"
#include "viewkit/csys_decorations.h"
#include "viewkit/disp_obj.h"
#include "viewkit/view.h"

static bool displayed = true, has_handles = false, off_plane_not_selectable = false;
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

void WCS_set_has_handles(bool has) { has_handles = has; }
std::vector<DSS_primitive_s> WCS_draw(tag_t view) {
    const bool is_seen = displayed && !has_handles && VIEW_ask_wcs_visibility_status(view) &&
                         VIEW_is_modeling_type(view) && PART_ask_part_of_object(view) == CONTEXT_ask_root_part();
    if (!is_seen) return {};
    namespace Decorations = QDS::Display::CsysDecorations;
    const Decorations::Defaults look = Decorations::GetDefaultDecorations(CSYS_datum_style);
    const QDS::Meanwhile picture(DSS_ask_picture(), {});
    DSS_PRIM_draw_coordinate_system({.origin = wcs.origin,
                                     .matrix = wcs.axes,
                                     .axis_length = look.axis_length,
                                     .arc_radius = look.arc_radius,
                                     .labels = {"XC", "YC", "ZC"},
                                     .colours = Decorations::GetAxisColors(),
                                     .flags = CGP_coloured_axes,
                                     .decorations = Decorations::ConvertToCgpDecorations(look.decorations)},
                                    {.view = view});
    return std::move(DSS_ask_picture());
}

bool QDS::Display::Emphasis::GetObjectsOffWorkPlaneNonSelectable() { return off_plane_not_selectable; }
void QDS::Display::Emphasis::SetObjectsOffWorkPlaneNonSelectable(bool on) { off_plane_not_selectable = on; }
