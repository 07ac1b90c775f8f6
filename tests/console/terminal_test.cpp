// The program itself, in a terminal.
#include <gmock/gmock.h>
#include <poll.h>
#include <pty.h>
#include <sys/wait.h>
#include <termios.h>

#include <csignal>
#include <filesystem>
#include <utility>

namespace {

class Terminal : public testing::Test {
protected:
    explicit Terminal(const std::string& redirection = "") {
        const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../application/orvane";
        setenv("TERM", "vt100", 1);
        winsize size{.ws_row = 50, .ws_col = 120, .ws_xpixel = 0, .ws_ypixel = 0};
        // forkpty gives 0 in the child, which has the new terminal as its input and output; the
        // parent keeps the other end.
        process = forkpty(&terminal, nullptr, nullptr, &size);
        if (process) return;
        std::filesystem::current_path(std::filesystem::temp_directory_path());            // for the part files
        for (const int number : {SIGINT, SIGHUP, SIGTERM}) std::signal(number, SIG_DFL);  // whoever runs the tests
        if (redirection.empty()) _exit(execl(program.c_str(), "orvane", nullptr));
        // The path goes in as $0 and not as part of the command text, so the shell doesn't split
        // or expand it.
        _exit(execl("/bin/sh", "sh", "-c", ("\"$0\" " + redirection).c_str(), program.c_str(), nullptr));
    }
    ~Terminal() override {
        // process is 0 once its end was waited for and -1 when forkpty failed. With either number
        // kill would reach many processes instead of one.
        if (process > 0 && kill(process, SIGKILL) == 0) wait_for_end();
        close(terminal);
    }

