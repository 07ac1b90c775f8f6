// What the user is told when kept measures lose what they measure.
#include "session.h"
#include "userwords/user.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

// Two measures are kept over the same two holes, and then one hole is deleted, brought back and
// deleted again. A distance between two walls can't do without either, while a length over two
// rims still has one of them. That is why the same loss is told in two different ways.
TEST_F(MeasuringSession, IsToldWhichMeasuresHaveLostSomething) {
    const UI_script user{{"Measure Distance", {"pick Hole(4) wall Hole(5) wall", "set Associative on", "press OK"}},
                         {"Measure Distance",
                          {"set Type Length", "pick Extrude(3) top / Hole(4) wall Extrude(3) top / Hole(5) wall",
                           "set Associative on", "press OK"}},
                         {"Notification", {"press OK"}}};
    const auto is_told = AllOf(HasSubstr("Measure Distance(9) of bracket can't be measured any more"),
                               HasSubstr("Measure Length(10) of bracket is incomplete"));
    const auto is_not = Not(HasSubstr("Measure"));
    // Unpicking in between keeps the objects of one command from being taken up by the next.
    for (const char* step : {"menu Measure Distance", "unpick", "menu Measure Distance", "unpick"}) UI_do(step);
    // The last step changes nothing in the model, so the loss that was already told isn't told
    // again.
    const std::pair<const char*, testing::Matcher<std::string>> steps[] = {
        {"delete Hole(5)", is_told}, {"undo", is_not}, {"redo", is_told}, {"pick Hole(4)", is_not}};
    for (const auto& [step, said] : steps) {
        // What was said earlier is taken away first, so that the check sees the words of this step
        // alone.
        UI_take_answers();
        UI_do(step);
        EXPECT_THAT(UI_take_answers(), said) << step;
    }
}

TEST_F(MeasuringSession, IsToldOfASuppressedMeasureOnceItComesBack) {
    const UI_script user{{"Measure Distance", {"pick Hole(4) wall Hole(5) wall", "set Associative on", "press OK"}},
                         {"Notification", {"press OK"}},
                         {"Notification", {"press OK"}}};
    const auto is_told = HasSubstr("Measure Distance(9) of bracket can't be measured any more");
    // While the measure is suppressed, losing its hole is passed over in silence; unsuppressing it
    // brings the loss to light. The three undos then take back the unsuppressing, the deletion and
    // the suppressing, so that the second half starts with everything in place.
    const std::pair<std::vector<const char*>, testing::Matcher<std::string>> steps[] = {
        {{"menu Measure Distance", "unpick", "pick Measure Distance(9)", "menu Suppress Features"}, Not(is_told)},
        {{"unpick", "delete Hole(5)"}, Not(is_told)},
        {{"pick Measure Distance(9)", "menu Unsuppress Features"}, is_told},
        {{"undo", "undo", "undo", "unpick", "pick Hole(5)", "menu Suppress Features"}, Not(is_told)},
        {{"unpick", "delete Hole(5)"}, is_told}};  // the measure was suppressed with the hole
    for (const auto& [lines, said] : steps) {
        UI_take_answers();
        // All lines of a case run before the words are taken, so a case is judged by what they
        // said together.
        for (const char* line : lines) UI_do(line);
        EXPECT_THAT(UI_take_answers(), said) << lines.back();
    }
}

TEST_F(MeasuringSession, IsToldOnceOfAMeasureWithARequirement) {
    const UI_script user{
        {"Measure Distance", {"pick Hole(4) wall Hole(5) wall", "set Associative on", "press New Requirement"}},
        {"Requirement", {"set Name Gap", "set Minimum 10", "press OK"}},
        {"Measure Distance", {"press OK"}},
        {"Notification", {"press OK"}}};
    for (const char* step : {"menu Measure Distance", "unpick"}) UI_do(step);
    // Drops what was said while the measure and its requirement were made.
    UI_take_answers();
    UI_do("delete Hole(5)");
    // The requirement speaks for its measure. It names the last known value, 26, and calls its
    // state unknown, though 26 would meet the minimum of 10.
    EXPECT_THAT(UI_take_answers(), AllOf(HasSubstr("Gap on Measure Distance(9): 26 mm, at least 10 mm, unknown"),
                                         Not(HasSubstr("can't be measured any more"))));
}
