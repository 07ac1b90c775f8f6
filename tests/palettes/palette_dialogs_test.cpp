// The dialogs about whole palettes: opening, storing under another name, properties, and the list of all tabs.
#include "qdutilsint/palettes/palette_dialogs.h"

#include "qdutilsint/palettes/customize_action.h"
#include "qdutilsint/palettes/palette_file.h"
#include "tests/palettes/palettes.h"
#include "tests/support/script.h"
#include "vaultlink/objects.h"
#include "widgetry/dialogs/message.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

// Operates the dialogs as a user would and checks the palette files, the list of tabs and the text
// on the screen. UI_do carries out a step at once, while a UI_script is set up beforehand and
// answers the dialogs that come up during later steps. The script must therefore exist before the
// step that opens its dialog, and its answers are given in the order in which the dialogs appear.
class PaletteDialogs : public Palettes {
protected:
    static std::string read(const std::string& file) {
        std::string text;
        return CFI_read_file(file, &text) == 0 ? text : "none";
    }
    static std::string screen() {
        std::string text;
        // Joins everything on show, palettes as well as dialogs, so a test can also check that
        // something has gone.
        for (const std::string& dialog : UI_show()) text += dialog;
        return text;
    }
};

TEST_F(PaletteDialogs, PropertiesStoreOnlyWhatTheUserChanged) {
    const std::string given = "name='Bolts' bitmap='bolt' application='QD_APP_NOPART,QD_APP_STUDIO'";
    const struct {
        std::vector<const char*> steps;
        const char* stored;
    } cases[] = {
        {{}, "bitmap='bolt' application='QD_APP_NOPART,QD_APP_STUDIO'"},
        {{"set Name Screws"}, R"(name="Screws" bitmap="bolt" application="QD_APP_NOPART,QD_APP_STUDIO")"},
        {{"check Drafting Application"}, R"(application="QD_APP_NOPART,QD_APP_DRAFTING")"},
        {{"check No Part"}, R"(application="None")"},
        {{"check Drafting Application", "check Modeling Application", "check Manufacturing Application"},
         R"(application="All")"},
        {{"set Always Available on"}, R"(application="All")"},
    };
    for (const auto& [steps, stored] : cases) {
        // Each case starts from the same file again, as the one before has changed it.
        const std::string file = write("bolts", given);
        PAL__window_info_s* window = PAL_open_palette_file(file.c_str());
        PAL_activate_window(window);
        UI_do("popup Bolts Properties");
        for (const char* step : steps) UI_do(step, "Palette Properties");
        UI_do("press OK", "Palette Properties");
        EXPECT_THAT(read(file), HasSubstr(stored));
        PAL_close_window(window);
    }
}

TEST_F(PaletteDialogs, PropertiesAreStoredInAPaletteThatHasNoneYet) {
    const std::string file = folder + "/bare.pax";
    // With no Presentation in the file, the tab takes its name from the tooltip. Storing a name
    // has to create the missing element.
    CFI_replace_file(file, "<Palette/>");
    PAL_window_data_s data;
    PAL_init_window_data(&data, file.c_str());
    data.tooltip = "Bare";
    PAL_activate_window(PAL_create_window(&data));
    UI_do("popup Bare Properties");
    UI_do("set Name Screws", "Palette Properties");
    UI_do("press OK", "Palette Properties");
    EXPECT_THAT(read(file), HasSubstr(R"(<Presentation name="Screws" />)"));
}

TEST_F(PaletteDialogs, PropertiesGoWithTheirPalette) {
    const std::string file = write("bolts", "name='Bolts'");
    PAL__window_info_s* window = PAL_open_palette_file(file.c_str());
    PAL_activate_window(window);
    UI_do("popup Bolts Properties");
    // Sets an empty name.
    UI_do("set Name ", "Palette Properties");
    UI_script user{{"Palette Properties", {"press OK"}}};  // it needs a name, and stays open
    UI_do("press OK", "Palette Properties");
    // Reloading the palette must leave its dialog open; closing the palette takes the dialog
    // along.
    PAL_reload_window(window);
    EXPECT_THAT(screen(), HasSubstr("Palette Properties"));
    PAL_close_palette_file(file.c_str());
    EXPECT_THAT(screen(), Not(HasSubstr("Palette Properties")));
}

