// The graphics of a measurement: a ruler, a protractor, extreme points or the axes of bodies. Display objects draw them
// from the working record whenever the display is refreshed.
#include "qdutilsint/measure/dlog_measure_graphics.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "corebase/error.h"
#include "dlog_measure_data.h"
#include "dlog_measure_shapes.h"
#include "modelstore/color.h"
#include "modelstore/part_unit.h"
#include "modelstore/update.h"
#include "numerix/angles.h"
#include "numerix/wcs.h"
#include "prefstore/pman.h"
#include "qdutilsint/display/DisplayUI_MeasureDisplay.h"
#include "qdutilsint/measure/dlog_measure_ang.h"
#include "viewkit/disp_obj.h"
#include "viewkit/dss_temp.h"
#include "viewkit/dss_view.h"

using QDS::DisplayUI::MeasureDisplay;
using QDS::Math::Point3;
using QDS::Math::Vector3;

// Whether the ruler is there before the measurement is complete, and follows what the user drags.
static bool ask_ruler_tracking() {
    // Being static, the preference is read on the first call and then reused, so a change made
    // later in the session has no effect here.
    static const bool tracking = PMAN_ask_logical("QD_measurementRulerTracking");
    return tracking;
}

// ---- Drawing ----
namespace {
// Built anew by draw_object for each callback and passed down by reference. It refers to the
// record without owning it, so a draw function must not keep it after it returns.
struct Drawing {
    const DLOG__measurement_data_s& record;
    tag_t view;
    int colour;
    bool in_drawing_pass;

    const DSS_view_s& seen() const { return DSS_VIEW_ask(view); }
    void line(const Point3& from, const Point3& to, int font = DSS_solid) const {
        DSS_PRIM_draw_line(from, to, {.colour = colour, .font = font});
    }
    // The configured settings are fetched first and their body colour is then replaced by that of
    // the display object. The ruler or protractor so matches the lines that are drawn beside it.
    MeasureDisplay::Settings_s settings(MeasureDisplay::MeasurementType_e type) const {
        MeasureDisplay::Settings_s settings;
        MeasureDisplay::GetDisplaySettings(type, settings);
        COLOR_ask_color_value(colour, settings.body_colour);
        return settings;
    }
};
}  // namespace

// Turns a draw function into the callback of a display object. As the function is a template
// argument, each instance is a plain function that fits into methods.draw, and the data pointer
// stays free for the record.
template <void (*draw)(const Drawing&)>
static bool draw_object(tag_t object, void* data, const DISP_OBJ_context_s& context) {
    const auto& record = *static_cast<DLOG__measurement_data_s*>(data);
    // Without a list of views the measurement is drawn in every view. An empty list hides it
    // everywhere.
    if (record.views && !std::ranges::count(*record.views, context.view)) return false;
    draw({record, context.view, DISP_OBJ_ask_colour(object), context.pass == DISP_OBJ_drawing_pass});
    return true;
}

static bool is_complete(const DLOG__measurement_data_s& record) {
    return DLOG__measure_data_is_available(&record) && DLOG__measure_data_is_valid(&record, true);
}

// ---- Ruler ----
namespace {
struct Step {
    double spacing;  // of the labelled tics
    double limit;    // on their number
    const char* format;
};
}  // namespace
// Ordered from fine to coarse, as draw_ruler takes the first row that suits. A value of 12 gives
// 120 labels at 0.1, over the limit of 10, but 12 at spacing 1, within 15, so it is labelled in
// whole units.
static constexpr Step steps[] = {{0.1, 10, "%3.1f"}, {1, 15, "%2.0f"},   {10, 15, "%2.0f"},       {100, 20, "%2.0f"},
                                 {1e3, 20, "%2.0f"}, {1e4, 25, "%2.0f"}, {1e5, 25, "%2.0f"},      {1e6, 25, "%2.0f"},
                                 {1e7, 25, "%2.0f"}, {1e8, 25, "%2.0f"}, {1e9, HUGE_VAL, "%2.0f"}};

