// The external viewer, against one that answers from a script.
#include "corebase/machine.h"
#include "qdutilsint/help/help_display.h"
#include "tests/help/desktop.h"
#include "widgetry/windows/dde.h"

using namespace testing;

namespace {
// Fixture and viewer in one: the help code talks to this object through DDE_port. What it sends is
// collected in calls, and what it hears comes from replies.
class HelpViewer : public Test, public DDE_port {
protected:
    HelpViewer() {
        DDE_set_port(this);
        ENV_set_variable("QDII_CSHELP", "viewer");
    }
    // The port points to this object, so it has to be taken back before the object is gone.
    ~HelpViewer() override { DDE_set_port(nullptr); }

    // The texts are taken by value because the function wants writable characters.
    static int show(std::string map, std::string location, int mode = HELP_context_mode) {
        return HELP_kq_disp_context(map.data(), location.data(), mode);
    }
    // Empties the record too, so that the next check sees only what came after this one.
    std::vector<std::string> take() { return std::exchange(calls, {}); }

    long long StartProgram(const std::string& path) override {
        calls.push_back("start " + path);
        // This number identifies the process and comes back in "kill 77".
        return 77;
    }
    void Terminate(long long process) override { calls.push_back("kill " + std::to_string(process)); }
    bool Initialize(std::function<void(unsigned)> callback) override {
        hear = callback;
        return initializes;
    }
    bool Connect(const char*, const char*) override { return connects; }
    bool Execute(const std::string& command, Time) override {
        // A viewer that has exited reports the disconnection and refuses one command, which isn't
        // recorded. The flag is cleared on the way, so the one started next works again.
        if (std::exchange(exited, false)) {
            hear(DDE_disconnected);
            return false;
        }
        calls.push_back(command);
        // The answer is chosen by how the command begins and is copied, so it serves for repeated
        // commands too.
        for (const auto& [beginning, pieces] : replies)
            if (command.starts_with(beginning)) coming = pieces;
        return true;
    }
    std::optional<std::string> Request(const char*, Time) override {
        // Commands without a scripted answer succeed.
        if (coming.empty()) return " OK";
        const std::string piece = coming.front();
        coming.pop_front();
        return piece;
    }

    std::vector<std::string> calls;
    std::map<std::string, std::deque<std::string>> replies{{"open map pathname", {"OK map=7"}}};
    std::deque<std::string> coming;
    std::function<void(unsigned)> hear;
    bool initializes = true, connects = true, exited = false;
};
}  // namespace

TEST_F(HelpViewer, IsStartedOnceAndSwitchesMaps) {
    // The entry for "hole" names no map and falls back on this one. The entry for "slot" names map
    // b, and the rest of its line is the location.
    ENV_set_variable("QDII_QDHELP_MAP", "a");
    HELP_load_map_file(write_file("v.map", "hole = WORLDVIEW holes\nslot = worldview b two slots").c_str());
    EXPECT_EQ(display_context("hole"), HELP_ok);
    EXPECT_THAT(take(), ElementsAre("start viewer", "advise event=\"exitwv\" enable=true", "open map pathname=\"a\"\n",
                                    "getprops windows zoom\n", "open map=7 locator=\"holes\"\n"));
    // The answer arrives in two pieces, cut just before the number, and has to be joined to give
    // window 3. The running viewer is first sent an empty line instead of being started again.
    replies["getprops"] = {"list window=", "3 OK"};
    EXPECT_EQ(display_context("hole"), HELP_ok);
    EXPECT_THAT(take(), ElementsAre("\n", _, "open map=7 window=3 locator=\"holes\"\n"));

    // The window comes with an error, so it isn't used, but the display still succeeds. The old
    // map is closed before b is opened.
    replies["getprops"] = {"OK window=3 error=10031"};
    EXPECT_EQ(display_context("slot"), HELP_ok);
    EXPECT_THAT(take(), ElementsAre("\n", "close map=7\n", "open map pathname=\"b\"\n", _,
                                    "open map=7 locator=\"two slots\"\n"));

    exited = true;
    EXPECT_EQ(display_context("slot"), HELP_ok);
    EXPECT_EQ(take().front(), "start viewer");
}

TEST_F(HelpViewer, IsKilledWhenItFailsAndStartedAgain) {
    // The OK in an event line doesn't end the answer; the error in the next piece does count. The
    // viewer is asked about the error before it is killed.
    replies["open map=7"] = {"event exitwv OK\n", "OK error=42"};
    EXPECT_EQ(show("a", "here"), HELP_no_location);
    EXPECT_THAT(take(), ElementsAre(_, _, _, _, _, "error\n", "kill 77"));

    // An answer this long without an OK is given up. The next piece would have been " OK", so the
    // failure comes from the length.
    replies["open map=7"] = {std::string(4000, 'x')};
    EXPECT_EQ(show("a", "here"), HELP_no_location);
    EXPECT_THAT(take(), ElementsAre("start viewer", _, _, _, _, "kill 77"));

    // Here the event and the real OK share one piece, and the OK on the second line has to be
    // found.
    replies["open map=7"] = {"event exitwv\nOK"};
    EXPECT_EQ(show("a", "here"), HELP_ok);
    replies["open map pathname"] = {"OK error=1"};
    EXPECT_EQ(show("b", "here"), HELP_no_viewer);
    EXPECT_EQ(calls.back(), "kill 77");
}

TEST_F(HelpViewer, LeavesNoProcessBehindWhenItCannotTalk) {
    EXPECT_EQ(show("a", "here", HELP_online_mode), HELP_no_viewer);
    EXPECT_THAT(calls, IsEmpty());
    // The flags stay false, so in the second round both steps fail. Either way the process that
    // was started has to be killed.
    for (bool* works : {&connects, &initializes}) {
        *works = false;
        EXPECT_EQ(show("a", "here"), HELP_no_viewer);
        EXPECT_THAT(take(), ElementsAre("start viewer", "kill 77"));
    }
}

TEST_F(HelpViewer, TextsCannotBecomeCommands) {
    // A quote would end the quoted name and a line break the command, so both texts are refused
    // before a viewer is even started.
    EXPECT_EQ(show("a\" x=\"", "here"), HELP_no_viewer);
    EXPECT_EQ(show("a", "here\nexit"), HELP_no_location);
    EXPECT_THAT(calls, IsEmpty());
    EXPECT_EQ(show("a", std::string(1024, 'x')), HELP_no_location);
    EXPECT_THAT(calls, Not(Contains(HasSubstr("locator"))));
}

TEST_F(HelpViewer, AppendsToItsLog) {
    SYS_pretend_machine({{.user = "ann", .process = 12}});
    ENV_set_variable("QDII_saveHelpLog", "1");
    const std::string command = "open log pathname=\"" + CFI_ask_temporary_directory() + "\\ann12_help.log\" ";
    show("a", "here");
    EXPECT_THAT(take(), Contains(command + "\n"));
    // The log now exists, so it must be appended to. The viewer has to exit first, because the
    // command is sent again when a new one starts.
    write_file("ann12_help.log");
    exited = true;
    show("a", "here");
    EXPECT_THAT(take(), Contains(command + "append\n"));
}
