// From a context to what is shown for it.
#include "corebase/installation.h"
#include "corebase/sys.h"
#include "qdutilsint/help/help_display.h"
#include "tests/help/desktop.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "toolshelf/ap.h"
#include "toolshelf/listwin.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/session/evt.h"
#include "widgetry/windows/frame.h"

using namespace testing;

// The status is worked out before the context leaves the stack at the end of the scope.
int display_context(const char* name) {
    const HELP_context context(name);
    return HELP_kq_display_current_context();
}

// Answers the path, because a map is unloaded by the name of its file.
static std::string load(const std::string& name, const std::string& lines) {
    const std::string file = write_file(name, lines);
    EXPECT_EQ(HELP_kq_load_map_file(file.c_str()), 1);
    return file;
}

// Spaces in a context's name are dropped, methods may be in small letters, runs of spaces in an
// address shrink to one, and the first of two equal contexts wins. The comment of 1023 characters
// shows that the end of a long line isn't taken for a new one. The row with an explicit length of
// 28 starts with a zero byte, at which a plain literal would end; its broken first line doesn't
// spoil the second.
TEST(HelpMap, Lines) {
    RecordingDesktop desktop;
    ENV_set_variable("SITE", "http://site");
    const struct {
        std::string lines;
        int status;
        // Left empty where nothing may be opened.
        std::string opened = "";
    } cases[] = {{"  my ctx = html  ${ SITE }/a   b.html#top  ", HELP_ok, "http://site/a b.html#top"},
                 {"myctx=HTML\thttp://a?b=c\r\nmyctx = HTML http://second", HELP_ok, "http://a?b=c"},
                 {"myctx = html {x} y", HELP_unknown_method},
                 {"myctx = INLINE x", HELP_unknown_method},
                 {" # myctx = HTML http://a", HELP_no_context},
                 {"myctx = HTML ", HELP_no_context},
                 {"myctx = HTML http://{b", HELP_no_context},
                 {"#" + std::string(1022, 'x') + "myctx = HTML http://tail", HELP_no_context},
                 {std::string("\0\1={}}\nmyctx = HTML http://a", 28), HELP_ok, "http://a"},
                 {"myctx = HTML ${UNSET}/a", HELP_no_variable},
                 {"myctx = ORVANEHTML ${UNSET}/a", HELP_no_variable},
                 {"myctx = MSHTMLHELP ${UNSET}/a.chm 1", HELP_no_variable},
                 {"myctx = MSHTMLHELP file.chm", HELP_bad_map_id},
                 {"myctx = TEXT ${UNSET}/a", HELP_no_text_file},
                 {"myctx = TEXT /no/such/file", HELP_no_text_file},
                 {"myctx = WORLDVIEW somewhere", HELP_no_viewer_map}};
    for (const auto& [lines, status, opened] : cases) {
        const std::string file = load("a.map", lines);
        EXPECT_EQ(display_context("myctx"), status) << lines;
        EXPECT_EQ(desktop.take(), opened.empty() ? std::vector<std::string>{} : std::vector{"open " + opened});
        // Takes the map away again, so that a row can't be answered by an earlier one.
        EXPECT_EQ(HELP_kq_unload_map_file(file.c_str()), 1);
    }
    load("b.map", "a = HTML http://a/ä");
    // Such text raises an assertion, but the map is still used.
    EXPECT_THAT(take_assertions(), ElementsAre(StartsWith("The non-ascii text above")));
    EXPECT_EQ(display_context("a"), HELP_ok);
}

// Loading the old map again doesn't make it the newest, so the new one answers first. Only the old
// map has the second context; that hit puts it in front, and the next lookup of both opens its
// page. A context that is itself a web address needs no map.
TEST(HelpMap, TheMapOfTheLastHitComesFirstThenTheNewest) {
    RecordingDesktop desktop;
    const std::string old = write_file("old.map", "both = HTML http://old\nonly = HTML http://only");
    HELP_load_map_file(old.c_str());
    load("new.map", "both = HTML http://new\nDRAFT::only = HTML http://draft");
    EXPECT_EQ(HELP_kq_load_map_file(old.c_str()), 1);
    for (const char* context : {"both", "only", "both", "HTTPS://itself"}) display_context(context);
    // With this application name the entry with the prefix DRAFT:: is preferred; without it the
    // plain one is found again.
    AP_set_application_name(AP_ask_application(), "DRAFT");
    display_context("only");
    AP_set_application_name(AP_ask_application(), "");
    display_context("only");
    // One call removes the map although it was loaded twice.
    EXPECT_EQ(HELP_kq_unload_map_file(old.c_str()), 1);
    EXPECT_EQ(HELP_kq_unload_map_file(old.c_str()), 0);
    display_context("both");
    EXPECT_THAT(desktop.calls,
                ElementsAre("open http://new", "open http://only", "open http://old", "open HTTPS://itself",
                            "open http://draft", "open http://only", "open http://new"));
}