static void draw_ruler(const Drawing& drawing, const Vector3& direction) {
    const auto& record = drawing.record;
    const QDS::Math::Matrix3& seen = drawing.seen().axes;
    // Square to both the ruler and the line of sight, so that the tics are seen at full length. A
    // ruler that points straight at the viewer has no such direction, and the view's y axis stands
    // in.
    Vector3 up = VEC3_cross(seen.z, direction);
    if (!VEC3_unitize(up)) up = seen.y;

    const double value = record.caller->value;
    const auto suits = [value](const Step& step) { return value / step.spacing <= step.limit; };
    // The search leaves out the last row, and its end position is that row, so the result can be
    // dereferenced even when no other row suits.
    const Step& step = *std::find_if(steps, std::end(steps) - 1, suits);
    // The step is chosen in the unit that the user reads, so that the labels are round numbers
    // there. Lengths are converted to the calculation unit only when they are handed to DrawRuler.
    const auto convert = [&](double length) {
        return UNIT_convert_value(record.display_unit_type, record.calc_unit_type, length);
    };
    constexpr int tics = 10;  // to a label
    MeasureDisplay::DrawRuler(
        convert(value), {.label_format = step.format, .spacing = convert(step.spacing / tics), .major_interval = tics},
        drawing.settings(MeasureDisplay::Length), record.points[0], direction, up, record.calc_unit_type,
        record.display_unit_type, drawing.view);
}

// None while one of its ends is nowhere.
static std::optional<Vector3> find_ruler_direction(const DLOG__measurement_data_s& record) {
    Vector3 along = record.points[1] - record.points[0];
    // A huge difference in one coordinate means that an end has not been set. Written as "less
    // than", the test also turns away a difference that is not a number.
    if (!std::ranges::all_of(std::initializer_list{along.x, along.y, along.z},
                             [](double length) { return std::abs(length) < 1e19; }))
        return {};
    VEC3_unitize(along);
    return along;
}

static void draw_ruler_line(const Drawing& drawing) {
    const auto& record = drawing.record;
    const auto& [start, end, third] = record.points;
    const auto direction = find_ruler_direction(record);
    if (!direction) return;
    drawing.line(start, end);
    // A projected distance ends at the second point, which need not lie on the measured object.
    // The dashed line leads from there to the third point.
    if (MEASURE_ask_way(&record).projects) drawing.line(end, third, DSS_dashed);
    draw_ruler(drawing, *direction);
}

static void draw_distance(const Drawing& drawing) {
    const auto& record = drawing.record;
    // Screen distances belong to the drawing pass and the others to the other pass. Without this
    // test each would be drawn twice in a view.
    if (drawing.in_drawing_pass != DLOG__measures_on_screen(&record)) return;  // each view has both passes
    if (DLOG__measures_along_curves(&record) || record.error_code) return;
    // During a drag the data may not be available yet, and the ruler is drawn all the same. The
    // check in find_ruler_direction then keeps out an end that is not set.
    const bool being_dragged = ask_ruler_tracking() && DLOG__current_input_is_constructed_point(&record);
    if (DLOG__measure_data_is_available(&record) || being_dragged) draw_ruler_line(drawing);
}
static void draw_point(const Drawing& drawing) {
    if (!drawing.in_drawing_pass && is_complete(drawing.record)) draw_ruler_line(drawing);
}

// ---- Protractor ----
constexpr double direction_tolerance = 1e-5;

// Sets up a frame at the vertex, with x along the first arm and y square to it in the plane of the
// arms. The arc then runs from 0 at the first arm to the angle at the second.
static void draw_protractor(const Drawing& drawing) {
    const auto& record = drawing.record;
    const DSS_view_s& view = drawing.seen();
    const auto& [arm, vertex, other_arm] = record.points;
    const Vector3 first = arm - vertex, second = other_arm - vertex;
    Vector3 x = first;
    if (!VEC3_unitize(x, direction_tolerance)) return;

    const tag_t part = CONTEXT_ask_root_part();  // the view shows its space
    // Dividing by the view scale keeps the protractor equally large on screen at any zoom: in a
    // metric part it is 45 at scale 1 and 15 at scale 3. Without a root part the inch factor
    // applies.
    const double radius = 45 / (view.scale * (part && PART_ask_units(part) == PART_metric ? 1 : PART_inch));

    Vector3 normal = VEC3_cross(first, second);
    double angle = VEC3_angle_between(first, second, normal);
    // The other side of the angle is wanted. The normal must be reversed together with the angle,
    // or the arc would not end at the second arm: 90 degrees becomes 270, swept the other way
    // round.
    if (record.create_option) {
        angle = 2 * std::numbers::pi - angle;
        normal = -normal;
    }
    // Arms in one line, at 0 or 180 degrees, span no plane. The protractor then faces the viewer,
    // unless the first arm points along the line of sight, where the view's x axis serves as
    // normal.
    if (!VEC3_unitize(normal, direction_tolerance))
        normal = VEC3_is_parallel(x, view.axes.z, direction_tolerance) ? view.axes.x : view.axes.z;
    Vector3 y = VEC3_cross(normal, x);
    if (!VEC3_unitize(y, direction_tolerance)) {
        if (ERROR_ask_checking_level() > 0) ERROR_lprintf("Degenerate Y axis for measurement protractor \n");
        return;
    }

    // An arm that ends short of the arc is extended to it by a dashed line. With a radius of 45,
    // an arm of 10 gets a dashed piece of 35.
    if (VEC3_mag(first) < radius) drawing.line(arm, vertex + radius * x, DSS_dashed);
    const double degrees = angle / QDS::Math::degree;
    MeasureDisplay::DrawProtractor(0, angle, radius, {.legs = false, .label_format = degrees >= 10 ? "%2.0f" : "%3.2f"},
                                   drawing.settings(MeasureDisplay::Angle), vertex, x, y, drawing.view);
    // The end of the arc in the frame of x and y, which lies along the second arm for both sides
    // of the angle. With arms along X and Y and the angle 270, y is -Y, and 0 * X - 1 * -Y gives Y
    // again.
    if (VEC3_mag(second) < radius)
        drawing.line(other_arm, vertex + radius * (std::cos(angle) * x + std::sin(angle) * y), DSS_dashed);
}

