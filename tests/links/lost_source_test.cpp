// What the user is told when links and points lose what they follow.
#include <gmock/gmock.h>

#include "application/start.h"
#include "tests/support/script.h"

using namespace testing;

TEST(LostSource, IsToldOnceWhateverStepTakesItAway) {
    const Session session;
    const UI_script user{
        {"Create a Position Independent Linked Feature", {"press OK"}},
        {"Create New Part", {"set Name lid", "press OK"}},
        {"Interpart Copy", {"set Filter Edge", "pick Extrude(3) top / Hole(4) wall", "press OK"}},
        {"Point", {"set Type Arc/Ellipse/Sphere Center", "pick Extrude(3) top / Hole(4) wall", "press OK"}},
        {"Hole", {"click centre of Extrude(3) top / Hole(4) wall", "set Diameter 12", "set Depth 2", "press OK"}},
        {"Hole", {"set Diameter 2", "press OK"}},
        {"Notification", {"press OK"}},
        {"Edit Parameters", {"set hole_diameter 0.5", "press OK"}}};
    UI_do("menu Copy Geometry to New Part");
    UI_do("menu Point");
    const auto is_told = AllOf(HasSubstr("Linked Composite Curve(1) of lid stays as it was"),
                               ContainsRegex("Point [0-9]+ of bracket stays as it was"));
    const auto is_not_told = Not(HasSubstr("stays as it was"));
    const std::pair<std::vector<const char*>, Matcher<std::string>> steps[] = {
        {{"unpick", "pick 30,30,12", "menu Hole"}, is_told},  // a counterbore takes the rim
        {{"unpick", "pick 30,35,12", "menu Hole"}, is_not_told},
        {{"undo", "undo"}, is_not_told},
        {{"redo"}, is_told},
        {{"undo", "unpick", "pick Hole(4)", "menu Suppress Features"}, is_told},
        {{"delete Hole(4)"}, is_not_told},
        {{"undo"}, is_not_told},
        {{"undo", "unpick", "pick Hole(4)", "menu Edit Parameters"}, is_not_told}};
    for (const auto& [lines, said] : steps) {
        UI_take_answers();
        for (const char* line : lines) UI_do(line);
        EXPECT_THAT(UI_take_answers(), said) << lines.back();
    }
}

TEST(LostSource, IsNotToldWhileADialogMayTakeItBack) {
    const Session session;
    const UI_script user{{"Hole", {"set Depth 10", "press OK"}},
                         {"Point", {"set Type Arc/Ellipse/Sphere Center", "pick Hole(9) bottom / wall", "press OK"}},
                         {"Edit Parameters", {"drag arrow 1 by -5", "press Cancel"}},
                         {"Edit Parameters", {"drag arrow 1 by -5", "press OK"}}};
    for (const char* line : {"pick 30,30,12", "menu Hole", "menu Point", "unpick", "pick Extrude(3)"}) UI_do(line);
    UI_do("menu Edit Parameters");
    EXPECT_THAT(UI_take_answers(), Not(HasSubstr("stays as it was")));
    UI_do("menu Edit Parameters");
    EXPECT_THAT(UI_take_answers(), HasSubstr("stays as it was"));
}
