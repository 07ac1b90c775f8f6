// What the console prints, and how a session ends.
#include "application/start.h"
#include "corebase/abort.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/latest_lines.h"
#include "modelstore/part_container.h"
#include "modelstore/part_events.h"
#include "scriptrec/jam.h"
#include "tests/console/console_session.h"
#include "widgetry/dialogs/mt_change.h"
#include "widgetry/dialogs/mt_secret.h"
#include "widgetry/dialogs/status.h"
#include "widgetry/session/evt_timeout.h"

using testing::EndsWith, testing::HasSubstr, testing::Not;

namespace {

TEST_F(ConsoleSession, APasswordIsInNoMacroLogOrTranscript) {
    static std::string password;
    const UI_verb unlock{{.name = "unlock", .help = "", .run = [](auto&, auto&) {
                              mtDialogExtended("", "Safe", {{MT_TEXT, "Password", &password, MT_attribute(MT_SECRET)}});
                          }}};
    const std::string macro = CFI_ask_temporary_directory() + "/macro";
    const std::string told = play({say(("macro record " + macro).c_str()),
                                   say("unlock"),
                                   say("set Password"),
                                   say("s3cret"),
                                   say("show"),
                                   say("press OK"),
                                   say("macro stop"),
                                   say("log"),
                                   say("journal"),
                                   say("unlock"),
                                   say("set Password"),
                                   {Line::cancel},
                                   say("press OK")});
    EXPECT_EQ(password, "s3cret") << "and stays so when the user breaks off";
    EXPECT_THAT(told, Not(HasSubstr("s3cret")));
    std::string steps;
    ASSERT_EQ(CFI_read_file(macro, &steps), 0);
    EXPECT_EQ(steps, "@version 2\nunlock\nset Password\nshow\npress OK\n");
}

TEST_F(ConsoleSession, NamesCannotSteerTheTerminal) {
    const UI_verb verb{{.name = "greet", .help = "", .run = [](auto&, auto&) {
                            UI_print(
                                "\x1b]0;title\a \xc2\x9b"
                                "2J \x7f\tM\xc3\xbcller");
                        }}};
    EXPECT_THAT(play({say("greet")}), HasSubstr("]0;title 2J \tM\xc3\xbcller\n"));
}

TEST_F(ConsoleSession, AScriptFailsAtItsFirstMistake) {
    const struct {
        std::deque<Line> lines;
        bool fails;
        const char* end;
    } cases[] = {{{say("wonder"), say(" press ok \r"), say("! press ok")}, false, "No dialog is open.\n"},
                 {{say("wnoder"), say("wonder")}, true, "\"wonder\"?\n"},
                 {{say("! show")}, true, "That was not refused.\n"},
                 {{say("wonder")}, true, "ends while \"Question\" waits for an answer.\nno\n"},
                 {{say("wonder"), say("quit")}, true, "ends while \"Question\" waits for an answer.\nno\n"},
                 {{say("show")}, false, "No dialog is open.\n"}};
    for (const auto& [lines, fails, end] : cases) {
        EXPECT_THAT(play(lines, true), EndsWith(end));
        EXPECT_EQ(failed, fails) << end;
    }
}

TEST_F(ConsoleSession, APersonGoesOnAfterAMistakeAndCancelsWithCtrlC) {
    EXPECT_THAT(play({say("wnoder"), say("wonder"), {Line::cancel}, {Line::cancel}}),
                EndsWith("tidied\nno\nClosed Question.\n\"quit\" or Ctrl-D ends the session.\n"));
    EXPECT_FALSE(failed);
}

TEST_F(ConsoleSession, AMacroCancelsWhereCtrlCDid) {
    const std::string file = CFI_ask_temporary_directory() + "/macro";
    const std::string told = play({say(("macro record " + file).c_str()),
                                   say("wonder"),
                                   {Line::cancel},
                                   say("macro stop"),
                                   say(("macro play " + file).c_str())});
    EXPECT_THAT(told, EndsWith("Closed Question.\ntidied\nno\n"));
}

TEST_F(ConsoleSession, AMacroReplacesNoneThatAnotherSessionHasRecordedMeanwhile) {
    const std::string file = CFI_ask_temporary_directory() + "/steps.txt",
                      second = file.substr(0, file.size() - 4) + "_2";
    const UI_verb other{{.name = "other", .help = "", .run = [&](auto&, auto&) { CFI_replace_file(file, "theirs"); }}};
    EXPECT_THAT(
        play({say("macro record " + file), say("wonder"), say("press OK"), say("other"), say("macro stop")}),
        EndsWith("Another session has written \"" + file + "\" meanwhile. Your macro is \"" + second + ".txt\".\n"));
    std::string text;
    EXPECT_EQ(CFI_read_file(file, &text), 0);
    EXPECT_EQ(text, "theirs");
    EXPECT_EQ(CFI_read_file(second + ".txt", &text), 0);
    EXPECT_THAT(text, HasSubstr("wonder"));

    const UI_verb tidy{{.name = "tidy", .help = "", .run = [&](auto&, auto&) { CFI_delete_file(file); }}};
    play({say("macro record " + file), say("press Yes"), say("show"), say("tidy"), say("macro stop")});
    EXPECT_EQ(CFI_read_file(file, &text), 0) << "nobody has written there";
}

TEST_F(ConsoleSession, AMacroOpensItsPanelAlsoWhereThatIsOpen) {
    const Session session;
    const std::string file = CFI_ask_temporary_directory() + "/macro", again = "macro play " + file;
    play({say(("macro record " + file).c_str()), say("menu Dependencies"), say("macro stop")});
    for (const char* before : {"help", "menu Dependencies"})  // open, and closed
        EXPECT_THAT(play({say(before), say(again.c_str()), say("show")}), Not(EndsWith("No dialog is open.\n")));
}

TEST_F(ConsoleSession, AMacroHoldsInAnotherPart) {
    const Session session;
    const std::string folder = CFI_ask_temporary_directory(), file = folder + "/macro";
    const std::string told =
        play({say("macro record " + file), say("menu Part Navigator"), say("select Hole(4)"),
              say("rename Hole(4) to Slot"), say("macro stop"), say("undo"), say("menu Save As"),
              say("set File Name " + folder + "/lid"), say("press OK"), say("macro play " + file), say("undo")});
    EXPECT_THAT(told, HasSubstr("- lid\n"));
    EXPECT_THAT(told, testing::ContainsRegex("Undone: Rename(.|\n)*Undone: Rename"));
}

TEST_F(ConsoleSession, AMacroChangesWhatItHasMadeItself) {
    const Session session;
    const std::string file = CFI_ask_temporary_directory() + "/macro", again = "macro play " + file;
    play({say("macro record " + file), say("pick 30,30,12"), say("menu Hole"), say("press Preview"), say("press OK"),
          say("unpick"), say("pick Hole(9)"), say("menu Edit Parameters"), say("set hole9_diameter 4"), say("press OK"),
          say("macro stop"), say("unpick"), say("pick hole(9)"), say("menu Edit Parameters"),
          say("set hole9_diameter 6"), say("set hole9_x 15"), say("press OK"), say("unpick")});
    std::string steps;
    ASSERT_EQ(CFI_read_file(file, &steps), 0);
    EXPECT_THAT(steps, HasSubstr("\nset Preview off\npress OK\n@made \"Hole(9)\" \"hole9_diameter\""));
    const std::string told = play({say(again), say("objects Hole(9) wall"), say("objects Hole(10) wall")});
    EXPECT_THAT(told, HasSubstr("  Hole(9) wall  (hollow cylinder, radius 3"));
    EXPECT_THAT(told, HasSubstr("  Hole(10) wall  (hollow cylinder, radius 2"));

    ASSERT_EQ(CFI_replace_file(file, "show\n@made \"Hole(9)\"\npick Hole(9)"), 0);
    EXPECT_THAT(play({say(again)}, true), HasSubstr("halted at line 3. It made Hole(9) when it was recorded"));
    EXPECT_TRUE(failed);
}

TEST_F(ConsoleSession, AMacroPicksTheComponentThatItHasAdded) {
    const Session session;
    const std::string file = CFI_ask_temporary_directory() + "/macro", again = "macro play " + file;
    const std::deque<Line> add{say("menu Add Component"), say("set Part name bracket"), say("press OK"), say("unpick")};
    std::deque<Line> lines{say("menu New"), say("set Name rack"), say("press OK"), say("macro record " + file)};
    for (int i = 0; i < 3; ++i) lines.insert(lines.end(), add.begin(), add.end());  // the part has the same name
    for (const char* line : {"pick BRACKET BRACKET 3", "menu Delete", "macro stop"}) lines.push_back(say(line));
    lines.insert(lines.end(), add.begin(), add.end());
    play(lines);
    EXPECT_THAT(play({say(again)}), HasSubstr("Made BRACKET 5.\nPicked BRACKET 3 and BRACKET 5.\n"));
}

TEST_F(ConsoleSession, AMacroNamesTheLineThatFailed) {
    const UI_verb stumble{{.name = "stumble", .help = "", .run = [](auto&, auto&) {
                               mtDialogExtended("", "Question", {});
                               throw UI_refused("Nothing came of it.");
                           }}};
    const std::string file = CFI_ask_temporary_directory() + "/macro";
    ASSERT_EQ(CFI_replace_file(file, "@version 2\nstumble\npress OK\nshow\n"), 0);
    EXPECT_THAT(play({say("macro play " + file)}), EndsWith("halted at line 2. Nothing came of it.\n"));
}

TEST_F(ConsoleSession, AMacroAnswersTheDialogThatItIsStartedInAndGoesOn) {
    const std::string file = CFI_ask_temporary_directory() + "/macro";
    ASSERT_EQ(CFI_replace_file(file, "@version 2\npress OK\nwonder\npress OK\nwonder\n"), 0);
    const std::string told = play({say("wonder"), say("macro play " + file), say("press OK"), say("show")});
    EXPECT_THAT(told, testing::ContainsRegex("yes\n(.|\n)*yes\n(.|\n)*yes\n"));
    EXPECT_THAT(told, testing::AllOf(Not(HasSubstr("halted")), EndsWith("No dialog is open.\n")));
    EXPECT_FALSE(MT_is_macro_in_action());
    ASSERT_EQ(CFI_replace_file(file, "@version 2\npress OK\nwnoder\n"), 0);
    EXPECT_THAT(play({say("wonder"), say("macro play " + file)}, true), HasSubstr("The macro halted at line 3."));
    EXPECT_TRUE(failed);
}

TEST_F(ConsoleSession, CtrlCEndsAMacroBetweenTwoSteps) {
    const UI_verb interrupt{{.name = "interrupt", .help = "", .run = [](auto&, auto&) { ABORT_request(); }}};
    const std::string file = CFI_ask_temporary_directory() + "/macro";
    ASSERT_EQ(CFI_replace_file(file, "@version 2\r\ninterrupt\r\nwonder\r\n"), 0);
    EXPECT_THAT(play({say("macro play " + file)}), EndsWith("The macro halted at line 3. You have broken it off.\n"));
    EXPECT_FALSE(ABORT_ask_flag_status()) << "the next one would halt, too";
}

TEST_F(ConsoleSession, AMacroHasNoAnswerToWhatTheProgramSaysOfFailedStepsAndOfQuitting) {
    const auto may_quit = [] { return mtDialogExtended("", "Unsaved", {}) == MT_OK; };
    const SessionStep unsaved{{.name = "unsaved", .may_quit = may_quit}};
    const UI_verb stop{{.name = "halt", .help = "", .run = [](auto&, auto&) { ERROR_raise(7, "", 0, "No room."); }}};
    const std::string file = CFI_ask_temporary_directory() + "/macro";
    play({say(("macro record " + file).c_str()), say("halt"), say("press OK"), say("quit"), say("press Cancel"),
          say("show"), say("macro stop")});
    std::string steps;
    ASSERT_EQ(CFI_read_file(file, &steps), 0);
    EXPECT_EQ(steps, "@version 2\nshow\n");
}

TEST_F(ConsoleSession, QuittingKeepsTheMacroThatIsBeingRecorded) {
    const std::string file = CFI_ask_temporary_directory() + "/macro";
    {
        const Session session;
        play({say(("mac record " + file).c_str()), say("show"), say("quit")});
    }
    std::string steps;
    ASSERT_EQ(CFI_read_file(file, &steps), 0);
    EXPECT_EQ(steps, "@version 2\nshow\n");
    play({say(("macro record " + file).c_str()), say("press No"), say("show"), say("quit")});
    ASSERT_EQ(CFI_read_file(file, &steps), 0);
    EXPECT_EQ(steps, "@version 2\nshow\n") << "nothing is overwritten unasked";
    play({say(("macro record " + file).c_str()), say("press Yes"), say("help"), say("mac stop")});
    ASSERT_EQ(CFI_read_file(file, &steps), 0);
    EXPECT_EQ(steps, "@version 2\nhelp\n") << "not the end of the recording";
}

TEST_F(ConsoleSession, AMessageIsToldAgainWhenItIsRepeatedButNotAState) {
    const auto copy = [](auto&, auto&) { mtStatusAreaImmediate("Copied"); };
    const auto measure = [](auto&, auto&) {
        const auto tell = [](auto*, auto*) { MT_show_state("Measuring"); };
        const auto refuse = [](auto*, auto*) { mtStatusAreaImmediate("Too far away"); };
        mtDialogExtended("", "Measure",
                         {{MT_START_CB, tell},
                          {MT_BUTTON, "Again", MT_on(MT_ACTIVATED, tell)},
                          {MT_BUTTON, "Farther", MT_on(MT_ACTIVATED, refuse)}});
    };
    const UI_verb copying{{.name = "duplicate", .help = "", .run = copy}};
    const UI_verb measuring{{.name = "gauge", .help = "", .run = measure}};
    const auto count = [this](std::deque<Line> lines, const std::string& message) {
        const std::string told = play(std::move(lines));
        int times = 0;
        for (std::size_t at = 0; (at = told.find(message, at)) != told.npos; ++at) ++times;
        return times;
    };
    EXPECT_EQ(count({say("duplicate"), say("show"), say("duplicate")}, "Copied"), 2);
    EXPECT_EQ(count({say("gauge"), say("press Again"), say("press OK")}, "Measuring"), 1) << "it only stands there";
    EXPECT_EQ(count({say("gauge"), say("press Farther"), say("press Farther"), say("press OK")}, "Too far away"), 2);
}

TEST_F(ConsoleSession, QuittingAsksOnceTheCommandsHaveEndedAndMayBeRefused) {
    const auto may_quit = [] {
        UI_print("asked with " + std::to_string(MT_dialogs_in_reach().size()) + " open");
        return mtDialogExtended("", "Unsaved", {}) == MT_OK;
    };
    const SessionStep step{{.name = "unsaved", .may_quit = may_quit}};
    const std::string output = play({say("wonder"),
                                     say("quit"),
                                     say("press Cancel"),
                                     {Line::quit},
                                     {Line::quit},
                                     say("show"),
                                     say("quit"),
                                     say("press OK"),
                                     say("wonder")});
    EXPECT_THAT(output, HasSubstr("no\nasked with 0 open\n"));
    EXPECT_THAT(output, EndsWith("No dialog is open.\nasked with 0 open\n== Unsaved ==\n  <OK>  <Cancel>\n"));
    EXPECT_EQ(play({}), "");  // nobody is there to be asked
}

TEST_F(ConsoleSession, WhatNobodyWasAskedAboutStaysBesideThePart) {
    const std::string folder = CFI_ask_temporary_directory();
    ASSERT_EQ(CFI_set_default_directory(folder), 0);
    const tag_t plate = PART_create("plate", (folder + "/plate.prt").c_str(), PART_metric);
    ASSERT_EQ(PART_save(plate), 0);
    ASSERT_EQ(PART_write_aside(plate, folder + "/plate_unsaved.prt"), 0);  // by an earlier session
    PART_close(plate);
    std::string saved, after;
    CFI_read_file("plate.prt", &saved);
    {
        const Session session(true);
        EXPECT_THAT(play({say("menu Open"), say("set File Name plate"), say("press OK"), say("menu Datum Plane"),
                          say("press OK"), say("menu New"), say("set Name lid"), say("press OK"),
                          say("menu Datum Plane"), say("press OK")}),
                    HasSubstr("is in " + folder + "/plate_unsaved.prt. Give it the name plate.prt to go on"));
    }
    CFI_read_file("plate.prt", &after);
    EXPECT_EQ(saved, after);
    EXPECT_EQ(PART_read_id("plate_unsaved_2.prt"), PART_read_id("plate.prt"));
    EXPECT_EQ(CFI_ask_file_exist("lid.prt"), 0) << "it had no file yet";
    EXPECT_NE(CFI_ask_file_exist("bracket.prt"), 0) << "nobody has changed the sample";
}

TEST_F(ConsoleSession, ShowsOfAnExceptionOnlyWhatWasWrittenForTheUser) {
    const UI_verb slip{{.name = "slip", .help = "", .run = [](auto&, auto&) { throw std::out_of_range("map::at"); }}};
    const UI_verb stop{{.name = "halt", .help = "", .run = [](auto&, auto&) { ERROR_raise(7, "", 0, "No room."); }}};
    const std::string shown = play({say("slip"), say("press ok"), say("halt"), say("press ok")});
    EXPECT_THAT(shown, testing::ContainsRegex("An internal error.*No room"));
    EXPECT_THAT(shown, testing::Not(testing::HasSubstr("map::at")));
    EXPECT_THAT(ERROR_ask_log(), testing::Contains(testing::HasSubstr("map::at")));
}

TEST_F(ConsoleSession, AnErrorWhileAnotherIsToldOfEndsNeitherTheSessionNorTheAnswer) {
    const auto may_quit = [] { return mtDialogExtended("", "Unsaved", {}) == MT_OK; };
    const SessionStep unsaved{{.name = "unsaved", .may_quit = may_quit}};
    const UI_verb stop{{.name = "halt", .help = "", .run = [](auto&, auto&) { ERROR_raise(7, "", 0, "No room."); }}};
    EXPECT_THAT(play({say("halt"), say("halt"), say("show"), say("press OK"), say("show")}),
                EndsWith("== Error ==\n  No room.\n  <OK>\nNo room.\n== Error ==\n  No room.\n  <OK>\nClosed Error.\n"
                         "No dialog is open.\n"));
    play({say("halt"), say("halt"), say("press OK")}, true);
    EXPECT_TRUE(failed) << "since nobody has answered the second";

    const int always = EVT_add_event_cb([] { ERROR_raise(7, "", 0, "It never works."); });
    EXPECT_THAT(play({say("wonder"), say("press OK"), say("quit"), say("press OK"), say("show")}),
                EndsWith("== Unsaved ==\n  <OK>  <Cancel>\nIt never works.\n"));
    EVT_remove_event_cb(always);
}

TEST_F(ConsoleSession, ADialogOpensAlsoWhereTheOneBeforeItFailsToLetGo) {
    const UI_verb stop{{.name = "halt", .help = "", .run = [](auto&, auto&) { ERROR_raise(7, "", 0, "No room."); }}};
    const MT_on lost{MT_FOCUS_LOST, [](auto*, auto*) { ERROR_raise(7, "", 0, "It is in use."); }};
    DLG_cb_data_s* const panel = MT_create_persistent_dialog("", "Panel", {{MT_FOCUS_CB, "", lost}});
    MT_manage_persistent_dialog(panel);
    EXPECT_THAT(play({say("halt")}), EndsWith("It is in use.\n== Error ==\n  No room.\n  <OK>\n"));
    MT_delete_persistent_dialog(panel);
}

TEST_F(ConsoleSession, ATimeoutThatFailsIsToldOfOnce) {
    int calls = 0;
    EVT_add_timeout(0, [&]() -> unsigned { ERROR_raise(7, "", 0, "Call " + std::to_string(++calls)); });
    EXPECT_THAT(play({say("show"), say("press OK"), say("show")}), EndsWith("Closed Error.\nNo dialog is open.\n"));
    EXPECT_EQ(calls, 1);
}

TEST_F(ConsoleSession, StartsWithoutWhatCannotAndSaysWhy) {
    const SessionStep step{{.name = "mine", .start = [] { throw UI_refused("There is no licence."); }}};
    const Session session;
    EXPECT_THAT(UI_take_answers(), HasSubstr("Started without \"mine\": There is no licence.\n"));
}

TEST(Records, KeepOnlyTheirLatestLines) {
    for (std::size_t i = 0; i <= QDS::most_kept_lines; ++i) {
        JAM_record("Call", {std::to_string(i)});
        ERROR_lprintf("Call(%zu)\n", i);
    }
    for (const auto& lines : {JAM_ask_journal(), ERROR_ask_log()}) {
        EXPECT_LT(lines.size(), QDS::most_kept_lines);
        EXPECT_THAT(lines.front(), testing::HasSubstr("no longer kept"));
        EXPECT_EQ(lines.back(), "Call(" + std::to_string(QDS::most_kept_lines) + ")");
    }
}

TEST(Screen, TellsWhatChangedAndNothingElse) {
    int count = 1;
    bool mirror = false;
    DLG_cb_data_s* dialog = MT_create_persistent_dialog(
        "", "Copies", {{MT_INTEGER, "Count", &count}, {MT_TOGGLE, "Mirror", &mirror}, {MT_BUTTON, "More"}});
    MT_manage_persistent_dialog(dialog);
    UI_screen screen;
    EXPECT_EQ(screen.take_changes(), "== Copies ==\n  Count: 1\n  [ ] Mirror\n  <More>\n");
    EXPECT_EQ(screen.take_changes(), "");
    UI_do("set count 3");
    mtChangeItemVisibility(dialog, 1, false);
    EXPECT_EQ(screen.take_changes(), "-- Copies --\n  Count: 3\n  Gone: Mirror\n");
    mtChangeItemLabel(dialog, 0, "More");
    mtChangeItemLabel(dialog, 2, "Count");
    mtChangeItemVisibility(dialog, 1, true);
    EXPECT_EQ(screen.take_changes(), "-- Copies --\n  More: 3\n  [ ] Mirror\n  <Count>\n");
    MT_delete_persistent_dialog(dialog);
    EXPECT_EQ(screen.take_changes(), "Closed Copies.\n");
}

}  // namespace