static void draw_angle(const Drawing& drawing) {
    const auto& record = drawing.record;
    const auto& [arm, vertex, other_arm] = record.points;
    // As with distances, each angle is drawn in one of the two passes only: screen angles and
    // those with result_kind 3 in the drawing pass, the rest in the other.
    if (drawing.in_drawing_pass != (record.method == JA_ANGLE_SCREEN || record.result_kind == 3)) return;
    if (!DLOG__measure_data_is_available(&record)) return;
    const int state = record.angle_state;
    const bool objects_are_complete = record.method == JA_ANGLE_OBJECTS && state == DLOG_TWO_OBJECTS_GIVEN;
    // With points the first arm appears as soon as the state is not zero, so the figure grows
    // while the user picks. With objects nothing is drawn before both are given.
    if (objects_are_complete || (record.method == JA_ANGLE_POINTS && state) ||
        (record.method == JA_ANGLE_SCREEN && state != 2))
        drawing.line(arm, vertex);
    if (objects_are_complete ||
        ((record.method == JA_ANGLE_POINTS || record.method == JA_ANGLE_SCREEN) && state >= 2)) {
        drawing.line(vertex, other_arm);
        draw_protractor(drawing);
    }
}

// ---- Extremes ----
static void draw_polar_radius(const Drawing& drawing) {
    const auto& record = drawing.record;
    const auto& [centre, extreme, third] = record.points;
    const auto direction = find_ruler_direction(record);
    if (!direction) return;
    drawing.line(centre, extreme);
    draw_ruler(drawing, *direction);
    Vector3 axis = record.direction;
    // Without a usable axis there is no plane for the circle, but the radius and its ruler have
    // been drawn already.
    if (!VEC3_unitize(axis, 1e-6)) return;
    // The circle is made of 360 chords of one degree. Each end is turned from the original radius
    // and not from the chord before, so rounding errors do not add up and the last chord closes
    // the circle.
    for (int i = 0; i < 360; ++i)
        drawing.line(centre + DLOG__turn(extreme - centre, axis, i * QDS::Math::degree),
                     centre + DLOG__turn(extreme - centre, axis, (i + 1) * QDS::Math::degree));
}

static void draw_extremes(const Drawing& drawing) {
    const auto& record = drawing.record;
    const auto& [arm, vertex, other_arm] = record.points;
    if (drawing.in_drawing_pass || !is_complete(record)) return;
    // The first four are values of record.method, counted from 0, so their order must not change.
    // The marker shape merely shares the enum.
    enum { extreme_point, polar_radius, polar_angle, polar_area, marker_shape = 55 };
    if (record.method == extreme_point)
        for (const Point3& point : record.extreme_points)
            DSS_PRIM_draw_offset_marker(point, marker_shape, {.colour = drawing.colour});
    if (record.method == polar_radius || record.method == polar_area) draw_polar_radius(drawing);
    if (record.method != polar_angle) return;
    drawing.line(arm, vertex);
    drawing.line(vertex, other_arm);
    draw_protractor(drawing);
}

// ---- The axes of bodies ----
static void draw_triad(const Drawing& drawing) {
    const auto& record = drawing.record;
    if (drawing.in_drawing_pass || !ask_ruler_tracking() || !DLOG__measure_data_is_available(&record)) return;
    if (!record.body_axes) return;
    const auto& [x, y, z] = record.direction;  // it holds the centroid
    const double length = DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(drawing.view), 0.5);
    DSS_PRIM_draw_csys(map12({x, y, z}), *record.body_axes, length, "p", {.colour = drawing.colour});
}

