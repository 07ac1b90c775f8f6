/*
 * Scripts the menus that ask for a file name, a family member or a plain name, and follows a
 * chosen foreign file until it is a loaded part. Names come back in memory the tests free with
 * SM_free, in a vector or in a caller's buffer. Several results depend on whether a part is open
 * or merely saved on disk, so the order of save_all, close_all and the menu call matters.
 */
#include "corebase/error.h"
#include "groupwork/family.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_foreign.h"
#include "modelstore/solid.h"
#include "qdutilsint/menus/menu_gt.h"
#include "qdutilsint/menus/menu_part_file.h"
#include "qdutilsint/menus/menu_select_part.h"
#include "tests/menus/assembly.h"
#include "toolshelf/rtenv.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/menus/uifw.h"

using PartFileMenu = Car;

TEST_F(PartFileMenu, ANewNameIsCompletedAndComesWithUnits) {
    // The unit comes back one higher than it went in, 0 as 1 and 1 as 2, whereas -1 stays as it
    // is. The .5 in plate 1.5 does not count as an extension, so .prt is still added.
    for (const auto& [given, expected] : {std::pair(0, 1), {1, 2}, {-1, -1}}) {
        UI_script user{{"Part Name", {sees("Choose - Specify part filename"), "set File Name plate 1.5", "press OK"}}};
        char* name = nullptr;
        int units = given;
        EXPECT_EQ(MENU_get_part_filename(title, &name, &units, BUI_new_part_box, false), MENU_OK_WITH_NAME);
        EXPECT_EQ(name, file("plate 1.5.prt"));
        EXPECT_EQ(units, expected);
        SM_free(name);
    }
}

TEST_F(PartFileMenu, AFailedTranslationKeepsTheFormerPart) {
    // Saved and then closed, loose.prt is a file without an open part, so choosing loose.stp
    // brings a question, which the script answers with Yes.
    save_all();
    close_all();
    const std::string before = contents(file("loose.prt"));
    ASSERT_EQ(CFI_replace_file(file("loose.stp"), "nonsense"), 0);
    struct User : UI_source {
        std::vector<const char*> lines{"set File Name loose.stp", "press OK", "press Yes", "press OK",
                                       "set File Name car.prt",   "press OK"};
        std::size_t next = 0;
        bool step() override {
            // at() throws if the menus ask for a seventh step.
            UI_do(lines.at(next++));
            return true;
        }
    } user;
    UI_user = &user;
    std::vector<QDS::UString> names;
    EXPECT_EQ(MENU_get_part_filename_and_load(title, true, false, BUI_open_component_box, names), MENU_OK);
    // UI_user points at a local object, so it is cleared before that goes out of scope.
    UI_user = nullptr;
    EXPECT_THAT(names, testing::ElementsAre(file("car.prt")));
    // These are car, axle and wheel: no part for loose.stp is left behind by the failed reading.
    EXPECT_EQ(PART_ask_num_parts(), 3);
    EXPECT_EQ(CONTEXT_ask_root_part(), NULL_TAG);
    EXPECT_EQ(contents(file("loose.prt")), before);
}

TEST_F(PartFileMenu, AForeignFileIsNotTheOpenPartOfItsName) {
    RM_create_entity(loose, *QDS::Zelt::point({1, 2, 3}));
    // loose stays open, so the translated part cannot take its name and becomes loose_2. Three
    // calls in a row must give that same file, not a loose_3. The last Part Name entry serves both
    // the second and the third call.
    ASSERT_EQ(PART_save_as(loose, file("loose.stp")), 0);
    save_all();
    const UI_script::Step name = "set File Name loose.stp";
    UI_script user{{"Select Part", {"press Choose Part File"}},
                   {"Part Name", {name, "press OK"}},
                   {"Select Part", {"press Choose Part File"}},
                   {"Part Name", {name, "press OK", name, "press OK"}}};
    for (int time = 0; time < 2; ++time) {
        char* chosen = nullptr;
        EXPECT_EQ(MENU_select_part_with_dfr(title, nullptr, nullptr, true, true, BUI_open_component_box, false, false,
                                            &chosen),
                  MENU_OK);
        EXPECT_EQ(chosen, file("loose_2.prt"));
        SM_free(chosen);
    }
    std::vector<QDS::UString> names;
    EXPECT_EQ(MENU_get_part_filename_and_load(title, true, false, BUI_open_component_box, names), MENU_OK);
    EXPECT_THAT(names, testing::ElementsAre(file("loose_2.prt")));
}

TEST_F(PartFileMenu, OnlyWhatIsTranslatedAnewReplacesTheFormerPart) {
    save_all();
    // The single Yes is for the last check, loose.dxf with the part closed: the former loose.prt
    // is removed and the answer is MT_OK. While the part is open the answer is 0 and the file
    // stays.
    const UI_script user{{"Open Part", {"press Yes"}}};
    const auto check = [&](const char* name) {
        const int answer = MENU_check_translated_file_for_overwrite(file(name).c_str());
        return std::pair(answer, CFI_ask_file_exist(file("loose.prt")) == 0);
    };
    // The unary plus turns the enumerator into an int, so that both pairs have the same type.
    for (const char* other : {"loose.jt", "loose.prt"}) EXPECT_EQ(check(other), std::pair(+MT_OK, true)) << other;
    EXPECT_EQ(check("new.dxf"), std::pair(0, true));
    EXPECT_EQ(check("loose.dxf"), std::pair(0, true)) << "the part is open";
    close_all();
    EXPECT_EQ(check("loose.dxf"), std::pair(+MT_OK, false));
}

