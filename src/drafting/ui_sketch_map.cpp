/*
 * Carries points, lines, circles and arcs between model space, the work plane and the coordinates
 * of a drawing. The view that holds the sketch decides the path: for a member view the MAP_
 * functions and the part-to-drawing factor are applied, while line and circle data of other
 * sketches stay as they are. Cursor and snap points are dropped onto the work plane on their way
 * to the sketch. Several functions overwrite the array they are given.
 */
#include "qdutilsint/drafting/ui_sketch_map.h"

#include <cmath>
#include <utility>

#include "corebase/error.h"
#include "modelaid/look_facts.h"
#include "modelstore/context.h"
#include "numerix/arrays.h"
#include "numerix/wcs.h"
#include "planecurve/sket.h"
#include "scriptrec/point.h"
#include "sheetwork/drafting_facts.h"
#include "sheetwork/dwg.h"
#include "spacework/so.h"
#include "spacework/so_values.h"
#include "viewkit/map.h"
#include "viewkit/view.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/gestures/infer_pt.h"
#include "widgetry/windows/uipos_grid.h"

using QDS::Math::Point3;
using QDS::Math::read_point, QDS::Math::read_vector;
using QDS::Math::Vector3;

constexpr double nothing = 1e-10;

// ---- Numbers and points ----
static Point3 without_dust(Point3 point) {
    // Rounding residue becomes an exact zero: 1e-11 turns into 0, while 1e-9 stays.
    for (double* coordinate : {&point.x, &point.y, &point.z})
        if (std::abs(*coordinate) <= nothing) *coordinate = 0;
    return point;
}

// ---- Views and sheets ----
static tag_t active_sketch() { return LOOK_session_facts().active_sketch; }
static tag_t view_of(tag_t sketch) { return DWG_ask_facts(sketch).view; }
// A sheet is the drawing view of its own drawing. A null view is neither sheet nor member.
static bool is_sheet(tag_t view) { return view && view == DWG_ask_drawing_view(DWG_ask_drawing_of_view(view)); }
static bool is_member(tag_t view) { return view && !is_sheet(view); }
static double factor_of(tag_t view) { return DWG_ask_part_to_drawing_factor(DWG_ask_drawing_of_view(view)); }

static Point3 to_drawing(tag_t view, const Point3& point) {
    // The mapping answers in sheet units, so the factor is divided out: with a factor of 2, (10,
    // 6) on the sheet becomes (5, 3, 0). from_drawing multiplies x and y by the same factor before
    // it maps back.
    const Point3 on_sheet = MAP_model_point_to_drawing_view(view, point);
    return {on_sheet.x / factor_of(view), on_sheet.y / factor_of(view), 0};
}
static Point3 from_drawing(tag_t view, const Point3& point) {
    return MAP_drawing_to_model(view, {point.x * factor_of(view), point.y * factor_of(view), point.z});
}

// Answers how far above the plane the point was.
static double put_on_work_plane(Point3& point) {
    Point3 in_wcs = map13(point);
    // The height is signed, negative below the plane, so callers compare its absolute value.
    const double height = std::exchange(in_wcs.z, 0);
    point = map12(in_wcs);
    return height;
}

// ---- Geometry ----
void UI_SKETCH_map_line_data_to_drawing(tag_t sketch, double line[6]) {
    const tag_t view = view_of(sketch);
    if (!is_member(view)) return;
    for (double* end : {line, line + 3}) write(to_drawing(view, read_point(end)), end);
}

// The array holds the centre in 0 to 2, the radius in 3 and three rows of axes in 4 to 12. The
// point that gets mapped has the products of these rows with the centre as its coordinates.
void UI_SKETCH_map_circle_data_to_drawing(tag_t sketch, double circle[13]) {
    const tag_t view = view_of(sketch);
    if (!is_member(view)) return;
    double *const radius = circle + 3, *const axes = circle + 4;
    const Vector3 centre = read_vector(circle);
    const auto along = [&](int row) { return VEC3_dot(read_vector(axes + 3 * row), centre); };
    write(to_drawing(view, {along(0), along(1), along(2)}), circle);
    *radius *= DSS_VIEW_ask(view).scale;
    // Only i = 0, 4 and 8 give 1, which makes the axes the identity. This must follow the mapping
    // of the centre, since along reads the old axes.
    for (int i = 0; i < 9; ++i) axes[i] = i % 4 == 0;
}
// The first two values stay untouched; the other 13 are laid out as for a circle.
void UI_SKETCH_map_arc_data_to_drawing(tag_t sketch, double arc[15]) {
    UI_SKETCH_map_circle_data_to_drawing(sketch, arc + 2);
}

