/*
 * Runs the selection criteria dialog by script with the same edits and three different closing
 * buttons, and checks the response and the caller's struct after each.
 */
#include "qdutilsint/selection/criteria.h"

#include "tests/window/window.h"

namespace {

TEST(Criteria, OnlyOkWritesAndOnlyWhatIsSwitchedOn) {
    for (const auto& [button, response] : {std::pair{"press OK", -2}, {"press Back", -4}, {"press Cancel", -3}}) {
        SEL_selection_criteria_s criteria{0, 7, 0, 7, 0, 7};
        const auto radius_is_locked = [] { EXPECT_THAT(say("set Radius 9"), testing::StartsWith("Refused")); };
        UI_script user{{"Selection Criteria",
                        {radius_is_locked, "press Blend", "set Radius 2", "press Blend", radius_is_locked, "press Hole",
                         "set Diameter 5", "press Chamfer", "set Offset Length 1.5", button}}};
        EXPECT_EQ(sel_selection_criteria_dialog(&criteria), response);
        const auto [hole, diameter, blend, radius, chamfer, offset] = criteria;
        // With OK the diameter becomes 5 and the offset 1.5, but the 2 typed as radius is lost
        // because Blend was switched off again: radius stays 7.
        EXPECT_EQ(std::tuple(hole, diameter, blend, radius, chamfer, offset),
                  response == MT_OK ? std::tuple(1, 5.0, 0, 7.0, 1, 1.5) : std::tuple(0, 7.0, 0, 7.0, 0, 7.0));
    }
}

}  // namespace
