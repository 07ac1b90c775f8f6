// The buttons of the Help menu that open a page.
#include "qdutilsint/help/help_menu.h"

#include <map>

#include "corebase/env.h"
#include "corebase/localize.h"
#include "qdutilsint/help/help_display.h"
#include "src/help/help_internal.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/windows/frame.h"

constexpr QDS::System::L10N::Localizer localize{"help"};

namespace {
struct Page {
    std::string status, address;
};
}  // namespace

static const std::map<int, Page>& pages() {
    static const std::string support = "Activating Technical Support Information...",
                             forums = localize("HelpOpenCommunityForums", "Opening Community Forums...");
    static const std::map<int, Page> pages{
        {HELP_release_notes, {"Opening Release Notes...", "${QDII_HELP_RELEASE_NOTES}"}},
        {HELP_whats_new, {"Opening Whats New Guide...", "${QDII_HELP_WHATS_NEW}"}},
        {HELP_solution_centre, {support, "https://support.orvane.example/solutions"}},
        {HELP_support_centre, {support, "https://support.orvane.example/"}},
        {HELP_support_contacts, {support, "https://support.orvane.example/contacts"}},
        {HELP_downloads, {support, "https://download.orvane.example/"}},
        {HELP_updates, {support, "https://download.orvane.example/"}},
        {HELP_certifications, {support, "https://support.orvane.example/certifications"}},
        {HELP_community, {support, "https://community.orvane.example/"}},
        {HELP_report_incident, {support, "https://support.orvane.example/incidents"}},
        {HELP_upload, {support, "https://upload.orvane.example/"}},
        {HELP_documentation, {support, "https://docs.orvane.example/"}},
        {HELP_design_forum, {forums, "https://community.orvane.example/design"}},
        {HELP_manufacturing_forum, {forums, "https://community.orvane.example/manufacturing"}},
        {HELP_programming_forum, {forums, "https://community.orvane.example/programming"}},
        {HELP_simulation_forum, {forums, "https://community.orvane.example/simulation"}}};
    return pages;
}

void HELP_display_url(int button, void*, MB_callback_info_t*) {
    if (!ERROR_check(pages().contains(button), "help", "the button has a page")) return;
    const Page& page = pages().at(button);
    const auto address = ENV_expand_name(page.address);
    if (!address) return HELP_display_error(HELP_no_variable);  // nothing is being opened
    const MT_working working(page.status);
    HELP_display_error(HELP__display_inbrowser(address->c_str()));
}

static const char* value_of(void* variable) {
    return variable ? ENV_translate_variable(static_cast<const char*>(variable)) : nullptr;
}

void HELP_learning(int, void* variable, MB_callback_info_t*) {
    const char* address = value_of(variable);
    if (!address) {
        mtErrorDialog(localize("HELPErrorDialogTitle", "Coursewise Error"),
                      {localize("COURSEWISEErrorMessage",
                                "Could not find Coursewise.\nPlease check the "
                                "QDII_LEARNING_CFM_URL environment variable setting.")});
        return;
    }
    const MT_working working(localize("HELPActivateMessage", "Activating Coursewise ..."));
    HELP_display_error(HELP__display_inbrowser(address));
}

void HELP_online_docs(int, void* variable, MB_callback_info_t*) {
    const char* address = value_of(variable);
    if (!address) return ERROR_assertion_failed("help", __LINE__, "Never condition true: %s", "ptr == NULL");
    const MT_working working("Activating Online Documentation...");
    const bool compiled = std::string_view(address).ends_with(".chm");
    HELP_display_error(compiled ? QDS::Help::display_default_topic(address) : HELP__display_inbrowser(address));
}

void GWY_show_hide_qd_view_toolbar(bool show) {
    static int toolbar = 0;
    if (show && !toolbar) toolbar = MT_show_toolbar("qd_view.tbr");
    if (!show && toolbar) MT_hide_toolbar(std::exchange(toolbar, 0));
}
