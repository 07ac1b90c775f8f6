/*
 * Supplies the display methods of coordinate system objects, and passes the session's axis colours
 * and default decorations to and from their store. For fitting, boxes and picking, ask_look
 * settles the decorations from the object's style, the defaults and the overrides, and make_axes
 * turns them into a shaft and a head pipe per axis. Drawing uses the same look but hands it to a
 * single primitive, along with labels and colour flags. The two method tables at the end differ
 * only in their draw method.
 */
#include "qdutilsint/handles/csys_disp_obj.h"

#include <algorithm>

#include "modelstore/creation_display.h"
#include "modelstore/entity_types.h"
#include "viewkit/disp_obj_pipes.h"

namespace Decorations = QDS::Display::CsysDecorations;
using Data = CSYS_disp_obj_data_s;
using Style = CSYS_disp_obj_decorations_style_e;
using Pipe = DISP_OBJ_linear_pipe_s;
using QDS::Math::Vector3;

// ---- The session's settings ----
void CSYS_ask_axis_colors(int colours[3]) { std::ranges::copy(Decorations::GetAxisColors(), colours); }
void CSYS_set_axis_colors(const int colours[3]) { Decorations::SetAxisColors({colours[0], colours[1], colours[2]}); }

void CSYS_ask_default_decorations(Style style, bool& enabled, CSYS_disp_obj_geom_decorations_t& decorations,
                                  double& arc_radius, double& axis_length) {
    const Decorations::Defaults defaults = Decorations::GetDefaultDecorations(style);
    enabled = defaults.enabled;
    decorations = defaults.decorations;
    arc_radius = defaults.arc_radius;
    axis_length = defaults.axis_length;
}
void CSYS_ask_default_decorations(Style style, bool& enabled, CGP_coordinate_system_decorations_s& decorations,
                                  double& arc_radius, double& axis_length) {
    CSYS_disp_obj_geom_decorations_t geometric;
    CSYS_ask_default_decorations(style, enabled, geometric, arc_radius, axis_length);
    decorations = Decorations::ConvertToCgpDecorations(geometric);
}
void CSYS_set_default_decorations(bool enabled, Style style, const CSYS_disp_obj_geom_decorations_t& decorations,
                                  double arc_radius, double axis_length) {
    Decorations::SetDefaultDecorations(style, {enabled, decorations, arc_radius, axis_length});
}
void CSYS_reset_default_decorations() { Decorations::ResetDecorations(); }

// ---- What an object comes to ----
namespace {
// Marks that no override gave a width, so that draw leaves the context's own width alone.
constexpr int usual_width = -1;
struct Look {
    CSYS_disp_obj_geom_decorations_t decorations;
    int line_width = usual_width;
};
using Axis = std::array<Pipe, 2>;  // its shaft and its head
}  // namespace

// The object's own style takes its decorations as they are. The other styles take their defaults,
// or the values of a fresh struct when those are disabled.
static Look ask_look(tag_t object, const Data& data) {
    const Style style = data.decorations_style;
    Look look;
    if (style == CSYS_own_style) {
        look.decorations = data.decorations;
    } else if (const auto defaults = Decorations::GetDefaultDecorations(style); defaults.enabled) {
        look.decorations = defaults.decorations;
        // The clearance stays the object's even under a style's defaults, because
        // DecorateCSYSDisplayObject works it out from the handle size.
        look.decorations.label_clearance = data.decorations.label_clearance;
        // A head without length or diameter leaves just the shaft to be seen.
        if (style == CSYS_manipulator_style) look.decorations.head_length = look.decorations.head_diameter = 0;
    }
    // The overrides go to a copy, because their line width counts for every style but their
    // measures only for the datum style.
    CSYS_disp_obj_geom_decorations_t overridden = look.decorations;
    if (object) Decorations::ApplyObjectOverrides(object, overridden, look.line_width);
    if (style == CSYS_datum_style) look.decorations = overridden;
    return look;
}

static std::vector<Axis> make_axes(tag_t object, const Data& data) {
    const auto decorations = Decorations::ConvertToCgpDecorations(ask_look(object, data).decorations);
    std::vector<Axis> axes;
    // Each row is a copy, so unitizing it does not touch the object's matrix. A row without a
    // direction is skipped: a matrix with a zero z row yields two axes, so callers must not count
    // on three.
    for (Vector3 row : {data.matrix->x, data.matrix->y, data.matrix->z})
        if (VEC3_unitize(row)) axes.push_back(CGP_make_axis_pipes(data.axis_length, *data.origin, row, decorations));
    return axes;
}

// ---- Methods ----
static void add_screen_points_to_fit(tag_t object, void* data, DISP_OBJ_fit_s* fit) {
    if (!data) return;
    for (const Axis& axis : make_axes(object, *static_cast<Data*>(data)))
        for (const Pipe& pipe : axis) DISP_OBJ_add_screen_points_to_fit_for_linear_pipe(pipe, fit);
}

static bool ask_bounding_box(tag_t object, void* data, tag_t view, DISP_OBJ_box_s* box) {
    if (!data) return false;
    const Data& csys = *static_cast<Data*>(data);
    *box = {*csys.origin, *csys.origin};
    // The box starts as the origin alone, so it has a place even when no axis can be made.
    for (const Axis& axis : make_axes(object, csys))
        for (const Pipe& pipe : axis)
            *box = DISP_OBJ_unite_boxes(*box, DISP_OBJ_ask_bounding_box_for_linear_pipe(pipe, view));
    return true;
}

