// What the Help menu tells of the machine and the session.
#include "corebase/installation.h"
#include "corebase/machine.h"
#include "corebase/memory_statistics.h"
#include "corebase/sm.h"
#include "modelstore/part.h"
#include "modelstore/part_file.h"
#include "qdutilsint/help/help_menu.h"
#include "tests/help/desktop.h"
#include "toolshelf/info_window.h"
#include "toolshelf/listwin.h"
#include "undoledger/undo.h"
#include "vaultservice/vault.h"
#include "widgetry/session/evt.h"

using namespace testing;
using QDS::Gateway::InfoWindow;

// Both are 64 bits wide, so that products such as 8192 * mega don't overflow an int.
constexpr std::uint64_t kilo = 1024, mega = kilo * kilo;

// Runs the command and gives its table as a map from the text of a row's first cell to that of its
// second. The window is cleared first because the table is taken from its first element.
static std::map<std::string, std::string> system_information() {
    InfoWindow::Clear();
    HELP_about_qd(0, nullptr, nullptr);
    std::map<std::string, std::string> rows;
    for (const auto& row : InfoWindow::GetDocument()->GetElements().front().children) rows[row.cells[0]] = row.cells[1];
    return rows;
}

TEST(HelpSystemInformation, TellsOfMemoryWithAndWithoutSwap) {
    // One byte short of 8192 MB has to read 8191 MB, as sizes are rounded down. Without swap
    // figures the row has to say so instead of showing 0.
    SYS_pretend_machine(
        {{.physical_bytes = 8192 * mega - 1, .process_bytes = 3000 * mega, .peak_process_bytes = 3500 * mega}});
    EXPECT_THAT(system_information(),
                AllOf(Contains(Pair("Currently Allocated", "3000 MB")), Contains(Pair("Physical RAM", "8191 MB")),
                      Contains(Pair("Maximum Memory Allocated", "3500 MB")),
                      Contains(Pair("Total Swap Free", "Not Available")), Not(Contains(Key("Release Name")))));

    // Swap is given in kilobytes, so 2000 * kilo of them are 2000 MB. The estimated maximum is the
    // 3000 MB in use plus the 1000 MB of free swap.
    SYS_pretend_machine({{.swap_kilobytes = 2000 * kilo,
                          .free_swap_kilobytes = 1000 * kilo,
                          .swap_is_estimate = true,
                          .process_bytes = 3000 * mega}});
    SYS_ask_version() = {.product = "P",
                         .channel = "C",
                         .release_name = "Spring",
                         .build = 7,
                         .hot_fix = "2a",
                         .copyright = {"one", "two", "", "three"}};
    EXPECT_THAT(system_information(),
                AllOf(Contains(Pair("Currently Allocated", "3000 MB (4000 MB estimated maximum)")),
                      Contains(Pair("Total Swap Available", "2000 MB")), Contains(Pair("Release Name", "Spring")),
                      Contains(Pair("Build", "7.2a"))));
    EXPECT_THAT(UI_take_answers(), HasSubstr("Copyright\n  one two \n  three \n  Warning:\n"));
}

TEST(HelpSystemInformation, TheFiguresAreReal) {
    const SYS_machine_s before = SYS_ask_machine();
    constexpr std::uint64_t size = 64 * mega;
    auto* block = SM_alloc_array<char>(size);  // no compiler can leave that out
    // Memory that was never written may not count as used by the process yet, so the whole block
    // is filled.
    std::fill_n(block, size, 'x');
    const SYS_machine_s after = SYS_ask_machine();
    SM_free(block);
    // Other allocations can move the figure as well, hence the margin of a quarter, 16 MB.
    EXPECT_NEAR(after.process_bytes - before.process_bytes, size, size / 4);
    EXPECT_LT(after.free_address_bytes, before.free_address_bytes);

    const std::uint64_t used = OM_ask_statistics().used;
    const tag_t part = PART_create("a", "a.prt", PART_metric);
    const OM_statistics_s open = OM_ask_statistics();
    EXPECT_GE(open.used, used + sizeof(PART_part));
    // The mark comes after the creation, so undoing to it takes back only the closing. Until then
    // the memory of the part counts as undo memory and no longer as used.
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Close");
    PART_close(part);
    EXPECT_LE(OM_ask_statistics().used, open.used - sizeof(PART_part));
    EXPECT_GE(OM_ask_statistics().undo_used, open.undo_used + sizeof(PART_part));
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(OM_ask_statistics().used, open.used);
}

TEST(HelpListing, Version) {
    // The value breaks after 99 characters, so the 100th n lands on a line of its own.
    SYS_pretend_machine(
        {{.node_name = std::string(100, 'n'), .type = "t", .os_name = "os", .os_version = "9", .processors = 4}});
    HELP_version_compressed();
    EXPECT_THAT(UI_take_answers(), HasSubstr("\n\nNode name:                       " + std::string(99, 'n') +
                                             "\nn\n"
                                             "Machine type:                    t\n"
                                             "Operating System Version:         os 9\n"
                                             "- 64 bit software version  # Processors : 4\n"));
}