TEST_F(PaletteDialogs, CloseMeansWhatIsInFront) {
    PAL_activate_window(PAL_open_palette_file(write("bolts", "name='Bolts'").c_str()));
    UI_do("popup Bolts Properties");
    // No dialog is named here, so the first Close goes to the properties in front and the second
    // to the palette behind them.
    UI_do("press Close");
    EXPECT_THAT(screen(), AllOf(HasSubstr("Bolts"), Not(HasSubstr("Palette Properties"))));
    UI_do("press Close");
    EXPECT_THAT(screen(), Not(HasSubstr("Bolts")));
}

TEST_F(PaletteDialogs, OpenTellsWhyNothingCame) {
    const std::string file = write("bolts", "name='Bolts'");
    // The module decides what a location means: without one it is a palette file, with one it is
    // something from which the module makes a palette.
    const auto open = [&](const char* module, bool is_managed, const std::string& location) {
        PAL_open_palette_with_dialog("Open", "Where", "", nullptr, module, PAL_BROWSE_NONE, is_managed);
        UI_do("set Location " + location, "Open");
        UI_do("press OK", "Open");
    };
    open(nullptr, false, file);
    open(nullptr, false, file);  // it's there already
    const std::string hidden = write("nuts", "name='Nuts' application='QD_APP_STUDIO'");
    for (int i = 0; i < 2; ++i) {
        // Clears the line first, so the second round can't pass on the message left by the first.
        // The hint must also come when the hidden palette is open already.
        mtStatusAreaImmediate("");
        open(nullptr, false, hidden);
        EXPECT_THAT(MT_ask_status_area(), HasSubstr("\"Nuts\" is open, but isn't offered"));
    }
    EXPECT_THAT(tabs(), ElementsAre("Bolts"));
    const auto expect = [](const char* first, const char* reason) {
        // The check runs later, when the script reaches its message, so both texts are captured by
        // value. An empty reason matches anything and checks nothing.
        return [=] {
            EXPECT_THAT(screen(), HasSubstr(first));
            EXPECT_THAT(screen(), HasSubstr(reason));
        };
    };
    // The three messages belong to the three calls below, in the same order: a missing file, a
    // missing folder, and a managed location without data management.
    UI_script user{{"Palette", {expect("Could not open the specified palette.", ""), "press OK"}},
                   {"Palette",
                    {expect("Could not create the specified palette.", "The specified directory could not be found."),
                     "press OK"}},
                   {"Palette", {expect("Could not open the specified palette.", ""), "press OK"}}};
    open(nullptr, false, folder + "/none.pax");
    open("samples", false, folder + "/none");
    open("samples", true, "Bolts");  // there is no data management
}

TEST_F(PaletteDialogs, AModuleMakesAPaletteFromAFolder) {
    PAL_window_data_s module;
    PAL_init_dynamic_module_data(&module, "samples");
    PAL_register_dynamic_palette_module(&module, PAL_DI_ALWAYS, [](XERCES_DOM_ctx* palette, const char* page, auto*) {
        // The palette is named after its page, so the tab's name tells which folder the module was
        // given.
        PAL_create_empty_palette(palette, page, page, nullptr, "All");
        return 0;
    });
    PAL_open_palette_with_dialog("Open", "Where", "", nullptr, "samples", PAL_BROWSE_DIR, false);
    const std::string above = "set Folder " + CFI_split_filespec(folder).directory;
    // The first answer names a folder that doesn't exist, the second confirms the message about
    // it, and the third goes to the folder above and picks the subfolder from the list.
    UI_script user{{"Choose Directory as Palette", {"set Folder /none", "press OK"}},
                   {"Choose Directory as Palette", {"press OK"}},  // there is no such folder
                   {"Choose Directory as Palette", {above.c_str(), "set Folders palettes #1", "press OK"}}};
    UI_do("press Browse...", "Open");
    UI_do("press OK", "Open");
    EXPECT_THAT(tabs(), ElementsAre(folder));
    PAL_open_palette_with_dialog("Open", "Where", "", nullptr, "samples", PAL_BROWSE_DIR, false);
    // The same folder with a slash at the end must lead to the open palette and not to a second
    // tab.
    UI_do("set Location " + folder + "/", "Open");
    UI_do("press OK", "Open");
    EXPECT_THAT(tabs(), ElementsAre(folder)) << "it is the same";
}

