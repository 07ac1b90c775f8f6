// What the user had picked before a command counts for it, where the command can use it.
#include "application/start.h"
#include "tests/window/window.h"

namespace {
// Picks an object first and starts a command second, then reads from the open dialog whether the
// pick was taken over.
class Preselected : public Bracket {
    const Session session;
};
}  // namespace

TEST_F(Preselected, CountsForTheCommandThatTakesIt) {
    // Boss appears twice to show both results: the flat top counts, the round wall of a hole does
    // not. Datum Plane reports its pick in the row of the selection step instead of as a number.
    const struct {
        const char *command, *object, *shown;
    } cases[] = {{"Boss", "Extrude(3) top", "1 selected"},
                 {"Boss", "Hole(4) wall", "0 selected"},
                 {"Groove", "Hole(4) wall", "1 selected"},
                 {"Datum Plane", "Extrude(3) top", "Select Face (1)  (active)"},
                 {"Datum Axis", "Extrude(3) top / Hole(4) wall", "1 selected"},
                 {"Minimum Radius", "Hole(4) wall", "1 selected"},
                 {"Area Properties", "Extrude(3) top", "1 selected"},
                 {"Mass Properties", "Extrude(3) body", "1 selected"},
                 {"Link Report", "Extrude(3) body", "1 selected"}};
    for (const auto& one : cases) {
        SCOPED_TRACE(std::string(one.command) + " after " + one.object);
        UI_do(std::string("pick ") + one.object);
        // The check runs as a step, because the text must be read while the dialog is open; Cancel
        // then closes it without making anything.
        const UI_script user{
            {one.command,
             {[&] { EXPECT_THAT(UI_show(), testing::Contains(testing::HasSubstr(one.shown))); }, "press Cancel"}}};
        UI_do(std::string("menu ") + one.command);
        // Clears the selection, so that no pick carries over into the next case.
        UI_do("unpick");
    }
}
