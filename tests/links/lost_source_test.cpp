// What the user is told when links lose what they copy.
#include <gmock/gmock.h>

#include "application/start.h"
#include "tests/support/script.h"

using testing::HasSubstr;
using testing::Not;

TEST(LostSource, IsToldOnceWhateverStepTakesItAway) {
    const Session session;
    const UI_script user{
        {"Create a Position Independent Linked Feature", {"press OK"}},
        {"Create New Part", {"set Name lid", "press OK"}},
        {"Interpart Copy", {"set Filter Edge", "pick Extrude(3) top / Hole(4) wall", "press OK"}},
        {"Hole", {"click centre of Extrude(3) top / Hole(4) wall", "set Diameter 12", "set Depth 2", "press OK"}},
        {"Hole", {"set Diameter 2", "press OK"}},
        {"Edit Parameters", {"set hole_diameter 0.5", "press OK"}}};
    UI_do("menu Copy Geometry to New Part");
    const auto is_told = HasSubstr("Linked Composite Curve(1) of lid stays as it was");
    const std::pair<std::vector<const char*>, testing::Matcher<std::string>> steps[] = {
        {{"unpick", "pick 30,30,12", "menu Hole"}, is_told},  // a counterbore takes the rim
        {{"unpick", "pick 30,35,12", "menu Hole"}, Not(is_told)},
        {{"undo", "undo"}, Not(is_told)},
        {{"redo"}, is_told},
        {{"undo", "unpick", "pick Hole(4)", "menu Suppress Features"}, is_told},
        {{"undo", "unpick", "pick Hole(4)", "menu Edit Parameters"}, Not(is_told)}};
    for (const auto& [lines, said] : steps) {
        UI_take_answers();
        for (const char* line : lines) UI_do(line);
        EXPECT_THAT(UI_take_answers(), said) << lines.back();
    }
}
