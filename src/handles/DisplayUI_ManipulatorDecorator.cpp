/*
 * Gives manipulator handles, axes and coordinate systems a distinct look while the default
 * decorations for the manipulator style are enabled. The decorating methods look at that setting
 * first, then check the kind of object, and then write colours and attributes to it. Axis
 * animation objects also get four replacement methods, which work out a pipe with the decorated
 * radii at each call, so that drawing, boxes and picking agree on one shape. The value methods at
 * the end choose between decorated and usual values by the same setting.
 */
#include "qdutilsint/handles/DisplayUI_ManipulatorDecorator.h"

#include "corebase/error.h"
#include "modelstore/color.h"
#include "viewkit/disp_obj_pipes.h"

namespace QDS::DisplayUI {

static constexpr int axis_colour_name = 214, handle_colour_name = 297;

// The default argument is evaluated at the call, so the reported line is that of the failed check
// and not of this function.
static void need(bool holds, const char* complaint, int line = std::source_location::current().line()) {
    if (!holds) ERROR_raise(wrong_display_object, "DisplayUI_ManipulatorDecorator", line, complaint);
}
static Display::CsysDecorations::Defaults ask_defaults() {
    return Display::CsysDecorations::GetDefaultDecorations(CSYS_manipulator_style);
}

// ---- The methods of a decorated axis ----
static DISP_OBJ_linear_pipe_s GetAxisDisplayGeometry(tag_t axis, void* data) {
    need(data, "Invalid axis geometry");
    auto pipe = DISP_OBJ_ask_pipe_of_axis(DISP_OBJ_ask_type(axis), DISP_OBJ_ask_object(axis).subtype, data);
    need(pipe.has_value(), "Object is not an manipulator axis display object");
    // The settings are read at each call, so an axis already decorated goes back to its own radii
    // once they are disabled. They hold diameters, hence the halves: 0.5 gives a radius of 0.25.
    if (const auto defaults = ask_defaults(); defaults.enabled)
        for (const int end : {0, 1}) pipe->radii[end] = defaults.decorations.shaft_diameters[end] / 2;
    return *pipe;
}

static bool DrawAxisGeometryCb(tag_t axis, void* data, const DISP_OBJ_context_s& context) {
    return DISP_OBJ_draw_geometry_for_linear_pipe(GetAxisDisplayGeometry(axis, data), context);
}
static bool GetAxisBoundingBoxCb(tag_t axis, void* data, tag_t view, DISP_OBJ_box_s* box) {
    *box = DISP_OBJ_ask_bounding_box_for_linear_pipe(GetAxisDisplayGeometry(axis, data), view);
    return true;
}
static bool GetAxisDistanceSquaredCb(tag_t axis, void* data, DISP_OBJ_pick_s* pick) {
    return DISP_OBJ_ask_distance_squared_for_linear_pipe(GetAxisDisplayGeometry(axis, data), pick);
}
static bool TestAxisSelectionRegionCb(tag_t axis, void* data, const DISP_OBJ_region_s& region) {
    return DISP_OBJ_test_selection_region_for_linear_pipe(GetAxisDisplayGeometry(axis, data), region);
}

static void install_axis_methods(tag_t axis) {
    using Methods = DISP_OBJ_object_methods_s;
    const Methods usual = DISP_OBJ_ask_default_methods(DISP_OBJ_ask_type(axis), DISP_OBJ_ask_object(axis).subtype);
    Methods methods = DISP_OBJ_ask_object_methods(axis);
    const auto install = [&](auto entry, auto ours) {
        // An entry may hold the type's default or already our own method, so an axis can be
        // decorated twice. Anything else is a customisation that the assignment below would
        // silently drop.
        need(methods.*entry == usual.*entry || methods.*entry == ours,
             "Unable to decorate the manipulator axis object");
        methods.*entry = ours;
    };
    install(&Methods::ask_bounding_box, GetAxisBoundingBoxCb);
    install(&Methods::ask_distance_squared, GetAxisDistanceSquaredCb);
    install(&Methods::draw, DrawAxisGeometryCb);
    install(&Methods::test_selection_region, TestAxisSelectionRegionCb);
    // The object gets the edited copy only after all four entries have been checked.
    DISP_OBJ_set_object_methods(axis, methods);
}

// ---- Decorating ----
static DISP_OBJ_object_s standing_out(tag_t object, int colour) {
    DISP_OBJ_object_s as = DISP_OBJ_ask_object(object);
    as.override_colour = colour;
    // With render order states the object keeps its own on_top value; without them it is set here.
    if (!DISPLAY_handle_settings().render_order_states) as.on_top = true;
    as.exempt_from_monochrome = true;
    return as;
}

static void decorate_axis(tag_t axis, int colour) {
    const int type = DISP_OBJ_ask_type(axis);
    need(type == DISP_OBJ_BAR_TYPE || type == DISP_OBJ_LINE_TYPE, "Object is not a manipulator axis animation object");
    DISP_OBJ_object_s as = standing_out(axis, colour);
    as.exempt_from_sectioning = true;
    DISP_OBJ_set_object(axis, as);
}

void ManipulatorDecorator::DecorateAxisAnimationObject(tag_t axis) const {
    if (!UseDecorations()) return;
    decorate_axis(axis, COLOR_ask_closest_color_in_displayed_part(axis_colour_name));
    // This comes after decorate_axis, whose type check turns away objects other than bars and
    // lines.
    install_axis_methods(axis);
}

// Only colour and attributes change here: the methods stay as they are, so the bar keeps its own
// radii.
void ManipulatorDecorator::DecorateDynamicCsysAxisBar(tag_t axis) const {
    if (UseDecorations()) decorate_axis(axis, DISPLAY_ask_handle_color());
}

void ManipulatorDecorator::DecorateCSYSDisplayObject(tag_t csys, CSYS_disp_obj_geom_decorations_t& decorations,
                                                     CSYS_disp_obj_decorations_style_e& style) const {
    if (!UseDecorations()) {
        // The style tells the caller that nothing was decorated; the decorations stay as they were
        // passed in.
        style = CSYS_own_style;
        return;
    }
    const int type = DISP_OBJ_ask_type(csys);
    need(type == DISP_OBJ_CSYS_TYPE || type == DISP_OBJ_LABELLED_CSYS_TYPE, "Object is not a CSYS display object");
    DISP_OBJ_object_s as = standing_out(csys, COLOR_ask_closest_color_in_displayed_part(axis_colour_name));
    as.size = DISP_OBJ_small;
    DISP_OBJ_set_object(csys, as);
    style = CSYS_manipulator_style;
    // Only the clearance is filled in, since ask_look in csys_disp_obj.cpp takes that from the
    // object's data and the other measures from the style.
    decorations.label_clearance = DISP_OBJ_GetLinearHandleLengthInInches(GetTranslationHandleSize());
}

void ManipulatorDecorator::DecorateHandle(tag_t handle) const {
    if (!UseDecorations()) return;
    need(DISP_OBJ_is_handle(handle), "Object is not a handle");
    DSS_OCL_set_override_color(handle, COLOR_ask_closest_color_in_displayed_part(handle_colour_name));
}

void ManipulatorDecorator::DecorateManipulatorAnimationObjects(tag_t origin, const tag_t translation_handles[3],
                                                               const tag_t rotation_handles[3],
                                                               const tag_t axes[3]) const {
    const auto decorate = [this](const tag_t* three, auto how) {
        // A null array skips all three objects and a null tag just the one, so a partial
        // manipulator can be passed.
        for (int i = 0; three && i < 3; ++i)
            if (three[i]) (this->*how)(three[i]);
    };
    if (origin) DecorateHandle(origin);
    decorate(translation_handles, &ManipulatorDecorator::DecorateHandle);
    decorate(rotation_handles, &ManipulatorDecorator::DecorateHandle);
    decorate(axes, &ManipulatorDecorator::DecorateAxisAnimationObject);
}

// ---- Values ----
bool ManipulatorDecorator::UseDecorations() const { return ask_defaults().enabled; }

int ManipulatorDecorator::GetHandleColor() const {
    return UseDecorations() ? COLOR_ask_closest_color_in_displayed_part(handle_colour_name)
                            : DISPLAY_ask_handle_color();
}
int ManipulatorDecorator::GetOriginHandleShape(bool solid) const {
    // The solid flag matters only without decorations.
    return UseDecorations() ? DISP_OBJ_origin : solid ? DISP_OBJ_cube : DISP_OBJ_dot;
}
double ManipulatorDecorator::OverrideArcRadius(double inches) const {
    return UseDecorations() ? ask_defaults().arc_radius : inches;
}
double ManipulatorDecorator::OverrideAxisLength(double inches) const {
    return UseDecorations() ? ask_defaults().axis_length : inches;
}

}  // namespace QDS::DisplayUI
