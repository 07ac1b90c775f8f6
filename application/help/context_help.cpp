// Help on the dialog that is up, from the pages that come with the application.
#include "application/command.h"
#include "application/help/search.h"
#include "application/start.h"
#include "corebase/env.h"
#include "corebase/installation.h"
#include "corebase/sys.h"
#include "qdutilsint/help/help.h"
#include "userwords/user.h"
#include "widgetry/windows/frame.h"

namespace {

void set_default(const char* variable, const std::string& value) {
    // A value already in the environment wins over the default.
    if (!ENV_translate_variable(variable)) ENV_set_variable(variable, value.c_str());
}

void announce_pages() {
    set_default("QDII_HELP_DIR", SYS_ask_kit_directory() + "/help");
    // Read back rather than reused from above, so a help folder set by the user also decides where
    // the index is looked for. Both this and ask_help_files() need the variable to be set by now.
    const std::string folder = ENV_translate_variable("QDII_HELP_DIR");
    set_default("QDII_HELP_DOCS", folder + "/index.html");

    for (const auto& map : ask_help_files(".map"))
        SYS_add_manifest_string(R"(\Configuration\ContextSensitiveHelpTable\docmapName)", map);
}

int display(const std::string& name) {
    // The context has to exist while the page is displayed, so the call belongs in the same scope.
    const HELP_context context(name.c_str());
    return HELP_kq_display_current_context();
}

// Panels and simple dialogs push no context: their title stands for it.
int display_for_dialog() {
    if (HELP_kq_ask_current_context()) return HELP_kq_display_current_context();
    const UI_dialogs dialogs = MT_dialogs_in_reach();
    std::string title = dialogs.empty() ? "" : dialogs.front()->title;
    // Contexts are looked up by titles without spaces: "Shaded Views" becomes "ShadedViews".
    std::erase(title, ' ');
    return display(title);
}

void explain() {
    const MT_working working("Activating Online Help...");
    const int status = display_for_dialog();
    // Only a missing context leads to the general page; any other status is reported as it came.
    // The status of the second attempt is reported in its turn.
    HELP_display_error(status == HELP_no_context ? display("Orvane") : status);
}

const SessionStep step{{.name = "help pages", .start = announce_pages}};
const UI_verb verb{{.name = "explain",
                    .help = "Opens the help page for the dialog that is up.",
                    .run = [](auto&, auto&) { explain(); }}};
const Command command{
    {.name = "On Context", .menu = "Help", .help = "Opens the help page for the panel in front.", .run = explain}};

}  // namespace
