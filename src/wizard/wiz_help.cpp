/*
 * Shows the help for a text that is either the name of a help context or the address of a page. A
 * context is tried first; otherwise the page opens in a browser window, registered on first need.
 */
#include "corebase/env.h"
#include "corebase/l10n.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/wizard/wiz.h"
#include "widgetry/windows/frame.h"
#include "widgetry/windows/web_browser.h"

constexpr int help_page = 1006;

void WIZ_set_help(bool on) {
    if (!on) return MT_unregister_web_browser(help_page);
    const char* base = ENV_translate_variable("QDII_HTML_QDDOC");
    if (base && !MT_ask_web_browser(help_page)) MT_register_web_browser(help_page, {"help", nat110("Help"), base});
}

static bool shows_as_context(const std::string& text) {
    if (text.find_first_of("/ \\") != text.npos) return false;
    const HELP_context context(text.c_str());
    const int status = HELP_kq_display_current_context();
    // Only an unknown context lets the text be tried as an address. Every other status, success
    // included, goes to HELP_display_error and ends the search.
    if (status == HELP_no_context) return false;
    HELP_display_error(status);
    return true;
}

static std::string make_address(const std::string& text) {
    const auto begins = [&](std::string_view scheme) { return STR_ncompare_i(text, scheme, scheme.size()) == 0; };
    if (text.empty() || begins("http:") || begins("https:")) return text;
    return (begins("//") ? "file:" : begins("/") ? "file://" : "file:///") + text;
}

void WIZ_display_help(const char* text) {
    if (!text || std::string_view(text).find("nullurl") != std::string_view::npos)
        return mtStatusAreaImmediate(nat110("Cannot display help"));
    if (shows_as_context(text)) return;
    const MT_working working(nat110("Displaying help"));
    WIZ_set_help(true);
    MT_display_url(help_page, make_address(text));
    MT_activate_web_browser(help_page);
}
