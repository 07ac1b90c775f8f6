/*
 * Limits the size of files to imitate a full disk, checks that the sample library's menu command
 * throws and leaves its folder empty, then lifts the limit and expects the same command to
 * succeed.
 */
#include <sys/resource.h>

#include <csignal>
#include <filesystem>

#include "reusekit/kru.h"
#include "tests/parts/folder.h"
#include "userwords/user.h"

TEST(SampleLibrary, LeavesNothingOnAFullDiskAndIsWholeTheNextTime) {
    ASSERT_EQ(CFI_set_default_directory(CFI_ask_temporary_directory()), 0);
    const auto count = [] { return std::distance(std::filesystem::directory_iterator("part library"), {}); };
    rlimit room;
    getrlimit(RLIMIT_FSIZE, &room);
    const rlimit full{20'000, room.rlim_max};  // enough for parts, but not for the database
    // By default this signal would end the process instead of letting the write fail.
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_ANY_THROW(UI_do("menu \"Sample Part Library\""));
    setrlimit(RLIMIT_FSIZE, &room);
    EXPECT_EQ(count(), 0);
    EXPECT_EQ(KRU_ask_library(), "");

    UI_do("menu \"Sample Part Library\"");
    EXPECT_EQ(count(), 18);
    EXPECT_NE(KRU_ask_library(), "");
}
