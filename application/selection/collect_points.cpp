// Lists points in the order in which the user has collected them.
#include "application/command.h"
#include "corebase/wf.h"
#include "modelstore/behind.h"
#include "occtree/original.h"
#include "qdutilsint/selection/point_collection.h"
#include "userwords/user.h"

// Asks for points in a dialog and prints one line for each: its coordinates, the name of its
// object and the state of that object.
static void collect_points() {
    const C_MSG_PTR title = C_MSG_make("Collect Points");
    // The first four are starting values for the dialog, which gets their addresses. The last
    // three get their values from the call.
    int choice = SEL_ask_for_method, keep_coincident = 0, mode = SEL_with_files, method = 0, list, count, response;
    b150(&title, &choice, &keep_coincident, &mode, &method, &list, &count, &response);
    // Entries count from 1, so the loop includes the count itself, and a count of 0 prints
    // nothing.
    for (int number = 1; number <= count; ++number) {
        const auto& [object, at] = wf218(list, number);
        const std::string state = DUC_describe_state(OCC_ask_original(object[0]));
        // A point may come without an object, so the name is asked only for a tag that isn't null.
        // The state appears in brackets only if there is one.
        UI_print("  " + UI_write_point({at[0], at[1], at[2]}) + (object[0] ? "  " + OM_ask_user_name(object[0]) : "") +
                 (state.empty() ? "" : "  (" + state + ")"));
    }
    wf131(list);
}

static const Command command{{.name = "Collect Points",
                              .menu = "Edit > Selection",
                              .help = "Lists a chain of existing points, or the points of a file.",
                              .obstacle = needs_work_part,
                              .run = collect_points}};
