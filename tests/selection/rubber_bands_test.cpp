/*
 * Checks the line or rectangle drawn from a fixed start to the pointer while a position is asked
 * for. A test first sets up a band, then follow opens one request, moves the pointer and collects
 * what is drawn. The last test switches an object's display instead.
 */
#include "qdutilsint/selection/rubber_bands.h"

#include "numerix/wcs.h"
#include "tests/selection/drawing_board.h"
#include "viewkit/shown.h"
#include "widgetry/gestures/gt_position.h"

using namespace testing;

namespace {

class RubberBands : public DrawingBoard {
protected:
    // What is drawn at each of these places during one request for a position; "" for nothing.
    static std::vector<std::string> follow(const std::vector<std::string>& places) {
        std::vector<std::string> bands;
        const auto move = [&] {
            for (const std::string& place : places) {
                EXPECT_EQ(say("hover " + place), "");
                EXPECT_THAT(drawn(), SizeIs(Le(1)));
                bands.push_back(drawn().empty() ? "" : drawn().front());
            }
        };
        UI_script user{{"Line", {move, "press Cancel"}}};
        // Runs the script's moves from inside the request, and Cancel ends it; the band must be
        // gone on return.
        gt131(C_MSG_make("Line*Indicate its end"), 0);
        EXPECT_THAT(drawn(), IsEmpty());
        return bands;
    }
};

TEST_F(RubberBands, TheEndOfALineSlidesAlongItAsItIsSeen) {
    // From above, slope lies along the x axis, so the pointer at 4,7 meets it at x 4, where z is 4
    // too. At x 0 the band would have no length and is not drawn. end_on is seen as a single point
    // and gives no direction to slide along.
    const double slope[6] = {0, 0, 0, 10, 0, 10}, end_on[6] = {1, 1, 0, 1, 1, 9};
    gt_line_end(slope);
    EXPECT_THAT(follow({"4,7,0", "0,3,0", "-2,1,50"}), ElementsAre("0,0,0 4,0,4", "", "0,0,0 -2,0,-2"));
    EXPECT_THAT(follow({"4,7,0"}), ElementsAre(""));  // it served one request
    gt_line_end(end_on);
    EXPECT_THAT(follow({"4,7,0"}), ElementsAre(""));
}

TEST_F(RubberBands, OfTwoLinesTheNearerIsDrawnAndOfEqualOnesTheFirst) {
    const double low[6] = {0, 0, 0, 1, 0, 0}, high[6] = {2, 10, 0, 3, 10, 0};
    // 7,8 is 2 from high and 8 from low, so high is drawn. 2,9 is also nearer to high but falls on
    // its start, which leaves nothing to draw.
    gt_bisector(low, high);
    EXPECT_THAT(follow({"7,2,0", "7,8,0", "6,5,0", "2,9,0"}),
                ElementsAre("0,0,0 7,0,0", "2,10,0 7,10,0", "0,0,0 6,0,0", ""));
}

TEST_F(RubberBands, ALineAndARectangleBeginAtTheirPoint) {
    const double corner[3] = {1, 1, 5};
    gts_wcs_line(corner);
    GIT_register_rub_callback(nullptr, gtcb_wcs_line, nullptr);
    EXPECT_THAT(follow({"4,7,0"}), ElementsAre("1,1,5 4,7,0"));

    wcs.axes = {{0.8, 0.6, 0}, {-0.6, 0.8, 0}, {0, 0, 1}};
    gt_wcs_rectangle(corner);
    // From 1,1 to 2,8 is 5 along each turned axis: 0.8 * 1 + 0.6 * 7 and -0.6 * 1 + 0.8 * 7. That
    // puts the side corners at 5,4 and -2,5.
    EXPECT_THAT(follow({"2,8,0"}), ElementsAre("5,4,5 1,1,5 -2,5,5 2,8,5 5,4,5"));
    wcs.axes = {{1, 0, 0}, {0, 0, 1}, {0, -1, 0}};
    gt_wcs_rectangle(corner);
    EXPECT_THAT(follow({"2,8,0"}), ElementsAre(""));
}

TEST_F(RubberBands, AnObjectIsSwitchedOffAndOnUnlessItIsBlanked) {
    const tag_t peg = point("peg", 1);
    const auto turn = [&](int on) {
        int found = -1;
        gt335(nullptr, &peg, &on, &found);
        return std::pair(found, DSS_VIEW_ask_shown(DSS_VIEW_ask_work_view()).size() == 1);
    };
    EXPECT_EQ(turn(2), std::pair(1, false));
    EXPECT_EQ(turn(1), std::pair(1, true));
    TAG_ask<QDS::RM_entity>(peg)->SetBlanked(true);
    EXPECT_EQ(turn(0).first, 0);
    TAG_ask<QDS::RM_entity>(peg)->SetBlanked(false);
    // Shown again once unblanked, so the call on the blanked object has changed nothing.
    EXPECT_TRUE(DSS_VIEW_shows(DSS_VIEW_ask_work_view(), peg));
}

}  // namespace
