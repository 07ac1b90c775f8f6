#include "corebase/error.h"
#include "modelaid/looks.h"
#include "modelstore/solid.h"
#include "qdutilsint/part_files/bui_part_open.h"
#include "qdutilsint/part_files/ui_part_foreign.h"
#include "tests/part_files/file_commands.h"
#include "toolshelf/rtenv.h"
#include "toolshelf/site.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/menus/uifw.h"

namespace {

class OpenDialog : public FileCommands {
protected:
    int run(MENU_return_code_t (*options)() = [] { return MENU_CANCEL; }) {
        char title[] = "Open";
        return UI_PART_display_open_dialog_with_options(&replaced, title, name, BUI_open_box, &name_error, options);
    }
    char name[UI_PART_name_size] = "";
    bool replaced = true;
    int name_error = 0;
};

TEST_F(OpenDialog, KeepsTheLoadOptionsOnlyWithOk) {
    UI_script user{{"Open", {"set Load Structure Only on", "press Options...", "press Cancel"}},
                   {"Open", {"set Load Structure Only on", "set Option Partial", "set File Name a", "press OK"}}};
    EXPECT_EQ(run([] {
                  EXPECT_FALSE(ASSY_ask_load_options().components);  // as the box shows it
                  return MENU_CANCEL;
              }),
              MT_CANCEL);
    EXPECT_TRUE(ASSY_ask_load_options().components);
    EXPECT_EQ(run(), MT_OK);
    EXPECT_EQ(name, file("a.prt"));
    EXPECT_FALSE(replaced);
    EXPECT_FALSE(ASSY_ask_load_options().components);
    EXPECT_TRUE(ASSY_ask_load_options().partially);
}

TEST_F(OpenDialog, StartsTheOptionsOfTheFilterAndOutlivesThoseOfStep) {
    int started = 0;
    UIFW_register_command("QDS::DexUI::StepOptions", [&](auto&) -> int {
        started += UI_PART_foreign_is_step_dialog_open();
        ERROR_raise(PART_damaged);
    });
    UI_script user{{"Open",
                    {"set File Type All Files", sees("<Options...>  (not now)"), "set File Type STEP",
                     "press Options...", "set File Type IGES", "press Options..."}},
                   {"Information", {sees("not available"), "press OK"}},
                   {"Open", {"press Cancel"}}};
    run();
    EXPECT_EQ(started, 1);
    EXPECT_FALSE(UI_PART_foreign_is_step_dialog_open());
}

TEST_F(OpenDialog, ComesBackWhenTheDrawingWizardIsCancelled) {
    int calls = 0;
    UI_PART_foreign_set_display_wizard_flag(true);
    UIFW_register_command("QDS::DexUI::DxfdwgImport", [&](auto&) { return calls++ ? MT_OK : MT_CANCEL; });
    UI_script user{{"Open", {"set File Name a.dxf", "press OK", "press OK"}}};
    EXPECT_EQ(run(), MT_OK);
    EXPECT_EQ(calls, 2);
}

TEST_F(FileCommands, AStepFileOpensBesideAnotherPartOfItsName) {
    const tag_t plate = create("plate");
    RM_create_entity(plate, *QDS::Zelt::point({1, 2, 3}));
    ASSERT_EQ(PART_save_as(plate, file("plate.step")), 0);
    EXPECT_EQ(PART_ask_filename_of_part(open("plate.step")), file("plate_2.prt"));
    EXPECT_EQ(BASE_open_part(file("plate.step"), nullptr, &status), PART_already_open);
    UI_script user{{"Open", {sees("A part named plate_2 is already open."), "press OK"}}};
    EXPECT_TRUE(bui_Part_OpenError(file("plate.step").c_str(), PART_already_open, &status));

    const std::string written_anew = contents(file("plate.step"));
    CFI_replace_file(file("plate.step"), written_anew);
    EXPECT_EQ(PART_ask_filename_of_part(open("plate.step")), file("plate_3.prt"));
}

TEST_F(FileCommands, AStepFileWrittenOverByItsPartNoLongerStandsInForIt) {
    const tag_t plate = create("plate");
    for (const double x : {1, 2}) RM_create_entity(plate, *QDS::Zelt::point({x, 0, 0}));
    ASSERT_EQ(PART_save_as(plate, file("plate.step")), 0);
    const tag_t opened = open("plate.step");
    ASSERT_FALSE(PART_ask_modified(opened));
    {
        const UNDO_change hiding("Hide");  // is undone at the end
        LOOK_set_blanked(RM_ask_entities_of_part(opened)[0]->tag(), true);
        ASSERT_EQ(PART_save_as(opened, file("plate.step")), 0);
    }
    EXPECT_TRUE(PART_ask_modified(opened)) << "Close asks";
}

using OpenReport = FileCommands;

TEST_F(OpenReport, ListsTheFilesInColumns) {
    status.entries = {{"wheel.prt", PART_not_found},
                      {"", PART_out_of_step},
                      {"x", PART_changed_since},
                      {"clip.prt", PART_too_new, "class Acme::Clip"}};
    UI_script user{
        {"Open",
         {sees("Warnings while opening car."), sees("wheel.prt - not found, left as an unloaded part"),
          sees("Unknown   - "), sees("Try closing the part"), sees("class Acme::Clip"), misses("x    "), "press OK"}}};
    EXPECT_TRUE(bui_Part_OpenError("car", 0, &status));
}

TEST_F(OpenReport, BecomesAListAtSixteenLines) {
    status.entries.assign(12, {"a", PART_damaged});
    UI_script user{{"Open", {misses("Messages"), "press OK"}}, {"Open", {sees("Messages"), "press OK"}}};
    bui_Part_OpenError("car", 0, &status);
    status.entries.push_back({"a", PART_damaged});
    bui_Part_OpenError("car", 0, &status);
}

TEST_F(OpenReport, KeepsQuietWhereNobodyWantsIt) {
    const UI_script nobody{};
    EXPECT_FALSE(bui_Part_OpenError("car", 0, nullptr));
    status.entries = {{"a", PART_changed_since}};
    EXPECT_FALSE(bui_Part_OpenError("car", 0, &status));
    status.entries = {{"a", PART_damaged}, {"b", PART_open_cancelled}};
    EXPECT_FALSE(bui_Part_OpenError("car", 0, &status));
    RTENV_set_under_automation(true);
    EXPECT_TRUE(bui_Part_OpenError("car", PART_damaged, nullptr));
}

TEST(UserExit, DecidesWhoGoesOnAndWithWhichName) {
    const struct {
        int mode, status, response, answer;
        const char* name;
    } cases[] = {{bui_Part_exit_open, 0, 2, 0, ""},         {bui_Part_exit_open, 1, 2, 0, "theirs"},
                 {bui_Part_exit_open, 1, 3, 3, ""},         {bui_Part_exit_save, 1, 2, 2, ""},
                 {bui_Part_exit_save_as, 1, 1, 1, ""},      {bui_Part_exit_save_as, 1, 3, 0, ""},
                 {bui_Part_exit_import, 1, 2, 0, "theirs"}, {4, 1, 2, 0, "ours"}};
    for (const auto& row : cases) {
        SITE_files().user_exit = [&](int, std::string* name, int* response, int* status) {
            EXPECT_EQ(std::exchange(*name, "theirs"), "ours");
            *response = row.response;
            *status = row.status;
        };
        FSPEC file = "ours";
        EXPECT_EQ(bui_Part__fileUI(&file, row.mode), row.answer) << &row - cases;
        EXPECT_EQ(file, row.name) << &row - cases;
    }
}

}  // namespace
