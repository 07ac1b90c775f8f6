#include "corebase/spawn.h"

#include <gtest/gtest.h>

#include "corebase/cfi.h"

TEST(Spawn, ArgumentsArriveAsTheyAre) {
    const std::string output = CFI_ask_temporary_directory() + "/said";
    int process = 0;
    ASSERT_EQ(CFI_spawn({"printf", "[%s]", "a b; exit 3", "$(pwd)"}, {.output = output}, &process), 0);
    EXPECT_EQ(CFI_spawn_wait(process), 0);
    std::string said;
    CFI_read_file(output, &said);
    EXPECT_EQ(said, "[a b; exit 3][$(pwd)]");
}

TEST(Spawn, FailuresAreTold) {
    int process = 0;
    ASSERT_EQ(CFI_spawn({"false"}, {}, &process), 0);
    EXPECT_EQ(CFI_spawn_wait(process), 1);
    EXPECT_EQ(CFI_spawn_poll(process), -1);
    if (CFI_spawn({"no such program"}, {}, &process) == 0) EXPECT_NE(CFI_spawn_wait(process), 0);
}
