// What a post-processor's script can show the user.
#include <gmock/gmock.h>

#include "corebase/interfaces.h"
#include "millpost/mom_tcl.h"
#include "qdutilsint/services/library_interfaces.h"
#include "tests/support/script.h"
#include "toolshelf/listwin.h"
#include "widgetry/dialogs/mt_dialog.h"
#include "widgetry/session/evt.h"

namespace {

// Runs script commands in a Tcl interpreter while a scripted user answers the messages they show.
// The fixture adds the commands to its own MOM_TCL, and run() invokes one, checks the return code
// and hands back the interpreter's result, which holds the answer or the error text. A test sets
// up its UI_script first, because the dialog has to be answered before the command returns.
class ScriptCommands : public testing::Test {
protected:
    ScriptCommands() { QDS::System::GetInterface<QDS::CamUI::IMOMTCL>()->MOM_TCL_add_ui_funcs_to_tcl(&scripting); }
    std::string run(const char* command, const std::vector<std::string>& arguments, int expected = TCL_OK) {
        EXPECT_EQ(pvtbl_tcl::invoke(&scripting.interpreter, command, arguments), expected);
        return scripting.interpreter.result;
    }
    MOM_TCL scripting;
};

TEST_F(ScriptCommands, AMessageAnswersTheNumberOfItsButtonWhileOtherWorkWaits) {
    bool worked = false;
    // The procedure writes to a local, so EVT_finish_event() below lets it run before the test is
    // left.
    EVT_add_workproc([&] { worked = true; });
    UI_script user{{"Feedmark Message", {"press Ok"}}, {"Tool", {"press Stop"}}};
    EXPECT_EQ(run("MOM_display_message", {"Done"}), "1");
    // Title and kind come before the button names, and buttons count from 1: Stop is the third, so
    // the answer is 3.
    EXPECT_EQ(run("MOM_display_message", {"Worn.\nGo on?", "Tool", "q", "Go", "Skip", "Stop"}), "3");
    EXPECT_FALSE(worked);
    EVT_finish_event();
    EXPECT_TRUE(worked);
}

TEST_F(ScriptCommands, WorkThatWasSwitchedOffBeforeStaysOff) {
    EVT_enable_workprocs(false);
    UI_script user{{"Feedmark Message", {"press Ok"}}};
    run("MOM_display_message", {});
    // The switch answers its former state, so false here means that the message put back what it
    // had found.
    EXPECT_FALSE(EVT_enable_workprocs(true));
}

TEST_F(ScriptCommands, TheFirstLetterSaysHowGraveAMessageIs) {
    for (const auto& [word, kind] : {std::pair{"e", "Error"},
                                     {"Warning", "Warning"},
                                     {"Q", "Question"},
                                     {"Information", "Information"},
                                     {"", "Information"}}) {
        std::string cue;
        UI_script user{{"Tool", {[&] { cue = MT_dialogs_in_reach().at(0)->cue; }, "press Ok"}}};
        run("MOM_display_message", {"Worn", "Tool", word});
        EXPECT_EQ(cue, kind);
    }
}

TEST_F(ScriptCommands, WrongArgumentsAndErrorsGoToTheScript) {
    EXPECT_EQ(run("MOM_display_message", std::vector<std::string>(7), TCL_ERROR),
              "MOM: MOM_display_message cannot be called with more than 6 arguments.");
    EXPECT_EQ(run("MOM_output_to_listing_device", {}, TCL_ERROR),
              "MOM: MOM_output_to_listing_device called with wrong # of arguments.");
    run("MOM_output_to_listing_device", {"G01 X5"});
    EXPECT_THAT(LISTWIN_ask_lines(), testing::ElementsAre("G01 X5"));

    // Raised while the message is up, the error must end the command with TCL_ERROR, and work
    // procedures must be on again afterwards.
    UI_script user{{"Feedmark Message", {[] { ERROR_raise(4711, "test", 1, "Broken"); }}}};
    EXPECT_THAT(run("MOM_display_message", {}, TCL_ERROR), testing::HasSubstr("Broken"));
    EXPECT_EQ(scripting.error_code, 4711);
    EXPECT_TRUE(EVT_enable_workprocs(true));
}

}  // namespace
