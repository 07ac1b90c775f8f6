/*
 * Runs the CSYS routines against scripted dialogs and checks the frames, points and plane they
 * write back. A test first sets up a UI_script with the dialogs it expects and the user's steps,
 * since the routines bring up their dialogs while they are being called. Answers go through
 * pointers into the fixture's code, response, matrix and origin, which keep their values from one
 * call to the next within a test.
 */
#include "qdutilsint/csys/numbered.h"

#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "tests/csys/scene.h"
#include "viewkit/dss_hilt.h"

using testing::DoubleNear, testing::ElementsAre, testing::Pointwise;

namespace {

struct CsysRoutines : Scene, testing::Test {
    CsysRoutines() { DLOG_register_ui_component(); }
    // Entries 0 to 2 of the matrix are the x axis, 3 to 5 y and 6 to 8 z.
    Transform result() const {
        const auto row = [&](int at) { return Vector3{matrix[at], matrix[at + 1], matrix[at + 2]}; };
        return {{origin[0], origin[1], origin[2]}, {row(0), row(3), row(6)}};
    }

    const C_MSG_PTR cue = C_MSG_make("Job*Place it");
    int code = 0, response = 0;
    double matrix[9] = {1, 0, 0, 0, 1, 0, 0, 0, 1}, origin[3] = {};
};

TEST_F(CsysRoutines, TheConstructorAnswersInCodesAndLeavesAnObjectOnlyWhenAsked) {
    const std::size_t before = count_objects(part);
    // The base lies at (10, 20, 0) with the target's axes, so an offset of 30 along Z gives the
    // target.
    const UI_script user{{dialog, {shows("[Offset CSYS]"), "pick base", "set Z Offset 30", "press OK"}},
                         {dialog, {shows("[Dynamic]"), "press Back", "press Cancel"}},
                         {dialog, {shows("[CSYS of Object]"), "pick ring", "press OK"}}};
    v6030(&cue, &(code = 5), &response, matrix, origin);
    EXPECT_EQ(response, RESPONSE_OK);
    EXPECT_EQ(code, 4);
    EXPECT_THAT(result(), IsAt(target));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(RM_ask_entities_of_part(part).size(), objects.size());
    EXPECT_EQ(count_objects(part), before);

    // code still holds the 4 from above. The second script entry serves two calls: Back ends this
    // one, Cancel the next.
    v6040(&cue, &code, nullptr, &response, matrix, origin);
    EXPECT_EQ(response, RESPONSE_BACK);
    v6040(&cue, &(code = 99), nullptr, &response, matrix, origin);
    EXPECT_EQ(response, RESPONSE_CANCEL);

    const tag_t kept = v6041(&cue, &(code = 8), nullptr, &response, matrix, origin);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(code, 3);
    EXPECT_THAT(v6062(kept), IsAt(target));
}

TEST_F(CsysRoutines, APlaneThroughALineStandsUprightOnTheFormer) {
    const UI_script user{
        {"Perp Plane Thru Line",
         {"pick lz", [] { EXPECT_EQ(MT_ask_status_area(), "Line Perp to Plane"); }, "pick lx at 10,5,30"}},
        {"Perp Plane Thru Line", {"pick lx at 10,-35,30", "press Back"}}};
    double plane[4] = {2, 0, 0, 0};
    v7018(nullptr, &code, plane, &response, matrix, origin);
    EXPECT_EQ(response, RESPONSE_OK);
    // The pick at y = 5 is near the end at y = 10, so the frame starts at the far end, y = -40,
    // and x runs towards the pick. The later pick at y = -35 reverses both.
    EXPECT_THAT(result(), IsAt({10, -40, 30}, Y, Z));
    EXPECT_THAT(DSS_HILT_ask_highlighted(), testing::IsEmpty());

    v7018(nullptr, &V7_given_in_work_part, plane, &response, matrix, origin);
    EXPECT_THAT(result(), IsAt({10, 10, 30}, -Y, X));
    EXPECT_DOUBLE_EQ(plane[3], -20);
    v7018(nullptr, &code, plane, &response, matrix, origin);
    EXPECT_EQ(response, RESPONSE_BACK);
}

TEST_F(CsysRoutines, PointsAreAskedForOneByOneAndBackAsksAgain) {
    // Back at the second point asks for the first again, so five dialogs give three points. The
    // last sets Y alone and keeps X 10 and Z 30.
    const UI_script user{{"Point", {"pick twin", "press OK"}},
                         {"Point", {"press Back"}},
                         {"Point", {"pick o", "press OK"}},
                         {"Point", {"click end of lx", "press OK"}},
                         {"Point", {"set Y 7", "press OK"}}};
    double first[3] = {}, second[3] = {}, third[3] = {};
    v6065(&cue, first, second, third, &response);
    EXPECT_THAT(first, ElementsAre(10, 20, 30));
    EXPECT_THAT(second, Pointwise(DoubleNear(1e-9), {10, 10, 30}));
    EXPECT_THAT(third, Pointwise(DoubleNear(1e-9), {10, 7, 30}));
}

TEST_F(CsysRoutines, AnAxisStartsAtTheEndThatIsNearerToThePoint) {
    const UI_script user{{"Job", {"pick lz"}}, {"Point", {"pick above", "press OK"}}};
    double first[3] = {}, second[3] = {};
    v6032(&cue, first, second, nullptr, &response);
    // The point at z = 37 is 32 from the end at z = 5 and 87 from the one at z = -50.
    EXPECT_THAT(first, Pointwise(DoubleNear(1e-9), {10, 20, 5}));
    EXPECT_THAT(second, Pointwise(DoubleNear(1e-9), {10, 20, -50}));
}

TEST_F(CsysRoutines, AParallelPlaneLiesOnTheSideOfThePoint) {
    const UI_script user{{"Point", {"click start of lz", "press OK"}},
                         {"Plane Par at Dist", {"set Distance 4", "press OK"}}};
    v7017(&code, matrix, origin, &response);
    EXPECT_EQ(response, RESPONSE_OK);
    // The start of lz is at z = -50, below the given XY plane, so the distance 4 counts downwards.
    EXPECT_THAT(result(), IsAt({0, 0, -4}, X, Y));
}

TEST_F(CsysRoutines, TheDialogTakesSnapsAndTypedPoints) {
    // The typed point is (-6, 2, 0) from the centre. Without its part along the x axis (0, 1, 0),
    // that leaves -X for y.
    const UI_script user{
        {dialog, {"set Type Origin, X-Point, Y-Point", "click centre of ring", "pick onx", "press Point Dialog"}},
        {"Point", {"set X 4", "set Y 22", "set Z 30", "press OK"}},
        {dialog, {"press OK"}}};
    v6030(&cue, &(code = 5), &response, matrix, origin);
    EXPECT_THAT(result(), IsAt(target));
}

}  // namespace
