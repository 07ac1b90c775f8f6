// The commands of the Help menu that open a page.
#include "application/command.h"
#include "qdutilsint/help/help_menu.h"
#include "qdutilsint/help/welcome.h"

// Describes a command that opens one page. The button serves twice, as the command's id and as
// what HELP_display_url is asked for. The lambda captures it by value, because it runs long after
// this function has returned. The texts are passed on as pointers, so callers should give literals
// or other strings that last.
static Command_s page(HELP_button_t button, const char* name, const char* menu, const char* help) {
    return {.name = name,
            .menu = menu,
            .help = help,
            .run = [=] { HELP_display_url(button, nullptr, nullptr); },
            .id = button};
}

// Only the milling mode has a welcome page to show; in any other the command is given this text as
// its obstacle.
static std::string needs_welcome_page() {
    return QDUTILSINT_is_millrush_mode() ? "" : "Your role has none below QDII_CAM_BASE_DIR.";
}

constexpr const char *support = "Help > Technical Support", *community = "Help > Community";
// Writable arrays rather than literals, since the help functions are handed them as plain
// arguments. Being static, they can be used by the lambdas below without a capture. They hold the
// names of variables, not addresses of pages: the first is given its default at the session's
// start, when the help pages are announced.
static char documentation_variable[] = "QDII_HELP_DOCS", learning_variable[] = "QDII_LEARNING_CFM_URL";

// The first three are written out because each calls a function of its own, and the welcome page
// also has an obstacle; the rest differ only in button and texts, and go through page(). A new
// page needs a button that no other entry uses, since it becomes the id as well. In the
// written-out entries the named fields must keep the order in which Command_s declares them.
static const Command commands[] = {
    Command({.name = "Documentation",
             .menu = "Help",
             .help = "Opens the first of the help pages.",
             .run = [] { HELP_online_docs(0, documentation_variable, nullptr); }}),
    Command({.name = "Coursewise",
             .menu = "Help",
             .help = "Opens the courses at QDII_LEARNING_CFM_URL.",
             .run = [] { HELP_learning(0, learning_variable, nullptr); }}),
    Command({.name = "Welcome Page",
             .menu = "Help",
             .help = "Shows the welcome page of your role.",
             .obstacle = needs_welcome_page,
             .run = QDUTILSINT_activate_welcome_screen}),
    Command(page(HELP_release_notes, "Release Notes", "Help", "Opens the page at QDII_HELP_RELEASE_NOTES.")),
    Command(page(HELP_whats_new, "What's New", "Help", "Opens the page at QDII_HELP_WHATS_NEW.")),
    Command(page(HELP_solution_centre, "Solutions", support, "Opens the answers to known problems.")),
    Command(page(HELP_support_centre, "Support Centre", support, "Opens the support's home page.")),
    Command(page(HELP_support_contacts, "Contacts", support, "Opens the page of whom to ask.")),
    Command(page(HELP_downloads, "Downloads", support, "Opens the page of software and updates.")),
    Command(page(HELP_certifications, "Certifications", support, "Opens the list of certified machines.")),
    Command(page(HELP_report_incident, "Report Incident", support, "Opens the form for a problem.")),
    Command(page(HELP_upload, "Upload", support, "Opens the page that takes files for the support.")),
    Command(page(HELP_documentation, "Manuals", support, "Opens the manuals on the web.")),
    Command(page(HELP_community, "Community Home", community, "Opens the users' home page.")),
    Command(page(HELP_design_forum, "Design Forum", community, "Opens the forum on design.")),
    Command(page(HELP_manufacturing_forum, "Manufacturing Forum", community, "Opens the forum on manufacturing.")),
    Command(page(HELP_programming_forum, "Programming Forum", community, "Opens the forum on customising.")),
    Command(page(HELP_simulation_forum, "Simulation Forum", community, "Opens the forum on simulation."))};