// ---- To the sketch ----
bool UI_SKETCH_map_cursor_to_sketch(const double cursor[3], int vseq, bool snap_to_grid, double point[3]) {
    if (DSS_LYT_is_drawing()) {
        // On a drawing the caller's vseq is replaced by that of the sketch's view, or by the work
        // view if that one has none.
        vseq = DSS_VIEW_ask_active_vseq_of_tag(view_of(active_sketch()));
        if (!vseq) vseq = DSS_VIEW_ask_work_vseq();
    }
    Point3 on_plane;
    const bool found = UIPOS_project_onto_wcs_plane(read_point(cursor), vseq, snap_to_grid, &on_plane);
    // The point is written in either case, so only the return value tells whether the projection
    // succeeded.
    write(on_plane, point);
    return found;
}

// Answers whether the point lay off the work plane by more than the tolerance. A point from
// another view is first brought into the space of the sketch.
bool UI_SKETCH_map_point_to_sketch(const double point[3], tag_t view, double in_sketch[3]) {
    Point3 mapped = without_dust(read_point(point));
    const tag_t of_sketch = view_of(active_sketch());
    const bool is_elsewhere = DSS_LYT_is_drawing() && view && view != of_sketch;
    // A sketch on the sheet takes the picked point in sheet coordinates; z is already 0 there, so
    // nothing is projected.
    if (is_elsewhere && is_sheet(of_sketch)) {
        write(to_drawing(view, mapped), in_sketch);
        return false;
    }
    // The sketch's view can't be a sheet any more at this point, so from_drawing gets a member
    // view.
    if (is_elsewhere && of_sketch && is_sheet(view)) mapped = from_drawing(of_sketch, mapped);
    const double height = put_on_work_plane(mapped);
    write(mapped, in_sketch);
    return std::abs(height) > nothing;
}

bool UI_SKETCH_map_snap_point_to_sketch(const INFER_PT_data_s* snap, const double point[3], double in_sketch[3]) {
    write(without_dust(read_point(point)), in_sketch);
    // Without a snap the point is only freed of residue and not projected.
    if (INFER_PT_ask_snap_type(snap) == INFER_PT_no_snap) return false;
    const tag_t view = DISPLAY_ask_tag_of_active_vseq(INFER_PT_ask_snap_view(snap));
    return UI_SKETCH_map_point_to_sketch(in_sketch, view, in_sketch);
}

// ---- To the sheet and back ----
static bool lies_in_plane(tag_t sketch, const Point3& point) {
    const SKET_plane_s& plane = SKET_plane(sketch);
    return std::abs(VEC3_dot(point - plane.origin, plane.axes.z)) <= nothing;
}

// Tells the user what the automation refuses.
static void try_to(int error) {
    if (error) mtMessage("Message", {ERROR_decode(error)});
}

bool UI_SKETCH_map_isp_to_drawing(const INFER_PT_data_s* snap, tag_t point, double coordinates[3]) {
    Point3 position = point ? ES_ask_coordinates_of_point(point) : read_point(coordinates);
    const tag_t view = view_of(active_sketch());
    // Outside a member view, a point that is already in the sketch plane needs no change and keeps
    // its parameters.
    if (!is_member(view) && lies_in_plane(active_sketch(), position)) return false;
    if (SO_is_so(point)) try_to(OrvaneOpen::SmartObject.RemoveParameters.journalled(point));

    // Snapping works in displayed space, so the position goes there and comes back to work space
    // before it is stored.
    CONTEXT_adjust_point(CONTEXT_work_space, position, CONTEXT_displayed_space, position);
    double mapped[3];
    write(position, mapped);
    const bool was_off = UI_SKETCH_map_snap_point_to_sketch(snap, mapped, mapped);
    CONTEXT_adjust_point(CONTEXT_displayed_space, read_point(mapped), CONTEXT_work_space, position);

    if (is_member(view)) position = to_drawing(view, position);
    if (point)
        try_to(OrvaneOpen::Point.SetCoordinates.journalled(point, position));
    else
        write(position, coordinates);
    return was_off;
}

// The position comes from the point if there is one, otherwise from coordinates. Outside a member
// view it passes unchanged.
void UI_SKETCH_map_point_drawing_to_view(tag_t point, const double coordinates[3], double* result, bool from_sheet) {
    if (SO_is_so(point)) SO_delete_parms(point);
    Point3 position = point ? ES_ask_coordinates_of_point(point) : read_point(coordinates);
    if (const tag_t view = view_of(active_sketch()); is_member(view)) {
        if (from_sheet) {
            position = from_drawing(view, position);
            put_on_work_plane(position);
        } else {
            const Point3 on_sheet = to_drawing(view, position);
            // to_drawing sets z to 0, so the depth is taken from the position before the mapping.
            position = {on_sheet.x, on_sheet.y, position.z};
        }
    }
    if (point) try_to(OrvaneOpen::Point.SetCoordinates.journalled(point, position));
    if (result) write(position, result);
}
