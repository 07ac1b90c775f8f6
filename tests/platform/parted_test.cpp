// A hole that has its place by the names of another body's hole.
#include "featureops/parted.h"

#include "tests/platform/carried.h"

using namespace QDS;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

// The panel's hole takes x and y from the names of the body's hole, so a slide of the body changes
// the numbers of both and keeps them together. A turn is no part of those two numbers and leads
// them apart. That is what the signal reports, with the hole that borrows first and the one it
// borrows from second.
TEST_F(Carried, AHoleIsToldWhenItPartsFromTheOneWhoseNumbersItHas) {
    MODL_feature* panel = make("Sketch", {}, {{"depth", 60}, {"width", 90}, {"z", 30}}, "Panel base");
    make("Extrude", {panel}, {{"height", 3}}, "Panel");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const MODL_feature *other = add("Body top", middle("Body top"), "3", "2", false),
                       *hole = add("Panel top", middle("Panel top"), "3", "2", false);
    for (const char* role : {"x", "y"})
        ASSERT_TRUE(EXP_edit(hole->GetExpression(role), other->GetExpression(role)->GetVarName()));
    ASSERT_EQ(UPDATE_do_update(), 0);

    std::vector<std::pair<tag_t, tag_t>> told;
    const Connection heard = MODL_when_parted().connect([&](tag_t one, tag_t two) { told.emplace_back(one, two); });
    const auto change = [&](const char* role, const char* formula) {
        told.clear();
        EXPECT_TRUE(EXP_edit(sketch->GetExpression(role), formula));
        EXPECT_EQ(UPDATE_do_update(), 0);
        return told;
    };
    EXPECT_THAT(change("x", "9"), IsEmpty());  // the numbers say so
    EXPECT_THAT(change("angle", "4"), ElementsAre(Pair(hole->tag(), other->tag())));
    // They are apart since 4 degrees, so turning on tells nothing, and neither does the way back
    // to 0.
    EXPECT_THAT(change("angle", "8"), IsEmpty());
    EXPECT_THAT(change("angle", "0"), IsEmpty());
    forget("says_place", false);  // in an older part they stay as they are
    EXPECT_THAT(change("x", "12"), ElementsAre(Pair(hole->tag(), other->tag())));
}
