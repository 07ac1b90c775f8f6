// The triad with its ten handles, and what the user is told about each.
#include <algorithm>
#include <utility>

#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "qdutilsint/handles/DisplayUI_ManipulatorDecorator.h"
#include "qdutilsint/handles/DisplayUI_ManipulatorHandleHint.h"
#include "src/wcs/wcsdyn.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/wcs_display.h"
#include "viewkit/wcs_events.h"
#include "widgetry/dialogs/status.h"
#include "widgetry/gestures/git_handles.h"

namespace QDS::WcsDyn {

using DisplayUI::ManipulatorDecorator, DisplayUI::ManipulatorHandleHint;

static constexpr int owner = 0;
static constexpr double axis_length = 1, arc_radius = 0.75;  // in inches on the screen

static constexpr struct {
    const char *name, *status;
    int cursor_tip;
} kinds[MANIP_handle_count] = {
    {"WCS origin handle", "Translate WCS origin", GIT_point_tip},
    {"XC-axis handle", "Translate along XC-axis, double-click to flip axis, or select a vector to align axis",
     GIT_linear_tip},
    {"YC-axis handle", "Translate along YC-axis, double-click to flip axis, or select a vector to align axis",
     GIT_linear_tip},
    {"ZC-axis handle", "Translate along ZC-axis, double-click to flip axis, or select a vector to align axis",
     GIT_linear_tip},
    {"XC-axis handle", "Rotate about XC-axis", GIT_rotation_tip},
    {"YC-axis handle", "Rotate about YC-axis", GIT_rotation_tip},
    {"ZC-axis handle", "Rotate about ZC-axis", GIT_rotation_tip},
    {"XC-axis", "Align XC-axis or double-click to flip axis", GIT_axis_tip},
    {"YC-axis", "Align YC-axis or double-click to flip axis", GIT_axis_tip},
    {"ZC-axis", "Align ZC-axis or double-click to flip axis", GIT_axis_tip}};

bool is_own(tag_t object) { return DISP_OBJ_ask_owner(object) == owner; }

MANIP_handle_type_t type_of(tag_t object) {
    const auto& handles = dynui.display.handles;
    const auto found = std::ranges::find(handles, object);
    return object && found != handles.end() ? MANIP_handle_type_t(found - handles.begin()) : MANIP_HANDLE_NONE;
}

// ---- Geometry ----
static void follow_wcs() {
    Display& display = dynui.display;
    display.drawn = wcs;
    for (DISP_OBJ_offset_point_s& place : display.places) place.origin = wcs.origin;
    for (int axis = 0; axis < 3; ++axis) {
        Math::Vector3 between = TRIAD_axis(wcs.axes, (axis + 1) % 3) + TRIAD_axis(wcs.axes, (axis + 2) % 3);
        VEC3_unitize(between);
        display.axes[axis] = TRIAD_axis(wcs.axes, axis);
        display.places[MANIP_HANDLE_TRANSLATE_X + axis].offset_vector = display.axes[axis];
        display.places[MANIP_HANDLE_ROTATE_X + axis].offset_vector = between;
        display.places[MANIP_HANDLE_AXIS_X + axis].offset_vector = display.axes[axis];
    }
}

void update_display() {
    trace(display_flag, "update_display, origin = %g, %g, %g\n", wcs.origin.x, wcs.origin.y, wcs.origin.z);
    WCS_move_s move = WCS_ask_move(dynui.display.drawn, wcs);
    follow_wcs();
    DISP_OBJ_update_object_geometry(dynui.display.root);
    CALLBACK_call_list(WCS_changed_reason(), &move);
}

// ---- Making and deleting ----
static DISP_OBJ_object_s describe_handle(int type, const ManipulatorDecorator& decorator) {
    Display& display = dynui.display;
    DISP_OBJ_object_s handle{
        .colour = DISPLAY_ask_handle_color(), .type = DISP_OBJ_HANDLE_TYPE, .type_name = nat110(kinds[type].name)};
    if (type == MANIP_HANDLE_ORIGIN) {
        handle.subtype = decorator.GetOriginHandleShape(true);
        handle.size = decorator.GetOriginHandleSize();
        handle.location = &display.drawn.origin;
        return handle;
    }

    const int axis = MANIP_ask_axis(type);
    handle.place = &display.places[type];
    display.places[type].offset_distance =
        MANIP_is_rotation(type) ? decorator.OverrideArcRadius(arc_radius) : decorator.OverrideAxisLength(axis_length);
    if (MANIP_is_translation(type)) {
        handle.subtype = DISP_OBJ_arrow;
        handle.size = decorator.GetTranslationHandleSize();
    } else if (MANIP_is_rotation(type)) {
        handle.subtype = DISP_OBJ_ball;
        handle.size = decorator.GetRotationHandleSize();
        handle.direction = &display.axes[axis];
    } else {
        int colours[3];
        CSYS_ask_axis_colors(colours);
        handle.type = DISP_OBJ_BAR_TYPE;
        handle.colour = colours[axis];
    }
    return handle;
}

static void create_triad(const ManipulatorDecorator& decorator) {
    Display& display = dynui.display;
    display.triad = {.origin = &display.drawn.origin,
                     .matrix = &display.drawn.axes,
                     .axis_length = decorator.OverrideAxisLength(axis_length),
                     .label = "C",
                     .arc_radius = decorator.OverrideArcRadius(arc_radius),
                     .decorations_style = CSYS_datum_style};
    const tag_t triad = DISP_OBJ_create_object(
        owner, display.root,
        {.data = &display.triad, .colour = DISPLAY_ask_handle_color(), .type = DISP_OBJ_CSYS_TYPE});
    decorator.DecorateCSYSDisplayObject(triad, display.triad.decorations, display.triad.decorations_style);
}

void create_handles() {
    const ManipulatorDecorator decorator;
    Display& display = dynui.display;
    follow_wcs();
    WCS_set_has_handles(true);
    display.root = DISP_OBJ_create_object(
        owner, CONTEXT_ask_root_part(),
        {.views{.kind = DISP_OBJ_views_of_interest_s::filtered_views, .filter = VIEW_ask_wcs_visibility_status}});
    for (int type = 0; type < MANIP_handle_count; ++type)
        display.handles[type] = DISP_OBJ_create_object(owner, display.root, describe_handle(type, decorator));
    const tag_t* handles = display.handles.data();
    decorator.DecorateManipulatorAnimationObjects(handles[MANIP_HANDLE_ORIGIN], handles + MANIP_HANDLE_TRANSLATE_X,
                                                  handles + MANIP_HANDLE_ROTATE_X, handles + MANIP_HANDLE_AXIS_X);
    DSS_ATTR_set_show_through(handles + MANIP_HANDLE_AXIS_X, 3, true);
    create_triad(decorator);
    display.hint = ManipulatorHandleHint::CreateHintDisplayObject(display.root);
}

void delete_handles() {
    Display& display = dynui.display;
    SEL_free_list(&dynui.sel.selected);
    for (tag_t& handle : display.handles) DSS_HILT_unhighlight_object(std::exchange(handle, NULL_TAG));
    ManipulatorHandleHint::DestroyHintDisplayObject(std::exchange(display.hint, NULL_TAG));
    WCS_set_has_handles(false);
    const tag_t root = std::exchange(display.root, NULL_TAG);
    DISP_OBJ_delete_objects(1, &root);
    DISP_OBJ_make_display_current();
}

// ---- Telling ----
void highlight_current(bool with_partner) {
    for (int type = 0; type < MANIP_handle_count; ++type) {
        const bool is_partner = can_align() && (MANIP_is_translation(type) || MANIP_is_axis(type)) &&
                                MANIP_ask_axis(type) == current_axis();
        const bool lit = type == dynui.current || (with_partner && is_partner);
        (lit ? DSS_HILT_highlight_object : DSS_HILT_unhighlight_object)(dynui.display.handles[type]);
    }
    DISP_OBJ_update_object_geometry(dynui.display.root);
}

void show_status(MANIP_handle_type_t type) {
    MT_show_state(nat110(kinds[type].status));
    mtPromptArea(nat110(MANIP_is_axis(type)
                            ? "Select an axis handlebar and a vector to align axis"
                            : "Drag a handle or select a handle for direct entry; use Alt key to turn off snapping"));
}

void show_hint(QDUI_selection_s* selection) {
    constexpr int usual_colour = -1;
    const SEL_selected_object_s& object = selection->gesture.object;
    const MANIP_handle_type_t type = type_of(object.tag);
    if (!SEL_is_object_draggable(selection, object) ||
        !ManipulatorHandleHint::ShowHint(usual_colour, dynui.display.hint, NULL_TAG, wcs.origin, type, wcs.axes,
                                         object.tag))
        GIT_set_cursor_tip(selection, kinds[type].cursor_tip);
}

void hide_hint() { ManipulatorHandleHint::HideHint(dynui.display.hint); }

}  // namespace QDS::WcsDyn
