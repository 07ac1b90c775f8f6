#include "viewkit/disp_obj_signs.h"

#include <numbers>

#include "viewkit/dss_view.h"

using QDS::Math::Point3, QDS::Math::Vector3;

static constexpr double breadth = 0.12;  // of flat handles, in inches
static constexpr int white = 216;

static double ask_length(tag_t view, double inches) {
    return DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(view), inches);
}
static void draw_rectangle(const Point3& middle, const Vector3& length, const Vector3& height,
                           const DSS_style_s& style) {
    DSS_PRIM_draw_fixed_size_plane(middle - 0.5 * length - 0.5 * height, length, height, style);
}

// ---- Flat handles ----
static void draw_flat_handle(int subtype, const DISP_OBJ_sign_s& sign, const DISP_OBJ_context_s& context) {
    const Point3 at = DISP_OBJ_ask_position_in_view(sign.place, context.view);
    const double size = ask_length(context.view, breadth);
    const auto& [x, y, z] = sign.axes;
    if (subtype == DISP_OBJ_flat_arc || subtype == DISP_OBJ_flat_offset_arc)
        return DISP_OBJ_draw_geometry_for_disc({at, x, y, 2 * size, 0, std::numbers::pi}, size, context.style);
    const bool is_bar = subtype == DISP_OBJ_flat_bar || subtype == DISP_OBJ_flat_offset_bar;
    draw_rectangle(at, (is_bar ? 4 : 1) * size * x, size * y, context.style);
}

// ---- Bitmaps ----
static bool is_oriented(int subtype) {
    return subtype == DISP_OBJ_POINT_ORIENTED_BITMAP_SUBTYPE ||
           subtype == DISP_OBJ_POINT_ORIENTED_OFFSET_BITMAP_SUBTYPE ||
           subtype == DISP_OBJ_HANDLE_ORIENTED_BITMAP_SUBTYPE ||
           subtype == DISP_OBJ_HANDLE_ORIENTED_OFFSET_BITMAP_SUBTYPE;
}
static void draw_bitmap(int subtype, const DISP_OBJ_sign_s& sign, const DISP_OBJ_context_s& context) {
    constexpr double height = 0.14, frame = 0.3;
    const Point3 at = DISP_OBJ_ask_position_in_view(sign.place, context.view);
    if (is_oriented(subtype)) {
        const double size = ask_length(context.view, frame);
        draw_rectangle(at, size * sign.axes.x, size * sign.axes.y, context.style);
    }
    DSS_PRIM_draw_number_box(sign.bitmap, at, height, 0, 0, {.colour = white}, context.style.colour);
}

// ---- Methods ----
static DISP_OBJ_context_s in_colour(DISP_OBJ_context_s context) {
    if (!context.style.colour) context.style.colour = DISPLAY_ask_handle_color();
    return context;
}
static bool draw_sign(tag_t object, void* data, const DISP_OBJ_context_s& context) {
    if (!data || context.pass != DISP_OBJ_normal_pass) return false;
    const auto& sign = *static_cast<const DISP_OBJ_sign_s*>(data);
    const int subtype = DISP_OBJ_ask_object(object).subtype;
    const bool is_flat = subtype >= DISP_OBJ_flat_square && subtype <= DISP_OBJ_flat_offset_bar;
    (is_flat ? draw_flat_handle : draw_bitmap)(subtype, sign, in_colour(context));
    return true;
}
static bool draw_linear_pipe(tag_t, void* data, const DISP_OBJ_context_s& context) {
    return data &&
           DISP_OBJ_draw_geometry_for_linear_pipe(*static_cast<DISP_OBJ_linear_pipe_s*>(data), in_colour(context));
}
static bool draw_angular_pipe(tag_t, void* data, const DISP_OBJ_context_s& context) {
    if (!data) return false;
    auto pipe = *static_cast<DISP_OBJ_angular_pipe_s*>(data);
    pipe.arc.radius = ask_length(context.view, pipe.arc.radius);
    return DISP_OBJ_draw_geometry_for_angular_pipe(pipe, in_colour(context));
}

// Other handles, also the solid cube that shares its number with a flat square, draw themselves as before.
static decltype(DISP_OBJ_object_methods_s::draw) draw_solid_handle = nullptr;
static bool draw_handle(tag_t object, void* data, const DISP_OBJ_context_s& context) {
    return (DISP_OBJ_ask_object(object).own_data ? draw_sign : draw_solid_handle)(object, data, context);
}

[[maybe_unused]] static const bool registered = [] {
    DISP_OBJ_register_default_methods(DISP_OBJ_HANDLE_TYPE, [](int, int, DISP_OBJ_object_methods_s* methods) {
        draw_solid_handle = methods->draw;
        methods->draw = draw_handle;
    });
    DISP_OBJ_register_default_methods(DISP_OBJ_POINT_TYPE,
                                      [](int, int, DISP_OBJ_object_methods_s* methods) { methods->draw = draw_sign; });
    DISP_OBJ_register_default_methods(DISP_OBJ_LINEAR_PIPE_TYPE, [](int, int, DISP_OBJ_object_methods_s* methods) {
        methods->draw = draw_linear_pipe;
    });
    DISP_OBJ_register_default_methods(DISP_OBJ_ANGULAR_PIPE_TYPE, [](int, int, DISP_OBJ_object_methods_s* methods) {
        methods->draw = draw_angular_pipe;
    });
    return true;
}();
