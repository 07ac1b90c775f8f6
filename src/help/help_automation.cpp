// One kind of browser is driven directly, so that all pages of a session share its window.
#include "corebase/trim.h"
#include "qdutilsint/help/help.h"
#include "src/help/help_internal.h"
#include "widgetry/windows/desktop.h"

// Drives a single browser object, kept between calls, so that each new address is opened by the
// same one. display_in_automated_browser starts it when there is none, navigates, replaces it once
// if it turns out to be gone, and then raises its window. Result codes are turned into a help
// status at the very end.
static std::unique_ptr<DESKTOP_browser> browser;

// A result holds the code in its low 16 bits and the facility in the 13 bits above: 0x800706ba
// gives the code 1722 and the facility 7.
static unsigned code_of(DESKTOP_result result) { return result & 0xffff; }
static unsigned facility_of(DESKTOP_result result) { return (result >> 16) & 0x1fff; }

static std::string message_of(DESKTOP_result result) {
    const std::string message(STR_trim(DESKTOP_ask_port().AskMessage(result)));
    if (!message.empty()) return message;
    return QDS::UString::format("facility = %d, code = %d", facility_of(result), code_of(result)).to_locale();
}

static bool is_gone(DESKTOP_result result) {
    constexpr DESKTOP_result disconnected = 0x80010108, of_the_system = 0x80070000;
    // These are plain system codes, which arrive added to of_the_system: 0x80070000 + 1722 is
    // 0x800706ba.
    constexpr DESKTOP_result unknown_interface = 1717, server_unavailable = 1722, call_failed = 1726;
    return result == disconnected || result == of_the_system + unknown_interface ||
           result == of_the_system + server_unavailable || result == of_the_system + call_failed;
}

static DESKTOP_result start_browser() {
    // The old object is let go first, so after a failed start the pointer is empty and the next
    // call tries again.
    browser.reset();
    const DESKTOP_result result = DESKTOP_ask_port().CreateBrowser("{D5E8041D-920F-45E9-B8FB-B1DEB82C6E5E}",
                                                                   "{D30C1661-CDAF-11D0-8A3E-00C04FC9E26E}", &browser);
    // Success without an object counts as failure, since the callers use the pointer as soon as
    // the result is good.
    if (!DESKTOP_failed(result)) return browser ? result : DESKTOP_failure;
    ERROR_lprintf(
        "start_internet_explorer: Failed to create local server instance of InternetExplorer.Application, "
        "hr = 0x%08x [%s]\n",
        result, message_of(result).c_str());
    return result;
}

static void raise_browser() {
    browser->MakeVisible();
    const auto window = browser->AskWindow();
    // There may be no window to ask about; then making the browser visible is all that is done.
    if (window && window->minimised) browser->Restore();
    if (window && !window->in_front) browser->BringToFront();
}

static DESKTOP_result activate_browser(const std::string& address) {
    if (const DESKTOP_result started = browser ? DESKTOP_ok : start_browser(); DESKTOP_failed(started)) return started;
    DESKTOP_result result = browser->Navigate(address);
    if (is_gone(result)) {
        ERROR_lprintf("activate_internet_explorer: Internet Explorer not available, restarting server\n");
        // There is one restart per call. If the second attempt fails too, its result is the one
        // reported.
        result = start_browser();
        if (!DESKTOP_failed(result)) result = browser->Navigate(address);
    }
    if (DESKTOP_failed(result))
        ERROR_lprintf("activate_internet_explorer: Failed to navigate to '%s', hr = 0x%08x [%s]\n", address.c_str(),
                      result, message_of(result).c_str());
    else
        raise_browser();
    return result;
}

bool QDS::Help::is_browser_automated() {
    return DESKTOP_ask_port().AskAssociation(".html").value_or("").starts_with("Internet Explorer");
}

int QDS::Help::display_in_automated_browser(const std::string& address) {
    constexpr unsigned cancelled = 1223;
    const DESKTOP_result result = activate_browser(address);
    if (!DESKTOP_failed(result)) return HELP_ok;
    // 0x800704c7 has the code 1223 and is answered as a missing page; other failures are put down
    // to the browser.
    return code_of(result) == cancelled ? HELP_no_html_file : HELP_no_browser;
}
