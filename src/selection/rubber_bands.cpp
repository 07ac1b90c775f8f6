/*
 * Draws shapes that follow the pointer, from geometry kept in variables of the file. Functions
 * that start a band store its geometry first and then register the callback that reads it at each
 * pointer position, so starting the same kind again replaces the old geometry. Some functions only
 * store, which leaves the registering to the caller. The helpers at the end are separate and
 * switch the visibility of objects in views.
 */
#include "qdutilsint/selection/rubber_bands.h"

#include <cmath>

#include "featurecore/feature_display.h"
#include "modelstore/context.h"
#include "numerix/arrays.h"
#include "numerix/eq.h"
#include "numerix/wcs.h"
#include "viewkit/ogp.h"
#include "viewkit/shown.h"
#include "widgetry/windows/uipos.h"

using QDS::Math::Point3;
using QDS::Math::read_point;
using QDS::Math::Vector3;

// ---- Lines whose end slides ----
namespace {
struct Line {
    Point3 start, end;
};
struct Slide {
    bool moved;
    double distance;  // from the pointer to the line, as the view shows them
};
}  // namespace

static Line single_line, two_lines[2];

// The first three numbers are the start and the last three the end.
static Line to_line(const double line[6]) { return {read_point(line), read_point(line + 3)}; }
// Depth is dropped so that distances and feet are measured as the view shows them.
static Point3 flatten(const Point3& point) { return {point.x, point.y, 0}; }

// The end goes to the foot of the pointer, unless the line is seen as a point or would shrink to one.
static Slide slide(Line& line, const GIT_rub_data_s& pointer) {
    const tag_t view = DISPLAY_ask_tag_of_active_vseq(pointer.vseq);
    const Point3 start = flatten(MAP_model_to_view(view, line.start)), end = flatten(MAP_model_to_view(view, line.end));
    const Point3 at = flatten(UIPOS_vdc_to_view(pointer.vseq, pointer.position));
    // A line seen end on has no direction to measure along, and the division below would be by
    // zero.
    if (h302(start, end)) return {false, h300(at, start)};
    // Not limited to 0 to 1, so the end may pass its old place or go behind the start. From (0, 0)
    // to (10, 0) with the pointer at (15, 3) the share is 150 / 100 = 1.5, the foot (15, 0) and
    // the distance 3.
    const double share = VEC3_dot(at - start, end - start) / VEC3_dot(end - start, end - start);
    const Point3 foot = start + share * (end - start);
    // The end is changed in place, so a line shrunk to its start would have lost its direction for
    // the next call.
    const bool moves = !h302(foot, start);
    if (moves) line.end = line.start + share * (line.end - line.start);
    return {moves, h300(at, foot)};
}

static void draw_line_end(GIT_rub_data_s* pointer, void*) {
    if (slide(single_line, *pointer).moved) OGP_line(pointer->vseq, single_line.start, single_line.end);
}
void gt_line_end(const double line[6]) {
    single_line = to_line(line);
    GIT_register_rub_callback(nullptr, draw_line_end, nullptr);
}

static void draw_nearer_line(GIT_rub_data_s* pointer, void*) {
    // Both lines slide at each call, including the one that is not drawn.
    const Slide slides[] = {slide(two_lines[0], *pointer), slide(two_lines[1], *pointer)};
    // The second line must be nearer by more than the tolerance, so a tie goes to the first.
    const int nearer = slides[1].distance < slides[0].distance - EQ_ask_length_tolerance() ? 1 : 0;
    if (slides[nearer].moved) OGP_line(pointer->vseq, two_lines[nearer].start, two_lines[nearer].end);
}
void gt_bisector(const double line1[6], const double line2[6]) {
    two_lines[0] = to_line(line1);
    two_lines[1] = to_line(line2);
    GIT_register_rub_callback(nullptr, draw_nearer_line, nullptr);
}

// ---- From a point ----
static Point3 line_anchor, rectangle_corner;  // in the displayed part

// Only stores the anchor, so it must be called before gtcb_wcs_line draws.
void gts_wcs_line(const double anchor[3]) {
    CONTEXT_adjust_point(CONTEXT_work_space, read_point(anchor), CONTEXT_displayed_space, line_anchor);
}
void gtcb_wcs_line(GIT_rub_data_s* pointer, void*) {
    OGP_line(pointer->vseq, line_anchor, UIPOS_in_view(pointer->position, pointer->vseq));
}

void gts_wcs_rectangle(const double corner[3]) {
    CONTEXT_adjust_point(CONTEXT_work_space, read_point(corner), CONTEXT_displayed_space, rectangle_corner);
}
void gt_wcs_rectangle(const double corner[3]) {
    gts_wcs_rectangle(corner);
    GIT_register_rub_callback(nullptr, gtcb_wcs_rectangle, nullptr);
}
void gtcb_wcs_rectangle(GIT_rub_data_s* pointer, void*) {
    const Vector3& sight = DSS_VIEW_ask_3x3(DISPLAY_ask_tag_of_active_vseq(pointer->vseq)).z;
    // The rectangle's plane is then seen edge on, and the pointer could not be projected onto it.
    if (std::abs(VEC3_dot(sight, wcs.axes.z)) < EQ_ask_length_tolerance()) return;  // on the screen, no sides cross
    const Point3 corner = rectangle_corner;
    const Point3 opposite = UIPOS_project_onto_plane(pointer->position, corner, wcs.axes, pointer->vseq);
    // Gives the corners between the two ends of the diagonal: along x and y, from (0, 0) to (4,
    // 3), they are (4, 0) and (0, 3).
    const auto along = [&](const Vector3& axis) { return corner + VEC3_dot(opposite - corner, axis) * axis; };
    // Starts and ends at the same corner, which closes the rectangle.
    OGP_polyline(pointer->vseq, {along(wcs.axes.x), corner, along(wcs.axes.y), opposite, along(wcs.axes.x)});
}

// ---- Helpers ----
void gt335(const int*, const tag_t* object, const int* on, int* found) {
    *found = 0;
    if (ES_is_blanked(*object)) return;
    // The results are combined without stopping early, so the object is set in each view even
    // after one has reported a hit. Any value of on other than 1 hides it.
    for (const tag_t view : DSS_VIEW_ask_list_of_views()) *found |= DSS_IIF_set_visibility(view, *object, *on == 1);
}

static constexpr int all_views = -1;
void gt311l(const int* value) {
    // Outlives the call, so ds0312 gets the same variable each time, whereas gt319l passes a fresh
    // zero.
    static int kept = 0;
    ds0312(value, DS_show, all_views, &kept);
}
void gt319l(const int* value) {
    int scratch = 0;
    ds0312(value, DS_erase, all_views, &scratch);
}
