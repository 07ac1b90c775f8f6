// An axis along the rim of a hole goes where the hole goes.
#include "featureops/datum_axis.h"

#include "application/start.h"
#include "modelstore/behind.h"
#include "numerix/to_zelt.h"
#include "tests/support/script.h"
#include "tests/window/window.h"

using namespace QDS;
using testing::HasSubstr, testing::Not;

namespace {

class DatumAxis : public Bracket {
protected:
    // Held as a member so that it lasts as long as the test and ends with it.
    const Session session;
    // Looks the axis up by name on each call, so a call after an update reads the shape as it is
    // then.
    Zelt::Frame axis() const { return Zelt::form(TAG_ask<RM_entity>(find("Datum Axis(9) axis"))->GetShape())->at; }
};

// Hole and height are changed one after the other, since the axis has to follow both the sideways
// move of the rim and the rise of the face that the rim lies on.
TEST_F(DatumAxis, FollowsTheEdgeThatItWasMadeFrom) {
    const UI_script user{
        {"Datum Axis",
         {"pick Extrude(3) top / Hole(4) wall", "press Next Direction", "press Next Direction", "press OK"}}};
    UI_do("menu Datum Axis");
    const Zelt::Frame before = axis();
    // The direction may run up or down the hole, so only its size along z is checked.
    EXPECT_NEAR(std::abs(before.z.z), 1, 1e-9);
    EXPECT_EQ(set("hole_distance", "25"), 0);
    // A change in `hole_distance` moves the hole along x by the same amount: the axis goes 5
    // further, to 25.
    EXPECT_NEAR(axis().origin.x, before.origin.x + 5, 1e-6);
    EXPECT_EQ(set("height", "20"), 0);
    EXPECT_NEAR(axis().origin.z, 20, 1e-6);
}

TEST_F(DatumAxis, RunsThroughABore) {
    // Twice the height makes the hole longer than the block is thick, which turns it into a bore.
    ASSERT_EQ(set("hole_depth", "2 * height"), 0);  // the tool has begun and ended off the part
    const UI_script user{{"Datum Axis", {"pick Hole(4) wall", "press OK"}}};
    UI_do("menu Datum Axis");
    EXPECT_EQ(set("hole_distance", "25"), 0);
    EXPECT_NEAR(axis().origin.x, 25, 1e-6);
    EXPECT_NEAR(axis().origin.y, 20, 1e-6);
    // Any point inside the block will do as the origin, from the bottom at 0 to the top at 12.
    EXPECT_GE(axis().origin.z, -1e-6);
    EXPECT_LE(axis().origin.z, 12 + 1e-6);
    EXPECT_NEAR(std::abs(axis().z.z), 1, 1e-9);
}

TEST_F(DatumAxis, IsAtOnceAsOutOfDateAsWhatItFollows) {
    // With updates delayed, the next edit succeeds but leaves Extrude(3) behind, which the check
    // after it makes sure of before the axis is built.
    UI_do("menu Delay Model Update");
    ASSERT_EQ(set("height", "20"), 0);
    EXPECT_TRUE(DUC_is_behind(find("Extrude(3)")));
    const UI_script user{{"Datum Axis", {"pick Extrude(3) side 1 / top", "press OK"}}};
    UI_do("menu Datum Axis");
    EXPECT_TRUE(DUC_is_behind(find("Datum Axis(9)")));
}

// Two picks give the axis a start on the block's edge and a target in the hole's wall, and moving
// the hole must turn the axis.
TEST_F(DatumAxis, LeadsOnToItsTarget) {
    const UI_script user{{"Datum Axis", {"pick Extrude(3) side 4 / top", "pick Hole(4) wall", "press OK"}}};
    UI_do("menu Datum Axis");  // from 0,20 to 20,20
    EXPECT_NEAR(axis().z.x, 1, 1e-9);
    EXPECT_EQ(set("hole_y", "35"), 0);
    // The hole now stands at 20,35, so the axis runs from 0,20 by 20 along x and 15 along y. Its
    // length is 25, which gives 20/25 = 0.8 and 15/25 = 0.6.
    EXPECT_NEAR(axis().z.x, 0.8, 1e-9);
    EXPECT_NEAR(axis().z.y, 0.6, 1e-9);
    auto* feature = dynamic_cast<DATUM_following_axis*>(TAG_ask<FEATURE_RECORD>(find("Datum Axis(9)")));
    ASSERT_TRUE(feature);
    // One reference for each pick.
    EXPECT_EQ(feature->GetReferences().size(), 2u);
}

TEST_F(DatumAxis, SaysThatItStaysWhereAnotherPartIsPicked) {
    UI_do("menu Sample Assembly");
    // Each call makes one more axis and returns the text that the command printed, where the
    // warning is looked for.
    const auto make = [](const std::vector<UI_script::Step>& steps) {
        const UI_script user{{"Datum Axis", steps}};
        return say("menu Datum Axis");
    };
    // The assembly is the work part here, so the hole belongs to another part and the axis cannot
    // follow it.
    EXPECT_THAT(make({"pick BRACKET: Hole(4) wall", "press OK"}),
                HasSubstr("The axis stays there when bracket changes"));
    {
        // From here on the bracket is the work part; its own hole can be followed and the warning
        // goes away.
        const UI_script user{{"Work Part", {"pick BRACKET", "press OK"}}};
        UI_do("menu Work Part");
        UI_do("unpick");
    }
    EXPECT_THAT(make({"pick BRACKET: Hole(4) wall", "press OK"}), Not(HasSubstr("stays")));
    EXPECT_THAT(make({"pick BRACKET: Extrude(3) side 1 / top", "pick SHAPES: Cylinder(1) side", "press OK"}),
                HasSubstr("The axis stays there when bracket or shapes changes"));
    // Both picks come from components of the bracket, so the warning names the component BRACKET
    // 2, and speaks of moving as well as changing. The next check swaps the picks to show that
    // their order makes no difference.
    EXPECT_THAT(make({"pick BRACKET: Extrude(3) side 1 / top", "pick BRACKET 2: Hole(4) wall", "press OK"}),
                HasSubstr("The axis stays there when BRACKET 2 moves or changes."));
    EXPECT_THAT(make({"pick BRACKET 2: Extrude(3) side 1 / top", "pick BRACKET: Hole(4) wall", "press OK"}),
                HasSubstr("The axis stays there when BRACKET 2 moves or changes."));
}

}  // namespace
