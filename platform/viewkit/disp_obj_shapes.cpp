#include "viewkit/disp_obj_shapes.h"

#include <algorithm>
#include <functional>

#include "modelstore/color.h"
#include "viewkit/disp_obj_pipes.h"
#include "viewkit/dss_view.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;

Point3 DISP_OBJ_ask_position_in_view(const DISP_OBJ_offset_point_s& place, tag_t view) {
    Vector3 offset = place.offset_vector;
    if (!VEC3_unitize(offset)) return place.origin;
    return place.origin + DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(view), place.offset_distance) * offset;
}

DISPLAY_handle_settings_s& DISPLAY_handle_settings() {
    constexpr int light_red = 188;
    static DISPLAY_handle_settings_s settings{COLOR_handle, light_red};
    return settings;
}

double DISP_OBJ_GetHandleSizeInInches(int size) {
    return size == DISP_OBJ_small ? 0.1 : size == DISP_OBJ_large ? 0.18 : 0.14;
}
double DISP_OBJ_GetLinearHandleLengthInInches(int size) {
    constexpr double slenderness = 1.6;
    return slenderness * DISP_OBJ_GetHandleSizeInInches(size);
}

// ---- What the user can hold ----
static std::string_view name_shape(tag_t object) {
    const DISP_OBJ_object_s& as = DISP_OBJ_ask_object(object);
    if (as.type == DISP_OBJ_BAR_TYPE) return "bar";
    if (as.type != DISP_OBJ_HANDLE_TYPE) return "";
    if (DISP_OBJ_is_linear_shape(as.subtype)) return "arrow";
    if (as.subtype == DISP_OBJ_origin || as.subtype == DISP_OBJ_cube) return "origin";
    return as.subtype == DISP_OBJ_ball ? "ball" : "dot";
}
static bool can_be_held(tag_t object) {
    const DISP_OBJ_object_s& as = DISP_OBJ_ask_object(object);
    return as.selectable && !name_shape(object).empty() && (as.place || as.location || as.data);
}

bool DISP_OBJ_is_handle(tag_t object) { return DISP_OBJ_ask_type(object) == DISP_OBJ_HANDLE_TYPE; }
bool DISP_OBJ_is_ball(tag_t handle) { return name_shape(handle) == "ball"; }
std::vector<tag_t> DISP_OBJ_ask_handles() {
    std::vector<tag_t> handles = DISP_OBJ_ask_objects();
    std::erase_if(handles, std::not_fn(can_be_held));
    return handles;
}

std::string DISP_OBJ__name_handle(tag_t handle) {
    if (!can_be_held(handle)) return "";
    const std::string shape(name_shape(handle));
    std::vector<tag_t> alike = DISP_OBJ_ask_handles();
    std::erase_if(alike, [&](tag_t other) { return name_shape(other) != shape; });
    if (alike.size() == 1 && shape == "origin") return shape;
    return shape + " " + std::to_string(std::ranges::find(alike, handle) - alike.begin() + 1);
}

Point3 DISP_OBJ_ask_location_for_handle(tag_t handle, tag_t view) {
    const DISP_OBJ_object_s& as = DISP_OBJ_ask_object(handle);
    if (as.place) return DISP_OBJ_ask_position_in_view(*as.place, view);
    const auto bar = DISP_OBJ_ask_pipe_of_axis(as.type, as.subtype, as.data);
    return bar ? DISP_OBJ_ask_axis_of_pipe(*bar, view).to : as.location ? *as.location : Point3();
}
Vector3 DISP_OBJ_ask_direction_for_handle(tag_t handle, tag_t view) {
    const DISP_OBJ_object_s& as = DISP_OBJ_ask_object(handle);
    Vector3 direction = as.place ? as.place->offset_vector : Vector3();
    if (DISP_OBJ_is_ball(handle)) direction = DSS_VIEW_ask_3x3(view).z;
    if (as.direction) direction = *as.direction;
    return VEC3_unitize(direction) ? direction : Vector3();
}

// ---- Methods ----
static DISP_OBJ_context_s in_handle_colour(DISP_OBJ_context_s context) {
    if (!context.style.colour) context.style.colour = DISPLAY_ask_handle_color();
    return context;
}

// An arrow is a cone that begins at the handle's location. All other shapes have that in their middle.
static std::optional<DISP_OBJ_linear_pipe_s> ask_pipe(tag_t object, void* data, tag_t view) {
    const DISP_OBJ_object_s& as = DISP_OBJ_ask_object(object);
    if (as.type != DISP_OBJ_HANDLE_TYPE) return DISP_OBJ_ask_pipe_of_axis(as.type, as.subtype, data);
    if (!as.place && !as.location) return {};
    const double radius = DISP_OBJ_GetHandleSizeInInches(as.size) / 2;
    DISP_OBJ_linear_pipe_s pipe{.start{DISP_OBJ_ask_location_for_handle(object, view)}, .radii{radius, radius}};
    if (!DISP_OBJ_is_linear_shape(as.subtype)) return pipe;
    pipe.direction = DISP_OBJ_ask_direction_for_handle(object, view);
    pipe.length = DISP_OBJ_GetLinearHandleLengthInInches(as.size);
    pipe.radii[1] = 0;
    return pipe;
}

static bool draw(tag_t object, void* data, const DISP_OBJ_context_s& context) {
    const auto pipe = ask_pipe(object, data, context.view);
    if (!pipe || context.pass != DISP_OBJ_normal_pass) return false;
    const DISP_OBJ_object_s& as = DISP_OBJ_ask_object(object);
    if (as.type != DISP_OBJ_HANDLE_TYPE || DISP_OBJ_is_linear_shape(as.subtype))
        return DISP_OBJ_draw_geometry_for_linear_pipe(*pipe, in_handle_colour(context));
    const int marker = as.subtype == DISP_OBJ_cube ? DSS_square : name_shape(object) == "dot" ? DSS_dot : DSS_ball;
    DSS_PRIM_draw_offset_marker(pipe->start.origin, marker, in_handle_colour(context).style,
                                DISP_OBJ_GetHandleSizeInInches(as.size));
    return true;
}
static bool ask_box(tag_t object, void* data, tag_t view, DISP_OBJ_box_s* box) {
    const auto pipe = ask_pipe(object, data, view);
    if (pipe) *box = DISP_OBJ_ask_bounding_box_for_linear_pipe(*pipe, view);
    return pipe.has_value();
}
static bool ask_distance(tag_t object, void* data, DISP_OBJ_pick_s* pick) {
    const auto pipe = ask_pipe(object, data, pick->view);
    return pipe && DISP_OBJ_ask_distance_squared_for_linear_pipe(*pipe, pick);
}
static bool test_region(tag_t object, void* data, const DISP_OBJ_region_s& region) {
    const auto pipe = ask_pipe(object, data, region.view);
    return pipe && DISP_OBJ_test_selection_region_for_linear_pipe(*pipe, region);
}

void DISP_OBJ__ask_shape_methods(int type, DISP_OBJ_object_methods_s* methods) {
    if (type != DISP_OBJ_HANDLE_TYPE && type != DISP_OBJ_BAR_TYPE && type != DISP_OBJ_LINE_TYPE) return;
    *methods = {.ask_bounding_box = ask_box,
                .ask_distance_squared = ask_distance,
                .draw = draw,
                .test_selection_region = test_region};
}