TEST_F(PartFileMenu, ATemplateLeadsOnToItsMembers) {
    PART_facts(loose).family_template = true;
    FAM_members(loose) = {{"small", file("axle.prt")}, {"large", file("wheel.prt")}};
    // Back in the member list returns to the part list, and naming the template in the file box
    // leads to the same members. large is the second entry, hence member_index 1 and wheel.prt.
    UI_script user{{"Select Part", {"open loose"}},
                   {"Select Family Member", {"press Back"}},
                   {"Select Part", {"press Choose Part File"}},
                   {"Part Name", {"set File Name loose", "press OK"}},
                   {"Select Family Member", {"set Member large", "press OK"}}};
    char* name = nullptr;
    KQ_FAM_intent_data_s* intent = nullptr;
    ASSERT_EQ(MENU_select_part_filename(title, nullptr, nullptr, true, true, false, false, &name, &intent), MENU_OK);
    EXPECT_EQ(name, file("wheel.prt"));
    EXPECT_EQ(intent->member_index, 1);
    SM_free(name);
    SM_free(intent);
}

TEST_F(PartFileMenu, CancelEmptiesAPlainName) {
    char name[MENU_name_size] = "old";
    // The second call offers new, the result of the first, and Cancel must clear it rather than
    // leave it in the buffer.
    UI_script user{{"Enter Name", {"set Name new", "press OK", sees("Name: new"), "press Cancel"}}};
    EXPECT_EQ(MENU_get_name(title, name), MENU_OK);
    EXPECT_EQ(MENU_get_name(title, name), MENU_CANCEL);
    EXPECT_STREQ(name, "");
}

TEST_F(PartFileMenu, TheTranslatorLibraryBracketsTheReading) {
    const std::string model = CFI_merge_filespec(folder, "nut", CFI_catia_v4_model), step = "set File Name " + model;
    ASSERT_EQ(CFI_replace_file(model, ""), 0);
    std::vector<QDS::UString> names;
    const auto open = [&] {
        UI_script user{{"Part Name", {step.c_str(), "press OK"}}};
        return MENU_get_part_filename_and_load(title, true, false, BUI_open_component_box, names);
    };
    EXPECT_EQ(ERROR_catch("test", open), 3285001);  // it is not installed

    auto& entries = PART_library(PART_format::catia_v4).entries;
    // The library now has an entry but lacks TRANCAT_prep, which gives a different code from a
    // library that is not installed.
    entries["other"] = 0;
    EXPECT_EQ(ERROR_catch("test", open), 3285002);
    // A preparation that returns MT_CANCEL stops the import, and the library must not stay loaded
    // on this path either.
    entries["TRANCAT_prep"] =
        std::function([](const char*, const char*, const char*, int) -> int { return MT_CANCEL; });
    EXPECT_EQ(ERROR_catch("test", open), 3285004);
    EXPECT_FALSE(PART_library(PART_format::catia_v4).loaded);

    std::string calls;
    entries = {{"TRANCAT_prep", std::function([&](const char*, const char*, const char*, int) -> int {
                    calls += "prepare ";
                    return MT_OK;
                })},
               {"TRANCAT_post", std::function([&](int) { calls += "finish"; })}};
    PART_register_translator(CFI_catia_v4_model, {[&](tag_t, const std::string&) { calls += "read "; }, {}});
    EXPECT_EQ(open(), MENU_OK);
    EXPECT_EQ(calls, "prepare read finish");
    EXPECT_FALSE(PART_library(PART_format::catia_v4).loaded);
}

TEST_F(PartFileMenu, OptionsFollowTheFilter) {
    std::vector<bool> flags;
    UIFW_register_command("QDS::DexUI::Catiav4Import", [&](auto&) {
        // Recorded inside the command, because the flag is true while it runs and must be false
        // once the menu has ended.
        flags.push_back(PART_foreign_settings().catia_v4_file_dialog);
        return MT_OK;
    });
    // No command is registered here for the v5 type, so its Options button brings the notice and
    // adds nothing to flags.
    const std::string filter = "set File Type " + CFI_ask_descriptive_name(CFI_catia_v4_model),
                      missing = "set File Type " + CFI_ask_descriptive_name(CFI_catia_v5_part);
    UI_script user{{"Part Name",
                    {sees("<Options...>  (not now)"), filter.c_str(), "press Options...", missing.c_str(),
                     "press Options..."}},
                   {"Information", {sees("The options are not available"), "press OK"}},
                   {"Part Name", {"press Cancel"}}};
    std::vector<QDS::UString> names;
    EXPECT_EQ(MENU_get_part_filename_and_load(title, false, false, BUI_open_component_box, names), MENU_CANCEL);
    EXPECT_THAT(flags, testing::ElementsAre(true));
    EXPECT_FALSE(PART_foreign_settings().catia_v4_file_dialog);
}

TEST_F(PartFileMenu, TheDataManagementSettlesTheNameWithoutAFileBox) {
    RTENV_set_qdmanager_active(true);
    UI_script user{{"Choose", {"set Number 0042", "set Units Inches", "press OK"}}};
    char* name = nullptr;
    int units = 0;
    // The script gives just the number, and revision A is filled in. Inches comes back as 2, and
    // the code is MENU_OK instead of MENU_OK_WITH_NAME.
    EXPECT_EQ(MENU_get_part_filename(title, &name, &units, BUI_new_part_box, false), MENU_OK);
    EXPECT_STREQ(name, "@DB/0042/A");
    EXPECT_EQ(units, 2);
    SM_free(name);
}
