// "Point" and "Edit Point", as the user has them.
#include "application/start.h"
#include "spacework/point_methods.h"
#include "tests/point/constructor.h"
#include "tracer/em.h"
#include "undoledger/undo.h"

using namespace testing;

namespace {

// Runs the Point, Edit Point, Modify Point and Hole commands through scripted dialogs and checks
// the points they leave, how these follow the model, and what undo takes back. A script is set up
// before UI_do, since the dialogs it answers run inside that call. The helper make returns the
// part's last entity if the command added one, and edit selects a point first so that the command
// finds it. Tests then change an expression with set and ask for the coordinates again.
class PointCommands : public PointConstructor {
protected:
    using Steps = std::vector<UI_script::Step>;

    tag_t make(const Steps& steps) {
        const UI_script user{{"Point", steps}};
        const auto before = RM_ask_entities_of_part(part);
        UI_do("menu Point");
        const auto after = RM_ask_entities_of_part(part);
        return after == before ? NULL_TAG : after.back()->tag();
    }
    void edit(tag_t point, const Steps& steps) {
        const UI_script user{{"Point", steps}};
        PSCM_tag_selected(point);
        UI_do("menu Edit Point");
    }

    const Session session;
};

TEST_F(PointCommands, ThePointFollowsItsLastPickAndIsUndone) {
    const int before = count_objects();
    // Each new pick or type replaces what was chosen before: only the last, the centre of Hole(4),
    // counts. Its x and y are both 20 here and 25 once the width goes from 80 to 100.
    const tag_t point = make(
        {"set Type End Point", "pick Extrude(3) side 1 / top", "set Type Arc/Ellipse/Sphere Center",
         "pick Extrude(3) top / Hole(5) wall", "pick Extrude(3) top / Hole(4) wall",
         [] { EXPECT_THAT(say("show"), AllOf(HasSubstr("From Extrude(3) top / Hole(4) wall"), HasSubstr("X: 20"))); },
         "press OK"});
    EXPECT_EQ(count_objects(), before + 2);  // the point and its method
    ASSERT_EQ(set("width", "100"), 0);
    EXPECT_THAT(ES_ask_coordinates_of_point(point), IsAt(25, 25, 12));
    // The change of width came later, yet the latest step to undo is still the command.
    EXPECT_EQ(UNDO_undo_latest(), "Point");
    EXPECT_EQ(count_objects(), before);
}

TEST_F(PointCommands, ASnapWhereAnEdgeMeetsAFaceFollowsBoth) {
    const tag_t point =
        make({"click crossing of Extrude(3) side 1 / Edge Blend(6) (Extrude(3) side 1 / side 2) and "
              "Extrude(3) top",
              "press OK"});
    // The snap must be kept as an intersection of edge and face, not as an end of the edge, which
    // would have other parms.
    EXPECT_TRUE(SO_ask_parms<POINT_surface_curve_parms>(point));
}

TEST_F(PointCommands, AnEdgeThatLiesInTheFaceHasNoIntersectionWithIt) {
    // The second pick itself raises the message, so the first act ends without a button. The
    // dialog then comes up again and has to be cancelled.
    const UI_script user{
        {"Point", {"set Type Intersection Point", "pick Extrude(3) top", "pick Extrude(3) side 1 / top"}},
        {"Point Constructor", {"press OK"}},
        {"Point", {"press Cancel"}}};
    UI_do("menu Point");
}

TEST_F(PointCommands, APointThatIsNotAssociativeStaysBehind) {
    // The pick is 1 off the rim, whose nearest quadrant is at (24, 20). An associative point would
    // move along with the hole when the width changes.
    const tag_t point = make({"set Type Quadrant Point", "pick Extrude(3) top / Hole(4) wall at 25,20,12",
                              "set Associative off", "press OK"});
    ASSERT_EQ(set("width", "100"), 0);
    EXPECT_THAT(ES_ask_coordinates_of_point(point), IsAt(24, 20, 12));
}

TEST_F(PointCommands, QuadrantsAndAnglesStayWhereABoreRunsOverAnEdge) {
    const UI_script drill{{"Hole", {"pick Extrude(3) top at 40,8,12", "set Limit Through Body", "press OK"}}};
    UI_do("menu Hole");
    // The cosine and sine of 60 degrees times 2.5: 1.25 and about 2.165.
    const double half = 1.25, high = half * std::sqrt(3);  // by 60 degrees, on a radius of 2.5
    const std::string top = "pick Extrude(3) top / Hole(9) wall", bottom = "pick Extrude(3) bottom / Hole(9) wall";
    // At y = 8 the bore lies within the face; at y = 1 it reaches down to -1.5, past the edge at
    // 0, and its rim is open. The points are made once on the whole rim and once on the open one,
    // then carried over to the other.
    for (const auto& [before, after] : {std::pair(8, 1), std::pair(1, 8)}) {
        ASSERT_EQ(set("hole9_y", std::to_string(before)), 0);
        const std::string near = " at 40," + std::to_string(before + 3) + ",";
        // The joined strings live until make returns, and by then the dialog has run.
        const tag_t above = make({"set Type Quadrant Point", (top + near + "12").c_str(), "press OK"}),
                    below = make({"set Type Quadrant Point", (bottom + near + "0").c_str(), "press OK"}),
                    at_angle = make({"set Type Angle on Arc/Ellipse", top.c_str(), "set Angle 60", "press OK"});
        ASSERT_EQ(set("hole9_y", std::to_string(after)), 0);
        EXPECT_THAT(ES_ask_coordinates_of_point(above), IsAt(40, after + 2.5, 12));
        EXPECT_THAT(ES_ask_coordinates_of_point(below), IsAt(40, after + 2.5, 0));
        EXPECT_THAT(ES_ask_coordinates_of_point(at_angle), IsAt(40 + half, after + high, 12));
    }
}

TEST_F(PointCommands, AFormulaThatIsLeftAloneOutlivesACutOfItsFace) {
    const tag_t point = make({"set Type Point on Face", "pick Extrude(3) side 1", "set U Parameter pocket_x/width",
                              "set V Parameter 0.5", "press OK"});
    ASSERT_EQ(set("blend_radius", "2"), 0);  // the face reached from 6 to 74
    // U isn't touched, so it goes on counting over the old reach: 6 + 60 / 80 * 68 = 57. Over the
    // new one, from 2 to 78, it would give 59. V is 12 / 48, a quarter of the way down from 12,
    // hence 9.
    edit(point, {"set V Parameter height/48", "press OK"});
    EXPECT_THAT(ES_ask_coordinates_of_point(point), IsAt(57, 0, 9));
    ASSERT_EQ(set("pocket_x", "20"), 0);
    EXPECT_THAT(ES_ask_coordinates_of_point(point), IsAt(23, 0, 9));
    edit(point, {"set Offset Rectangular", "set Delta Z 1", "press OK"});
    ASSERT_EQ(set("pocket_x", "60"), 0);
    EXPECT_THAT(ES_ask_coordinates_of_point(point), IsAt(57, 0, 10));
}

TEST_F(PointCommands, APointSlidesToWhereItsFaceHasGrownSince) {
    const tag_t point = make({"set Type Point on Face", "pick Extrude(3) side 1", "set U Parameter 0.25",
                              "set V Parameter height/24", "press OK"});
    ASSERT_EQ(set("blend_radius", "2"), 0);  // the face reached from 6 to 74
    const UI_script user{{"Modify Point on Surface", {"slide U 1", "press OK"}}};
    PSCM_tag_selected(point);
    UI_do("menu Modify Point");
    // Sliding to U = 1 reaches 78, the end of the face as it is now; the old reach would have
    // stopped it at 74.
    EXPECT_THAT(ES_ask_coordinates_of_point(point), IsAt(78, 0, 6));
    ASSERT_EQ(set("height", "18"), 0);
    EXPECT_THAT(ES_ask_coordinates_of_point(point), IsAt(78, 0, 4.5));  // V runs down
    EXPECT_EQ(UNDO_undo_latest(), "Modify Point");
    // Undoing the slide also takes back the height set after it: z is 6 again, half of 12, and not
    // 4.5.
    EXPECT_THAT(ES_ask_coordinates_of_point(point), IsAt(23, 0, 6));
}

TEST_F(PointCommands, CancelLeavesNothingAndOkWithoutAPointIsRefused) {
    const int before = count_objects();
    EXPECT_EQ(make({"click 1,2,0", "set Type End Point", "pick Extrude(3) side 1 / top", "press Cancel"}), NULL_TAG);
    // Changing the type drops the clicked place, so OK has nothing to take. The message comes as a
    // window of its own, after which the dialog returns for Cancel.
    const UI_script user{
        {"Point", {"click 1,2,0", "set Type End Point", "press OK"}},
        {"Point", {[] { EXPECT_THAT(say("show"), HasSubstr("Specify the point first.")); }, "press OK"}},
        {"Point", {"press Cancel"}}};
    UI_do("menu Point");
    EXPECT_EQ(count_objects(), before);
    EXPECT_EQ(UNDO_undo_latest(), "");
}

TEST_F(PointCommands, AFixedPointIsDefinedAnewButNeverByWhatFollowsIt) {
    const int at_first = count_objects();
    const tag_t point = make({"click 1,2,0", "set Associative off", "press OK"});
    EXPECT_EQ(count_objects(), at_first + 1);  // and no expressions
    const std::string pick_point = "pick " + OM_ask_user_name(point);
    const tag_t follower = make({"set Type Existing Point", pick_point.c_str(), "press OK"});
    const int before = count_objects();
    // OK without a change must not turn the fixed point into something with a method or
    // expressions.
    edit(point, {"press OK"});
    EXPECT_EQ(count_objects(), before);

    // The follower is refused while it is picked, because it already depends on this point. The
    // dialog stays open, and the steps after it give a valid parent.
    edit(point, {"set Associative on", "set Type Existing Point",
                 [&] { EXPECT_THAT(say("pick " + OM_ask_user_name(follower)), HasSubstr("would follow itself")); },
                 "set Type Arc/Ellipse/Sphere Center", "pick Extrude(3) top / Hole(4) wall", "press OK"});
    EXPECT_THAT(SO_ask_parents(point), ElementsAre(rim));
    EXPECT_THAT(ES_ask_coordinates_of_point(follower), IsAt(20, 20, 12));
    EXPECT_EQ(UNDO_undo_latest(), "Edit Point");
    EXPECT_THAT(ES_ask_coordinates_of_point(follower), IsAt(1, 2, 0));
}

TEST_F(PointCommands, ThePointBlockOfHoleOpensTheConstructor) {
    const UI_script user{
        {"Hole", {"pick Extrude(3) top", "press Point Constructor"}},
        {"Point", {"pick Extrude(3) top / Hole(4) wall", "set Offset Rectangular", "set Delta X -10", "press OK"}},
        {"Hole", {"press OK"}}};
    UI_do("menu Hole");
    const std::string hole = OM_ask_user_name(FREC_ask_features_of_part(part).back()->tag());
    // The centre of Hole(4) is at x = 20, less the offset of 10.
    EXPECT_THAT(em0210(find("Extrude(3) top / " + hole + " wall")), IsAt(10, 20, 12));
    // The point made on the way leaves no dependent on the rim.
    EXPECT_THAT(SO_ask_children(rim), IsEmpty());
}

}  // namespace
