// Each automation call of a command fails in turn. The command then leaves the part as it was and says so; or the call
// only tidied up, and the command does all its work.
#include <gmock/gmock.h>

#include <deque>
#include <utility>

#include "application/start.h"
#include "corebase/cfi.h"
#include "scriptrec/jam.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

namespace {

using Lines = std::vector<std::string>;

// Set to 3, it lets two calls through at 2 and 1 and fails the third at 0. Later calls take it
// below zero and pass, so a run has one failure at most.
int calls_to_go = 0;
std::string failed_call;

int fail_in_turn(const std::string& operation) {
    constexpr int some_error = 7;
    if (--calls_to_go != 0) return 0;
    failed_call = operation;
    return some_error;
}

// Follows the lines until something unforeseen comes up, and then cancels whatever waits.
class WaryUser final : UI_source {
public:
    explicit WaryUser(const Lines& lines) : m_lines(lines.begin(), lines.end()) {
        UI_user = this;
        UI_APP_event_loop();
        UI_user = nullptr;
    }
    bool was_told() const { return m_told; }

private:
    bool step() override {
        const UI_dialogs dialogs = MT_dialogs_in_reach();
        const bool waits = !dialogs.empty() && dialogs.front()->modal;
        // A modal dialog still open after a failure, with no lines left, counts as telling the
        // user. Cancel then closes one dialog per step.
        if (waits && !failed_call.empty() && (m_told || m_lines.empty())) {
            m_told = true;
            MT_press_button(dialogs.front().get(), MT_CANCEL_BUTTON);
            EVT_finish_event();
            return true;
        }
        if (m_told || m_lines.empty()) return false;
        // The line is copied and taken off before it runs, so a step entered while UI_do is still
        // at work goes on with the next one.
        const std::string line = m_lines.front();
        m_lines.pop_front();
        try {
            UI_do(line);
        } catch (const UI_refused& refused) {
            EXPECT_NE(failed_call, "") << refused.what();
            m_told = true;
        }
        return true;
    }

    std::deque<std::string> m_lines;
    bool m_told = false;
};

struct Story {
    const char* name;
    // `before` runs once, so what it sets up, such as the copied body for Paste, must last through
    // all the turns.
    Lines before, command;
};

void PrintTo(const Story& story, std::ostream* out) { *out << story.name; }

class EveryCallFailing : public testing::TestWithParam<Story> {
protected:
    static std::string objects() {
        UI_do("unpick");
        UI_take_answers();
        UI_do("objects");
        return UI_take_answers();
    }
    // Members are initialised in this order, so the session starts with the temporary directory
    // already set.
    const int entered = CFI_set_default_directory(CFI_ask_temporary_directory());
    const Session session;
};

TEST_P(EveryCallFailing, LeavesThePartAsItWasAndSaysSo) {
    WaryUser{GetParam().before};
    const std::string before = objects();
    WaryUser{GetParam().command};
    const std::string after = objects();
    ASSERT_NE(after, before);
    UI_do("undo");
    JAM_veto = fail_in_turn;
    int turn = 0;
    // Fails call 1, then call 2 and so on, until a run ends without a failure. A command with four
    // calls takes five turns, and the fifth must give `after`.
    for (std::string call = "the first"; !call.empty();) {
        calls_to_go = ++turn;
        const bool was_told = WaryUser(GetParam().command).was_told();
        // A command with fewer calls than `turn` leaves the count above zero, and objects() or the
        // undo could then meet the failure.
        calls_to_go = 0;
        call = std::exchange(failed_call, {});
        const std::string now = objects();
        // Work that was done is taken back, since the next turn has to start from `before` again.
        if (now == after) UI_do("undo");
        EXPECT_TRUE(now == after || (now == before && was_told)) << call << (was_told ? "\n" : ", unsaid\n") << now;
    }
    EXPECT_GT(turn, 1);
}

const Story stories[] = {
    {"Hole", {}, {"menu Hole", "pick Extrude(3) top at 40,10,12", "press OK"}},
    {"Cut", {}, {"pick Datum Axis(7)", "menu Cut"}},
    {"Paste", {"pick Extrude(3) body", "menu Copy"}, {"menu Paste"}},
    {"Import",
     {"menu Save"},
     {"menu Import Part", "press OK", "set File Name bracket", "press OK", "press OK", "press Cancel"}},
    {"Rename", {"menu Part Navigator"}, {"rename Hole(4) to Bore"}},
    {"Reorder", {"menu Part Navigator"}, {"drop Datum Axis(7) on Point(8)"}},
    {"Suppress", {"menu Part Navigator"}, {"popup Point(8) Suppress"}},
};
INSTANTIATE_TEST_SUITE_P(Commands, EveryCallFailing, testing::ValuesIn(stories));

}  // namespace
