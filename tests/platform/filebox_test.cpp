/*
 * Runs file boxes against scripted users and checks the code and the names they give back. A
 * UI_script lists, for one box after another, its title and the steps to take, some of which look
 * at what is shown. The string passed to a box is both its starting name and its answer, so the
 * tests empty it with std::exchange before the next one opens. Folder and type are remembered from
 * box to box, which makes the order of the script entries and calls part of what is tested.
 */
#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "tests/support/script.h"
#include "widgetry/dialogs/mt_filebox.h"

using testing::ElementsAre, testing::HasSubstr;

namespace {
struct FileBoxes : testing::Test {
    const std::string folder = CFI_append_delimiter(CFI_ask_temporary_directory()) + "job/";
    std::string name;

    // The folder old/ has to exist before old/d.prt is written. EXPECT is used because ASSERT
    // returns from the function, which a constructor doesn't allow.
    FileBoxes() {
        EXPECT_EQ(CFI_create_directory(folder + "old"), 0);
        EXPECT_EQ(CFI_set_default_directory(folder), 0);
        for (const char* file : {"a.prt", "b.step", "c.STP", "old/d.prt"})
            EXPECT_EQ(CFI_replace_file(folder + file, ""), 0);
    }
    static auto sees(const std::string& text) {
        // The text is captured by value, as the step runs later, when the script reaches it and
        // the argument is gone.
        return [=] { EXPECT_THAT(UI_show().back(), HasSubstr(text)); };
    }
};
}  // namespace

TEST_F(FileBoxes, ListFilesByTypeAndRememberTheFolder) {
    // Extensions match in either case, so c.STP is listed as STEP. The typed "b" is completed to
    // b.step, the file that exists. The second box ends in old/, and the third one opens there.
    UI_script user{{"Open",
                    {sees("Files: a.prt | old/\n"), "set File Type STEP", sees("Files: b.step | c.STP | old/\n"),
                     "set File Name b", "press OK"}},
                   {"Open", {"set File Type Part", "set Files old/", "set Files d.prt", "press OK"}},
                   {"Open", {sees("Filter: old/*.prt\n"), "set File Name x", "press Cancel"}}};
    EXPECT_EQ(BUI_create_filebox(BUI_open_box, "", "Open", &name), MT_OK);
    EXPECT_EQ(std::exchange(name, ""), folder + "b.step");
    EXPECT_EQ(BUI_create_filebox(BUI_open_box, "", "Open", &name), MT_OK);
    EXPECT_EQ(std::exchange(name, ""), folder + "old/d.prt");
    EXPECT_EQ(BUI_create_filebox(BUI_open_box, "", "Open", &name), MT_CANCEL);
    // The "x" typed before Cancel must not reach the caller.
    EXPECT_EQ(name, "");
    // The open box has moved to old/, but the save box still starts in the default folder.
    EXPECT_EQ(bui_Util_GetDFRFilterPath(BUI_save_box), folder);
}

TEST_F(FileBoxes, RememberTheTypeButNoFolderThatIsNotThere) {
    name = folder + "nowhere/a.prt";
    // Six entries serve four calls: the third to fifth belong to one call, where OK without a name
    // brings up a message and then the box again. The missing folder is dropped from the starting
    // name but "a.prt" is kept, and the STEP filter later comes without "nowhere/".
    UI_script user{{"Import", {sees("Filter: *.prt\n  Files: a.prt | old/\n  File Name: a.prt"), "press OK"}},
                   {"Import", {"set File Type STEP", "set File Name nowhere/b", "press OK"}},
                   {"Import", {sees("[STEP]"), sees("Filter: *.stp;*.step"), "set File Type All Files", "press OK"}},
                   {"Import", {sees("Enter the name"), "press OK"}},
                   {"Import", {"set Files a.prt", "press OK"}},
                   {"Import", {sees("[All Files]"), "press Cancel"}}};
    for (const char* chosen : {"a.prt", "nowhere/b.stp", "a.prt"}) {
        EXPECT_EQ(BUI_create_filebox(BUI_import_part_box, "", "Import", &name), MT_OK);
        EXPECT_EQ(std::exchange(name, ""), folder + chosen);
    }
    EXPECT_EQ(BUI_create_filebox(BUI_import_part_box, "", "Import", &name), MT_CANCEL);
}

