#include "corebase/error.h"
#include "groupwork/family.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_foreign.h"
#include "qdutilsint/menus/menu_gt.h"
#include "qdutilsint/menus/menu_part_file.h"
#include "qdutilsint/menus/menu_select_part.h"
#include "tests/menus/assembly.h"
#include "widgetry/mt_filebox.h"

using PartFileMenu = Car;

TEST_F(PartFileMenu, ANewNameIsCompletedAndComesWithUnits) {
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
    save_all();
    close_all();
    const std::string before = contents(file("loose.prt"));
    ASSERT_EQ(CFI_replace_file(file("loose.stp"), "nonsense"), 0);
    struct User : UI_source {
        std::vector<const char*> lines{"set File Name loose.stp", "press OK", "press Yes", "press OK",
                                       "set File Name car.prt",   "press OK"};
        std::size_t next = 0;
        bool step() override {
            UI_do(lines.at(next++));
            return true;
        }
    } user;
    UI_user = &user;
    std::vector<QDS::UString> names;
    EXPECT_EQ(MENU_get_part_filename_and_load(title, true, false, BUI_open_component_box, names), MENU_OK);
    UI_user = nullptr;
    EXPECT_THAT(names, testing::ElementsAre(file("car.prt")));
    EXPECT_EQ(PART_ask_num_parts(), 3);
    EXPECT_EQ(CONTEXT_ask_root_part(), NULL_TAG);
    EXPECT_EQ(contents(file("loose.prt")), before);
}

TEST_F(PartFileMenu, ATemplateLeadsOnToItsMembers) {
    PART_facts(loose).family_template = true;
    FAM_members(loose) = {{"small", file("axle.prt")}, {"large", file("wheel.prt")}};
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
    UI_script user{{"Enter Name", {"set Name new", "press OK", sees("Name: new"), "press Cancel"}}};
    EXPECT_EQ(MENU_get_name(title, name), MENU_OK);
    EXPECT_EQ(MENU_get_name(title, name), MENU_CANCEL);
    EXPECT_STREQ(name, "");
}

TEST_F(PartFileMenu, TheTranslatorLibraryBracketsTheReading) {
    const std::string model = CFI_merge_filespec(folder, "nut", CFI_catia_v4_model), step = "set File Name " + model;
    ASSERT_EQ(CFI_replace_file(model, ""), 0);
    UI_script user{{"Part Name", {step.c_str(), "press OK", step.c_str(), "press OK"}}};
    std::vector<QDS::UString> names;
    const auto open = [&] {
        return MENU_get_part_filename_and_load(title, true, false, BUI_open_component_box, names);
    };
    EXPECT_EQ(ERROR_catch("test", open), 3285001);  // it is not installed

    std::string calls;
    PART_library(PART_format::catia_v4).entries = {
        {"TRANCAT_prep", std::function([&](const char*, const char*, const char*, int) -> int {
             calls += "prepare ";
             return MT_OK;
         })},
        {"TRANCAT_post", std::function([&](int) { calls += "finish"; })}};
    PART_register_translator(CFI_catia_v4_model, {[&](tag_t, const std::string&) { calls += "read "; }, {}});
    EXPECT_EQ(open(), MENU_OK);
    EXPECT_EQ(calls, "prepare read finish");
    EXPECT_FALSE(PART_library(PART_format::catia_v4).loaded);
}