static int ask_default_attributes(tag_t, DISP_OBJ_object_s* as) {
    const ES_display_data_s usual = ES_ask_creation_display_data(RM_csys);
    as->colour = usual.colour;
    as->font = usual.font;
    as->width = usual.width;
    as->size = DISP_OBJ_medium;
    // The mask names the attributes filled in above and has to change along with them.
    return DISP_OBJ_size_attr | DISP_OBJ_colour_attr | DISP_OBJ_font_attr | DISP_OBJ_width_attr;
}

static const char* ask_type_name(tag_t) { return "Coordinate System"; }

static bool ask_distance_squared(tag_t object, void* data, DISP_OBJ_pick_s* pick) {
    if (!data) return false;
    bool is_hit = false;
    // Using |= lets every pipe be measured against the pick, where || would stop at the first hit.
    for (const Axis& axis : make_axes(object, *static_cast<Data*>(data)))
        for (const Pipe& pipe : axis) is_hit |= DISP_OBJ_ask_distance_squared_for_linear_pipe(pipe, pick);
    return is_hit;
}

static bool test_selection_region(tag_t object, void* data, const DISP_OBJ_region_s& region) {
    if (!data) return false;
    const auto passes = [&](const Axis& axis) {
        return std::ranges::any_of(
            axis, [&](const Pipe& pipe) { return DISP_OBJ_test_selection_region_for_linear_pipe(pipe, region); });
    };
    const std::vector<Axis> axes = make_axes(object, *static_cast<Data*>(data));
    // Inside and outside must hold for every axis, while the other criteria need just one. When
    // two of three axes pass, the first kind fails and the second succeeds.
    const bool wholly = region.criterion == DISP_OBJ_outside || region.criterion == DISP_OBJ_inside;
    return wholly ? std::ranges::all_of(axes, passes) : std::ranges::any_of(axes, passes);
}

// ---- Drawing ----
static std::array<std::string, 3> make_labels(const Data& data, bool with_own_labels) {
    // A std::string cannot be built from a null pointer, so a null label becomes empty text.
    const auto text = [](const char* label) { return std::string(label ? label : ""); };
    // A common label wins over the axes' own: "1" gives X1, Y1 and Z1. Without one, the plain
    // variant falls back to X, Y and Z.
    if (with_own_labels && !data.label)
        return {text(data.axis_labels[0]), text(data.axis_labels[1]), text(data.axis_labels[2])};
    return {"X" + text(data.label), "Y" + text(data.label), "Z" + text(data.label)};
}

static int ask_colour_flag(const Data& data, bool with_own_labels, int mode) {
    const bool vivid = mode == DISP_OBJ_vivid_mode;
    if (!vivid && mode != DISP_OBJ_usual_mode) return 0;
    // Plain objects count as labelled in vivid mode, and in usual mode need a common label that is
    // not empty. For labelled ones a non-null axis label is enough, even an empty one.
    const bool has_labels = with_own_labels ? std::ranges::any_of(data.axis_labels, std::identity()) : vivid;
    if (!has_labels && !(data.label && *data.label)) return 0;
    return vivid ? CGP_vivid_axes : CGP_coloured_axes;
}

template <bool with_own_labels> static bool draw(tag_t object, void* data, const DISP_OBJ_context_s& given) {
    if (!data) return false;
    // Returning true reports the object as drawn although nothing was.
    if (MDPCOM_is_MDPPLT()) return true;
    const Data& csys = *static_cast<Data*>(data);
    const Look look = ask_look(object, csys);
    DISP_OBJ_context_s context = given;
    if (look.line_width != usual_width) context.style.width = look.line_width;
    const int style_flag = csys.decorations_style == CSYS_manipulator_style ? CGP_axes_are_bars : 0;
    DSS_PRIM_draw_coordinate_system({.origin = *csys.origin,
                                     .matrix = *csys.matrix,
                                     .axis_length = csys.axis_length,
                                     .arc_radius = csys.arc_radius,
                                     .labels = make_labels(csys, with_own_labels),
                                     .colours = Decorations::GetAxisColors(),
                                     .flags = ask_colour_flag(csys, with_own_labels, context.mode) | style_flag,
                                     .decorations = Decorations::ConvertToCgpDecorations(look.decorations)},
                                    context);
    return true;
}

// ---- Tables ----
void CSYS_ask_default_disp_obj_methods(int, int, DISP_OBJ_object_methods_s* methods) {
    methods->add_screen_points_to_fit = add_screen_points_to_fit;
    methods->ask_bounding_box = ask_bounding_box;
    methods->ask_default_attributes = ask_default_attributes;
    methods->ask_type_name = ask_type_name;
    methods->ask_distance_squared = ask_distance_squared;
    methods->draw = draw<false>;
    methods->test_selection_region = test_selection_region;
}
void CSYS_with_labels_ask_default_disp_obj_methods(int type, int subtype, DISP_OBJ_object_methods_s* methods) {
    // The plain table must be filled in first, or it would overwrite the labelled draw method.
    CSYS_ask_default_disp_obj_methods(type, subtype, methods);
    methods->draw = draw<true>;
}

// The lambda runs once, to initialize the constant, which serves just to trigger the registration.
[[maybe_unused]] static const bool registered = [] {
    DISP_OBJ_register_default_methods(DISP_OBJ_CSYS_TYPE, CSYS_ask_default_disp_obj_methods);
    DISP_OBJ_register_default_methods(DISP_OBJ_LABELLED_CSYS_TYPE, CSYS_with_labels_ask_default_disp_obj_methods);
    return true;
}();
