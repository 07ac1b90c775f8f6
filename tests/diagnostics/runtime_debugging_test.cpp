// The dialog that switches debug flags.
#include "qdutilsint/diagnostics/rdebug_menu.h"

#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "scriptrec/jam.h"
#include "tests/support/bracket.h"
#include "tests/support/script.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr char title[] = "Runtime Debugging";

// The line breaks and the indent make the match cover a whole line, so "Filter: *" is not
// satisfied by "Filter: *  (not now)".
auto shows(const std::string& line) {
    return [line] { EXPECT_THAT(UI_show().back(), HasSubstr("\n  " + line + "\n")); };
}

// While debugging is off the other fields refuse input; the button opens them within the same
// dialog. OK is reported as 3, Cancel in the next test as 2.
TEST(RuntimeDebugging, IsSwitchedOnFirst) {
    const UI_script user{
        {title,
         {shows("Filter: *  (not now)"), [] { EXPECT_THROW(UI_do("set Disabled Tokens LAYER"), UI_refused); },
          "press Debugging Enabled", shows("Filter: *"), "press OK"}}};
    EXPECT_EQ(RDEBUG_runtime_debugging(), 3);
    EXPECT_TRUE(RDEBUG__enabled);
}

TEST(RuntimeDebugging, MovesTokensBySelectionAndByPattern) {
    // Switched on beforehand, so that the fields take input from the first step.
    RDEBUG_set_enabled(true);
    // Builds a step that requires all the given tokens to be on; off does the opposite for one
    // token.
    const auto on = [](std::vector<std::string> tokens) {
        return [tokens] {
            for (const std::string& token : tokens) EXPECT_THAT(RDEBUG_get_list(1), Contains(token));
        };
    };
    const auto off = [](const char* token) {
        return [token] { EXPECT_THAT(RDEBUG_get_list(1), Not(Contains(token))); };
    };
    // The filter is a wildcard pattern that limits what is listed, while the token fields take
    // regular expressions that move what matches. The incomplete Heal[ stays in its field and
    // moves nothing, as does an empty pattern. ^Heal switches on two tokens and clears the field;
    // M.*rs$ then switches off Heal Body Markers, but not Heal Body, which doesn't end in rs.
    const UI_script user{{title,
                          {"set Filter MGW*",
                           shows("Disabled Tokens: MGW | MGW_tracebacks"),
                           "set Filter *",
                           "set Disabled Tokens LAYER and MGW_tracebacks",
                           on({"LAYER", "MGW_tracebacks"}),
                           off("MGW"),
                           "set Debug Tokens Enabled Heal[",
                           shows("Debug Tokens Enabled: Heal["),
                           off("Heal Body"),
                           "set Debug Tokens Enabled \"\"",
                           off("Heal Body"),
                           "set Debug Tokens Enabled ^Heal",
                           shows("Debug Tokens Enabled: "),
                           on({"Heal Body", "Heal Body Markers"}),
                           "set Debug Tokens Disabled M.*rs$",
                           off("Heal Body Markers"),
                           on({"Heal Body"}),
                           "set Filter MGW*",
                           "press Layers",
                           on({"LAYER"}),
                           [] { EXPECT_THAT(UI_show().back(), HasSubstr("Heal Body")); },
                           "press Cancel"}}};
    EXPECT_EQ(RDEBUG_runtime_debugging(), 2);
}

// Moved in the dialog, a token lets a layer command write its notes; the journal holds one line.
TEST_F(Bracket, ALayerCommandWritesItsNotesOnceItsTokenIsOn) {
    RDEBUG_set_enabled(true);
    // Emptied first, so that the exact comparison below sees just the dialog's line.
    JAM_ask_journal().clear();
    // Opens and cancels the layer dialog and returns what was logged meanwhile. The log is cleared
    // on each call, so the second result can't contain notes of the first.
    const auto notes = [] {
        ERROR_ask_log().clear();
        const UI_script user{{"Layer Category", {"press Cancel"}}};
        UI_do("menu Layer Categories");
        return ERROR_ask_log();
    };
    // Taken before the token is moved, as proof that the note depends on it.
    EXPECT_THAT(notes(), Not(Contains("filter: []")));
    // Journalling is pressed before the token is moved, so the move is recorded, as a call with 1
    // for on.
    const UI_script user{{title, {"press Journal changes", "set Disabled Tokens LAYER", "press OK"}}};
    RDEBUG_runtime_debugging();
    EXPECT_THAT(JAM_ask_journal(), ElementsAre("OrvaneOpen.DebugSession.SetToken(\"LAYER\", 1)"));
    EXPECT_THAT(notes(), Contains("filter: []"));
}

}  // namespace