TEST_F(FileBoxes, OpenOddNamesThatAreThereAndSayWhyANewOneIsRefused) {
    {
        // The check of characters is off only within this block, so that the odd file can be made
        // while the box below still refuses a new name like it.
        const CFI_character_checking off(false);
        ASSERT_EQ(CFI_replace_file(folder + "why?.prt", ""), 0);
    }
    UI_script user{{"Open", {"set File Name when?", "press OK"}},
                   {"Open", {sees("can't have < > : \" | ? or * in its name"), "press OK"}},
                   {"Open", {"set File Name why?", "press OK"}}};
    EXPECT_EQ(BUI_create_filebox(BUI_open_box, "", "Open", &name), MT_OK);
    EXPECT_EQ(name, folder + "why?.prt");
}

TEST_F(FileBoxes, GiveANameWithARevisionTheExtensionOfTheType) {
    for (const char* file : {"a 1.2.prt", "a 1.2.step", "a.new.step", "a.prt.step", "list", "list 1.0"})
        ASSERT_EQ(CFI_replace_file(folder + file, ""), 0);
    // The rows run in order, and "show" keeps the type STEP that the first one sets. The ".2" of
    // "a 1.2" is no extension, so ".step" is added, while "a.prt" is an existing file and stays as
    // typed. Exporting adds ".expr" to "list 1.2" but leaves "list.txt" alone.
    const struct {
        int kind;
        const char *type, *typed, *answer;
    } cases[] = {{BUI_open_box, "set File Type STEP", "set File Name a 1.2", "a 1.2.step"},
                 {BUI_open_box, "show", "set File Name a.new", "a.new.step"},
                 {BUI_open_box, "show", "set File Name a.prt", "a.prt"},
                 {BUI_open_box, "show", "set File Name list", "list.stp"},
                 {BUI_export_expressions_box, "show", "set File Name list 1.2", "list 1.2.expr"},
                 {BUI_export_expressions_box, "show", "set File Name list.txt", "list.txt"},
                 {BUI_import_expressions_box, "show", "set File Name list 1.0", "list 1.0"}};
    for (const auto& [kind, type, typed, answer] : cases) {
        const UI_script user{{"File", {type, typed, "press OK"}}};
        EXPECT_EQ(BUI_create_filebox(kind, "", "File", &name), MT_OK);
        EXPECT_EQ(std::exchange(name, ""), folder + answer);
    }
}

TEST_F(FileBoxes, ExtraItemsFollowTheType) {
    std::vector<int> types;
    // The filter callback runs once when the box opens and again when the type changes, hence two
    // types in the list. Item 0 is the Options button, which is disabled for parts.
    const auto watch = [&](DLG_cb_data_s* box, auto*) {
        types.push_back(MT_fsb_get_current_data(box).file_type);
        MT_set_fsb_item_sensitivity(box, 0, types.back() != CFI_part);
    };
    name = "a.prt";
    UI_script user{{"Save", {sees("<Options>  (not now)"), "set File Type IGES", sees("<Options>\n"), "press OK"}}};
    EXPECT_EQ(BUI_create_filebox(BUI_save_box, "", "Save", &name, {{MT_BUTTON, "Options"}, {MT_FSB_FILTER_CB, watch}}),
              MT_OK);
    EXPECT_THAT(types, ElementsAre(CFI_part, CFI_iges));
    EXPECT_EQ(name, folder + "a.igs");
    EXPECT_EQ(bui_Util_GetDFRFilter(BUI_save_box), CFI_iges);
}

TEST_F(FileBoxes, TakeSeveralNamesButNoEmptyOne) {
    std::vector<std::string> names;
    // The first two presses of OK come without a name, and neither closes the box nor adds an
    // empty entry.
    UI_script user{{"Add", {"press OK", "press OK", "set File Name old/d", "set Files a.prt", "press OK"}}};
    EXPECT_EQ(BUI_create_file_dialog({.title = "Add", .names = &names}), MT_OK);
    EXPECT_THAT(names, ElementsAre(folder + "old/d.prt", folder + "a.prt"));
}

TEST_F(FileBoxes, KnowTheUsersHome) {
    // The home folder is set to old/ before the box opens, so "~/d" has to end up as old/d.prt.
    ENV_set_variable("HOME", (folder + "old").c_str());
    UI_script user{{"Open", {"set File Name ~/d", "press OK"}}};
    EXPECT_EQ(BUI_create_filebox(BUI_open_box, "", "Open", &name), MT_OK);
    EXPECT_EQ(name, folder + "old/d.prt");
}
