/*
 * Draws regions with clicks and drags and checks their points, state and temporary picture. Typed
 * user actions become gestures on the selection, whose callback hands them to
 * CRAYON_process_gesture, which adds to the region; send sets a gesture and calls that function
 * itself. The plane is set apart from the region through CRAYON_set_plane. The last test runs the
 * whole command on objects in the part.
 */
#include "qdutilsint/selection/region.h"

#include "modelstore/color.h"
#include "tests/selection/drawing_board.h"

using namespace testing;

namespace {

// Keeps a selection on the stack for the length of a test. The member initialiser pushes it before
// the constructor body configures it and activates the region; the destructor has to pop it, since
// the callback refers to this fixture.
class Region : public DrawingBoard {
protected:
    Region() {
        CRAYON_config_sel_cb(selection);
        CRAYON__activate_crayon(&region, selection);
        selection->callback = [this](auto*, auto*) { EXPECT_EQ(CRAYON_process_gesture(&region, selection), 0); };
    }
    ~Region() override { SEL_pop_current_selection(selection); }

    static void user(std::initializer_list<const char*> lines) {
        for (const char* words : lines) EXPECT_EQ(say(words), "") << words;
    }
    // Goes past the checks of say and SEL_deliver, so a test can send codes that no user action
    // produces.
    void send(int code, const Point3& position, int modifier = 0) {
        selection->gesture = {code, DSS_VIEW_ask_work_vseq(), position, position, modifier};
        EXPECT_EQ(CRAYON_process_gesture(&region, selection), 0);
    }

