#include "corebase/cfi_directory.h"
#include "corebase/sys.h"
#include "qdutilsint/palettes/palette_dialogs.h"
#include "tests/palettes/palettes.h"
#include "widgetry/dialogs/message.h"

using testing::Contains;
using testing::ElementsAre;

namespace {

class PaletteSession : public Palettes {
protected:
    static std::string key(const std::string& name) {
        return "HKEY_CURRENT_USER\\Software\\Quadrel Solutions\\###\\@@@@\\General\\Palettes\\" + name + "\\";
    }
    static std::string ask_address(const std::string& name) {
        std::string address;
        REG_ask_string(key(name), "URL", &address, "");
        return address;
    }
    static int ask_view(const std::string& name) {
        int view = 0;
        REG_ask_int(key(name), "TNL_VIEW", &view, -1);
        return view;
    }
};

TEST_F(PaletteSession, OpensThePalettesOfTheLastOneInTheirOrder) {
    const std::string bolts = write("bolts", "name='Bolts'"), nuts = write("nuts", "name='Nuts'"),
                      history = write("history", "name='History'");
    REG_store_string(key("Custom\\Palette10"), "URL", bolts);
    REG_store_string(key("Custom\\Palette2"), "URL", nuts);
    REG_store_string(key("Custom\\Palette3"), "URL", folder + "/gone.pax");
    REG_store_string(key("Custom\\Palette4"), "URL", "");
    REG_store_int(key("Custom\\Palette2"), "TNL_WIDTH", 0);
    REG_store_int(key("Custom\\Palette2"), "TNL_VIEW", 99);
    REG_store_int(key("Custom\\Palette10"), "TNL_WIDTH", 432);
    REG_store_int(key("Custom\\Palette10"), "TNL_VIEW", PAL_tiles);
    REG_store_string(key("Standard\\Palette1"), "URL", folder + "/history_qdmgr.pax");
    REG_store_int(key("Standard\\Palette1"), "TNL_VIEW", PAL_list);

    PAL_init_module();
    PAL_window_data_s data;
    PAL_init_window_data(&data, history.c_str());
    data.window_type = 19508;
    PAL__window_info_s* standard = PAL_create_window(&data);
    PAL_load_registry();
    EXPECT_THAT(tabs(), ElementsAre("History", "Nuts", "gone.pax", "Bolts"));
    EXPECT_EQ(MT_thumbnail_ask_tab_width(&MT_ask_thumbnail_tabs().back()), 432);
    EXPECT_EQ(PAL_set_current_window_view(standard, PAL_list), PAL_list);
    for (const std::string& line :
         {std::string("PAL::REG - PAL_TNL_WIDTH_VKEY"), std::string("PAL::REG - Palette URL not set"),
          "PAL::REG - Cannot open Palette URL <" + folder + "/gone.pax>"})
        EXPECT_THAT(ERROR_ask_log(), Contains(line));

    PAL_close_palette_file((folder + "/gone.pax").c_str());
    PAL_save_registry();
    EXPECT_THAT(REG_query_immediate_key_info(key("Custom")), ElementsAre("Palette1", "Palette2"));
    EXPECT_EQ(ask_address("Custom\\Palette1"), nuts);
    EXPECT_EQ(ask_address("Custom\\Palette2"), bolts);
    EXPECT_THAT(REG_query_immediate_key_info(key("Standard")), ElementsAre("Palette1"));
    EXPECT_EQ(ask_address("Standard\\Palette1"), history);
    EXPECT_EQ(ask_view("Custom\\Palette1"), PAL_previews) << "there is no such view";
    EXPECT_EQ(ask_view("Custom\\Palette2"), PAL_tiles);
}

TEST_F(PaletteSession, KeepsWhatOtherSessionsHaveOpened) {
    const std::string bolts = write("bolts", "name='Bolts'"), nuts = write("nuts", "name='Nuts'"),
                      pins = write("pins", "name='Pins'");
    REG_store_string(key("Custom\\Palette1"), "URL", bolts);
    PAL_load_registry();
    PAL_open_palette_file(pins.c_str());
    REG_store_string(key("Custom\\Palette2"), "URL", nuts);  // another session ends
    REG_store_int(key("Custom\\Palette2"), "TNL_VIEW", PAL_tiles);
    PAL_save_registry();
    EXPECT_EQ(ask_address("Custom\\Palette1"), bolts);
    EXPECT_EQ(ask_address("Custom\\Palette2"), pins);
    EXPECT_EQ(ask_address("Custom\\Palette3"), nuts);
    EXPECT_EQ(ask_view("Custom\\Palette3"), PAL_tiles);

    PAL_close_palette_file(bolts.c_str());
    PAL_save_registry();
    EXPECT_THAT(REG_query_immediate_key_info(key("Custom")), ElementsAre("Palette1", "Palette2"));
    EXPECT_EQ(ask_address("Custom\\Palette2"), nuts);
}

TEST_F(PaletteSession, StoresOnlyWhatItsUserHasChanged) {
    const std::string bolts = write("bolts", "name='Bolts'"), nuts = write("nuts", "name='Nuts'"),
                      pins = write("pins", "name='Pins'");
    int number = 0;
    for (const std::string& url : {bolts, nuts, pins})
        REG_store_string(key("Custom\\Palette" + std::to_string(++number)), "URL", url);
    const std::string given = write("given", "name='Given'");
    PAL_open_palette_file(given.c_str());  // as the command line does it
    PAL_load_registry();
    UI_do("palette Nuts");
    UI_do("popup Nuts Icons");

    REG_delete_value(key("Custom\\Palette3"));  // another session ends, in which Pins was closed
    REG_store_int(key("Custom\\Palette1"), "TNL_VIEW", PAL_tiles);
    REG_store_int(key("Custom\\Palette1"), "PLACE", 2);
    REG_store_int(key("Custom\\Palette2"), "TNL_VIEW", PAL_list);
    REG_store_int(key("Custom\\Palette2"), "PLACE", 1);
    for (int i = 0; i < 2; ++i) {
        PAL_save_registry();
        EXPECT_THAT(REG_query_immediate_key_info(key("Custom")), ElementsAre("Palette1", "Palette2", "Palette3"));
        EXPECT_EQ(ask_address("Custom\\Palette1"), given);
        EXPECT_EQ(ask_address("Custom\\Palette2"), nuts);
        EXPECT_EQ(ask_view("Custom\\Palette2"), PAL_icons) << "which this user has chosen";
        EXPECT_EQ(ask_address("Custom\\Palette3"), bolts);
        EXPECT_EQ(ask_view("Custom\\Palette3"), PAL_tiles);
    }
}

TEST_F(PaletteSession, KeepsTheTabOfWhatIsOutOfReachUntilTheUserClosesIt) {
    const std::string bolts = write("bolts", "name='Bolts'"), away = folder + " away";
    REG_store_string(key("Custom\\Palette1"), "URL", bolts);
    std::filesystem::rename(folder, away);
    PAL_load_registry();
    EXPECT_THAT(MT_ask_status_area(), testing::EndsWith("close them: " + bolts));
    PAL_save_registry();
    EXPECT_EQ(ask_address("Custom\\Palette1"), bolts);

    UI_do("palette bolts.pax");
    UI_script user{{"Refresh", {"press OK"}}};  // it still can't be read
    UI_do("popup bolts.pax Refresh");
    std::filesystem::rename(away, folder);
    write("bolts", "name='Bolts'><");
    EXPECT_THROW(UI_do("popup bolts.pax Properties"), UI_refused) << "they would go nowhere";
    write("bolts", "name='Bolts'");
    UI_do("popup bolts.pax Refresh");
    EXPECT_THAT(tabs(), ElementsAre("Bolts"));
    EXPECT_TRUE(PAL_close_palette_file(bolts.c_str()));
    PAL_save_registry();
    EXPECT_EQ(ask_address("Custom\\Palette1"), "");
}

TEST_F(PaletteSession, KeepsTheOrderThatTheUserHasGivenTheTabs) {
    std::vector<PAL__window_info_s*> windows;
    const auto open = [&](const char* name, unsigned type) {
        PAL_window_data_s data;
        const std::string file = write(name, std::string("name='") + name + "'");
        PAL_init_window_data(&data, file.c_str());
        data.window_type = type;
        windows.push_back(PAL_create_window(&data));
    };
    const auto open_standard = [&] {
        for (const char* name : {"Roles", "Library"}) open(name, PAL_may_copy);
    };
    open_standard();
    open("Bolts", PAL_writable_file);
    {
        UI_script user{{"Palettes", {"select Bolts", "press Move Up", "press OK"}}};
        PAL_customize_dialog();
    }
    const auto order = ElementsAre("Roles", "Bolts", "Library");
    EXPECT_THAT(tabs(), order);
    PAL_save_registry();
    std::ranges::for_each(windows, PAL_close_window);
    open_standard();
    PAL_load_registry();
    EXPECT_THAT(tabs(), order);
}

TEST_F(PaletteSession, LeavesNoFilesBehind) {
    const auto cached = [] {
        std::vector<std::string> folders;
        CFI_list_directories(CFI_ask_temporary_directory(), &folders);
        return std::ranges::count_if(folders, [](const std::string& name) { return name.ends_with("_pal"); });
    };
    const auto before = cached();
    PAL_init_module();
    PAL_open_palette_file(write("bolts", "name='Bolts'").c_str());
    EXPECT_EQ(cached(), before + 1);
    SYS_run_termination_fns();
    EXPECT_EQ(cached(), before);
    EXPECT_THAT(tabs(), ElementsAre());
}

}  // namespace
