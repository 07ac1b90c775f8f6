#include "corebase/reg.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/file.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <climits>
#include <csignal>
#include <filesystem>
#include <fstream>

#include "corebase/cfi_turn.h"

using testing::ElementsAre;
using testing::IsEmpty;

static const std::string root = "HKEY_CURRENT_USER\\Software\\Quadrel Solutions\\###\\@@@@\\General\\";

namespace {
class RegistryHive : public testing::Test {
protected:
    static int number(const std::string& name) {
        int value = 0;
        REG_ask_int(root, name, &value, -1);
        return value;
    }
    const std::string folder = std::filesystem::temp_directory_path() / "orvane", file = folder + "/registry";
};
}  // namespace

TEST_F(RegistryHive, KeepsNumbersAndTextsOfAnyBytes) {
    const std::string odd = std::string("\0\t\n\r%25\\=é\xFF", 13);
    EXPECT_EQ(number("Mode"), -1);
    EXPECT_EQ(REG_store_int(root + "DBW", "Mode", -2147483647 - 1), 0);
    EXPECT_EQ(REG_store_string(root + "\\DBW\\", odd, odd), 0);
    int mode = 0;
    std::string text;
    EXPECT_EQ(REG_ask_int(root + "DBW\\", "Mode", &mode), 0);
    EXPECT_EQ(mode, -2147483647 - 1);
    EXPECT_EQ(REG_ask_binary_string(root + "DBW\\", odd, &text), 0);
    EXPECT_EQ(text, odd);
    EXPECT_NE(REG_ask_string(root + "DBW\\", "Mode", &text, "a number is no text"), 0);
    EXPECT_EQ(text, "a number is no text");
}

TEST_F(RegistryHive, ListsAndDeletesKeysWithAllBelow) {
    for (const char* key : {"Palettes\\Custom\\Palette1\\", "Palettes\\Custom\\Palette1\\More\\",
                            "Palettes\\Custom\\Palette2\\", "Palettes\\Standard\\", "PalettesOfOld\\"})
        REG_store_int(root + key, "Width", 5);
    EXPECT_THAT(REG_query_immediate_key_info(root + "Palettes\\Custom\\"), ElementsAre("Palette1", "Palette2"));
    EXPECT_EQ(REG_delete_value(root + "Palettes\\"), 0);
    EXPECT_THAT(REG_query_immediate_key_info(root), ElementsAre("PalettesOfOld"));
    EXPECT_EQ(REG_delete_value(root + "PalettesOfOld\\", "Width"), 0);
    EXPECT_THAT(REG_query_immediate_key_info(root), IsEmpty());
}

TEST_F(RegistryHive, StoresManySettingsInOneWriteOrNone) {
    REG_store_int(root + "Old\\", "Width", 1);
    const auto replace = [&](bool keep) {
        REG_one_write write;
        REG_delete_value(root + "Old\\");
        for (const std::string name : {"A", "B"}) REG_store_int(root, name, 5);
        EXPECT_EQ(number("B"), 5);
        if (keep) EXPECT_EQ(write.keep(), 0);
    };
    replace(false);
    EXPECT_EQ(number("A"), -1);
    EXPECT_THAT(REG_query_immediate_key_info(root), ElementsAre("Old"));
    replace(true);
    EXPECT_EQ(number("A"), 5);
    EXPECT_THAT(REG_query_immediate_key_info(root), IsEmpty());
}

TEST_F(RegistryHive, OutlivesACrashWhileItIsWritten) {
    REG_store_int(root, "Mode", 1);
    const auto crash = [] {
        const rlimit room{40, 40};  // the next write ends the process in the middle of the file
        std::signal(SIGXFSZ, SIG_DFL), setrlimit(RLIMIT_FSIZE, &room);
        REG_store_int(root, "Mode", 2);
    };
    EXPECT_EXIT(crash(), testing::KilledBySignal(SIGXFSZ), "");
    EXPECT_EQ(number("Mode"), 1);
    EXPECT_EQ(REG_store_int(root, "Mode", 3), 0);
    EXPECT_EQ(number("Mode"), 3);
    EXPECT_EQ(REG_take_message(), "");

    namespace fs = std::filesystem;
    const auto count_files = [this] { return std::distance(fs::directory_iterator(folder), {}); };
    std::ofstream(folder + "/.orders-of-the-year") << "the user's";
    EXPECT_EQ(count_files(), 3);  // what the crash left might still be another session's
    for (const auto& entry : fs::directory_iterator(folder))
        fs::last_write_time(entry, entry.last_write_time() - std::chrono::hours(2));
    EXPECT_EQ(REG_store_int(root, "Mode", 4), 0);
    EXPECT_EQ(count_files(), 2);
}

