#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "tests/support/script.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/menus/amx.h"
#include "widgetry/menus/mb.h"
#include "widgetry/windows/frame.h"

using testing::ElementsAre;

namespace {

class Roles : public testing::Test {
protected:
    Roles() {
        for (const char* name : {"Bend", "Cut"})
            MB_register(
                {.id = ++last_id, .name = name, .label = name, .callback = [](int, void*, auto*) {}, .menu = "Metal"});
        AMX_set_workspace_callback([&](const std::string& file) { saved.push_back(file); });
    }
    static std::vector<std::string> offered() {
        std::vector<std::string> labels;
        for (const MB_button_s& button : MB_ask_buttons(MB_ask_main_menubar()))
            if (button.menu == "Metal") labels.push_back(button.label);
        return labels;
    }
    int last_id = 70000;
    std::vector<std::string> saved;
    const std::string file = CFI_ask_temporary_directory() + "/bender.mtx";
};

TEST_F(Roles, SayWhatTheMenusOfferInTheNextSessionToo) {
    EXPECT_EQ(AMX_create_new_workspace(file, "Bender"), file);
    UI_script user{{"Edit Role", {"set Menu Metal", "press None", "press Bend", "press OK"}},
                   {"Edit Role", {"press OK"}},
                   {"Edit Role", {"set Menu Metal", "press None", "press OK"}}};
    EXPECT_TRUE(AMX_edit_workspace(file));
    EXPECT_FALSE(AMX_edit_workspace(file));
    EXPECT_THAT(saved, ElementsAre(file, file));
    EXPECT_THAT(offered(), ElementsAre("Bend", "Cut"));
    AMX_load_workspace(file);
    EXPECT_THAT(offered(), ElementsAre("Bend"));
    EXPECT_EQ(LAYUI_ask_last_role_filename(), file);

    const std::string everything = AMX_create_new_workspace(file + "2");
    AMX_update_workspace(everything);
    EXPECT_EQ(AMX_ask_workspace_properties(file).title, "Bender");
    MB_register(
        {.id = ++last_id, .name = "Punch", .label = "Punch", .callback = [](int, void*, auto*) {}, .menu = "Metal"});
    AMX_load_last_workspace();
    EXPECT_THAT(offered(), ElementsAre("Bend", "Punch"));
    EXPECT_TRUE(AMX_edit_workspace(file));
    EXPECT_THAT(offered(), ElementsAre()) << "a role in force changes the menus at once";
}

TEST_F(Roles, KeepWhatTwoSessionsChange) {
    AMX_create_new_workspace(file, "Bender");
    const auto change = [&] {  // in another session
        CFI_replace_file(file, "<Role title='Bender' description='Bends'><LeftOut command='Metal > Cut'/></Role>");
    };
    UI_script user{{"Edit Role", {change, "set Name Mine", "set Menu Metal", "press Bend", "press OK"}}};
    EXPECT_TRUE(AMX_edit_workspace(file));
    const AMX_workspace_properties_s role = AMX_ask_workspace_properties(file);
    EXPECT_EQ(role.title + ": " + role.description, "Mine: Bends");
    AMX_load_workspace(file);
    EXPECT_THAT(offered(), ElementsAre());

    UI_script other{{"Edit Role", {[&] { CFI_delete_file(file); }, "set Name Kept", "press OK"}}};
    EXPECT_TRUE(AMX_edit_workspace(file));
    EXPECT_EQ(AMX_ask_workspace_properties(file).title, "Kept");
}

TEST_F(Roles, ThatCannotBeReadChangeNothing) {
    CFI_replace_file(file, "<Palette/>");
    EXPECT_EQ(AMX_ask_workspace_properties(file).title, "");
    EXPECT_THROW(AMX_load_workspace(file), QDS::Error::Exception);
    EXPECT_THROW(AMX_load_workspace(file + "none"), QDS::Error::Exception);
    ENV_set_variable("QDII_DEFAULT_ROLE", file.c_str());
    AMX_load_last_workspace();
    EXPECT_THAT(offered(), ElementsAre("Bend", "Cut"));
    EXPECT_EQ(LAYUI_ask_last_role_filename(), "");
}

TEST_F(Roles, ThatCannotBeReadLeaveTheMenusToTheSitesRole) {
    AMX_create_new_workspace(file, "Bender");
    AMX_load_workspace(file);
    const std::string site = file + "site";
    CFI_replace_file(site, "<Role><LeftOut command='Metal > Bend'/></Role>");
    ENV_set_variable("QDII_DEFAULT_ROLE", site.c_str());
    CFI_delete_file(file);
    AMX_load_last_workspace();
    EXPECT_THAT(offered(), ElementsAre("Cut"));
    EXPECT_EQ(MT_ask_status_area(), "The role " + file + " can't be read. The menus are those of the site's role.");
}

TEST_F(Roles, StayOpenWithTheirChangesWhereTheyCannotBeWritten) {
    AMX_create_new_workspace(file, "Bender");
    const auto damage = [&] { CFI_replace_file(file, "<Palette/>"); };
    const auto mend = [&] { CFI_replace_file(file, "<Role title='Bender'/>"); };
    UI_script user{{"Edit Role", {damage, "set Name Mine", "press OK"}},
                   {"Edit Role", {"press OK"}},
                   {"Edit Role", {mend, "press OK"}}};
    EXPECT_TRUE(AMX_edit_workspace(file));
    EXPECT_EQ(AMX_ask_workspace_properties(file).title, "Mine");
}

TEST_F(Roles, AreNotReplacedByNewOnes) {
    AMX_create_new_workspace(file);
    CFI_set_default_directory(CFI_ask_temporary_directory());
    UI_script user{{"New Role", {"set File Name bender", "press OK"}},
                   {"New Role", {"press OK"}},
                   {"New Role", {"set File Name turner", "press OK"}}};
    EXPECT_EQ(CFI_split_filespec(AMX_create_new_workspace()).name, "turner.mtx");
}

}  // namespace