    // Reads on until the text has come; false when it doesn't.
    bool sees(const std::string& text) {
        constexpr int patience_in_ms = 60'000;
        // Goes byte by byte, so that nothing after the text is taken away from the next call. The
        // minute counts for each byte. On failure unread keeps what did come, and the tests print
        // it.
        while (unread.find(text) == unread.npos) {
            pollfd watched{terminal, POLLIN, 0};
            char letter;
            if (poll(&watched, 1, patience_in_ms) != 1 || read(terminal, &letter, 1) != 1) return false;
            unread += letter;
        }
        unread.clear();
        return true;
    }
    bool types(const std::string& keys, const std::string& answer) {
        return write(terminal, keys.data(), keys.size()) > 0 && sees(answer);
    }
    // The keys are meant for the editor, which has the terminal once it prompts.
    bool says(const std::string& keys, const std::string& answer) { return sees("> ") && types(keys, answer); }
    int wait_for_end() {
        int status = 0;
        waitpid(std::exchange(process, 0), &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    int terminal = -1;
    pid_t process;
    std::string unread;
};

TEST_F(Terminal, EditsRemembersCompletesAndOutlivesCtrlC) {
    const std::string up = "\x1b[A", left = "\x1b[D", erase = "\x7f", ctrl_c = "\x03", ctrl_d = "\x04";
    ASSERT_TRUE(says("pick hole(4\t\n", "Picked Hole(4).")) << unread;
    // Up brings back the completed line, left steps over the closing parenthesis, erase removes
    // the 4 and the 5 takes its place.
    ASSERT_TRUE(says(up + left + erase + "5\n", "Picked Hole(5).")) << unread;
    ASSERT_TRUE(says("menu edit param\t\n", "<Cancel>\r\n")) << unread;
    ASSERT_TRUE(says("press OK", "press OK")) << unread;
    // With text on the line, Ctrl-C drops the text and keeps the dialog. On an empty line, as
    // below, it closes the dialog.
    ASSERT_TRUE(types(ctrl_c, "^C\r\nEdit Parameters")) << unread;
    // ß is two bytes in UTF-8, and a single erase must take both.
    ASSERT_TRUE(says("set Name Größe" + left + erase + "\n", "Name: Gröe")) << unread;
    ASSERT_TRUE(says(ctrl_c, "Closed Edit Parameters.")) << unread;
    ASSERT_TRUE(says(ctrl_d, "\n")) << unread;
    EXPECT_EQ(wait_for_end(), 0);
}

TEST_F(Terminal, AsksBeforeItQuitsWithUnsavedChanges) {
    const auto file = std::filesystem::temp_directory_path() / "bracket.prt";
    ASSERT_TRUE(says("delete Point(8)\n", "Deleted")) << unread;
    ASSERT_TRUE(says("quit\n", "bracket has changes that are not saved.")) << unread;
    ASSERT_TRUE(sees("\nQuit") && says("press Cancel\n", "Closed Quit.")) << unread;
    EXPECT_FALSE(exists(file));
    ASSERT_TRUE(says("quit\n", "\nQuit> ") && types("press Save\n", "\n")) << unread;
    EXPECT_EQ(wait_for_end(), 0);
    EXPECT_TRUE(exists(file));
}

class Logged : public Terminal {
protected:
    // Output goes into a pipe while the keys still come from a terminal. The test uses types and
    // not says, so it doesn't wait for a prompt.
    Logged() : Terminal("| tee day.log") {}
};

TEST_F(Logged, AsksAsWellBeforeItQuits) {
    const std::string ctrl_d = "\x04";
    ASSERT_TRUE(sees("Orvane.")) << unread;
    ASSERT_TRUE(types("delete Point(8)\n", "Deleted")) << unread;
    ASSERT_TRUE(types(ctrl_d, "bracket has changes that are not saved.")) << unread;
    ASSERT_TRUE(types("press Cancel\n", "Closed Quit.")) << unread;
    ASSERT_TRUE(types("quit\n", "bracket has changes that are not saved.")) << unread;
    ASSERT_TRUE(types("press Save\n", "\n")) << unread;
    // The shell gives the status of tee, the last command in the pipe, and not that of the
    // program.
    EXPECT_EQ(wait_for_end(), 0);
    EXPECT_TRUE(exists(std::filesystem::temp_directory_path() / "bracket.prt"));
}

TEST_F(Terminal, GoesOnAfterItWasStopped) {
    ASSERT_TRUE(sees("> ")) << unread;
    kill(process, SIGSTOP);
    termios modes;
    tcgetattr(terminal, &modes);
    modes.c_lflag |= ICANON | ECHO;  // as a shell sets it for itself
    tcsetattr(terminal, TCSANOW, &modes);
    kill(process, SIGCONT);
    // The tab completes only if the program has set its own modes again; in line mode it would not
    // arrive as a key of its own.
    ASSERT_TRUE(says("pick hole(4\t\n", "Picked Hole(4).")) << unread;
}

class Ending : public Terminal, public testing::WithParamInterface<int> {};

TEST_P(Ending, KeepsTheSettingsAndGivesTheTerminalBack) {
    ASSERT_TRUE(says("menu Dependencies\n", "(empty)")) << unread;
    ASSERT_TRUE(says("menu Measure Distance\n", "<Cancel>\r\nMeasure Distance> ")) << unread;
    kill(process, GetParam());
    // 128 plus the signal, 143 for SIGTERM and 129 for SIGHUP, needs a program that catches the
    // signal and exits by itself. Had the signal killed it, wait_for_end would give -1.
    EXPECT_EQ(wait_for_end(), 128 + GetParam());
    termios modes;
    tcgetattr(terminal, &modes);
    EXPECT_TRUE(modes.c_lflag & ICANON);
    // XDG_CONFIG_HOME has to be set for this test, as no path can be made from null.
    EXPECT_FALSE(std::filesystem::is_empty(std::filesystem::path(getenv("XDG_CONFIG_HOME")) / "orvane"));
}
INSTANTIATE_TEST_SUITE_P(Terminal, Ending, testing::Values(SIGTERM, SIGHUP));

}  // namespace
