/*
 * Checks how a pointer position in a view becomes a drag distance, an angle or a rounded value. A
 * test turns the view with look, puts the pointer over a model point with at, and hands the
 * selection to the DMT functions. Some of these take the handle and its base with the call; others
 * work on a record that is initialised first and freed afterwards. The position stays in sel, so a
 * later call with &sel asks about the same place again. The rounding tests give a record a scale
 * or a direction and compare the value with the step that follows.
 */
#include <cmath>

#include "numerix/acom.h"
#include "numerix/wcs.h"
#include "qdutilsint/handles/dmt.h"
#include "qdutilsint/handles/dmt_rnd.h"
#include "tests/handles/handles.h"

using namespace testing;

namespace {
class DragGeometry : public Handles {
protected:
    const QDUI_selection_s* at(const Point3& point) {
        // The view is set first, as the position is worked out from it.
        sel.gesture.vseq = DSS_VIEW_ask_work_vseq();
        sel.gesture.position = MAP_abs_to_vdc(sel.gesture.vseq, point);
        return &sel;
    }
    static constexpr QDS::Math::Matrix3 tilted{{0.6, 0, -0.8}, {0, 1, 0}, {0.8, 0, 0.6}};
    QDUI_selection_s sel;
};
}  // namespace

TEST_F(DragGeometry, ADistanceEndsWhereTheLineOfSightComesNearestToTheAxis) {
    look(tilted, 2);
    // Going 50 along tilted.z stays on the same line of sight. That line passes X 16 at the height
    // of the axis, so the distance is 16 - 1 = 15; the 7 it misses by in Y does not count.
    const Point3 base{1, 2, 3}, pointer = Point3{16, 9, 3} + 50 * tilted.z;
    const DISP_OBJ_oriented_linear_point_handle_s oriented{base, {1, 0, 0}};
    EXPECT_NEAR(DMT_get_oriented_linear_drag_distance(at(pointer), &oriented, &base), 15, 1e-9);
    const DISP_OBJ_offset_point_s offset{base, {1, 0, 0}, 0.5};
    // The handle is drawn half an inch beyond its point, so half an inch comes off the 15.
    EXPECT_NEAR(DMT_get_linear_offset_drag_distance(at(pointer), &offset, &base), 15 - inch() / 2, 1e-9);
}

TEST_F(DragGeometry, AHandleThatIsSeenFromItsEndStaysOnItsSideOfTheBase) {
    const Point3 base;
    for (const double height : {7.0, -7.0}) {
        const DISP_OBJ_oriented_linear_point_handle_s handle{{0, 0, height}, {0, 0, 1}};
        // Seen from its end the axis has no direction on the screen, so the handle's own height
        // comes back, sign included.
        EXPECT_EQ(DMT_get_oriented_linear_drag_distance(at({30, 30, 0}), &handle, &base), height);
    }
}

TEST_F(DragGeometry, ARecordAnswersWhatWasMovedSinceTheLastQuery) {
    look(tilted);
    const DISP_OBJ_offset_point_s along{{2, 0, 0}, {1, 0, 0}, 1};
    const DISP_OBJ_oriented_linear_point_handle_s towards_the_user{{}, tilted.z};
    DMT_handle_drag_data_s *first = nullptr, *second = nullptr;
    DMT_init_linear_offset_drag_data(at({}), &along, &first);
    DMT_init_oriented_linear_drag_data(at({}), &towards_the_user, &second);
    // From 2 to 12 is 10, the inch being the handle's offset. The record then remembers this
    // place, so asking again without moving gives 0.
    EXPECT_NEAR(DMT_get_linear_drag_distance(at({12 + inch(), 5, 0}), first), 10, 1e-9);
    EXPECT_NEAR(DMT_get_linear_drag_distance(&sel, first), 0, 1e-9);
    EXPECT_EQ(DMT_get_linear_drag_distance(&sel, second), 0);
    DMT_free_handle_drag_data(first);
    DMT_free_handle_drag_data(second);
}

