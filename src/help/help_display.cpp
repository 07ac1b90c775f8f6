// Where a page is shown: in the application's own browser page, in the user's browser, or by the help control.
#include "qdutilsint/help/help_display.h"

#include <algorithm>
#include <map>

#include "corebase/cfi.h"
#include "corebase/session_file.h"
#include "corebase/sys.h"
#include "src/help/help_internal.h"
#include "widgetry/session/evt.h"
#include "widgetry/windows/desktop.h"
#include "widgetry/windows/frame.h"

using namespace QDS::Help;

// Chooses where an address is shown and answers a help status. Requests for the application's own
// page fall back to the user's browser when there is no page or a modal dialog is up. On that path
// local file names become file addresses, the scheme is checked, and either the automated browser
// or the shell takes over; mail goes the same way. Compiled help files go to a separate control,
// which is loaded on first use and unloaded at termination.
static std::string escape(std::string_view text, const std::map<char, const char*>& escapes) {
    std::string escaped;
    // Each letter of the input is replaced once and the result is not read again, so the percent
    // sign of an added "%20" is not itself escaped.
    for (const char letter : text) escaped += escapes.contains(letter) ? escapes.at(letter) : std::string(1, letter);
    return escaped;
}

// ---- The user's browser ----
static bool is_web_or_file(std::string_view address) {
    return begins_with_i(address, "http") || begins_with_i(address, "file:");
}

static bool is_local_path(const std::string& address) {
    // These are ruled out first because such an address may contain a backslash and would then
    // pass for a path.
    if (is_web_or_file(address) || begins_with_i(address, "mailto:")) return false;
    return address.starts_with('/') || address.find('\\') != std::string::npos;
}

static bool page_exists(const std::string& path) {
    const std::size_t query = path.find('?');
    // The file is looked for without its query or anchor: "/h/a.html?x=1#top" is tested as
    // "/h/a.html". With neither sign, the whole path is taken.
    return CFI_ask_file_exist(path.substr(0, query != std::string::npos ? query : path.find('#'))) == 0;
}

// The shell would run a program as readily as it opens a page.
static bool may_be_opened(std::string_view address) {
    return std::ranges::any_of(std::initializer_list<const char*>{"http:", "https:", "file:", "mailto:"},
                               [&](const char* scheme) { return begins_with_i(address, scheme); });
}

// The shell drops a file's query and anchor, so it gets a page that leads there. Empty when that can't be written.
static std::string write_redirect_page(const std::string& address) {
    static std::string page;
    // One file serves the whole session and is overwritten for each address. If it could not be
    // created, the next call tries again.
    if (page.empty()) page = CFI_create_session_file("qd_browser", ".htm");
    // The address ends up inside quotes in an HTML attribute. Quotes and angle brackets would end
    // it early, so they are percent-encoded, while the ampersand becomes an entity that the
    // browser turns back.
    const std::string target =
        escape(address,
               {{'\'', "%27"}, {'"', "%22"}, {'<', "%3c"}, {'>', "%3e"}, {'\n', "%0a"}, {'\r', "%0d"}, {'&', "&amp;"}});
    const auto text =
        QDS::UString::format("<html><head><meta http-equiv=\"refresh\" content=\" 0;URL='%s'\" >", target);
    return !page.empty() && CFI_replace_file(page, text) == 0 ? page : "";
}

static int open_through_shell(const std::string& address) {
    const std::string target = begins_with_i(address, "file:") ? write_redirect_page(address) : address;
    // Zero stands for a failed open when the redirect page could not be written; the shell is then
    // not asked at all.
    const int result = target.empty() ? 0 : DESKTOP_ask_port().Open(target, address);
    // As with ShellExecute, numbers up to the last error code mean failure and larger ones
    // success.
    if (result > DESKTOP_last_error) return HELP_ok;
    trace("HELP__display_inbrowser: Error from ShellExecute = %d\n", result);
    const bool missing =
        result == DESKTOP_file_not_found || result == DESKTOP_path_not_found || result == DESKTOP_access_denied;
    return missing ? HELP_no_html_file : HELP_no_browser;
}

