// The palettes of roles, and the roles that users make there.
#include "qdutilsint/palettes/roles.h"

#include <filesystem>

#include "corebase/cfi_directory.h"
#include "corebase/env.h"
#include "corebase/sm.h"
#include "qdutilsint/palettes/entry_class.h"
#include "tests/palettes/palettes.h"
#include "tests/support/at_once.h"
#include "tests/support/script.h"
#include "widgetry/menus/amx.h"
#include "widgetry/menus/mb.h"

using testing::HasSubstr;
using testing::Not;

namespace {

class RolesPalette : public Palettes {
protected:
    RolesPalette() {
        for (const char* name : {"Bend", "Cut"})
            MB_register(
                {.id = ++last_id, .name = name, .label = name, .callback = [](int, void*, auto*) {}, .menu = "Metal"});
        ENV_set_variable("QDOPEN_STARTUP_DIR", (folder + "/startup").c_str());
        ENV_set_variable("QDOPEN_BASE_MENU_DIR", (folder + "/base").c_str());
    }
    static void add(const std::string& file, const std::string& attributes) {
        CFI_create_directory(CFI_split_filespec(file).directory);
        CFI_replace_file(file, "<Role " + attributes + "/>");
    }
    static std::string shown() { return UI_show().empty() ? "" : UI_show().back(); }
    static std::string open_roles() {
        ROLE_PAL_init_module();
        UI_do("palette Roles");
        const std::string text = shown();
        return text.substr(text.find("Thumbnails") + 11);
    }
    static std::string offered() {
        std::string labels;
        for (const MB_button_s& button : MB_ask_buttons(MB_ask_main_menubar()))
            if (button.menu == "Metal") labels += button.label + " ";
        return labels;
    }
    int last_id = 70000;
    const std::string own = AMX_ask_user_profile_dir() + "/roles";
};

TEST_F(RolesPalette, ShowsTheInstalledOnesByCategoryAndThenTheUsers) {
    add(folder + "/startup/roles/bender.mtx", "title='Bender' category='Metal' description='Bends'");
    add(folder + "/startup/site/deep/roles/caster.mtx", "title='Caster' category='Casting'");
    add(folder + "/startup/site/roles/turner.mtx", "title='Turner' category='Metal'");
    add(folder + "/startup/roles/plain.mtx", "");
    add(folder + "/base/roles/bender.mtx", "title='Hidden' category='Metal'");
    add(folder + "/base/roles/cutter.mtx", "title='Cutter' category='Metal'");
    add(folder + "/base/deep/roles/lost.mtx", "title='Lost'");
    add(own + "/bender.mtx", "title='Mine' category='Metal'");
    EXPECT_EQ(open_roles(),
              "  Casting\n    Caster (Role): caster.mtx\n"
              "  Metal\n    Bender (Role): Bends\n    Turner (Role): turner.mtx\n    Cutter (Role): cutter.mtx\n"
              "  System Defaults\n    plain.mtx (Role): plain.mtx\n"
              "  User\n    Mine (Role): bender.mtx\n  <Close>\n");
}

TEST_F(RolesPalette, OfABundleLieInFoldersOfTheirOwn) {
    ENV_set_variable("QDII_BASE_DIR", folder.c_str());
    ENV_set_variable("QDII_LANG", "german");
    CFI_create_directory(folder + "/localization/german");
    CFI_replace_file(folder + "/localization/german/a_mtx.xml",
                     "<catalogue><text source='a.mtx' key='mill_title'>Fräse</text></catalogue>");
    ENV_set_variable("QDII_PACKAGE_ROLE_DIR", (folder + "/package").c_str());
    AMX_session().bundle = "mill";
    add(folder + "/package/roles_mill/a.mtx", "title='Mill' key='mill' localised='true'");
    add(folder + "/package/roles/b.mtx", "title='B'");
    add(folder + "/startup/roles_mill/c.mtx", "title='C'");
    add(own + "_mill/d.mtx", "title='D'");
    EXPECT_EQ(open_roles(), "  System Defaults\n    Fräse (Role): a.mtx\n  User\n    D (Role): d.mtx\n  <Close>\n");
    char *bundle = nullptr, *role = nullptr;
    ROLE_PAL_ask_bundle_name(&bundle, &role);
    EXPECT_STREQ(bundle, "mill");
    EXPECT_EQ(role, nullptr);
    SM_free(bundle);
}

TEST_F(RolesPalette, LetsTheUserMakeEditApplyAndDeleteRoles) {
    for (const char* name : {"/orvane_role0.mtx", "/ORVANE_ROLE1.mtx", "/orvane_role3.mtx", "/orvane_roles.mtx"})
        add(own + name, "");
    open_roles();
    UI_do("popup Roles New User Role");
    const std::string file = own + "/orvane_role2.mtx";
    EXPECT_EQ(AMX_ask_workspace_properties(file).title, "MyRole_2");
    UI_script user{{"Edit Role", {"set Name Bender", "set Menu Metal", "press Cut", "press OK"}}};
    UI_do("popup MyRole_2 Edit");
    EXPECT_EQ(offered(), "Bend Cut ");
    UI_do("open Bender");
    EXPECT_EQ(offered(), "Bend ");
    {
        UI_script asked{{"Save Role", {"press No"}},
                        {"Save Role", {sees("orvane_role3.mtx offers other"), "press Yes"}}};
        UI_do("popup orvane_role3.mtx Save Role");
        EXPECT_FALSE(AMX_has_session_menus(own + "/orvane_role3.mtx"));
        UI_do("popup orvane_role3.mtx Save Role");
        UI_do("popup orvane_role3.mtx Save Role");  // which has them now
    }
    AMX_create_new_workspace(folder + "/elsewhere.mtx");
    UI_do("popup Bender Delete");
    EXPECT_NE(CFI_ask_file_exist(file), 0);
    EXPECT_THAT(shown(), Not(HasSubstr("Bender")));
    AMX_load_workspace(folder + "/elsewhere.mtx");
    UI_do("open orvane_role3.mtx");
    EXPECT_EQ(offered(), "Bend ");
}

TEST_F(RolesPalette, LetsTwoSessionsMakeNewRolesAndPalettesAtOnce) {
    open_roles();
    PAL_open_palette_file(write("bolts", "name='Bolts'").c_str());
    const auto make = [](int) {
        for (const char* words :
             {"palette Roles", "popup Roles New User Role", "palette Bolts", "popup Bolts New Palette"})
            UI_do(words);
        return 0;
    };
    const auto count = [](const std::string& folder, int type) {
        std::vector<std::string> files;
        CFI_list_files(CFI_merge_wildcard(folder, "*", type), &files);
        return files.size();
    };
    for (std::size_t round = 1; round <= 5; ++round) {
        run_at_once(make);
        EXPECT_EQ(count(own, CFI_role), 2 * round);
        EXPECT_EQ(count(AMX_ask_user_profile_dir(), CFI_palette), 2 * round);
    }
}

TEST_F(RolesPalette, GivesTheMenusBackWithTheRoleInForce) {
    add(own + "/mine.mtx", "title='Mine'");
    CFI_replace_file(own + "/mine.mtx", "<Role title='Mine'><LeftOut command='Metal > Cut'/></Role>");
    open_roles();
    UI_do("open Mine");
    EXPECT_EQ(offered(), "Bend ");
    UI_do("popup Mine Delete");
    EXPECT_EQ(offered(), "Bend Cut ");
}

TEST_F(RolesPalette, FollowsNoLinkTwice) {
    add(folder + "/startup/site/roles/a.mtx", "title='A'");
    for (const char* link : {"l1", "l2"})
        std::filesystem::create_directory_symlink(folder + "/startup", folder + "/startup/site/" + link);
    EXPECT_EQ(open_roles(), "  System Defaults\n    A (Role): a.mtx\n  <Close>\n");
}

TEST_F(RolesPalette, LieBesideTheirPalette) {
    add(folder + "/mine.mtx", "title='Mine'");
    ROLE_PAL_init_module();
    PAL_activate_window(PAL_open_palette_file(
        write("tools", "name='Tools'",
              "<PaletteEntry id='a'><Presentation name='Mine'/><ObjectData class='Role'><Filename>mine.mtx</Filename>"
              "</ObjectData></PaletteEntry>",
              "transferable='all_yes'")
            .c_str()));
    UI_script user{{"Edit Role", {"set Name Ours", "press OK"}}};
    UI_do("popup Mine Edit");
    EXPECT_EQ(AMX_ask_workspace_properties(folder + "/mine.mtx").title, "Ours");
}

TEST_F(RolesPalette, TellsOfRolesThatAreGone) {
    add(own + "/mine.mtx", "title='Mine'");
    add(folder + "/damaged.mtx", "title='");
    open_roles();
    CFI_delete_file(own + "/mine.mtx");
    {
        UI_script user{{"Roles", {"press OK"}}, {"Roles", {"press OK"}}};
        UI_do("open Mine");
        UI_do("popup Mine Delete");
        EXPECT_THAT(shown(), Not(HasSubstr("Mine"))) << "it was read again";
    }
    const std::string nothing =
                          "<PaletteEntry id='a'><Presentation name='a'/><ObjectData class='Role'/></PaletteEntry>",
                      damaged = "<PaletteEntry id='b'><Presentation name='b'/><ObjectData class='Role'><Filename>" +
                                folder + "/damaged.mtx</Filename></ObjectData></PaletteEntry>";
    PAL_activate_window(PAL_open_palette_file(write("mine", "name='Tools'", nothing + damaged).c_str()));
    UI_script user{{"Palette", {"press OK"}}, {"Roles", {sees("damaged.mtx: "), "press OK"}}};
    UI_do("open a");
    UI_do("open b");
    EXPECT_EQ(offered(), "Bend Cut ");
}

// A role can stand in any palette.
TEST_F(RolesPalette, AreOneSourceOfEntriesAmongOthers) {
    add(folder + "/bender.mtx", "title='Bender' bitmap='${TMPDIR}/bender.png'");
    ROLE_PAL_init_module();
    const std::string file = write("mine", "name='Tools'");
    PAL__window_info_s* window = PAL_open_palette_file(file.c_str());
    PAL_activate_window(window);
    CFI_set_default_directory(folder);
    {
        UI_script user{{"Open Role File", {"set File Name mine.pax", "press OK"}},
                       {"Roles", {sees("mine.pax is not a role."), "press OK"}},
                       {"Open Role File", {"set File Name bender.mtx", "press OK"}},
                       {"New Role", {"set File Name all", "press OK"}},
                       {"New Role", {"press Cancel"}},
                       {"Edit Role", {"set Name Everything", "set Description For masters", "press OK"}}};
        EXPECT_TRUE(PAL_create_new_entry(window, "Role"));
        EXPECT_TRUE(PAL_create_new_entry(window, "RoleEx"));
        EXPECT_FALSE(PAL_create_new_entry(window, "RoleEx"));
        UI_do("popup all Edit");
    }
    std::string text;
    CFI_read_file(file, &text);
    const auto stored = [&](const std::string& presentation, const std::string& picture, const std::string& role) {
        return HasSubstr("<Presentation " + presentation + ">\n      <PreviewImage location=\"" + picture +
                         "\" />\n    </Presentation>\n    <ObjectData class=\"Role\">\n      <Filename>" + folder +
                         role + "</Filename>");
    };
    EXPECT_THAT(text, stored("name=\"Bender\"", CFI_ask_temporary_directory() + "/bender.png", "/bender.mtx"));
    EXPECT_THAT(text, stored("name=\"Everything\" description=\"For masters\"", "role_layout", "/all.mtx"));
}

TEST_F(RolesPalette, CanBeMadeOfAnyFolder) {
    add(folder + "/shop/a.mtx", "title='A'");
    add(folder + "/shop/b.mtx", "");
    add(folder + "/shop/deep/c.mtx", "");
    ROLE_PAL_init_module();
    EXPECT_TRUE(PAL_open_palette_file(("QD/ROLE_PAL:" + folder + "/shop").c_str()));
    PAL_activate_window(PAL_create_dynamic_window("ROLE_PAL", (folder + "/shop").c_str()));
    EXPECT_THAT(shown(), HasSubstr("Thumbnails\n    A: a.mtx\n    b.mtx: b.mtx\n  <Close>"));
    std::filesystem::permissions(folder + "/shop/b.mtx", std::filesystem::perms::owner_read);
    UI_take_answers();
    UI_do("popup A");
    EXPECT_THAT(UI_take_answers(), HasSubstr("Save Role"));
    UI_do("popup b.mtx");
    EXPECT_THAT(UI_take_answers(), Not(HasSubstr("Save Role")));
}

TEST_F(RolesPalette, IsMissingWhereThereAreNoRoles) {
    EXPECT_FALSE(ROLE_PAL_activate_roles_palette());
    AMX_session().has_roles = false;
    ROLE_PAL_init_module();
    EXPECT_FALSE(ROLE_PAL_activate_roles_palette());
}

}  // namespace
