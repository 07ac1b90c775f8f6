// Files under names that the user gives: nothing is overwritten unasked.
#include <sstream>

#include "application/start.h"
#include "corebase/cfi.h"
#include "tests/console/console_session.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/dialogs/replace_file.h"

using testing::HasSubstr, testing::Not;

namespace {

class Replacing : public ConsoleSession {
protected:
    // The default directory is set before the session starts, and the tests then name files
    // without a folder. As a plain member the session would start before this body runs; the
    // optional lets emplace start it last.
    Replacing() {
        const std::string folder = CFI_ask_temporary_directory() + "/job";
        EXPECT_EQ(CFI_create_directory(folder), 0);
        EXPECT_EQ(CFI_set_default_directory(folder), 0);
        m_session.emplace();
    }
    // The steps, and what comes after them. When the lines end, the console cancels whatever is open.
    std::string play(const std::string& steps, std::deque<Line> then = {}) {
        std::deque<Line> lines;
        std::istringstream text(steps);
        for (std::string line; std::getline(text, line);) lines.push_back(say(line));
        lines.insert(lines.end(), then.begin(), then.end());
        // This play hides the one of the base class, so the call needs the full name to reach it.
        return ConsoleSession::play(lines);
    }
    static std::string read(const std::string& file) {
        std::string text;
        EXPECT_EQ(CFI_read_file(file, &text), 0) << file;
        return text;
    }

private:
    std::optional<Session> m_session;
};

TEST_F(Replacing, WhateverWritesAFileAsksFirst) {
    // file is the name on the disk, which is not always what is typed: old becomes old.expr, and
    // counted becomes counted01 once images are counted. None of the steps answers the question
    // about replacing.
    const struct {
        const char *file, *steps;
    } writers[] = {
        {"old.expr", "menu Export Expressions\nset File Name old\npress OK"},
        {"old.prt", "menu Export Expressions\nset File Name old.prt\npress OK"},
        {"part.xml",
         "menu Units Manager\npress Export User Defined Units and Overrides From Part...\nset File Name "
         "part.xml\npress OK"},
        {"all.xml", "menu Units Manager\npress Export All System Units...\nset File Name all.xml\npress OK"},
        {"old.stp", "menu Save As\nset File Name old.stp\npress OK"},
        {"screen", "menu Image Comparison Tools\nset Option Save Image\nset Image File Name screen\npress Apply"},
        {"counted01",
         "menu Image Comparison Tools\nset Option Save Image\nset Image File Name counted\nset Enable Image Count "
         "on\npress Apply"},
        {"changes",
         "menu Sample Drawings\nmenu Compare Drawings\nset List Sheet 1\npress OK\ndouble-click Sheet 2\n"
         "set File Name changes\npress OK"},
        {"steps", "macro record steps"}};
    for (const auto& [file, steps] : writers) {
        SCOPED_TRACE(steps);
        // The same file serves three plays: without an answer and with No its content must stay,
        // with Yes it must go. Yes comes last because it changes the file.
        ASSERT_EQ(CFI_replace_file(file, "mine"), 0);
        EXPECT_THAT(play(steps), HasSubstr("Do you want to replace it?"));
        EXPECT_EQ(read(file), "mine") << "the user has gone";
        play(steps, {say("press No")});
        EXPECT_EQ(read(file), "mine");
        play(steps, {say("press Yes"), say("macro stop")});  // until then the former macro stays
        EXPECT_NE(read(file), "mine");
    }
}

TEST_F(Replacing, AnOpenPartIsNeverReplaced) {
    // The open part is bracket and has no file, so looking on the disk would not be enough to
    // refuse these names.
    for (const char* steps :
         {"menu Export Expressions\nset File Name bracket.prt\npress OK", "macro record bracket.prt",
          "menu Units Manager\npress Export All System Units...\nset File Name bracket.prt\npress OK"}) {
        EXPECT_THAT(play(steps), HasSubstr("A part named bracket is already open.")) << steps;
        EXPECT_NE(CFI_ask_file_exist("bracket.prt"), 0) << "also while it has no file yet";
    }
}

TEST_F(Replacing, ACommandThatNamesItsPictureReplacesIt) {
    ASSERT_EQ(CFI_replace_file("old.png", "old"), 0);
    ASSERT_EQ(CFI_replace_file("palette.png", "old"), 0);
    // None of these lines answers a question. Were one asked, it would be cancelled when the lines
    // end, and the old content would still be there.
    play("picture old.png 80x60\npalette History\nsnapshot palette.png");
    EXPECT_NE(read("old.png"), "old");
    EXPECT_NE(read("palette.png"), "old");
}

class ReplacingInAMacro : public Replacing {
protected:
    // Ends with a line break, so that the tests can put more lines behind it.
    const std::string steps = "menu Export Expressions\nset File Name out\npress OK\n";
    // Plays the macro from a known start: out.expr is either absent or holds "mine", so other
    // content afterwards shows that the macro wrote it. The lines in answer come from the console,
    // after the one that starts the macro.
    std::string play_where(bool is_in_the_way, std::deque<Line> answer = {}) {
        CFI_delete_file("out.expr");
        if (is_in_the_way) EXPECT_EQ(CFI_replace_file("out.expr", "mine"), 0);
        return play("macro play steps", std::move(answer));
    }
    const testing::Matcher<std::string> went_through =
        testing::AllOf(HasSubstr("No dialog is open."), Not(HasSubstr("halted")));  // to the last step, "show"
};

// Whether there is a file to be replaced differs from one time to the next.
TEST_F(ReplacingInAMacro, ARecordedAnswerHoldsWhereItIsNeeded) {
    // The file must be there while recording, or there would be no question for press Yes to
    // answer. When the macro is played without the file, that answer is not needed and must not
    // halt it.
    ASSERT_EQ(CFI_replace_file("out.expr", "mine"), 0);
    play("macro record steps\n" + steps + "press Yes\nshow\nmacro stop");
    for (const bool is_in_the_way : {true, false}) {
        EXPECT_THAT(play_where(is_in_the_way), went_through);
        EXPECT_NE(read("out.expr"), "mine");
    }
}

TEST_F(ReplacingInAMacro, WithoutAnAnswerWhoeverPlaysItIsAsked) {
    // No answer is recorded, so playing onto an existing file has to ask at the console. The first
    // play finds nobody there, the second gets its Yes by hand.
    play("macro record steps\n" + steps + "show\nmacro stop");
    EXPECT_THAT(play_where(true), HasSubstr("Do you want to replace it?"));
    EXPECT_EQ(read("out.expr"), "mine") << "nobody was there";
    EXPECT_THAT(play_where(true, {say("press Yes")}), went_through);
    EXPECT_NE(read("out.expr"), "mine");
}

TEST_F(ReplacingInAMacro, NothingGoesOnWhenTheUserQuitsInstead) {
    // Asks and drops the result, so the two plays differ by the answer alone: No lets the macro go
    // on to show, quit must keep it from getting there.
    const UI_verb verb{
        {.name = "deliver", .help = "", .run = [](auto&, auto&) { MT_may_write_file("Deliver", "out.expr"); }}};
    ASSERT_EQ(CFI_replace_file("steps", "@version 2\ndeliver\nshow\n"), 0);
    EXPECT_THAT(play_where(true, {say("press No")}), went_through);
    EXPECT_THAT(play_where(true, {say("quit")}), Not(HasSubstr("No dialog is open.")));
}

TEST_F(ReplacingInAMacro, WhoeverIsAskedMayRecordTheRest) {
    const std::string rest = "@open menu Part Navigator\n@ \"PartNavigator\" sort \"Type\" \"FALSE\" \"\"\n";
    ASSERT_EQ(CFI_replace_file("steps", "@version 2\n" + steps + rest), 0);
    // Recording starts while the played macro waits for its answer. The new macro therefore holds
    // the answer, marked with @replace, and the steps after it, but not the export before it.
    play_where(true, {say("macro record rest"), say("press Yes"), say("macro stop")});
    EXPECT_EQ(read("rest"), "@version 2\n@replace press Yes\n" + rest);
}

TEST_F(ReplacingInAMacro, PlainAnswersCountInMacrosWrittenByHand) {
    // These macros have no @version line, and a plain press right after the export counts as the
    // answer.
    for (const std::string answer : {"press Yes", "press Replace"}) {
        ASSERT_EQ(CFI_replace_file("steps", steps + answer + "\nshow\n"), 0);
        EXPECT_THAT(play_where(true), went_through) << answer;
        EXPECT_NE(read("out.expr"), "mine") << answer;
    }
}

TEST_F(ReplacingInAMacro, AboutFilesInOtherFoldersTheUserIsAskedOnce) {
    // Both lie beside the job folder, not in it. The macro's own @replace answers don't count for
    // them, so the console is asked, and its one answer has to do for both files.
    const std::string others[] = {CFI_ask_temporary_directory() + "/a", CFI_ask_temporary_directory() + "/b"};
    const UI_verb verb{{.name = "deliver", .help = "", .run = [&](auto&, auto&) {
                            for (const std::string& other : others)
                                if (MT_may_write_file("Deliver", other))
                                    EXPECT_EQ(CFI_replace_file(other, "delivered"), 0);
                        }}};
    ASSERT_EQ(CFI_replace_file("steps", "@version 2\ndeliver\n@replace press Yes\n@replace press Yes\nshow\n"), 0);
    for (const auto& [answer, outcome] : {std::pair{"press No", "mine"}, {"press Yes", "delivered"}}) {
        for (const std::string& other : others) ASSERT_EQ(CFI_replace_file(other, "mine"), 0);
        EXPECT_THAT(play("macro play steps", {say(answer)}), went_through);
        for (const std::string& other : others) EXPECT_EQ(read(other), outcome);
    }
}

TEST_F(ReplacingInAMacro, APictureInAnotherFolderIsReplacedOnlyWithTheUsersLeave) {
    const std::string other = CFI_ask_temporary_directory() + "/other.png";
    ASSERT_EQ(CFI_replace_file("steps", "picture here.png\npicture " + other + "\nshow\n"), 0);
    // here.png is in the job folder and is replaced without a question. No is said to other.png
    // alone, and the macro still goes on to show.
    for (const auto& [answer, stays] : {std::pair{"press No", true}, {"press Yes", false}}) {
        for (const std::string& file : {std::string("here.png"), other}) ASSERT_EQ(CFI_replace_file(file, "mine"), 0);
        EXPECT_THAT(play("macro play steps", {say(answer)}), went_through);
        EXPECT_NE(read("here.png"), "mine");
        EXPECT_EQ(read(other) == "mine", stays);
    }
}

TEST_F(ReplacingInAMacro, APartInAnotherFolderIsSavedOnlyWithTheUsersLeave) {
    const std::string other = CFI_ask_temporary_directory() + "/other.prt";
    play("menu Save As\nset File Name " + other + "\npress OK\nmenu Close");
    const std::string before = read(other);
    ASSERT_EQ(CFI_replace_file("steps", "menu Open\nset File Name " + other +
                                            "\npress OK\nmenu Datum Plane\npress OK\nmenu Save\nshow\n"),
              0);
    EXPECT_THAT(play("macro play steps", {say("press No")}), HasSubstr("You did not want the macro to replace"));
    EXPECT_EQ(read(other), before);
    // The refused play got as far as the save, so its earlier steps are taken back before the
    // macro is played again.
    play("undo\nundo");
    EXPECT_THAT(play("macro play steps", {say("press Yes")}), went_through);
    EXPECT_NE(read(other), before);
}

TEST_F(ReplacingInAMacro, AYesToTheNextQuestionReplacesNothing) {
    // Asks two questions when out.expr exists, but only the second when it doesn't.
    const UI_verb verb{{.name = "deliver", .help = "", .run = [](auto&, auto&) {
                            if (!MT_may_write_file("Deliver", "out.expr")) return;
                            EXPECT_EQ(CFI_replace_file("out.expr", "delivered"), 0);
                            mtWarningDialog("Deliver", {"Do you want to tell everyone?"}, MT_yes_or_no());
                        }}};
    // No file is there yet, so the recorded Yes belongs to the second question. Played onto a
    // file, the macro meets the first question, and this Yes must not count for it, as it doesn't
    // carry @replace.
    play("macro record steps\ndeliver\npress Yes\nmacro stop");
    EXPECT_EQ(read("out.expr"), "delivered");
    play_where(true);
    EXPECT_EQ(read("out.expr"), "mine");
}

}  // namespace