TEST_F(RegistryHive, SetsADamagedFileAside) {
    REG_store_int(root, "Mode", 1);
    REG_store_string(root, "Name", "%");
    std::string good;
    ASSERT_EQ(CFI_read_file(file, &good), 0);
    const std::string damaged[] = {
        "",         good.substr(0, good.size() / 2), good.substr(0, good.size() - 4),
        "x" + good, std::string(good.size(), '\0'),  std::string(good).replace(good.find("%25"), 3, "%zz")};
    for (const std::string& text : damaged) {
        SCOPED_TRACE(text);
        std::ofstream(file) << text;
        EXPECT_EQ(number("Mode"), -1);
        const std::string message = REG_take_message();
        const std::size_t name = message.find(file + ".damaged-");
        ASSERT_NE(name, std::string::npos) << message;
        std::string aside;
        EXPECT_EQ(CFI_read_file(message.substr(name, message.rfind('.') - name), &aside), 0);
        EXPECT_EQ(aside, text);
        EXPECT_EQ(REG_take_message(), "");
        EXPECT_EQ(REG_store_int(root, "Mode", 2), 0);
        EXPECT_EQ(number("Mode"), 2);
    }
}

TEST_F(RegistryHive, LeavesWhatANewerVersionHasStored) {
    REG_store_int(root, "Mode", 1);
    std::string text;
    ASSERT_EQ(CFI_read_file(file, &text), 0);
    const std::string date = text.substr(text.find('\n') + 1, text.find("int") - text.find('\n') - 1) + "date\t5 May\n";
    text.insert(text.find('\n') + 1, std::string(date).replace(date.find("Mode"), 4, "When"));
    std::ofstream(file) << text;
    EXPECT_EQ(REG_store_int(root, "Mode", 2), 0);
    ASSERT_EQ(CFI_read_file(file, &text), 0);
    EXPECT_THAT(text, testing::HasSubstr("When\tdate\t5 May\n"));

    text.replace(text.find('1'), 1, "2");
    std::ofstream(file) << text;
    EXPECT_EQ(number("Mode"), -1);
    EXPECT_THAT(REG_take_message(), testing::HasSubstr("A newer version"));
    EXPECT_NE(REG_store_int(root, "Mode", 3), 0);
    std::string after;
    ASSERT_EQ(CFI_read_file(file, &after), 0);
    EXPECT_EQ(after, text);
}

TEST_F(RegistryHive, TellsOnceThatItCannotBeWritten) {
    std::signal(SIGXFSZ, SIG_IGN);
    const auto store_on_full_disk = [] {
        rlimit room{};
        getrlimit(RLIMIT_FSIZE, &room);
        const rlimit none{0, room.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
        const int failed = REG_store_int(root, "Mode", 2);
        setrlimit(RLIMIT_FSIZE, &room);
        EXPECT_NE(failed, 0);
        return REG_take_message();
    };
    for (const int mode : {0, 1}) {
        EXPECT_EQ(REG_store_int(root, "Mode", mode), 0);
        EXPECT_THAT(store_on_full_disk(), testing::StartsWith("Your settings could not be saved.\n" + file));
        EXPECT_EQ(store_on_full_disk(), "");
        EXPECT_EQ(number("Mode"), mode);
    }
}

TEST_F(RegistryHive, NamesNoCopyThatItCouldNotMake) {
    std::string home = std::filesystem::temp_directory_path();  // so deep that only the copy's name is too long
    while (home.size() < PATH_MAX - 30) home += "/deep";
    setenv("XDG_CONFIG_HOME", home.c_str(), true);
    ASSERT_EQ(CFI_create_directory(home + "/orvane"), 0);
    std::ofstream(home + "/orvane/registry") << "damaged";
    EXPECT_EQ(number("Mode"), -1);
    EXPECT_THAT(REG_take_message(),
                testing::AllOf(testing::HasSubstr("could not be read"), testing::Not(testing::HasSubstr(".damaged-"))));
    EXPECT_NE(REG_store_int(root, "Mode", 2), 0);
    EXPECT_EQ(REG_take_message(), "");
}

TEST_F(RegistryHive, WaitsForAnotherSessionOnlyToWriteAndAsLongAsTheUserLikes) {
    REG_store_int(root, "Mode", 1);
    const int other = open(folder.c_str(), O_RDONLY);
    ASSERT_EQ(flock(other, LOCK_EX), 0);
    CFI_ask_while_waiting([](const std::string&, int) { return false; });
    EXPECT_EQ(number("Mode"), 1);
    EXPECT_EQ(REG_store_int(root, "Mode", 2), CFI_in_use);
    EXPECT_THAT(REG_take_message(), testing::EndsWith("Another session is writing the file."));
    CFI_ask_while_waiting(nullptr);
    close(other);
    EXPECT_EQ(REG_store_int(root, "Mode", 2), 0);
    EXPECT_EQ(number("Mode"), 2);
}

TEST_F(RegistryHive, IsSharedBySessionsThatRunSideBySide) {
    constexpr int each = 20;
    const auto session = [](const char* name) {
        for (int value = 1; value <= each; ++value) REG_store_int(root, name + std::to_string(value), value);
    };
    const pid_t other = fork();
    if (!other) session("other"), std::_Exit(0);
    session("this");
    int ended = 0;
    waitpid(other, &ended, 0);
    for (const std::string name : {"this", "other"})
        for (int value = 1; value <= each; ++value) EXPECT_EQ(number(name + std::to_string(value)), value) << name;
}
