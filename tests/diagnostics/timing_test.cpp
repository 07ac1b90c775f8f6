// The report of each event that took more than a second.
#include "qdutilsint/diagnostics/DebugUI_CommMonitorTimingDataHandler.h"

#include <gmock/gmock.h>

#include "corebase/clock.h"
#include "corebase/cpu_time.h"
#include "corebase/database.h"
#include "corebase/error.h"
#include "tests/support/script.h"
#include "toolshelf/listwin.h"
#include "vaultservice/vault.h"

using testing::Contains;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// These three settings are read by the verb below when it runs, so a test changes them before it
// calls report_of.
double lasts = 0;  // the next step, in seconds
bool waits_in_dialog = false;
std::function<void()> works_on_vault = [] { VAULT_read("@DB/1/A"); };

// Spins until the processor clock, not the wall clock, has moved by a millisecond; sleeping would
// use no processor time and wouldn't count.
void compute() {  // enough to count as work
    constexpr double seconds = 0.001;
    for (const double start = CLOCK_ask_cpu_seconds(); CLOCK_ask_cpu_seconds() < start + seconds;) {}
}

// The event under test: an optional dialog, some computing, one call to the vault, and then a jump
// of the clock in place of a real wait.
const UI_verb work{{.name = "toil", .help = "Takes its time.", .run = [](auto&, auto&) {
                        if (waits_in_dialog) {
                            const UI_script user{{"Wait",
                                                  {[] { CLOCK_advance(100); },  // the user thinks it over
                                                   "press OK"}}};
                            mtDialogExtended("", "Wait", {});
                        }
                        compute();  // the timing has begun anew behind a dialog
                        works_on_vault();
                        CLOCK_advance(lasts);
                    }}};

class Timing : public testing::Test {
protected:
    // Runs one event of the given length and returns its report. The list window is emptied first,
    // so an empty result means that this event was not reported.
    static std::vector<std::string> report_of(double seconds) {
        LISTWIN_clear();
        lasts = seconds;
        UI_do("toil");
        return LISTWIN_ask_lines();
    }
    // Both kinds of report are switched on before the callbacks are added, so the verb is timed
    // from its first run.
    void SetUp() override {
        monitor->SetTimingVariables(1, 1);
        monitor->InitTimingAndAddEventCallbacks();
    }
    void TearDown() override { monitor->TerminateTimingAndRemoveEventCallbacks(true); }
    QDS::DebugUI::CommMonitorTimingDataHandler* const monitor =
        QDS::DebugUI::CommMonitorTimingDataHandler::GetInstance();
};

// An event of 0 s stays below the limit of one second and one of 1.5 s exceeds it. The patterns
// leave the later digits open, as real computing adds a little to the 1.5 s.
TEST_F(Timing, ReportsOnlyLongEventsAndWhatIsAskedFor) {
    EXPECT_THAT(report_of(0), IsEmpty());
    const std::vector<std::string> both = report_of(1.5);
    EXPECT_THAT(both, Contains(" Client Server Calls (1)"));
    EXPECT_THAT(both, Contains(" SOA Calls:          1"));
    EXPECT_THAT(both, Contains(ContainsRegex("^ Times for last event > 1s .0\\..c/1\\..r.$")));
    EXPECT_THAT(both, Contains(ContainsRegex("^ Rest of Orvane Real {10}1\\... \t. (99|100)\\... Percent.$")));
    // With the first variable at 0 the processor totals disappear; with both at 0 nothing is
    // reported.
    monitor->SetTimingVariables(0, 1);
    EXPECT_THAT(report_of(1.5), Not(Contains(HasSubstr("TOTAL CPU"))));
    monitor->SetTimingVariables(0, 0);
    EXPECT_THAT(report_of(1.5), IsEmpty());
    // Both reports are switched on again, so that the silence that follows can come only from the
    // removed callbacks.
    monitor->SetTimingVariables(1, 1);
    monitor->TerminateTimingAndRemoveEventCallbacks(false);
    EXPECT_THAT(report_of(1.5), IsEmpty());
}

// The dialog takes 100 s of the clock. Were they counted, even the event of 0 s would be reported,
// and the longer one would show 101 s instead of 1.
TEST_F(Timing, WaitingForTheUserNeverCounts) {
    waits_in_dialog = true;
    EXPECT_THAT(report_of(0), IsEmpty());
    EXPECT_THAT(report_of(1.5), Contains(ContainsRegex("Times for last event > 1s .0\\..c/1\\..r")));
}

TEST_F(Timing, VaultsDatabaseCountsToo) {
    const std::string path = std::filesystem::temp_directory_path() / "site.vault", part = "@DB/1/A";
    // Shortens the wait for a locked database; the wait shows up again in the SQL time at the end.
    DB_patience = 50;
    VAULT_open(path);
    // The part has to be there before the timed read, which is expected to return one row.
    ASSERT_EQ(VAULT_write(part, "bytes", nullptr), VAULT_answer::done);
    const std::vector<std::string> read = report_of(1.5);
    EXPECT_THAT(read, Contains(" SQL Calls:                      1"));
    EXPECT_THAT(read, Contains(" Number of Rows Returned:        1"));
    EXPECT_THAT(read, Contains(" Number of Errors:               0"));

    // A second session holds a change open on the same file, so the vault's write has to wait and
    // then fails. ERROR_contain keeps that failure from ending the verb, and the event still gets
    // its report.
    DB_file other_session(path, DB_read_write);
    const DB_change change(other_session);
    works_on_vault = [&] { ERROR_contain([&] { VAULT_write(part, "more", nullptr); }); };
    const std::vector<std::string> refused = report_of(1.5);
    EXPECT_THAT(refused, Contains(" SQL Calls:                      1"));
    EXPECT_THAT(refused, Contains(" Number of Errors:               1"));
    // Accepts 0.05 s and more, so a write refused at once would not pass.
    EXPECT_THAT(refused, Contains(ContainsRegex("^ SQL Real +0\\.(0[5-9]|[1-9]).* Percent.$"))) << "it has waited";
}

}  // namespace
