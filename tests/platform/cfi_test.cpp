/*
 * Exercises the CFI file calls on a real disk, below the temporary directory, which the fixture
 * maps to drive C. A test writes through one spelling of a path and looks at the result through
 * another, or straight through std::filesystem and POSIX calls, so the mapping is part of what is
 * checked. The default directory and the character checking are state outside the fixture, so
 * tests that change them put them back. Some tests count or list all that is in pal and need it to
 * hold nothing else beforehand.
 */
#include "corebase/cfi.h"

#include <gmock/gmock.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <csignal>

#include "corebase/cfi_directory.h"
#include "corebase/error.h"

namespace fs = std::filesystem;

namespace {
class Files : public testing::Test {
protected:
    // The member folder has its value before this body runs, although it is declared further down,
    // so the drive is mapped first and the directory can then be made through it.
    Files() { CFI_map_drive('C', folder), CFI_create_directory("C:\\pal"); }
    // A failed read is reported with its path but does not stop the test, since gtest's ASSERT
    // macros cannot be used in a function that returns a value.
    static std::string read(const std::string& spec) {
        std::string text;
        EXPECT_EQ(CFI_read_file(spec, &text), 0) << spec;
        return text;
    }
    std::string folder = fs::temp_directory_path();
};
}  // namespace

TEST_F(Files, AreFoundByAnyWritingOfTheirPath) {
    EXPECT_EQ(CFI_replace_file("C:\\pal\\x.pax", "<Palette/>"), 0);
    const std::string absolute = folder + "/pal/x.pax";
    // The drive letter may have either case, both kinds of slash may be mixed, and a path without
    // a drive reaches the same file.
    for (const std::string& spec :
         {std::string("C:\\pal\\x.pax"), std::string("c:/pal\\x.pax"), absolute, folder + "\\pal\\x.pax"})
        EXPECT_EQ(CFI_ask_file_exist(spec), 0) << spec;
    // Drive D is not mapped, so nothing can be found or made there, and a directory does not count
    // as a file.
    EXPECT_NE(CFI_ask_file_exist("D:\\pal\\x.pax"), 0);
    EXPECT_NE(CFI_ask_file_exist("C:\\pal"), 0);
    EXPECT_EQ(CFI_ask_directory_exist("C:\\pal\\"), 0);
    EXPECT_NE(CFI_create_directory("D:\\new"), 0);
    // A bare name is looked up in the default directory. It is set back below so that later
    // relative names do not land in pal.
    EXPECT_EQ(CFI_set_default_directory("C:\\pal"), 0);
    EXPECT_EQ(CFI_ask_file_exist("x.pax"), 0);
    EXPECT_EQ(CFI_set_default_directory(folder), 0);
}

TEST_F(Files, HaveNamesThatSplitAndMerge) {
    // The separator goes away except at a root: "C:\pal\x.pax" gives "C:\pal", but "C:\x" keeps
    // "C:\". Directory and name may each be empty.
    const struct {
        const char *spec, *directory, *name;
    } cases[] = {{"C:\\pal\\x.pax", "C:\\pal", "x.pax"},
                 {"C:\\x", "C:\\", "x"},
                 {"C:x", "C:", "x"},
                 {"/x", "/", "x"},
                 {"/a\\b/x", "/a\\b", "x"},
                 {"x", "", "x"},
                 {"a/", "a", ""}};
    for (const auto& [spec, directory, name] : cases) {
        EXPECT_EQ(CFI_split_filespec(spec).directory, directory) << spec;
        EXPECT_EQ(CFI_split_filespec(spec).name, name) << spec;
    }
    // The joining separator follows the style of the directory and is not doubled. The extension
    // is added unless the name already ends in it in either case, and a name that is a full path
    // wins over the directory.
    EXPECT_EQ(CFI_merge_filespec("C:\\pal", "a", CFI_palette), "C:\\pal\\a.pax");
    EXPECT_EQ(CFI_merge_filespec("/pal/", "a.PAX", CFI_palette), "/pal/a.PAX");
    EXPECT_EQ(CFI_merge_filespec("/pal", "/other/a.b", CFI_palette), "/other/a.b.pax");
    EXPECT_EQ(CFI_merge_filespec("", "pax", CFI_palette), "pax.pax");
    // Only a dot in the last part of the path counts, and only the last extension goes:
    // "part.b.prt" becomes "part.b", while the dot in "v1.2" is left alone.
    EXPECT_EQ(CFI_remove_extension("C:\\v1.2\\part"), "C:\\v1.2\\part");
    EXPECT_EQ(CFI_remove_extension("C:\\v1.2\\part.b.prt"), "C:\\v1.2\\part.b");
    // The type comes from the extension without regard to case. A name with no extension counts as
    // a part, and an unknown extension gives 0.
    EXPECT_EQ(CFI_get_file_type("/a.b/Role.MTX"), CFI_role);
    EXPECT_EQ(CFI_get_file_type("/a.pax/bracket"), CFI_part);
    EXPECT_EQ(CFI_get_file_type("notes.doc"), 0);
}