// The maps variable may name a folder or a web address, and the file is looked up there by its
// bare name. With a folder, a map that exists only in the installation isn't found. With a web
// address, the failed download is logged and the installation's copy is taken.
TEST(HelpMap, IsFoundInAFolderOnTheWebOrInTheInstallation) {
    RecordingDesktop desktop;
    const std::string scratch = CFI_ask_temporary_directory();
    ENV_set_variable("QDII_BASE_DIR", (scratch + "/kit").c_str());
    write_file("kit/maps/kit.map", "kit = HTML http://kit");
    write_file("site/site.map", "site = HTML http://site");
    desktop.web["https://server/web.map"] = "web = HTML http://web";

    ENV_set_variable("QDII_CSHELP_MAPS", (scratch + "/site").c_str());
    EXPECT_EQ(HELP_kq_load_map_file("maps\\site.map"), 1);
    EXPECT_EQ(HELP_kq_load_map_file("maps\\kit.map"), 0);
    ENV_set_variable("QDII_CSHELP_MAPS", "https://server");
    // Names a further map, which no call here loads directly, yet its context is found at the end.
    SYS_add_manifest_string(R"(\Configuration\ContextSensitiveHelpTable\docmapName)", "maps\\web.map");
    EXPECT_EQ(HELP_kq_load_map_file("maps\\kit.map"), 1);
    EXPECT_THAT(ERROR_ask_log(), Contains("Error 404 downloading from file https://server/kit.map"));
    // A folder isn't a map file.
    EXPECT_EQ(HELP_kq_load_map_file(scratch.c_str()), 0);
    for (const char* context : {"kit", "site", "web"}) EXPECT_EQ(display_context(context), HELP_ok) << context;
}

TEST(HelpMap, MethodsShowInTheirPlaces) {
    RecordingDesktop desktop;
    load("a.map", "text = TEXT " + write_file("a.txt", "one\r\n\r\n100%s\r\n") +
                      "\ntopic = MSHTMLHELP a.chm 42\npage = HTML http://page\ntab = ORVANEHTML http://tab");
    // With no context on the stack there is nothing to show, and that isn't an error.
    EXPECT_EQ(HELP_kq_display_current_context(), HELP_ok);
    display_context("text");
    // Empty lines are kept, carriage returns are removed, and the percent sign isn't read as a
    // format.
    EXPECT_THAT(LISTWIN_ask_lines(), ElementsAre("one", "", "100%s"));

    MT_macro_player().plays_test = true;
    display_context("tab");
    EXPECT_EQ(MT_ask_url(1001), "http://tab");
    EXPECT_EQ(MT_macro_player().pause, 5);

    // From here on the page is shown inside the window with this id instead of the desktop's
    // browser, though a direct launch still goes to the desktop.
    HELP_register_web_page_id(5);
    display_context("page");
    EXPECT_EQ(MT_ask_active_web_page(), 5);
    EXPECT_EQ(MT_ask_url(5), "http://page");
    HELP_launch_browser("http://other");
    // While a modal dialog is open, the page goes to the desktop in spite of the registered id.
    // The modal event context below has the same effect on the other method.
    UI_script user{{"Modal", {[] { display_context("page"); }, "press OK"}}};
    mtMessage("Modal", {});
    EVT_loop_set_current_context(EVT_modal_context);
    display_context("tab");
    EVT_loop_set_current_context(EVT_usual_context);

    display_context("topic");
    // The second topic uses the control that is already loaded; it is unloaded when the session
    // ends.
    display_context("topic");
    SYS_run_termination_fns();
    EXPECT_THAT(desktop.calls, ElementsAre("open http://other", "open http://page", "open http://tab", "load",
                                           "topic a.chm 15 42", "topic a.chm 15 42", "unload"));
}

TEST(HelpError, IsShownOnceAndNotUponTwoDialogs) {
    const auto fail = [] { HELP_display_error(HELP_no_browser); };
    const auto check = [] {
        EXPECT_THAT(screen(), HasSubstr("Application context not found."));
        EXPECT_EQ(MT_ask_status_area(), "Activating Online Help...");
    };
    // The steps are played in order. The error raised while the error dialog is open adds no
    // second one. Within Second two dialogs are open, so nothing comes up there; back in First
    // there is only one, and the error is shown.
    UI_script user{{"Help Error", {check, fail, "press OK"}},
                   {"First", {[] { mtMessage("Second", {}); }}},
                   {"Second", {fail, "press OK"}},
                   {"First", {fail}},
                   {"Help Error", {"press OK"}},
                   {"First", {"press OK"}}};
    const HELP_context context("unknown");
    HELP_context_cb(0, nullptr, nullptr);
    // The note about activating help is gone once the error has been closed.
    EXPECT_EQ(MT_ask_status_area(), "");
    mtMessage("First", {});
    // Neither success nor an error in a blocked event loop may bring up a dialog, for the script
    // has no steps left.
    HELP_display_error(HELP_ok);
    EVT_loop_set_blocked(true);
    fail();
}
