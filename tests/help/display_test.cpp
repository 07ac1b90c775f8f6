// Addresses on their way to the desktop.
#include "corebase/sys.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/help/help_display.h"
#include "qdutilsint/help/help_menu.h"
#include "qdutilsint/help/welcome.h"
#include "tests/help/desktop.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "widgetry/windows/frame.h"

using namespace testing;
namespace fs = std::filesystem;

// The characters after the # could end the attribute or the quoted address in the redirect page.
// They come out as %27, %22, %3e and %3c, and the ampersand as an entity. The comparison covers
// the whole page, so a change to its text has to be made here too.
TEST(HelpDisplay, ALocalPageIsReachedThroughAPrivateRedirectPage) {
    RecordingDesktop desktop;
    write_file("docs/page.html");
    // Gives the Windows path a real file to lead to.
    CFI_map_drive('C', CFI_ask_temporary_directory());
    EXPECT_EQ(HELP_launch_browser("C:\\docs\\page.html#'\"><b>&"), HELP_ok);
    std::string page;
    CFI_read_file(desktop.target, &page);
    EXPECT_EQ(page,
              "<html><head><meta http-equiv=\"refresh\" content=\" "
              "0;URL='file://C:/docs/page.html#%27%22%3e%3cb%3e&amp;'\" >");
    // Other users can neither read nor replace the page while the browser is loading it.
    EXPECT_EQ(fs::status(desktop.target).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    // The page has to stay until the session ends, as the browser reads it after the call has
    // returned.
    SYS_run_termination_fns();
    EXPECT_FALSE(fs::exists(desktop.target));
}

TEST(HelpDisplay, OnlyPagesAndMailAreOpened) {
    RecordingDesktop desktop;
    // The second one shows that a query and an anchor don't hide the missing file.
    for (const char* missing : {"C:\\docs\\page.html", "/no/page.html?a#b"})
        EXPECT_EQ(HELP_launch_browser(missing), HELP_no_html_file);
    // The cast gives the null the same type as the other entries, without which the list has no
    // common type.
    for (const char* other : {"calc.exe", "httpd", "--help", "ssh://host", "", static_cast<const char*>(nullptr)})
        EXPECT_EQ(HELP_launch_browser(other), HELP_unknown_url);
    EXPECT_THAT(desktop.calls, IsEmpty());

    // Results up to 32 are failures and 33 is the first success. Of the failures, 2, 3 and 5 give
    // status 17, while 31 and 32 give 16.
    for (const auto& [result, status] : {std::pair{2, 17}, {3, 17}, {5, 17}, {31, 16}, {32, 16}, {33, 1}}) {
        desktop.shell_result = result;
        EXPECT_EQ(HELP_launch_browser("https://a"), status) << result;
    }
}

// The entry named Orvane serves a context that has none of its own when the user asks for help.
TEST(HelpDisplay, ADialogWithoutAPageGetsTheFirstOne) {
    RecordingDesktop desktop;
    HELP_load_map_file(write_file("first.map", "Orvane = HTML https://first\n").c_str());
    const HELP_context context("a dialog that no map knows");
    UI_do("explain");
    EXPECT_THAT(desktop.calls, ElementsAre("open https://first"));
}

// Null texts are left out, the first one given follows a question mark and the next an ampersand.
// A line break becomes %0d, while the colon and the backslash stay as they are.
TEST(HelpDisplay, MailKeepsItsTexts) {
    RecordingDesktop desktop;
    HELP_launch_mailto("a b", "x&y", nullptr, nullptr, nullptr);
    HELP_launch_mailto(nullptr, nullptr, "C:\\a\n5% #1?", nullptr, "\"b\"=");
    EXPECT_THAT(desktop.calls, ElementsAre("open mailto: a%20b?subject=x%26y",
                                           "open mailto: ?body=C:\\a%0d5%25%20%231%3f&bcc=%22b%22%3d"));
}

TEST(HelpDisplay, TheAutomatedBrowserIsKeptAndStartedAgainWhenItIsGone) {
    RecordingDesktop desktop;
    desktop.association = "Internet Explorer";
    // The log splits this result: the upper half holds facility 7, the lower half code 5.
    desktop.creation = 0x80070005;
    EXPECT_EQ(HELP_launch_browser("http://a"), HELP_no_browser);
    EXPECT_THAT(ERROR_ask_log(), Contains(EndsWith("hr = 0x80070005 [facility = 7, code = 5]")));
    desktop.creation = DESKTOP_ok;
    EXPECT_EQ(HELP_launch_browser("http://a"), HELP_ok);
    // The first create is the failed attempt; it isn't remembered, so the next call tries again.
    EXPECT_THAT(desktop.take(), ElementsAre("create", "create", "navigate http://a", "show", "restore", "raise"));

    desktop.navigations = {0x800706ba, 0x800704c7};  // no server; then cancelled
    // The lost server leads to a new browser and a second try with the same address. The cancelled
    // try isn't repeated, and its failure is the status.
    EXPECT_EQ(HELP_launch_browser("http://b"), HELP_no_html_file);
    // Mail goes to the shell even while a browser is kept.
    HELP_launch_browser("mailto:c");
    EXPECT_THAT(desktop.take(), ElementsAre("navigate http://b", "create", "navigate http://b", "open mailto:c"));
}

// No recording desktop here: a real program is started. The script puts brackets around every
// argument, so an address that was split would show as several pairs.
TEST(HelpDisplay, TheOpenerGetsTheAddressAsOneArgument) {
    const std::string opener = write_file("bin/xdg-open", "#!/bin/sh\nprintf '[%s]' \"$@\" >\"$0.said\"\n");
    fs::permissions(opener, fs::perms::owner_all);
    // The folder is the whole search path, so no other opener can be found.
    ENV_set_variable("PATH", CFI_split_filespec(opener).directory.c_str());
    // Without a display the address is only printed for the user, and that counts as success.
    EXPECT_EQ(HELP_launch_browser("http://a"), HELP_ok);
    EXPECT_THAT(UI_take_answers(), EndsWith(": http://a\n"));

    ENV_set_variable("DISPLAY", ":0");
    // A shell would run the part in parentheses and break the text at the semicolon and the space.
    EXPECT_EQ(HELP_launch_browser("http://a/$(b); c"), HELP_ok);
    std::string said;
    // The opener runs on its own, so its file is awaited, for at most 1000 times 10 ms, or about
    // ten seconds.
    for (int tries = 0; tries < 1000 && said.empty(); ++tries) {
        usleep(10'000);
        CFI_read_file(opener + ".said", &said);
    }
    EXPECT_EQ(said, "[http://a/$(b); c]");
}

TEST(HelpMenu, ButtonsOpenTheirPages) {
    RecordingDesktop desktop;
    // Longer than 200 characters, to show that it isn't cut on its way.
    const std::string long_address = "http://new/" + std::string(200, 'x');
    ENV_set_variable("QDII_HELP_WHATS_NEW", long_address.c_str());
    // The variable replaces the address of the first button; the other two open one and the same
    // page.
    for (const int button : {14340, 14352, 14358}) HELP_display_url(button, nullptr, nullptr);
    const auto opened = desktop.take();
    EXPECT_THAT(opened, ElementsAre("open " + long_address, StartsWith("open https://"), opened.at(1)));

    char variable[] = "ADDRESS";
    // The variable isn't set yet. This call answers with an assertion, the next one with a dialog.
    HELP_online_docs(0, variable, nullptr);
    EXPECT_THAT(take_assertions(), ElementsAre("Never condition true: ptr == NULL"));
    UI_script user{{"Coursewise Error", {"press OK"}}};
    HELP_learning(0, variable, nullptr);
    // Only the local file goes to the help control. A web address is opened as a page, even with
    // the same ending.
    for (const char* address : {"a.chm", "http://a.CHM", "http://a.chm.html"}) {
        ENV_set_variable(variable, address);
        HELP_online_docs(0, variable, nullptr);
    }
    // The variable still holds the last address of the loop, hence the repeated entry at the end.
    HELP_learning(0, variable, nullptr);
    EXPECT_THAT(desktop.calls, ElementsAre("load", "topic a.chm 0 0", "open http://a.CHM", "open http://a.chm.html",
                                           "open http://a.chm.html"));
}

TEST(HelpMenu, AMissingHelpControlIsTold) {
    RecordingDesktop desktop;
    char variable[] = "ADDRESS";
    ENV_set_variable(variable, "a.chm");
    desktop.has_entry = false;
    for (const char* told : {"Could not load library", "Could not find entry point", "Could not find entry point"}) {
        // False in the first round, when nothing has been called, and true afterwards. So the
        // first load fails and the second succeeds; the third round finds the control loaded and
        // doesn't load it again.
        desktop.has_control = !desktop.calls.empty();
        UI_script user{{"Help Error", {[&] { EXPECT_THAT(screen(), HasSubstr(told)); }, "press OK"}}};
        HELP_online_docs(0, variable, nullptr);
    }
    EXPECT_THAT(desktop.calls, ElementsAre("load", "load"));
}

// The number of toolbars is compared with the flag itself, 1 or 0, so showing or hiding twice must
// change nothing.
TEST(HelpMenu, TheViewToolbarIsShownOnce) {
    for (const bool show : {true, true, false, false, true}) {
        GWY_show_hide_qd_view_toolbar(show);
        EXPECT_EQ(MT_ask_toolbars().size(), show);
    }
}

// The role is the file's name without folder and ending, and its page must exist in the folder of
// the language. The mode depends on the same page: Machinist has one in English, Turner only in
// German. So it's on for the default role, off once Turner is the last role, and on again in
// German.
TEST(HelpWelcome, ThePageFollowsRoleAndLanguage) {
    const std::string base = CFI_ask_temporary_directory() + "/";
    write_file("html_files/english/Machinist.html");
    write_file("html_files/german/Turner.html");
    EXPECT_FALSE(QDUTILSINT_fly_out_browser("Machinist"));
    ENV_set_variable("QDII_CAM_BASE_DIR", base.c_str());
    EXPECT_FALSE(QDUTILSINT_fly_out_browser(nullptr));
    EXPECT_FALSE(QDUTILSINT_is_millrush_mode());
    // There is no role yet, so no page comes up; the check for page 0 further down covers this.
    QDUTILSINT_activate_welcome_screen();

    ENV_set_variable("QDII_DEFAULT_ROLE", "C:\\roles\\Machinist.mtx");
    EXPECT_TRUE(QDUTILSINT_is_millrush_mode());
    // The role used last goes before the default one.
    LAYUI_set_last_role_filename("/roles/Turner.mtx");
    EXPECT_FALSE(QDUTILSINT_is_millrush_mode());
    EXPECT_EQ(MT_ask_active_web_page(), 0);

    ENV_set_variable("QDII_LANG", "german");
    QDUTILSINT_activate_welcome_screen();
    EXPECT_EQ(MT_ask_active_web_page(), 1001);
    EXPECT_EQ(MT_ask_url(1001), base + "html_files/german/Turner.html");
    ENV_set_variable("QDII_CAM_BASE_DIR", CFI_ask_temporary_directory().c_str());
    EXPECT_TRUE(QDUTILSINT_is_millrush_mode()) << "a folder may end without a delimiter";
}
