/*
 * Plays scripted picks against the routine that gathers objects singly or as chains of touching
 * curves, and against the one that shows and reverses a surface normal. For the first, the fixture
 * draws a small square with one curve sticking out of its plane, calls the routine and compares
 * the highlighted objects with the list left in acom. That global carries results and settings
 * between calls, so a test sets its flag before the run that should see it. One test calls the
 * chain walk directly to see the boundary it records.
 */
#include "qdutilsint/legacy/indicate.h"

#include "modelstore/object_facts.h"
#include "numerix/acom.h"
#include "tests/legacy/legacy.h"
#include "viewkit/dss_prim.h"

using namespace QDS;

namespace {
class Indicating : public Legacy {
protected:
    // Highlights are cleared first, so that what is lit afterwards comes from this call alone and
    // has to match acom.objects in any order.
    void run(int limit = 1000) {
        DSS_HILT_unhighlight_all();
        b102(&cue, &options, &limit, &response);
        EXPECT_THAT(DSS_HILT_ask_highlighted(), UnorderedElementsAreArray(acom.objects));
    }
    // A square, of which c runs against the others, and a mast on a corner.
    const tag_t a = add("a", Zelt::line({100, 0, 0}, {110, 0, 0})), b = add("b", Zelt::line({110, 0, 0}, {110, 10, 0})),
                c = add("c", Zelt::line({100, 10, 0}, {110, 10, 0})),
                d = add("d", Zelt::line({100, 10, 0}, {100, 0, 0})),
                mast = add("mast", Zelt::line({110, 0, 0}, {120, 0, 5}));
};
using Normals = Legacy;
}  // namespace

// A start picked at x 109 is nearer to the corner at 110, so the chain goes on to b; picked at 101
// it leaves by the corner at 100 and goes on to d. Without an end curve it stops before coming to
// a again. The second run uses two script entries, since Back inside the chain leads to a new
// choice of start.
TEST_F(Indicating, AChainLeavesByTheNearerEndAndGoesRoundOnce) {
    UI_script user{{"Job", {"press Chaining", "pick a at 109,0,0", "pick c", "press OK"}},
                   {"Job", {"press Chaining", "pick mast", status("Curve Not on WCS Plane"), "pick b", "press Back"}},
                   {"Job", {shows("Select Chain Start"), "pick a at 101,0,0", "press OK", "press OK"}},
                   {"Job", {"press Chaining", "pick a at 109,0,0", "press OK", "press OK"}}};
    run();
    EXPECT_THAT(acom.objects, ElementsAre(a, b, c));
    run();
    EXPECT_THAT(acom.objects, ElementsAre(a, d, c, b));
    // With the flag set, the chain goes on along mast at the corner where b starts too, although
    // mast leaves the plane.
    acom.chain_flag = 1;
    run();
    EXPECT_THAT(acom.objects, ElementsAre(a, mast));
}

// Two single picks and a chain of three make five, so object 6 is asked for. The first Back drops
// the three together, the second drops both single picks, and the third leaves the routine.
TEST_F(Indicating, BackTakesAWholeChainAndASecondOneAll) {
    UI_script user{
        {"Job",
         {"pick mast at 110,0,0", "pick d", "press Chaining", "pick a at 109,0,0", "pick c", shows("Indicate object 6"),
          "press Back", shows("Indicate object 3"), "press Back", shows("Indicate object 1"), "press Back"}},
        {"Job", {"pick a", "press Chaining", "pick b", "press Cancel"}}};
    run();
    EXPECT_EQ(response, RESPONSE_BACK);
    EXPECT_THAT(selpck, IsAt(110, 0, 0));
    run();
    EXPECT_EQ(response, RESPONSE_CANCEL);
    EXPECT_THAT(acom.objects, IsEmpty());
}

// With room for three, mast and the first two curves of the chain fit, and c and d are left out. A
// limit of 0 is full from the start.
TEST_F(Indicating, AFullListIsToBeConfirmed) {
    UI_script user{
        {"Job",
         {"pick mast", "press Chaining", "pick a at 109,0,0", "pick d", shows("Selection list full"), "press Back",
          shows("Indicate object 2"), "press Chaining", "pick a at 109,0,0", "pick d", "press Selection acceptable"}},
        {"Job", {shows("Selection list full"), "press OK"}}};
    run(3);
    EXPECT_EQ(response, RESPONSE_OK);
    EXPECT_THAT(acom.objects, ElementsAre(mast, a, b));
    run(0);
    EXPECT_THAT(acom.objects, IsEmpty());
}

// The end curve mast touches the corner after a but is not reached, so the walk ends with d, the
// last curve of the square. The count given is added to, from 10 to 14. The boundary has c from 10
// to 0 because it is walked against its own direction.
TEST_F(Indicating, AWalkThatMissesItsEndCurveStopsAfterOneRound) {
    QDUI_selection_s context;
    const double pick[] = {109, 0, 0};
    int count = 10;
    be106_chain(&context, &a, pick, &mast, &options, &count);
    EXPECT_EQ(count, 14);
    EXPECT_EQ(acom.chain_curve, d);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(a, b, c, d));
    EXPECT_THAT(ES_ask_boundary(), ElementsAre(testing::FieldsAre(2, 0, 10, a), testing::FieldsAre(3, 0, 10, b),
                                               testing::FieldsAre(3, 10, 0, c), testing::FieldsAre(3, 0, 10, d)));
}

TEST_F(Normals, OfASheetOnlyTheAnswerIsReversedAndOfASurfaceItself) {
    add_body("Skin", *Zelt::spline_face({{{0, 0, 30}, {0, 10, 30}}, {{10, 0, 30}, {10, 10, 30}}}));
    const auto arrow = [] {
        EXPECT_THAT(DSS_ask_picture(), SizeIs(1));
        return DSS_ask_picture().back().points[1].z - DSS_ask_picture().back().points[0].z;
    };
    const bool extra_type = true;
    tag_t surface = NULL_TAG;
    int direction;
    double before = 0;
    const char *const select = "Select Surface", *const reverse = "Reverse Direction of Normal";
    // The first call uses two entries, selection and reversal. The second call already has a
    // surface and starts with the reversal.
    UI_script user{{select,
                    {"pick Extrude(3) top", status("Object Must Be a Sheet"), "pick Datum Plane(1)",
                     status("Object Must Be a Surface"), "pick Skin face 1"}},
                   {reverse, {[&] { before = arrow(); }, "press Yes", "press Redisplay Normal", "press No"}},
                   {reverse, {"press Yes", "press Back", "press Cancel"}}};
    sla104(&extra_type, &surface, &direction, &response);
    EXPECT_EQ(std::pair(direction, response), std::pair(-1, 3));
    // The two arrows point opposite ways along z with unit length, so their product is -1.
    EXPECT_NEAR(arrow() * before, -1, 1e-9);
    EXPECT_FALSE(RM_ask_facts(surface).reversed);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());

    // As a plain surface the object itself is turned by Yes, and it stays turned although the call
    // ends with Cancel.
    RM_facts(surface).kind = {RM_surface};
    sla104(&extra_type, &surface, &direction, &response);
    EXPECT_EQ(std::pair(direction, response), std::pair(-1, 2));
    EXPECT_TRUE(RM_ask_facts(surface).reversed);
}
