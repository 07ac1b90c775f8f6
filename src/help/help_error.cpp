// What the user is told when help can't be shown.
#include <map>
#include <vector>

#include "corebase/scope.h"
#include "qdutilsint/help/help.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/session/evt.h"

// Turns a help status into lines of text and shows them in an error dialog, one dialog at a time.
// HELP_display_error first drops the cases in which nothing should or can be shown, and only then
// asks lines_of for the text.
static std::vector<std::string> lines_of(int status) {
    constexpr const char *unable = "Unable to display help information.",
                         *no_online_help = "Cannot display Orvane Online Help.";
    // Built on the first call and kept. The first element is the general sentence and the rest
    // give the cause. If a status is listed twice, the map keeps the first, so a new status needs
    // a number of its own.
    static const std::map<int, std::vector<std::string>> texts{
        {HELP_no_variable, {unable, "Environment variable not found."}},
        {HELP_unknown_method, {unable, "Unknown help application requested."}},
        {HELP_no_context, {unable, "Application context not found."}},
        {HELP_no_viewer_map, {unable, "Map file name is undefined."}},
        {HELP_no_viewer, {unable, "Unable to open the viewer."}},
        {HELP_no_location, {unable, "Unable to display a location."}},
        {HELP_no_text_file, {unable, "Text file not found."}},
        {HELP_no_browser_variable, {unable, "QDII_CSHELP_BROWSER not set."}},
        {HELP_no_browser_script, {unable, "QDII_CSHELP_BROWSER script not found."}},
        {HELP_html_help_unsupported, {unable, "MS HTML Help is not supported on this platform."}},
        {HELP_no_online_help_variable, {no_online_help, "The QDII_QDHELP environment variable is not set."}},
        {HELP_no_online_map_variable, {no_online_help, "The QDII_QDHELP_MAP environment variable is not set."}},
        {HELP_no_context_help_variable,
         {"Cannot display Orvane Context Sensitive Help.", "The QDII_CSHELP environment variable is not set."}},
        {HELP_no_support_variable,
         {"Cannot display Technical Support Documentation.",
          "Please check the QDII_TEC_SUPPORT environment variable setting."}},
        {HELP_no_browser, {unable, "Cannot start the web browser."}},
        {HELP_no_html_file, {unable, "Cannot find the HTML file."}},
        {HELP_bad_display_mode, {unable, "Invalid HTML Help display mode."}},
        {HELP_bad_map_id, {unable, "Invalid HTML Help Map ID."}},
        {HELP_directory_too_long,
         {"Unable to display help information .", "Directory containing help files greater than 132 chars."}},
        {HELP_unknown_url, {"Unable to display help information, Unknown URL."}},
        {HELP_no_control, {unable, "Could not load library HHCTRL.OCX - is HTML Help installed?"}},
        {HELP_no_control_entry,
         {unable, "Could not find entry point in library HHCTRL.OCX.", "Is HTML Help installed correctly?"}}};
    const auto found = texts.find(status);
    // A number without an entry still gets a text, so the dialog is not left empty.
    return found != texts.end() ? found->second : std::vector<std::string>{unable, "Unknown Help error."};
}

void HELP_display_error(int status) {
    constexpr int dialog_upon_dialog = 2;
    static bool is_showing = false;
    // A call that arrives while the dialog is up returns at once instead of stacking a second one.
    // Its status is dropped, not kept for later.
    if (status == HELP_ok || is_showing) return;
    // With one modal dialog open the error may still appear above it; from the second level on, or
    // while the loop is blocked, it is left out.
    if (EVT_loop_ask_modal_level() >= dialog_upon_dialog || EVT_loop_is_blocked()) return;
    // The mark must be set before the dialog opens, as the test above relies on it for calls made
    // in the meantime.
    const QDS::Meanwhile showing(is_showing, true);
    mtErrorDialog("Help Error", lines_of(status));
}
