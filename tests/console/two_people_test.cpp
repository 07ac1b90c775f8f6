// Parts that somebody else saves while they are open here.
#include <sstream>

#include "application/start.h"
#include "corebase/cfi.h"
#include "tests/console/console_session.h"

using testing::HasSubstr, testing::Not;

namespace {

// Runs a console session in which the skeleton that is open differs from the one on disk, and
// checks when the user is told. The constructor leaves skeleton at width 20 in memory and 10 on
// disk, with plate following it and displayed, and each test starts from there. play hands back
// the text of its steps, in which the tests look for the news or for a width.
class TwoPeople : public ConsoleSession {
protected:
    // A plate as wide as the skeleton says, which the other one has made 10 wide again.
    TwoPeople() {
        const std::string folder = CFI_ask_temporary_directory() + "/job";
        EXPECT_EQ(CFI_create_directory(folder), 0);
        EXPECT_EQ(CFI_set_default_directory(folder), 0);
        // The session begins only once the job folder is the default directory, since bare names
        // such as skeleton.prt are read and replaced there below.
        m_session.emplace();
        make("skeleton", "10");
        std::string others;
        // These bytes hold width 10. Putting them back once the plate is saved leaves the open 20
        // beside a file with 10, as a save by somebody else would.
        EXPECT_EQ(CFI_read_file("skeleton.prt", &others), 0);
        set("20");
        play("menu Save");
        make("plate", "\"skeleton\"::width");
        EXPECT_EQ(CFI_replace_file("skeleton.prt", others), 0);
    }
    // Splits the steps at line breaks, one console line each. It hides the play of the base class,
    // which therefore has to be called with its class name.
    std::string play(const std::string& steps) {
        std::deque<Line> lines;
        std::istringstream text(steps);
        for (std::string line; std::getline(text, line);) lines.push_back(say(line));
        return ConsoleSession::play(lines);
    }
    void make(const std::string& part, const std::string& width) {
        play("menu New\nset Name " + part + "\npress OK\nmenu Expressions\nset Name width\nset Formula " + width +
             "\npress Accept\npress OK\nmenu Save");
    }
    void set(const std::string& width) {
        play("menu Edit Expression\nset Expressions width\npress OK\nset width " + width + "\npress OK");
    }

    const std::string open = "menu Open\nset File Name skeleton\npress OK\n";
    const std::string show = "menu Displayed Part\nset Part name plate\npress OK\nobjects";

private:
    std::optional<Session> m_session;
};

TEST_F(TwoPeople, OneReadsWhereTheOtherHasSavedWhatHisFormulasFollow) {
    const auto news = HasSubstr("On disk, skeleton has changed since you opened it. plate shows the former state.");
    EXPECT_THAT(play("menu Check Requirements"), news);
    play("menu Solid Wizard\npress Next\npress Next\npress Finish");
    EXPECT_THAT(play("menu Save As\nset File Type STEP AP214\nset File Name plate\npress OK"), news);
    EXPECT_THAT(play("menu Expressions\npopup Value Export to Spreadsheet\npress OK"), news);
    EXPECT_THAT(play("menu Export Expressions\nset File Name sizes\npress OK"), news);
    EXPECT_THAT(play("menu Confirm Upon Apply\npress Interference\npress Cancel"), news);
    EXPECT_THAT(play("menu Link Report\npress OK"), news);
    EXPECT_THAT(play("menu Measure Distance"), news);
    // Measuring tells it once, while the commands above tell it although Check Requirements has
    // already done so.
    EXPECT_THAT(play("menu Measure Distance"), Not(news)) << "the user knows";
    // The 20 was saved and not changed since, so opening the skeleton again needs no answer, and
    // the plate follows to 10.
    EXPECT_THAT(play(open + show), HasSubstr("(10 mm)"));
    EXPECT_THAT(play("menu Check Requirements"), Not(HasSubstr("On disk")));
    EXPECT_EQ(CFI_delete_file("skeleton.prt"), 0);
    make("lid", "\"plate\"::width");
    EXPECT_THAT(play("menu Check Requirements"), HasSubstr("On disk, skeleton is gone")) << "by way of the plate";
}

TEST_F(TwoPeople, OneIsToldWithTheFirstPictureOfTheFormerState) {
    const auto news = HasSubstr("On disk, skeleton has changed");
    EXPECT_THAT(play("picture plate.png"), news);
    EXPECT_THAT(play("picture plate.png"), Not(news));
}

TEST_F(TwoPeople, OneIsToldOfWhatAFileOfExpressionsHas) {
    make("lid", "5");
    const auto write = [&](const std::string& scope) {
        return play("menu Export Expressions\nset Export Options " + scope + "\nset File Name " + scope + "\npress OK");
    };
    EXPECT_THAT(write("All Parts"), HasSubstr("skeleton has changed since you opened it. skeleton shows the former"));
    EXPECT_THAT(write("Work Part"), Not(HasSubstr("On disk"))) << "the lid doesn't follow it";
}

TEST_F(TwoPeople, OnePlacesWhatTheOtherHasSaved) {
    play("menu Add Component\nset Part name skeleton\npress OK");
    EXPECT_THAT(play(show), HasSubstr("(10 mm)"));
    EXPECT_THAT(play("menu Check Requirements"), Not(HasSubstr("On disk")));
}

TEST_F(TwoPeople, OneChoosesBetweenHisChangesAndTheOthers) {
    play("menu Displayed Part\nset Part name skeleton\npress OK");
    set("30");
    // The unsaved 30 makes opening ask first: No keeps 30 in memory, Yes takes the 10 from disk
    // and leaves nothing of the skeleton to save.
    EXPECT_THAT(play(open + "press No\n" + show), HasSubstr("(30 mm)"));
    EXPECT_THAT(play(open + "press Yes\n" + show), HasSubstr("(10 mm)"));
    EXPECT_THAT(play("menu Save All"), Not(HasSubstr("skeleton")));
}

}  // namespace
