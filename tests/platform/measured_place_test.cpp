// A hole whose formula has a kept measure. What moves the body changes what is measured on it, too.
#include "featureops/moved_twice.h"
#include "scriptrec/measure.h"
#include "spacework/point_methods.h"
#include "spacework/scalar.h"
#include "tests/platform/placed_by_formula.h"

using namespace QDS;
using namespace OrvaneOpen;

namespace {

class MeasuredPlace : public PlacedByFormula {
protected:
    // Answers the name of its first number.
    std::string keep(const MeasureClass& kind, tag_t object) {
        tag_t measure = NULL_TAG;
        EXPECT_EQ(kind.CreateFeature(object, &measure), 0);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return SCALAR_ask(measure)->GetExpressions().at(0)->GetVarName();
    }
    MODL_feature* drill_at(double x) { return add("Body top", {x, 10, 20}, "3", "2", false); }
    // Goes from the wall that the hole has cut in the body's top to the centre of its rim, and
    // measures that point. The centre hangs on the rim, so the measure moves with the hole.
    std::string measure_centre(const MODL_feature* hole) {
        tag_t centre = NULL_TAG, object = NULL_TAG;
        const tag_t rim = find("Body top / " + hole->GetUserObjectName() + " wall")->tag();
        EXPECT_EQ(SO_create(part, POINT_center_of_conic_parms{rim}, SO_after_modeling, &centre), 0);
        EXPECT_EQ(MeasureManager.Point.Create(part, NULL_TAG, 0, centre, NULL_TAG, &object), 0);
        return keep(MeasurePoint, object);
    }
    std::string measure_between(const char* one, const char* other) {
        tag_t object = NULL_TAG;
        EXPECT_EQ(
            MeasureManager.Distance.Create(part, NULL_TAG, 0, false, find(one)->tag(), find(other)->tag(), &object), 0);
        return keep(MeasureDistance, object);
    }
    // The hole is drilled at x = 40 first and gets its formula in a later write. Tests with
    // several holes pass another y, so that these don't fall on one another.
    MODL_feature* put_by(const std::string& formula, double y = 30) {
        MODL_feature* hole = add("Body top", {40, y, 20}, "3", "2", false);
        write({{hole->GetExpression("x"), formula}});
        return hole;
    }
};

TEST_F(MeasuredPlace, IsWhereTheFormulaSays) {
    // The measures begin at 15 and 25, and come to 22 and 32 when the body has gone from 5 to 12.
    const std::string near = measure_centre(drill_at(15)), far = measure_centre(drill_at(25));
    // A measured place already has the 7 in it: 32 + 30 = 62, not 69. With the minus sign it takes
    // the hole the other way, 70 - 32 = 38, and the minimum stays at 50 though the body moves. The
    // difference of two places is 10 before and after, so its hole goes along with the body, from
    // 40 to 47.
    const struct {
        std::string formula;
        double before, after;  // the body has gone by 7
    } cases[] = {{far + " + 30", 55, 62},
                 {"70 - " + far, 45, 38},
                 {"(" + near + " + " + far + ") / 2", 20, 27},
                 {"min(" + far + " + 30; 50)", 50, 50},
                 {far + " - " + near + " + 30", 40, 47}};  // a length, and so a place in the body
    for (const auto& [formula, before, after] : cases) {
        const std::string hole = put_by(formula)->GetUserObjectName();
        EXPECT_NEAR(stands(hole), before, 1e-6) << formula;
        write({{offset, "12"}});
        EXPECT_NEAR(stands(hole), after, 1e-6) << formula;
        // The width moves neither measured hole, so nothing may change here.
        write({{width, "70"}});
        EXPECT_NEAR(stands(hole), after, 1e-6) << formula;
        // Back to the start, as the next formula is written for a body at 5.
        write({{offset, "5"}, {width, "60"}});
        EXPECT_NEAR(stands(hole), before, 1e-6) << formula;
    }
}

TEST_F(MeasuredPlace, ToldWhereADistanceFromElsewhereMovesItTwice) {
    MODL_feature* post = make("Sketch", {}, {{"depth", 40}, {"width", 10}, {"x", -40}}, "Post base");
    make("Extrude", {post}, {{"height", 20}}, "Post");
    ASSERT_EQ(UPDATE_do_update(), 0);
    // From here the post's width counts on the same offset as the body's place; at 5 it is still
    // 10.
    write({{post->GetExpression("width"), "offset + 5"}});
    // Each formula begins at 40, where its hole was drilled: 45 - 5, 10 + 30 and 60 - 20.
    const MODL_feature *beside = put_by(measure_between("Post side 4", "Body side 4") + " - 5"),
                       *by_post = put_by(measure_between("Post side 4", "Post side 2") + " + 30", 15),
                       *within = put_by(measure_between("Body side 2", "Body side 4") + " - 20", 20);
    std::vector<tag_t> told;
    const Connection heard = MODL_when_moved_twice().connect([&](tag_t feature) { told.push_back(feature); });
    write({{offset, "12"}});
    // The first two measures grow by 7 because of the offset that also moves the body by 7. The
    // width of the body itself stays at 60, so the third hole just goes along to 47.
    EXPECT_THAT(told, testing::UnorderedElementsAre(beside->tag(), by_post->tag()));
    EXPECT_NEAR(stands(within->GetUserObjectName()), 47, 1e-6);
}

// The body goes by 7, and so does what is measured on a part that has nothing to do with it.
TEST_F(MeasuredPlace, NotToldWhereWhatIsMeasuredOnlyChangesByAsMuch) {
    MODL_feature* runner = make("Sketch", {}, {{"depth", 40}, {"width", 5}, {"x", -40}}, "Runner base");
    make("Extrude", {runner}, {{"height", 20}}, "Runner");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const MODL_feature* hole = put_by("offset + 30 + " + measure_between("Runner side 4", "Runner side 2"));
    std::vector<tag_t> told;
    const Connection heard = MODL_when_moved_twice().connect([&](tag_t feature) { told.push_back(feature); });
    // The runner's width is written by itself and doesn't count on offset, unlike the post's. The
    // hole goes from 5 + 30 + 5 = 40 to 12 + 30 + 12 = 54, just as its formula says.
    write({{offset, "12"}, {runner->GetExpression("width"), "12"}});
    EXPECT_THAT(told, testing::IsEmpty());
    EXPECT_NEAR(stands(hole->GetUserObjectName()), 54, 1e-6);
}

// As while its neighbour, of which it has the measured place, is suppressed.
TEST_F(MeasuredPlace, ToldWhereItStaysAsItsBodyGoes) {
    MODL_feature* neighbour = drill_at(15);
    const MODL_feature* hole = put_by(measure_centre(neighbour) + " + 30");
    std::vector<const EXP_generic*> staying;
    const Connection heard = MODL_when_left_body().connect(
        [&](tag_t, const EXP_generic* place, bool stays) { staying.insert(staying.end(), stays, place); });
    write({{offset, "12"}});
    EXPECT_THAT(staying, testing::IsEmpty());
    neighbour->SetSuppressed(true);
    // The suppressed neighbour can't carry its measure back from 22 to 15. The hole therefore
    // keeps 22 + 30 = 52 while the body goes back by 7.
    write({{offset, "5"}});
    EXPECT_THAT(staying, testing::ElementsAre(hole->GetExpression("x")));
    EXPECT_NEAR(stands(hole->GetUserObjectName()), 52, 1e-6);
}

}  // namespace