    QDUI_selection_s* const selection = SEL_push_current_selection();
    CRAYON__data_s region;
};

TEST_F(Region, CornersSnapsAndStrokesMixAndCloseOnTheFirstPoint) {
    line("rail", {0, 9, 4}, {3, 9, 4});
    EXPECT_EQ(selection->mask, 0x902401);
    EXPECT_EQ(selection->cursor, 10);
    EXPECT_THAT(say("pick rail"), StartsWith("Refused"));
    EXPECT_THAT(say("click on rail at 1,9,4"), HasSubstr("switched off"));

    user({"click 1,1,7"});
    EXPECT_THAT(drawn(), ElementsAre("1,1,0 1,1,0"));
    EXPECT_EQ(DSS_ask_picture().back().style.colour, COLOR_ask_closest_color_in_displayed_part(233));
    user({"drag from 9,1,0 to 9,5,0 9,9,0"});
    EXPECT_EQ(region.state, CRAYON_dragging);
    user({"click end of rail"});
    EXPECT_EQ(region.state, CRAYON_picking);
    EXPECT_THAT(drawn(DSS_primitive_s::marker), ElementsAre("1,1,0", "9,1,0", "9,9,0", "3,9,0"));
    EXPECT_THAT(drawn(), Not(Contains("9,1,0 9,5,0")));  // the outline has taken the stroke's place

    CRAYON__deactivate_crayon(&region, selection, true, false);
    // The drag gives 9,9,0 twice, once for its last move and once for its release. The end of the
    // rail at z 4 is dropped onto the plane z 0, and deactivating repeats the first point to close
    // the outline.
    EXPECT_EQ(write(region.points), "1,1,0 9,1,0 9,5,0 9,9,0 9,9,0 3,9,0 1,1,0");
    EXPECT_EQ(region.direction, (QDS::Math::Vector3{0, 0, -1}));
    EXPECT_EQ(region.view, DSS_VIEW_ask_work_view());
    EXPECT_EQ(selection->cursor, -2);
    EXPECT_EQ(drawn().back(), write(region.points));
    EXPECT_THAT(drawn(), Not(Contains("1,1,0 9,1,0")));  // the rubber band
    EXPECT_THAT(drawn(DSS_primitive_s::marker), IsEmpty());
    CRAYON_clear_polyline(&region);
    EXPECT_THAT(drawn(), IsEmpty());
}

TEST_F(Region, TheBandFollowsThePointerAndShiftKeepsItInLine) {
    point("peg", 4, 4);
    user({"hover 3,3,0"});
    EXPECT_THAT(drawn(), IsEmpty());
    user({"click 0,0,0", "hover peg"});
    EXPECT_THAT(drawn(), ElementsAre(_, "0,0,0 4,4,0"));
    user({"hover 6,2,0 with shift"});
    EXPECT_THAT(drawn(), ElementsAre(_, "0,0,0 6,0,0"));
    // Shift keeps the larger of the two steps from the last corner: 7,6 seen from 0,5 is 7 across
    // and 1 up, so it becomes 7,5. At 5,5 the steps are equal and y is kept. With alt as well, the
    // point stays free.
    user({"click 5,5,0 with shift", "click 7,6,0 with shift", "click 8,8,0 with shift and alt"});
    EXPECT_EQ(write(region.points), "0,0,0 0,5,0 7,5,0 8,8,0");
}

TEST_F(Region, AnotherOneMeanwhileLeavesTheLastCornerAlone) {
    user({"click 0,0,0"});
    CRAYON__data_s other;
    CRAYON__start_region(&other, selection);
    selection->gesture = {.code = SEL_POSITION, .vseq = DSS_VIEW_ask_work_vseq(), .position = {50, 50, 0}};
    CRAYON_process_gesture(&other, selection);
    user({"click 7,2,0 with shift"});
    // Were the last corner shared between regions, shift would measure from 50,50 and give 50,2,0.
    EXPECT_EQ(write(region.points), "0,0,0 7,0,0");
}

TEST_F(Region, AStrokeIsDrawnWhileItLastsAndCountsOnlyThen) {
    send(SEL_POSITION, {});
    for (const int ignored : {17, 13, 30, -1}) send(ignored, {50, 50, 0});
    EXPECT_THAT(region.points, SizeIs(1));

    for (const auto& [code, x] : {std::pair{SEL_DRAG_BEGIN, 1.0}, {SEL_DRAG_MOVE, 2.0}}) {
        const int vseq = DSS_VIEW_ask_work_vseq();
        // SEL_deliver takes view coordinates, hence the mapping; send passes its position on as it
        // is.
        const Point3 at = MAP_abs_to_vdc(vseq, {x, 3, 0});
        EXPECT_EQ(SEL_deliver({code, vseq, at, at}), "");
    }
    EXPECT_EQ(drawn().back(), "1,3,0 2,3,0");
    CRAYON__close_region(&region, true);
    // The region is closed by now, so the release of the stroke must add nothing.
    send(SEL_DRAG_END, {50, 50, 0});
    EXPECT_EQ(write(region.points), "0,0,0 1,3,0 2,3,0 0,0,0");
}

TEST_F(Region, AfterClosingTheNextPointBeginsAnother) {
    CRAYON__close_region(&region, false);
    EXPECT_EQ(region.state, CRAYON_idle);
    user({"click 0,0,0", "click 5,0,0", "click 5,5,0"});
    CRAYON__close_region(&region, true);
    user({"hover 9,9,0"});
    EXPECT_THAT(drawn(), IsEmpty());
    user({"click 7,7,0"});
    EXPECT_EQ(write(region.points), "7,7,0");
}

TEST_F(Region, PointsLieInTheGivenPlaneUntilThatOfTheViewIsAskedForAgain) {
    const QDS::Math::Matrix3 slope{{0.8, 0, 0.6}, {0, 1, 0}, {-0.6, 0, 0.8}};
    const QDS::Math::Vector3 origin{0, 0, 10};
    CRAYON_set_plane(CRAYON_given_plane, &slope, &origin);
    user({"click 4,1,0"});
    // The click moves along the view direction onto the plane. Its normal is -0.6,0,0.8, so at x 4
    // the height above the origin is 0.6 * 4 / 0.8 = 3, which gives z 13.
    EXPECT_EQ(write(region.points), "4,1,13");

    CRAYON_set_plane(CRAYON_view_plane, nullptr, nullptr);
    user({"click 0,1,0"});
    // The open region keeps its plane, where x 0 has z 10; the plane of the view would have given
    // 0.
    EXPECT_EQ(write(region.points), "4,1,13 0,1,10") << "as it began";

    DSS_VIEW_change(DSS_VIEW_ask_work_view(), {.axes = {{1, 0, 0}, {0, 0, 1}, {0, -1, 0}}, .centre = {5, 20, 5}});
    CRAYON__start_region(&region, selection);
    user({"click 4,1,2"});
    // The view now looks along y, and its plane runs through the centre at y 20, whatever y was
    // clicked.
    EXPECT_EQ(write(region.points), "4,20,2");
    EXPECT_EQ(region.direction, (QDS::Math::Vector3{0, 1, 0}));
    CRAYON__close_region(&region, true);
    user({"click 6,1,3"});
    EXPECT_EQ(write(region.points), "6,20,3") << "the next region's first corner";
}

using SelectRegion = DrawingBoard;

TEST_F(SelectRegion, PicksWhatLiesInsideAndNotWhatLiesInANotch) {
    const tag_t inside = point("inside", 2, 6), on_edge = point("on edge", 5, 0);
    point("in notch", 5, 8);
    line("half out", {1, 1, 0}, {20, 1, 0});
    // The first OK comes with two corners and does not end the request. The stroke then cuts a
    // notch down to 5,4, so the point at 5,8 is outside although it lies between the outer
    // corners. A point on the edge counts as inside, a line that reaches out does not.
    UI_script user{{"Select Region",
                    {"click 0,0,0", "click 10,0,0", "press OK", "drag from 10,10,0 to 5,4,0 0,10,0", "press OK"}}};
    say("menu Select Region");
    EXPECT_THAT(SEL_ask_tags_in_list(&SEL_ask_persistent_context()->selected), ElementsAre(inside, on_edge));
    EXPECT_THAT(DSS_ask_picture(), IsEmpty());
}

}  // namespace
