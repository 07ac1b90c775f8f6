#include "application/part_files/overtaken.h"

#include "application/start.h"
#include "modelstore/context.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

void tell_of_overtaken_parts() {
    const tag_t displayed = CONTEXT_ask_root_part();
    if (!displayed) return;
    std::vector<std::string> names;
    for (const tag_t part : OCC_ask_parts_in_assembly(displayed))
        if (part != displayed && PART_is_overtaken(part)) names.push_back(PART_name_for_display(part));
    if (names.empty()) return;
    UI_print("On disk, " + UI_list(names) + (names.size() > 1 ? " have" : " has") + " changed since you opened " +
             (names.size() > 1 ? "them. " : "it. ") + PART_name_for_display(displayed) + " shows the former state.");
}

// Once for all that a step opens or saves.
static void* look_after_step(int, void*, void*) {
    static bool is_waiting = false;
    if (std::exchange(is_waiting, true)) return nullptr;
    EVT_add_workproc([] {
        is_waiting = false;
        tell_of_overtaken_parts();
    });
    return nullptr;
}

static const SessionStep step{{.name = "overtaken parts", .start = [] {
                                   PART_add_open_part_cb(look_after_step, nullptr);
                                   PART_add_save_part_cb(look_after_step, nullptr);
                               }}};