TEST_F(DragGeometry, AnglesAreMeasuredInThePlaneOfTheRotation) {
    look(tilted);
    const Point3 centre{5, 5, 0}, handle{9, 5, 0}, above{9, 5, 1};
    const Vector3 axis{0, 0, 2}, zero{3, 0, 0}, none;
    // Neither the axis nor the zero direction needs length 1. From the centre to the pointer is
    // -1,-1, which is -135 degrees from X.
    EXPECT_NEAR(DMT_get_angular_drag_distance(at({4, 4, 0}), &handle, &axis, &centre, &zero), -135, 1e-9);
    // A handle outside the plane gives 0 and a message in the log, whereas the init function below
    // raises an error.
    EXPECT_EQ(DMT_get_angular_drag_distance(&sel, &above, &axis, &centre, &zero), 0);
    EXPECT_EQ(ERROR_ask_log().back(), "Handle does not project to origin");
    EXPECT_EQ(DMT_get_angular_drag_distance(&sel, &handle, &axis, &centre, &none), 0);
    EXPECT_EQ(ERROR_ask_log().back(), "Zero direction has no length");

    const DISP_OBJ_offset_point_s offset{centre, {0, 4, 0}, 1}, askew{centre, {0, 4, 1}, 1};
    DMT_handle_drag_data_s* record = nullptr;
    EXPECT_THAT(error_of([&] { DMT_init_angular_offset_drag_data(&sel, &askew, &axis, &record); }),
                HasSubstr("does not project"));
    DMT_init_angular_offset_drag_data(&sel, &offset, &axis, &record);
    // Counted from the handle's direction, +Y at 90 degrees: -135 - 90 = -225, which is the same
    // as 135.
    EXPECT_NEAR(DMT_get_simple_drag_angle(&sel, record), 135, 1e-9);
    DMT_free_handle_drag_data(record);
}

TEST_F(DragGeometry, WhatIsNoCurveIsAnError) {
    const double cursor[3] = {};
    Point3 location;
    EXPECT_THAT(error_of([&] { DMT_evaluate_pt_on_crv_handle_loc(cursor, 1, NULL_TAG, &location); }),
                StartsWith("690026"));
}

TEST_F(DragGeometry, ValuesAreRoundedToOneOrFiveTimesAPowerOfTen) {
    // The step does not get finer than these places: an increment of 0.00004 still rounds 0.12345
    // to 0.123.
    acom.decimal_places = 3;
    look({}, 1.5);  // where the increment is the record's scale
    // Increments of 2, 2.6 and 8 lead to steps of 1, 5 and 10. Halves go away from zero, and an
    // increment of 0 or infinity leaves the value as it is.
    const struct {
        double increment, value, rounded;
        int precision;
    } cases[] = {{1, 2.4, 2, 0},     {1, 2.5, 3, 0},           {1, -2.5, -3, 0},
                 {1, 0.4, 0, 0},     {0.3, 1.2, 1, 1},         {0.3, -1.3, -1.5, 1},
                 {0.3, 0.24, 0, 1},  {0.05, 0.06, 0.05, 2},    {0.1, 0.31, 0.3, 1},
                 {2, 3.7, 4, 0},     {2.6, 3.7, 5, 0},         {8, 14.9, 10, 0},
                 {8, 17, 20, 0},     {26, 12.4, 0, 0},         {0.00004, 0.12345, 0.123, 3},
                 {0, 1.23, 1.23, 0}, {INFINITY, 1.23, 1.23, 0}};
    DMT_RND_data_s* record = DMT_RND_create_data();
    for (const auto& [increment, value, rounded, precision] : cases) {
        int places = -1;
        DMT_RND_set_scale(record, increment);
        EXPECT_EQ(DMT_RND_round_value(record, view(), value, &places), rounded) << increment << " " << value;
        EXPECT_EQ(places, precision) << increment;
    }
    DMT_RND_free_data(record);
}

TEST_F(DragGeometry, StepsAreCoarserAlongWhatIsSeenForeshortened) {
    // X is seen at 0.28 of its length, so a step of 1 grows to about 3.6 and goes to 5, which
    // takes 3.7 to 5. Y is seen in full and gives 4.
    look({{0.28, 0, -0.96}, {0, 1, 0}, {0.96, 0, 0.28}}, 1.5);
    // The work X lies along the absolute Y, so the results for X and Y change places.
    wcs.axes = {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}};
    const Point3 origin, x{1, 0, 0}, sight{0.96, 0, 0.28};
    const struct {
        int type;
        const Point3* end;
        double rounded;
    } cases[] = {{DMT_RND_VEC_ABS_DP_X, nullptr, 5},
                 {DMT_RND_VEC_ABS_DP_Y, nullptr, 4},
                 {DMT_RND_VEC_WCS_X, nullptr, 4},
                 {DMT_RND_VEC_WCS_Y, nullptr, 5},
                 {DMT_RND_VEC_ARBITRARY_ABS_DP, &x, 5},
                 {DMT_RND_VEC_ARBITRARY_WCS, &x, 4},
                 {DMT_RND_VEC_ARBITRARY_ABS_DP, &sight, 4},
                 {DMT_RND_VEC_ARBITRARY_ABS_DP, &origin, 4},
                 {99, nullptr, 4}};
    for (const auto& [type, end, rounded] : cases) {
        DMT_RND_data_s record;
        int places;
        // A direction along the sight, one without length and an unknown type fall back to the
        // plain step.
        DMT_RND_set_vector(&record, type, &origin, end);
        EXPECT_EQ(DMT_RND_round_value(&record, view(), 3.7, &places), rounded) << type;
    }
}
