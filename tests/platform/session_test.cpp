// What belongs to a session: its environment, debug flags and end.
#include <gmock/gmock.h>

#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "corebase/rdebug_trace.h"
#include "corebase/sys.h"

using testing::Contains, testing::ElementsAre, testing::IsEmpty;

TEST(Environment, ExpandsNames) {
    ENV_set_variable("QDII_HELP", "/help");
    ENV_set_variable("QDII_TOPIC", "${QDII_HELP}");
    ENV_set_variable("QDII_MISSING", nullptr);
    const std::pair<const char*, std::optional<std::string>> cases[] = {
        {"${QDII_HELP}/a/${QDII_TOPIC}", "/help/a/${QDII_HELP}"},
        {"a ${QDII_HELP", "a ${QDII_HELP"},
        {"$QDII_HELP}", "$QDII_HELP}"},
        {"", ""},
        {"${QDII_HELP}${QDII_MISSING}", std::nullopt},
        {"${}", std::nullopt}};
    for (const auto& [name, expanded] : cases) EXPECT_EQ(ENV_expand_name(name), expanded) << name;
}

TEST(Environment, KnowsWhatIsSwitchedOn) {
    const QDS::System::EnvironmentVariable variable("QDII_HELP_DEBUG");
    EXPECT_FALSE(variable.IsSet() || variable.IsEnabled() || variable.HasValue(""));
    for (const char* on : {"1", "yes", "TRUE", "on"}) {
        ENV_set_variable("QDII_HELP_DEBUG", on);
        EXPECT_TRUE(variable.IsEnabled()) << on;
    }
    for (const char* off : {"", "0", "No", "false", "OFF"}) {
        ENV_set_variable("QDII_HELP_DEBUG", off);
        EXPECT_TRUE(variable.IsSet() && !variable.IsEnabled()) << off;
    }
    EXPECT_TRUE(variable.HasValueNoCase("off") && !variable.HasValue("off"));
}

TEST(DebugFlags, CountOnlyWhileDebuggingIsOn) {
    RDEBUG_register_token("help_context"), RDEBUG_set_flag("DBW", 2);
    EXPECT_EQ(RDEBUG_ask_flag("help_context"), 0);
    EXPECT_EQ(RDEBUG_ask_flag("DBW"), 0);
    RDEBUG_set_enabled(true);
    EXPECT_EQ(RDEBUG_ask_flag("help_context"), 1);
    EXPECT_EQ(RDEBUG_ask_flag("help_context", 0), 0);
    EXPECT_EQ(RDEBUG_ask_flag("DBW"), 2);
}

TEST(DebugFlags, AreListedWithTheirCategoriesBeforeAnyoneAsks) {
    const RDEBUG_token pipes{"PIPES", "Plumbing"}, taps{"TAPS", "Plumbing", 1};
    EXPECT_THAT(RDEBUG_get_list(0), Contains("PIPES"));
    EXPECT_THAT(RDEBUG_get_list(1), Contains("TAPS"));
    EXPECT_FALSE(taps.is_on()) << "until debugging is switched on";
    RDEBUG_set_enabled(true);
    EXPECT_TRUE(taps.is_on());
    EXPECT_EQ(RDEBUG_get_category_state("Plumbing"), 0);
    RDEBUG_enable_category("Plumbing", true);
    EXPECT_TRUE(pipes.is_on());
    EXPECT_EQ(RDEBUG_get_category_state("Plumbing"), 1);
    RDEBUG_set_flag("TAPS", 0);
    EXPECT_FALSE(taps.is_on());
}

TEST(DebugFlags, TraceRoutinesWithinEachOther) {
    const auto run = [](bool on) {
        const std::size_t before = ERROR_ask_log().size();
        {
            DEBUG_routine outer(on, "outer", "part %d", 7);
            const DEBUG_routine inner(on, "inner");
            inner.print_message("none found");
            outer.print_returning("nothing");
        }
        return std::vector(ERROR_ask_log().begin() + before, ERROR_ask_log().end());
    };
    EXPECT_THAT(run(true),
                ElementsAre("outer: part 7", "  inner", "    none found", "  outer: nothing", "inner: default exit"));
    EXPECT_THAT(run(false), IsEmpty());
}

TEST(SessionEnd, RunsEveryTerminationFunctionOnce) {
    std::string order;
    SYS_register_termination_fn([&] { order += "first"; });
    SYS_register_termination_fn([&] { order += "second ", SYS_register_termination_fn([&] { order += "late "; }); });
    SYS_register_termination_fn([] { ERROR_internal("test", 1, "lost"); });
    SYS_run_termination_fns();
    SYS_run_termination_fns();
    EXPECT_EQ(order, "second late first");
}

TEST(SessionFolders, AreMadeOnlyWhenAsked) {
    using namespace QDS::System;
    EXPECT_EQ(GetOrvaneUserProfileFolder(false), "");
    const std::string cache = GetOrvaneApplicationSubfolder(".qdpalclipboardcache");
    EXPECT_EQ(cache, GetOrvaneUserProfileFolder(false) + "/.qdpalclipboardcache");
    ENV_set_variable("XDG_CONFIG_HOME", "/proc/none");
    EXPECT_EQ(GetOrvaneUserProfileFolder(true), "");
}