TEST(HelpListing, LoadOptionsAndParts) {
    // The listing reads the options behind this reference, so what is set here still holds for the
    // second listing below. The 9 has no wording and is printed as a number.
    PART_load_options_s& options = ASSY_ask_load_options();
    options.search = PART_from_search_directories;
    options.partially = true;
    options.on_failure = 9;
    HELP_print_load_options();
    HELP_print_disp_and_work_parts();
    EXPECT_THAT(LISTWIN_ask_lines(),
                ElementsAre(MatchesRegex("    SearchPaths: +none"), EndsWith(" yes"), EndsWith(" no"), _,
                            EndsWith(" no"), EndsWith(" from search folders"), EndsWith(" 9"),
                            "Displayed Part:      none", "Work Part:           none"));

    CONTEXT_set_root_part(PART_create("top", "top.prt", PART_metric));
    CONTEXT_set_work_part(PART_create("pin", "pin.prt", PART_metric));
    options.directories = {"/a", "/b"};
    // Only /b is searched below as well, which gives it the "yes" and /a the "no".
    options.searched_below = {"/b"};
    VAULT_service().active = true;
    HELP_print_load_options();
    HELP_print_disp_and_work_parts();
    EXPECT_THAT(UI_take_answers(), AllOf(HasSubstr("--\n          no  /a\n         yes  /b\n"),
                                         HasSubstr(" as saved (managed mode) : from search folders (native)\n"),
                                         ContainsRegex("Displayed Part: +top.*\nWork Part: +pin")));
}

static void open_monitor() { QDS::Gateway::CreateMemoryMonitor(0, nullptr, nullptr); }
// A monitor has to be open, or at(0) throws.
static std::string line(int item) { return MT_dialogs_in_reach().at(0)->item(item).label; }

TEST(HelpMemoryMonitor, ChoosesTheUnit) {
    open_monitor();
    // Values are cut to whole units. Plain bytes give way at 102,400, while kb and Mb still show
    // exactly 102,400 and change above it. 104857601 kilo is 102,400 Mb when cut and yet has to
    // show as Gb, so the limit can't be tested on the cut value.
    const std::pair<std::uint64_t, std::string> cases[] = {{0, "0"},
                                                           {999, "999"},
                                                           {102399, "102,399"},
                                                           {102400, "100kb"},
                                                           {102400 * kilo, "102,400kb"},
                                                           {102401 * kilo, "100Mb"},
                                                           {104857600 * kilo, "102,400Mb"},
                                                           {104857601 * kilo, "100Gb"},
                                                           {UINT64_MAX, "17,179,869,183Gb"}};
    for (const auto& [bytes, text] : cases) {
        SYS_pretend_machine({{.process_bytes = bytes}});
        // The lines are refreshed when an event ends, not when the figures change.
        EVT_finish_event();
        EXPECT_EQ(line(0), "Orvane memory from the OS: " + text);
    }
}

TEST(HelpMemoryMonitor, FollowsUntilItIsDismissed) {
    SYS_pretend_machine({{.address_bytes = 100, .free_address_bytes = 90}});
    open_monitor();
    open_monitor();
    // Kept to look at the dialog after its dismissal and to see that opening again brings back the
    // same one.
    const auto dialogs = MT_dialogs_in_reach();
    ASSERT_EQ(dialogs.size(), 1);
    SYS_pretend_machine({{.address_bytes = 100, .free_address_bytes = 80}});
    EVT_finish_event();
    // 100 - 80 gives 20 after one event, while the line below still has the 90 from the opening
    // and follows an event later.
    EXPECT_EQ(line(11), "Virtual Address Space Used: 20");
    EXPECT_EQ(line(12), "Virtual Address Space Available: 90");
    EVT_finish_event();
    EXPECT_EQ(line(12), "Virtual Address Space Available: 80");

    UI_do("press Dismiss");
    EXPECT_THAT(MT_dialogs_in_reach(), IsEmpty());
    SYS_pretend_machine({{.address_bytes = 100, .free_address_bytes = 70}});
    EVT_finish_event();
    // A dismissed monitor no longer follows: 100 - 70 would have given 30.
    EXPECT_EQ(dialogs[0]->item(11).label, "Virtual Address Space Used: 20");
    open_monitor();
    EXPECT_EQ(MT_dialogs_in_reach(), dialogs);
    EXPECT_EQ(line(12), "Virtual Address Space Available: 70");
}

TEST(HelpMemoryMonitor, CountsNoAreaTwice) {
    SM_name_area(7, "UNDO_QD");
    SM_name_area(8, "Old UNDO");
    // Both named areas are undo memory, 200 + 100 = 300kb. Counting the first twice would show
    // 500kb there, and counting them with the model 800kb instead of 500kb.
    void* const blocks[] = {SM_alloc_in_area(7, 200 * kilo), SM_alloc_in_area(8, 100 * kilo), SM_alloc(500 * kilo)};
    open_monitor();
    EXPECT_EQ(line(3), "Model Memory Used: 500kb");
    EXPECT_EQ(line(7), "Memory Used: 300kb");
    for (void* block : blocks) SM_free(block);
    EVT_finish_event();
    EXPECT_EQ(line(7), "Memory Used: 0");
}