TEST_F(Files, AreListedByTheirPatternWithFullNames) {
    // The directory d.pax fits the pattern by name, so it shows that files and directories are
    // told apart.
    CFI_create_directory("C:\\pal\\d.pax"), CFI_create_directory("C:\\pal\\roles");
    for (const char* name : {"b.PAX", "a.pax", ".c.pax", "notes.txt"})
        CFI_replace_file(std::string("C:\\pal\\") + name, "x");
    std::vector<std::string> names;
    EXPECT_EQ(CFI_list_files(CFI_merge_wildcard("C:\\pal", "*", CFI_palette), &names), 0);
    // The hidden .c.pax is left out, b.PAX matches in spite of its case, and the order is by name,
    // not by creation.
    EXPECT_THAT(names, testing::ElementsAre("C:\\pal\\a.pax", "C:\\pal\\b.PAX"));
    EXPECT_EQ(CFI_list_directories("C:\\pal", &names), 0);
    EXPECT_THAT(names, testing::ElementsAre("C:\\pal\\d.pax", "C:\\pal\\roles"));
    EXPECT_EQ(CFI_list_files("C:\\none\\*.pax", &names), CFI_not_found);
    // The two directories from the call before must be gone: a failed listing empties the vector
    // and does not leave stale names.
    EXPECT_THAT(names, testing::IsEmpty());

    CFI_set_default_directory("C:\\pal\\roles");
    // The expected path is built with canonical because the temporary directory may itself be
    // reached through a link. A path that is already full comes back unchanged, still with its
    // drive.
    EXPECT_EQ(CFI_make_full("..\\a.pax"), fs::canonical(folder).string() + "/pal/a.pax");
    EXPECT_EQ(CFI_make_full("C:\\x.pax"), "C:\\x.pax");
    EXPECT_EQ(CFI_set_default_directory(folder), 0);
}

TEST_F(Files, GetOddNamesOnlyWhileCheckingIsOff) {
    EXPECT_EQ(CFI_merge_filespec(folder, "why?"), "");
    EXPECT_NE(CFI_replace_file(folder + "/why?", ""), 0);
    {
        // Checking is off only while this object lives, so the block's end turns it on again.
        const CFI_character_checking off(false);
        EXPECT_EQ(CFI_replace_file(folder + "/why?", ""), 0);
    }
    // With checking on again, the odd name is now accepted because the file exists. The same call
    // gave an empty string above, so the order of these steps matters.
    EXPECT_EQ(CFI_merge_filespec(folder, "why?"), folder + "/why?") << "it is there";
    EXPECT_EQ(CFI_replace_file(folder + "/why?", "because"), 0);
}

TEST_F(Files, AreNeverReplacedByCopiesAndNewNames) {
    CFI_replace_file("C:\\a", "a"), CFI_replace_file("C:\\b", "b");
    EXPECT_NE(CFI_copy_file("C:\\a", "C:\\b"), 0);
    EXPECT_NE(CFI_rename_file("C:\\a", "C:\\b"), 0);
    EXPECT_EQ(read("C:\\b"), "b");
    EXPECT_EQ(CFI_copy_file("C:\\a", "C:\\c"), 0);
    EXPECT_EQ(CFI_rename_file("C:\\a", "C:\\d"), 0);
    // The copy leaves C:\a in place and the rename takes it away, so c and d each hold "a" and the
    // deletion below finds nothing.
    EXPECT_EQ(read("C:\\c") + read("C:\\d"), "aa");
    EXPECT_EQ(ERROR_decode(CFI_delete_file("C:\\a")), "No such file or directory");
}

