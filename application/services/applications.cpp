// Going from one application to another.
#include "application/command.h"
#include "toolshelf/ap.h"
#include "userwords/user.h"

// Describes the command for one application. The lambdas copy the number and the label, since they
// run long after this call has returned.
static Command_s enter(int application, const std::string& label, const std::string& help) {
    return {.name = label,
            .menu = "Application",
            .help = help,
            .obstacle =
                [application] {
                    // The current application is asked each time, because it changes during the
                    // session. Being there already is told before a missing work part.
                    return AP_ask_application() == application ? "You are in it already." : needs_work_part();
                },
            .run =
                [application, label] {
                    AP_set_application(application);
                    UI_print("This is the " + label + ".");
                },
            .button = APP_get_name(application)};
}

// The label serves as the command's name and in the message after switching.
static const Command commands[] = {
    Command(enter(AP_modelling, "Modeling Application", "For shaping parts; a session starts in it.")),
    Command(enter(AP_drafting, "Drafting Application", "For drawings; features can't be pasted in it.")),
    Command(enter(AP_manufacturing, "Manufacturing Application", "For setups of parts on machines."))};
