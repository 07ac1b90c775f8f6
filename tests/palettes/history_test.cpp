// What the History palette remembers, and what can be done with it.
#include "qdutilsint/palettes/history.h"

#include <sys/resource.h>

#include <csignal>

#include "corebase/cfi_directory.h"
#include "corebase/clock.h"
#include "corebase/env.h"
#include "corebase/sys.h"
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/palette_file.h"
#include "tests/palettes/palettes.h"
#include "tests/support/at_once.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/crash_recovery.h"
#include "widgetry/session/answer.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using namespace pvtbl_qdxml;

namespace {

std::vector<std::string> used;  // the files of entries

class History : public Palettes {
protected:
    History() {
        CLOCK_set_date({2026, 3, 30, 0, 1, 0});  // the clocks were changed a day before
        PAL_entry_class_data_s slot;
        PAL_init_entry_class_data(&slot, "Slot", [](XERCES_DOM_node* data, tag_t, double*, tag_t) {
            used.push_back(ask_value(ask_first_child(PAL_ask_subnode(data, "Filename"))));
            return true;
        });
        PAL_register_entry_class(&slot);
    }
    static void open(const std::string& name, const std::string& file = "/parts/a.prt", bool is_bookmark = false) {
        const HIST_PAL_item_s item{file.c_str(), name.c_str(), is_bookmark};
        HIST_PAL_append_item(&item);
    }
    static std::string ask_folder() { return CFI_append_delimiter(QDS::System::GetOrvaneUserProfileFolder(true)); }
    static std::string ask_file() { return ask_folder() + "history.pax"; }
    static std::string read(const std::string& file = ask_file()) {
        std::string text;
        CFI_read_file(file, &text);
        return text;
    }
    // Each entry's id, name and pin state, as the next session finds them.
    static std::vector<std::string> saved(const std::string& file = ask_file()) {
        XERCES_DOM_ctx palette;
        parse_file(&palette, file);
        std::vector<std::string> entries;
        for (auto* entry = PAL_ask_subnode(ask_root(&palette), "PaletteEntry"); entry; entry = ask_next_sibling(entry))
            entries.push_back(std::string(ask_attribute(entry, "id")) + " " +
                              ask_attribute(PAL_ask_entry_presentation(entry), "name") + " " +
                              std::to_string(PAL_ask_entry_pin_state(entry)));
        return entries;
    }
    static std::string entry(const std::string& name, const date_s& date, int pin_state = 1,
                             const std::string& id = "h7") {
        const auto two = [](int number) { return (number < 10 ? "0" : "") + std::to_string(number); };
        return "<PaletteEntry id='" + id + "'><ObjectData class='QDHistory'><ObjectData class='Slot'><Filename>" +
               name + "</Filename></ObjectData><LastAccess day='" + two(date.day) + "' month='" + two(date.month) +
               "' year='" + std::to_string(date.year) + "' time='" + two(date.hour) +
               ":00:00'/></ObjectData><Presentation name='" + name + "' pinState='" + std::to_string(pin_state) +
               "'/></PaletteEntry>";
    }
    static void write_history(const std::string& entries) {
        CFI_replace_file(ask_file(), "<Palette><Presentation name='History'/>" + entries + "</Palette>");
    }
    static std::string screen() {
        HIST_PAL_activate_history_palette();
        return UI_show().back();
    }
};

TEST_F(History, KeepsOneEntryForEachThingThatWasUsed) {
    write_history(entry("old", {2026, 3, 1}, 1, "h3") + entry("lid", {2026, 3, 2}, 2, "h9"));
    HIST_PAL_register_palette();
    screen();
    open("Lid");
    open("Lid", "/parts/b.prt");
    open("LID");
    EXPECT_THAT(saved(), ElementsAre("h0 old 1", "h1 lid 2", "h2 LID 1", "h3 Lid 1")) << "a feature, and two parts";
    EXPECT_THAT(screen(), HasSubstr("    LID *\n    Lid\n"));
    UI_take_answers();
    UI_do("tip Lid");
    EXPECT_EQ(UI_take_answers(), "Lid\n/parts/b.prt\n");
    EXPECT_THAT(read(), AllOf(HasSubstr("<Filename>/parts/b.prt</Filename>"),
                              HasSubstr(R"(<LastAccess day="30" month="03" year="2026" time="00:01:0)"),
                              HasSubstr(R"(<PreviewImage type="QDPart" location="/parts/a.prt")")));
}

TEST_F(History, KeepsWhatAnotherSessionRecordsDuringTheStart) {
    write_history("");
    const pid_t other = hold_turn(ask_file(), [] { write_history(entry("lid", {2026, 3, 29})); });
    HIST_PAL_register_palette();
    EXPECT_THAT(saved(), ElementsAre("h7 lid 1"));
    waitpid(other, nullptr, 0);
}

TEST_F(History, IsToldInAMacroAsEveryUserHasIt) {
    write_history(entry("lid", {2026, 3, 29}));
    HIST_PAL_register_palette();
    HIST_PAL_activate_history_palette();
    const std::string macro = folder + "/steps";
    for (const std::string& step : {"macro record " + macro, std::string("open lid"), std::string("macro stop")})
        UI_do(step);
    EXPECT_THAT(read(macro), testing::EndsWith("\npalette History\nopen lid\n"));
    MT_activate_thumbnail_list(nullptr);
    used.clear();
    UI_do("macro play " + macro);
    EXPECT_THAT(used, ElementsAre("lid"));
}

TEST_F(History, IsWrittenWithoutAWindowToo) {
    open("Lid");
    open("Nut");
    EXPECT_THAT(saved(), ElementsAre("h0 Lid 1", "h1 Nut 1"));
}

TEST_F(History, LeavesOutWhatIsNotTheUsersDoing) {
    HIST_PAL_register_palette();
    EXPECT_TRUE(HIST_PAL_set_record_flag(false));
    EXPECT_FALSE(HIST_PAL_set_migration_mode(true));
    open("migrated");
    EXPECT_TRUE(HIST_PAL_set_migration_mode(false));
    open("opened by a command");
    open("opened by the user");
    EXPECT_THAT(saved(), ElementsAre("h0 opened by the user 1"));
    QDMGR_set_crash_recovery_mode(true);
    open("recovered");
    QDMGR_set_crash_recovery_mode(false);
    EXPECT_THAT(saved(), ElementsAre("h0 opened by the user 1"));
}

TEST_F(History, HasAFileOfItsOwnForManagedParts) {
    RTENV_set_qdmanager_active(true);
    HIST_PAL_register_palette();
    open("0001/A", "@DB/0001/A");
    open("no part", "@DB/no part");
    open("Loading", "/parts/a.bkm", true);
    EXPECT_THAT(saved(ask_folder() + "history_qdmgr.pax"), ElementsAre("h0 0001/A 1", "h1 Loading 1"));
    EXPECT_THAT(read(ask_folder() + "history_qdmgr.pax"),
                AllOf(HasSubstr(R"(type="QDMgrPart" location="@DB/0001/A")"), HasSubstr(R"(class="Bookmark")")));
    RTENV_set_qdmanager_active(false);
}

TEST_F(History, LosesItsOldestEntriesAtTheStart) {
    std::string entries = entry("pinned", {2020, 1, 1}, 2) + entry("26 days", {2026, 3, 4}, 0);
    for (int i = 0; i < 250; ++i) entries += entry(std::to_string(i), {2025, 10 - i / 25, 28 - i % 25});
    write_history(entries);
    HIST_PAL_register_palette();
    const std::vector<std::string> left = saved();
    EXPECT_EQ(left.size(), 52U);
    EXPECT_THAT(left, testing::Contains("h7 49 1"));
    EXPECT_THAT(left, testing::Not(testing::Contains("h7 50 1")));
    EXPECT_EQ(left[1], "h7 26 days 1");
}

TEST_F(History, KeepsADamagedFileAside) {
    CFI_replace_file(ask_file(), "<Palette><PaletteEntry");
    CFI_replace_file(ask_folder() + "history.xpl", "<Palette/>");
    UI_take_answers();
    HIST_PAL_register_palette();
    EXPECT_THAT(UI_take_answers(), HasSubstr("The old one is kept as " + ask_folder() + "history_damaged"));
    open("Lid");
    EXPECT_THAT(saved(), ElementsAre("h0 Lid 1"));
    std::vector<std::string> kept;
    CFI_list_files(ask_folder() + "history_damaged*", &kept);
    ASSERT_EQ(kept.size(), 1U);
    EXPECT_EQ(read(kept[0]), "<Palette><PaletteEntry");
    EXPECT_EQ(CFI_ask_file_exist(ask_folder() + "history.xpl"), 0) << "it would have replaced the present one";
}

TEST_F(History, TakesOverTheFileOfAnOlderRelease) {
    write_history(entry("old", {2026, 3, 1}));
    CFI_rename_file(ask_file(), ask_folder() + "history.xpl");
    HIST_PAL_register_palette();
    EXPECT_THAT(saved(), ElementsAre("h7 old 1"));
}

TEST_F(History, KeepsWhatAnotherSessionHasRecorded) {
    HIST_PAL_register_palette();
    open("mine");
    std::string text = read();
    text.insert(text.find("</Palette>"), entry("theirs", {2026, 3, 29}, 2));
    CFI_replace_file(ask_file(), text);
    open("mine too");
    EXPECT_THAT(saved(), ElementsAre("h0 mine 1", "h1 theirs 2", "h2 mine too 1"));
}

TEST_F(History, IsGroupedByAge) {
    write_history(entry("pinned", {2026, 1, 1}, 2) + entry("22 days", {2026, 3, 8, 23}) +
                  entry("21 days", {2026, 3, 9}) + entry("8 days", {2026, 3, 22, 23}) + entry("7 days", {2026, 3, 23}) +
                  entry("2 days", {2026, 3, 28, 23}) + entry("2 minutes ago", {2026, 3, 29, 23}) +
                  entry("today", {2026, 3, 30}) + entry("undated", {2026, 13, 1}));
    HIST_PAL_register_palette();
    EXPECT_THAT(screen(), HasSubstr("  Pinned\n    pinned  (pinned)\n"
                                    "  Older Entries\n    22 days\n"
                                    "  3 Weeks Ago\n    21 days\n    8 days\n"
                                    "  Past Week\n    7 days\n    2 days\n"
                                    "  Yesterday\n    2 minutes ago\n"
                                    "  Today\n    today\n  <Close>"));
}

TEST_F(History, DoesWhatItsEntriesStandForAndPinsThem) {
    write_history(entry("Lid", {2026, 3, 1}) + entry("Nut", {2026, 3, 30}, 1, "h8"));
    HIST_PAL_register_palette();
    screen();
    UI_do("open Lid");
    EXPECT_THAT(used, ElementsAre("Lid"));
    EXPECT_THAT(screen(), HasSubstr("  Today\n    Lid *\n    Nut\n")) << "it was used today";
    UI_do("open Nut");
    UI_do("pin Nut");
    UI_do("popup Lid Pin");
    EXPECT_THAT(saved(), ElementsAre("h7 Lid 2", "h8 Nut 2"));
    UI_do("popup Lid Unpin");
    {
        UI_script user{{"Clear History", {"press No"}}, {"Clear History", {"press Yes"}}};
        UI_do("popup History Clear History");
        EXPECT_EQ(saved().size(), 2U);
        UI_do("popup History Clear History");
    }
    EXPECT_THAT(saved(), ElementsAre("h8 Nut 2"));
}

TEST_F(History, TellsOfAPinThatIsNotKept) {
    write_history(entry("Nut", {2026, 3, 30}));
    HIST_PAL_register_palette();
    screen();
    rlimit room{};
    getrlimit(RLIMIT_FSIZE, &room);
    std::signal(SIGXFSZ, SIG_IGN);
    const rlimit none{0, room.rlim_max};
    setrlimit(RLIMIT_FSIZE, &none);
    {
        UI_script user{{"History", {sees("can't be saved"), "press OK"}}};
        UI_do("pin Nut");
    }
    setrlimit(RLIMIT_FSIZE, &room);
    EXPECT_THAT(saved(), ElementsAre("h7 Nut 1"));
}

TEST_F(History, RecordsUsedEntriesAndGivesThemBack) {
    HIST_PAL_register_palette();
    const std::string far = folder + "/far";
    CFI_create_directory(far);
    const std::string bolts =
        write("bolts", "name='Bolts'",
              "<PaletteEntry id='id0' pathRoot='" + far +
                  "' transferable='1'><Presentation name='M8'/>"
                  "<ObjectData class='Slot'><Filename>a.prt</Filename></ObjectData><References><GeometricReference "
                  "selection='Face'/></References>"
                  "</PaletteEntry>");
    PAL__window_info_s* window = PAL_open_palette_file(bolts.c_str());
    PAL_activate_window(window);
    UI_do("open M8");
    EXPECT_THAT(saved(), ElementsAre("h0 M8 1"));
    EXPECT_THAT(read(), AllOf(HasSubstr("pathRoot=\"" + far + "\""), HasSubstr(R"(transferable="1")"),
                              HasSubstr(R"(selection="Face")")));

    HIST_PAL_activate_history_palette();
    UI_do("popup M8 Copy");
    PAL_activate_window(window);
    UI_do("popup Bolts Paste");
    XERCES_DOM_ctx palette;
    parse_file(&palette, bolts);
    const XERCES_DOM_node* pasted = PAL_ask_entry(&palette, "id1");
    EXPECT_STREQ(ask_attribute(PAL_ask_entry_object_data(pasted), "class"), "Slot");
    EXPECT_THAT(write_text(pasted), Not(AnyOf(HasSubstr("LastAccess"), HasSubstr("pinState"))));
    EXPECT_EQ(ask_attribute(pasted, "pathRoot"), far);
}

TEST_F(History, OpensWhatItsEntriesOpenInTheirOwnPalettes) {
    PAL_entry_class_data_s data;
    PAL_init_entry_class_data(&data, "Template", [](auto*, tag_t, double*, tag_t) {
        used.push_back("copied");
        return true;
    });
    data.apply = [](XERCES_DOM_node* entry) {
        used.push_back(std::string("opened ") + ask_attribute(PAL_ask_entry_object_data(entry), "class"));
        return true;
    };
    PAL_register_entry_class(&data);
    std::string hinge = entry("hinge", {2026, 3, 30});
    hinge.replace(hinge.find("Slot"), 4, "Template");
    write_history(hinge);
    HIST_PAL_register_palette();
    screen();
    UI_do("open hinge");
    EXPECT_THAT(used, ElementsAre("opened Template"));
}

TEST_F(History, KeepsAsideWhatBecameDamagedMeanwhile) {
    HIST_PAL_register_palette();
    open("Lid");
    for (const char* damaged : {"<Palette><PaletteEntry", "<Role/>"}) {
        CFI_replace_file(ask_file(), damaged);
        open("Nut", "/parts/b.prt");
        EXPECT_THAT(saved(), ElementsAre("h0 Lid 1", "h1 Nut 1")) << damaged;
    }
    std::vector<std::string> kept;
    CFI_list_files(ask_folder() + "history_damaged*", &kept);
    EXPECT_EQ(kept.size(), 2U);
}

TEST_F(History, SaysWhyAnEntryDoesNothing) {
    PAL_entry_class_data_s lost;
    PAL_init_entry_class_data(&lost, "Lost", nullptr);
    lost.handler_library = "nowhere";
    PAL_register_entry_class(&lost);
    std::string entries = entry("a", {2026, 3, 30}) + entry("b", {2026, 3, 30});
    entries.replace(entries.find("Slot"), 4, "Lost");
    entries.replace(entries.find("Slot"), 4, "Unknown");
    write_history(entries);
    HIST_PAL_register_palette();
    screen();
    UI_script user{{"Palette", {"press OK"}}, {"Palette", {"press OK"}}};
    UI_do("open a");
    UI_do("open b");
    take_assertions();
}

TEST_F(History, IsANoteWhereItHasNoFolder) {
    ENV_set_variable("XDG_CONFIG_HOME", "/proc/none");
    HIST_PAL_register_palette();
    EXPECT_THAT(screen(), HasSubstr("The History palette is unavailable due to access restrictions"));
    open("Lid");
    EXPECT_THAT(saved("/history.pax"), IsEmpty());
}

}  // namespace