TEST_F(Files, KeepTheirOldContentsWhenWritingIsCutShort) {
    const std::string spec = "C:\\pal\\history.pax", old = "the old history";
    ASSERT_EQ(CFI_replace_file(spec, old), 0);
    // Access for the owner alone makes it visible if a temporary or replaced file is opened wider
    // than the original.
    fs::permissions(folder + "/pal/history.pax", fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink(folder + "/pal/history.pax", folder + "/link.pax");
    // Runs only in the child process of EXPECT_EXIT, so the limit and the signal handling do not
    // reach later tests. The old text has 15 bytes and the limit is 5, so neither copy nor
    // replacement fits, and exit code 3 says that both failed.
    const auto write_with_little_room = [&](sighandler_t when_full) {
        const rlimit room{5, 5};
        std::signal(SIGXFSZ, when_full), setrlimit(RLIMIT_FSIZE, &room);
        const bool done =
            CFI_copy_file(spec, "C:\\pal\\copy.pax") == 0 || CFI_replace_file(spec, "a newer and longer history") == 0;
        std::_Exit(done ? 0 : 3);
    };
    // With the signal ignored, the write returns an error and the code can tidy up. With the
    // default action below, the process dies in the middle and cannot.
    EXPECT_EXIT(write_with_little_room(SIG_IGN), testing::ExitedWithCode(3), "");
    EXPECT_EQ(std::distance(fs::directory_iterator(folder + "/pal"), {}), 1) << "nothing is left behind";
    EXPECT_EXIT(write_with_little_room(SIG_DFL), testing::KilledBySignal(SIGXFSZ), "");
    EXPECT_EQ(read(spec), old);
    for (const auto& entry : fs::directory_iterator(folder + "/pal"))  // also what the crash has left
        EXPECT_EQ(entry.status().permissions() & (fs::perms::group_all | fs::perms::others_all), fs::perms::none);

    // Writing through the link must change its target. Putting a new file in the link's place
    // would leave history.pax old and the link gone.
    EXPECT_EQ(CFI_replace_file("C:\\link.pax", "new"), 0);
    EXPECT_EQ(read(spec), "new");
    EXPECT_TRUE(fs::is_symlink(folder + "/link.pax"));
    EXPECT_EQ(fs::status(folder + "/pal/history.pax").permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST_F(Files, StayTheSameForAllWhoShareThem) {
    ASSERT_EQ(CFI_replace_file("C:\\a", "old"), 0);
    const fs::path a = folder + "/a", b = folder + "/b", unfinished = folder + "/.a.unfinished";
    constexpr gid_t another_group = 4711;
    // Giving a file to a foreign group normally needs root, so the result decides whether the
    // group is checked later.
    const bool is_root = chown(a.c_str(), -1, another_group) == 0;
    fs::permissions(a, fs::perms::owner_all | fs::perms::group_write);
    constexpr char access_list[] = "system.posix_acl_access";  // one user more may write; not every disk has this
    constexpr std::uint32_t nobody = ~0U,
                            list[] = {2, 0x70001, nobody, 0x20002, 4712, 4, nobody, 0x20010, nobody, 0x20, nobody};
    const bool has_list = setxattr(a.c_str(), access_list, list, sizeof list, 0) == 0;
    // Checks text, group, mode and access list together after each write. Owner rwx and group w
    // make 0720, and getxattr with no buffer returns just the size of the list.
    const auto expect_same = [&](const std::string& text) {
        struct stat now {};
        EXPECT_EQ(read("C:\\a"), text);
        ASSERT_EQ(stat(a.c_str(), &now), 0);
        EXPECT_TRUE(now.st_gid == another_group || !is_root);
        EXPECT_EQ(now.st_mode & 0777, 0720u);
        EXPECT_EQ(getxattr(a.c_str(), access_list, nullptr, 0) == sizeof list, has_list);
    };
    ASSERT_EQ(CFI_replace_file("C:\\a", "new"), 0);
    expect_same("new");

    fs::create_hard_link(a, b);
    // The second name shows the text only if the same inode is written, not a new file put in its
    // place. Going from 13 characters to 5 and then to none shows that no old tail remains.
    for (const std::string text : {"a longer text", "short", ""}) {
        ASSERT_EQ(CFI_replace_file("C:\\a", text), 0);
        expect_same(text);
        EXPECT_EQ(read("C:\\b"), text);
    }
    // The temporary stream closes at the end of this statement, so the text is on disk before the
    // read. That read goes through a link in another directory, yet must find the unfinished file
    // beside the target, bring its text into both hard links and remove it.
    std::ofstream(unfinished) << "left by a crash";
    fs::create_directory(folder + "/links");
    fs::create_symlink(a, folder + "/links/a");
    EXPECT_EQ(read("C:\\links\\a"), "left by a crash");
    expect_same("left by a crash");
    EXPECT_EQ(read("C:\\b"), "left by a crash");
    EXPECT_FALSE(fs::exists(unfinished));
}

TEST_F(Files, AreReadLineByLine) {
    CFI_replace_file("C:\\words.txt", "first\r\n\nlast");
    std::ifstream file = CFI_open_file("C:\\words.txt");
    std::string line, all;
    while (CFI_read_line(file, &line)) all += "[" + line + "]";
    // The carriage return is dropped, an empty line still counts as a line, and the last one is
    // delivered without a line end.
    EXPECT_EQ(all, "[first][][last]");
    EXPECT_FALSE(CFI_open_file("C:\\missing.txt"));
}
