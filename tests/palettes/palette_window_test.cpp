#include "corebase/cfi_directory.h"
#include "modelstore/context.h"
#include "modelstore/part.h"
#include "qdutilsint/palettes/entry_class.h"
#include "tests/palettes/palettes.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "toolshelf/ap.h"
#include "widgetry/windows/desktop.h"

using testing::Contains;
using testing::ElementsAre;

namespace {

using PaletteWindow = Palettes;

TEST_F(PaletteWindow, ShowsAFileUntilItIsClosed) {
    const std::string bolts = write("bolts", "name='Bolts' application='all of them'"),
                      nuts = write("nuts", "name='Nuts'");
    PAL__window_info_s* window = PAL_open_palette_file(bolts.c_str());
    ASSERT_TRUE(window);
    EXPECT_FALSE(PAL_open_palette_file(bolts.c_str()));
    CFI_set_default_directory(folder);
    EXPECT_FALSE(PAL_open_palette_file("bolts.pax")) << "by its short name, either";
    std::filesystem::permissions(nuts, std::filesystem::perms::owner_read);
    EXPECT_EQ(PAL_set_window_type(PAL_open_palette_file("nuts.pax"), PAL_writable_file), PAL_read_only_file);
    EXPECT_EQ(PAL_set_window_type(window, PAL_read_only_file & ~PAL_may_close), PAL_writable_file);
    EXPECT_THAT(tabs(), ElementsAre("Bolts", "Nuts"));

    EXPECT_FALSE(PAL_close_palette_file(bolts.c_str())) << "its type forbids it";
    EXPECT_TRUE(PAL_close_palette_file("nuts.pax"));
    EXPECT_FALSE(PAL_close_palette_file("nuts.pax"));
    EXPECT_THAT(tabs(), ElementsAre("Bolts"));
    EXPECT_FALSE(PAL_open_palette_file((folder + "/none.pax").c_str()));
    EXPECT_THAT(ERROR_ask_log(), Contains(testing::StartsWith("PAL::OPEN - Cannot read")));
}

TEST_F(PaletteWindow, IsTheSameForTheSameDescription) {
    static bool may_close = false;
    const std::string bolts = write("bolts", "name='Bolts'");
    PAL_window_data_s data;
    EXPECT_FALSE(PAL_create_window(&data));
    take_assertions();
    PAL_init_window_data(&data, bolts.c_str());
    data.close_cb = [](int, PAL__window_info_s*) { return may_close; };
    data.tooltip = "Screws";
    PAL__window_info_s* window = PAL_create_window(&data);
    data.window_type = PAL_read_only_file;
    EXPECT_EQ(PAL_create_window(&data), window);
    data.popup_menu_cb = [](int, auto**, auto*) { return true; };
    EXPECT_FALSE(PAL_create_window(&data));
    PAL_close_window(window);
    EXPECT_THAT(tabs(), ElementsAre("Screws"));
    may_close = true;
    PAL_close_window(window);
    EXPECT_THAT(tabs(), ElementsAre());
}

TEST_F(PaletteWindow, AllowsSomeViews) {
    const std::string bolts = write("bolts", "");
    PAL_window_data_s data;
    PAL_init_window_data(&data, bolts.c_str());
    data.allowed_views = 1 << PAL_previews | 1 << PAL_list;
    PAL__window_info_s* window = PAL_create_window(&data);
    EXPECT_EQ(PAL_set_current_window_view(window, PAL_list), PAL_previews);
    try {
        PAL_set_current_window_view(window, PAL_icons);
        ADD_FAILURE();
    } catch (const QDS::Error::Exception& error) {
        EXPECT_EQ(error.GetCode(), PAL_view_denied);
        EXPECT_STREQ(error.what(), "The desired view is denied by current palette window.");
    }
    EXPECT_EQ(PAL_set_current_window_view(window, PAL_list), PAL_list);
    PAL__reset_window_state();
    EXPECT_EQ(PAL_set_current_window_view(window, PAL_list), PAL_previews);
}

TEST_F(PaletteWindow, HasTheIconOfItsPalette) {
    const auto icon_of = [&](const std::string& name, const std::string& presentation) {
        PAL_open_palette_file(write(name, presentation).c_str());
        return MT_ask_thumbnail_tabs().back().icon;
    };
    CFI_replace_file(folder + "/bolt.png", "a picture");
    EXPECT_EQ(icon_of("plain", ""), "file_html");
    EXPECT_EQ(icon_of("named", "bitmap='machine_open'"), "machine_open");
    const std::string file = icon_of("bolts", "bitmap='bolt.png'");
    EXPECT_NE(file, "bolt.png") << "it means nothing elsewhere";
    EXPECT_EQ(CFI_ask_file_exist(file), 0);
}

TEST_F(PaletteWindow, KeepsItsPaletteWhenTheFileCannotBeReadAgain) {
    const std::string bolts = write("bolts", "name='Bolts'");
    PAL__window_info_s* window = PAL_open_palette_file(bolts.c_str());
    write("bolts", "name='Screws' application='QD_APP_STUDIO'");
    EXPECT_TRUE(PAL_reload_window(window));
    EXPECT_THAT(tabs(), ElementsAre());
    write("bolts", "name='Screws' application='All'");
    EXPECT_TRUE(PAL_reload_window(window));
    EXPECT_THAT(tabs(), ElementsAre("Screws"));
    CFI_replace_file(bolts, "<Palette><Presen");
    EXPECT_FALSE(PAL_reload_window(window));
    EXPECT_THAT(tabs(), ElementsAre("Screws"));
}

// What somebody is typing into the file must not be lost because of an entry.
TEST_F(PaletteWindow, LeavesAloneAFileThatCannotBeReadAnyMore) {
    const std::string bolts =
        write("bolts", "name='Bolts'",
              "<PaletteEntry id='a'><Presentation name='one'/><ObjectData class='Slot'/></PaletteEntry>");
    PAL_entry_class_data_s slot;
    PAL_init_entry_class_data(&slot, "Slot", nullptr);
    PAL_register_entry_class(&slot);
    PAL_activate_window(PAL_open_palette_file(bolts.c_str()));
    UI_do("popup one Copy");
    for (const std::string typed : {"<Palette><Presentation name='Bolts'>", "<Role title='Bolts'/>"}) {
        CFI_replace_file(bolts, typed);
        for (const char* step : {"popup Bolts Paste", "popup one Delete"}) {
            EXPECT_THROW(UI_do(step), QDS::Error::Exception) << step;
            std::string text;
            EXPECT_EQ(CFI_read_file(bolts, &text), 0);
            EXPECT_EQ(text, typed) << step;
        }
    }
}

TEST_F(PaletteWindow, OutlivesACleanerOfTemporaryFiles) {
    const std::string bolts = write("bolts", "name='Bolts'");
    PAL__window_info_s* window = PAL_open_palette_file(bolts.c_str());
    std::vector<std::string> folders;
    CFI_list_directories(CFI_ask_temporary_directory(), &folders);
    for (const std::string& folder : folders)
        if (folder.ends_with("_pal")) CFI_delete_directory(folder);
    EXPECT_TRUE(PAL_reload_window(window));
    EXPECT_TRUE(PAL_open_palette_file(write("nuts", "name='Nuts'").c_str()));
}

TEST_F(PaletteWindow, MayHaveAWebAddress) {
    struct Web final : DESKTOP_port {
        Web() { DESKTOP_set_port(this); }
        ~Web() override { DESKTOP_set_port(nullptr); }
        int Download(const std::string& address, const std::string& file) override {
            return address == "http://shop/nuts.pax"
                       ? CFI_replace_file(file, "<Palette><Presentation name='Nuts'/></Palette>")
                       : 22;
        }
    } web;
    EXPECT_TRUE(PAL_open_palette_file(("file://" + write("b 1", "name='Bolts'")).c_str()));
    EXPECT_FALSE(PAL_open_palette_file(("file://" + folder + "/b%201.pax").c_str())) << "it is open";
    EXPECT_TRUE(PAL_open_palette_file("http://shop/nuts.pax"));
    EXPECT_FALSE(PAL_open_palette_file("http://shop/none.pax"));
    EXPECT_THAT(tabs(), ElementsAre("Bolts", "Nuts"));
}

TEST_F(PaletteWindow, IsOfferedInItsApplications) {
    PAL_open_palette_file(write("bolts", "name='Bolts' application='QD_APP_STUDIO, QD_APP_DRAFTING'").c_str());
    PAL_open_palette_file(write("nuts", "name='Nuts' application='ALL'").c_str());
    EXPECT_THAT(tabs(), ElementsAre("Nuts"));
    CONTEXT_set_root_part(PART_create("lid", "", PART_metric));
    AP_set_application(AP_drafting);
    EXPECT_THAT(tabs(), ElementsAre("Bolts", "Nuts"));
}

}  // namespace