// ---- Display objects ----
static bool ask_extents(tag_t, void* data, tag_t, DISP_OBJ_box_s* box) {
    const auto& record = *static_cast<DLOG__measurement_data_s*>(data);
    // The box starts as the first point and not as zeros, which would pull the origin into it.
    box->low = box->high = record.points[0];
    for (int i = 1; i < (record.type == DLOG_MEASURE_ANGLE ? 3 : 2); ++i) DLOG__widen_box(box, record.points[i]);
    return true;
}

// A display object takes a colour number, so the configured colour is matched to the closest one.
// Drawing::settings goes the opposite way.
static int colour_of(MeasureDisplay::MeasurementType_e type) {
    MeasureDisplay::Settings_s settings;
    MeasureDisplay::GetDisplaySettings(type, settings);
    return UICO_ask_closest_color(0, settings.body_colour, 1);
}

static DISP_OBJ_object_s object_for(DLOG_measurement_types type) {
    // These ranges depend on the order of the values in DLOG_measurement_types. A type that is
    // added inside a range gets the graphics of that range.
    const auto is = [type](auto first, auto last) { return type >= first && type <= last; };
    const int length_colour = colour_of(MeasureDisplay::Length);
    if (type == DLOG_MEASURE_DISTANCE) return {.methods{.draw = draw_object<draw_distance>}, .colour = length_colour};
    if (type == DLOG_MEASURE_ANGLE)
        return {.methods{.draw = draw_object<draw_angle>}, .colour = colour_of(MeasureDisplay::Angle)};
    if (type == DLOG_MEASURE_MASS_PROPS || is(DLOG_MEASURE_VOLUME, DLOG_MEASURE_CENTROID))
        return {.methods{.draw = draw_object<draw_triad>}, .colour = COLOR_handle};
    if (is(DLOG_MEASURE_EXTREMES, DLOG_MEASURE_POLAR_AREA))
        return {.methods{.draw = draw_object<draw_extremes>}, .colour = length_colour};
    if (type == DLOG_MEASURE_POINT) return {.methods{.draw = draw_object<draw_point>}, .colour = length_colour};
    // An empty object, without a draw function, tells DLOG__create_root_disp_obj that this type
    // has no graphics.
    return {};
}

void DLOG__create_root_disp_obj(DLOG__measurement_data_s* record) {
    // Calling it again is harmless: the objects that exist are kept until
    // DLOG__clear_graphics_objects resets the tags.
    if (record->display_object) return;
    DISP_OBJ_object_s object = object_for(record->type);
    if (!object.methods.draw) return;
    const auto& views = DSS_LYT_ask_views();
    if (record->type == DLOG_MEASURE_ANGLE && record->result_kind == 3 && DSS_LYT_is_drawing() && views.size() > 1)
        object.views = {DISP_OBJ_views_of_interest_s::one_view, views[1]};
    object.methods.ask_bounding_box = ask_extents;
    // The display object holds a bare pointer to the record and reads it at each refresh. The
    // record must therefore stay where it is until DLOG__clear_graphics_objects has been called.
    object.data = record;
    const int owner = DISP_OBJ_create_owner();
    record->display_object = DISP_OBJ_create_object(owner, CONTEXT_ask_root_part(), {});
    record->draw_object = DISP_OBJ_create_object(owner, record->display_object, object);
}

void DLOG__make_display_current(DLOG__measurement_data_s* record) {
    if (!record->draw_object) return;
    DISP_OBJ_update_object_geometry(record->draw_object);
    DISP_OBJ_make_display_current();
}

void DLOG__clear_graphics_objects(DLOG__measurement_data_s* record) {
    if (record->display_object) {
        // The owner is looked up through the object, so it has to be asked before the object is
        // deleted. It is freed last.
        const int owner = DISP_OBJ_ask_owner(record->display_object);
        DISP_OBJ_delete_objects(1, &record->display_object);
        DISP_OBJ_make_display_current();
        DISP_OBJ_free_owner(owner);
        UPDATE_do_delete_no_update();
        record->display_object = record->draw_object = NULL_TAG;
    }
    // Done even without a display object, because the cone heads of DLOG__draw_vector are
    // temporary graphics that no record keeps track of.
    DSS_TEMP_erase();
}

void DLOG__draw_vector(const Point3& point, const Vector3& direction) {
    DSS_TEMP_display_cone_head(point, direction, {.colour = COLOR_system});
}