TEST_F(PaletteDialogs, AModuleMakesAPaletteFromAFolderOfTheDataManagement) {
    VAULT_service() = {.active = true, .user = "ann"};
    VAULT_store_document("@DB/P1/A;Document;notes.txt", "x", "Item");  // into ann's folder
    PAL_window_data_s module;
    PAL_init_dynamic_module_data(&module, "samples");
    PAL_register_dynamic_palette_module(&module, PAL_DI_ALWAYS, [](XERCES_DOM_ctx* palette, const char* page, auto*) {
        PAL_create_empty_palette(palette, page, page, nullptr, "All");
        return 0;
    });
    UI_script user{{"Palette", {"press OK"}}};  // no item is a folder
    // P1 is an item, so the first round ends in the message that the script confirms. The second
    // finds ann's folder and makes a palette named after it.
    for (const char* location : {"P1", "ann"}) {
        PAL_open_palette_with_dialog("Open", "Where", "", nullptr, "samples", PAL_BROWSE_NONE, true);
        UI_do("set Location " + std::string(location), "Open");
        UI_do("press OK", "Open");
    }
    EXPECT_THAT(tabs(), ElementsAre("ann"));
    // The service is shared by all tests. Left active, it would give later ones a data management
    // that they don't expect.
    VAULT_service() = {};
}

TEST_F(PaletteDialogs, ACopyInAnotherFolderFindsItsFiles) {
    // The first entry's file starts from the palette's folder, the second one's from its own
    // pathRoot. In the copy both become absolute paths, since a relative name would be looked for
    // in the other folder.
    const std::string entry =
        "<PaletteEntry id='a'><Presentation name='a'/><ObjectData class='X'><Filename>sub/a.prt</Filename></ObjectData>"
        "</PaletteEntry><PaletteEntry id='b' pathRoot='/own'><Presentation name='b'/><ObjectData class='X'>"
        "<Filename>b.prt</Filename></ObjectData></PaletteEntry>";
    PAL__window_info_s* window =
        PAL_open_palette_file(write("bolts", "name='Bolts'", entry, "transferable='all_yes'").c_str());
    const std::string other = folder + "/other";
    CFI_create_directory(other);
    const std::string name = "set File Name " + other + "/copy";
    // The name is given without an ending, and the file becomes copy.pax. The second time that
    // file exists: No declines to replace it, and Cancel then leaves the dialog, which is still
    // open.
    UI_script user{{"Save Palette File", {name.c_str(), "press OK"}},
                   {"Save Palette File", {name.c_str(), "press OK", "press No", "press Cancel"}}};
    PAL_activate_window(window);
    UI_do("popup Bolts Save As...");
    EXPECT_THAT(read(other + "/copy.pax"), AllOf(HasSubstr("<Filename>" + folder + "/sub/a.prt</Filename>"),
                                                 HasSubstr("<Filename>/own/b.prt</Filename>")));
    CFI_replace_file(other + "/copy.pax", "mine");
    UI_do("popup Bolts Save As...");  // asks before it replaces a file
    EXPECT_EQ(read(other + "/copy.pax"), "mine");
}

TEST_F(PaletteDialogs, TheListMovesAndClosesTabs) {
    // Static, so that the action's callback can set it without a capture.
    static std::string ran;
    const auto add = [](const char* name, auto change) {
        PAL_customize_dialog_action_data_s action;
        PAL_init_customize_dialog_action_data(&action, name, [](const char* which) { ran = which; });
        change(action);
        PAL_register_customize_dialog_action(&action);
    };
    add("Tidy", [](auto&) {});
    // An action that isn't available is missing from the dialog, while one that isn't sensitive is
    // shown but can't be pressed.
    add("Hidden", [](auto& action) { action.available_cb = [](const char*) { return false; }; });
    add("Off", [](auto& action) { action.sensitive_cb = [](const char*) { return false; }; });

    const std::string file = write("a", "name='A' application='All,X'");
    PAL_window_data_s data;
    PAL_init_window_data(&data, file.c_str());
    data.window_type = PAL_has_standard_menus;  // it can't be closed, so it stays in front
    PAL_create_window(&data);
    PAL_open_palette_file(write("b", "name='B'").c_str());
    PAL_open_palette_file(write("c", "name='C'").c_str());
    const auto buttons = [](const char* expected) { return [=] { EXPECT_THAT(screen(), HasSubstr(expected)); }; };
    UI_script user{
        {"Palettes",
         {buttons("A | All,X | "), buttons("<Off>  (not now)"), [] { EXPECT_THAT(screen(), Not(HasSubstr("Hidden"))); },
          "press Tidy", "select A", buttons("<Move Up>  (not now)"), buttons("<Move Down>  (not now)"),
          buttons("<Close>  (not now)"), "select B", buttons("<Move Up>  (not now)"), "press Move Down", "press Close",
          buttons("<Close>  (not now)"), "press OK"}}};
    PAL_customize_dialog();
    EXPECT_EQ(ran, "Tidy");
    EXPECT_THAT(tabs(), ElementsAre("A", "C"));
}

}  // namespace