static int display_in_browser(std::string address) {
    if (is_local_path(address)) {
        if (!page_exists(address)) return HELP_no_html_file;
        address.insert(0, "file://");
    }
    if (begins_with_i(address, "file:")) {
        std::ranges::replace(address, '\\', '/');
        trace("HELP__display_inbrowser: modified tag %s\n", address);
    }
    // This has to follow the rewriting above, since a local path has no scheme until then.
    if (!may_be_opened(address)) return HELP_unknown_url;
    if (is_web_or_file(address) && is_browser_automated()) return display_in_automated_browser(address);
    return open_through_shell(address);
}

// Null is treated as an empty address, which has no scheme and so ends as HELP_unknown_url.
int HELP__display_inbrowser(const char* address) { return display_in_browser(address ? address : ""); }
int HELP_launch_browser(const char* address) { return HELP__display_inbrowser(address); }

// ---- The application's own page ----
static int registered_page = -1;
void HELP_register_web_page_id(int id) { registered_page = id; }

// Behind a modal dialog, the user could not reach the page.
static int display_in_page(int page, const std::string& address) {
    const bool modal = EVT_loop_ask_modal_level() > 0 || EVT_loop_ask_current_context() == EVT_modal_context;
    // Page numbers start at 1, so the initial -1 of registered_page sends everything to the user's
    // browser until a page is registered.
    if (page < 1 || modal) return display_in_browser(address);
    MT_display_url(page, address);
    MT_activate_web_browser(page);
    return HELP_ok;
}

int QDS::Help::display_preferring_embedded_page(const std::string& address) {
    return display_in_page(registered_page, address);
}

int HELP__display_inbrowser_tab(const char* address) {
    // Local paths, mail addresses and null skip the tab and go straight to the user's browser.
    if (address && is_web_or_file(address)) return display_in_page(MT_browser_page, address);
    return HELP__display_inbrowser(address);
}

// ---- Mail and folders ----
int HELP_launch_mailto(const char* to, const char* subject, const char* body, const char* cc, const char* bcc) {
    static const std::map<char, const char*> escapes{{'\n', "%0d"}, {' ', "%20"}, {'"', "%22"}, {'&', "%26"},
                                                     {'=', "%3d"},  {'?', "%3f"}, {'%', "%25"}, {'#', "%23"}};
    std::string address = "mailto: " + escape(to ? to : "", escapes) + "?";
    const std::pair<std::string, const char*> parameters[] = {
        {"subject", subject}, {"body", body}, {"cc", cc}, {"bcc", bcc}};
    // Null parameters are left out. Question marks in the texts are escaped, so a trailing one can
    // only be the separator, and the first parameter gets no ampersand: "a" with the subject "Hi
    // you" and cc "b" gives "mailto: a?subject=Hi%20you&cc=b".
    for (const auto& [name, value] : parameters)
        if (value) address += (address.ends_with('?') ? "" : "&") + name + "=" + escape(value, escapes);
    return HELP_launch_browser(address.c_str());
}

void HELP__display_folder(const char* path) {
    if (path) DESKTOP_ask_port().Explore(path);
}

// ---- Compiled help files ----
static int call_help_control(const std::string& file, int command, long data) {
    static bool loaded = false;
    static DESKTOP_help_entry entry;
    // A failed load is tried again on the next call. A missing entry point is not looked for again
    // while the control stays loaded.
    if (!loaded) {
        loaded = DESKTOP_ask_port().LoadHelpControl("HHCTRL.OCX");
        if (!loaded) return HELP_no_control;
        entry = DESKTOP_ask_port().FindHelpEntry("HtmlHelpA");
        // Registered after a successful load, so that each unload has a load to match. The lambda
        // can reach the flag without capturing it because the flag is static.
        SYS_register_termination_fn([] {
            loaded = false;
            DESKTOP_ask_port().UnloadHelpControl();
        });
    }
    if (!entry) return HELP_no_control_entry;
    entry(file, command, data);
    return HELP_ok;
}

constexpr int display_topic_command = 0, display_context_command = 15;

int QDS::Help::display_topic(const std::string& file, long map_number) {
    return call_help_control(file, display_context_command, map_number);
}
int QDS::Help::display_default_topic(const std::string& file) {
    return call_help_control(file, display_topic_command, 0);
}
