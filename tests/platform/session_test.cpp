// What belongs to a session: its environment, debug flags and end.
#include <gmock/gmock.h>

#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "corebase/sys.h"

using testing::ElementsAre;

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
    EXPECT_THAT(RDEBUG_get_list(), ElementsAre("DBW", "help_context"));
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
