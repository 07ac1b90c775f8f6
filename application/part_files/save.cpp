#include "application/command.h"
#include "application/start.h"
#include "corebase/l10n.h"
#include "modelstore/part.h"
#include "qdutilsint/part_files/bui_part_save.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/session/answer.h"
#include "widgetry/windows/frame.h"

// The user may have changed what is not below the work part, such as a part whose sizes it follows.
static void save() {
    mtClearStatusArea();  // a save that is refused leaves what an earlier one said
    bui_Part_Save(true, false);
    const std::string outcome = MT_ask_status_area();
    if (outcome != nat110("Part file saved") && outcome != nat110("No part file saved")) return;
    std::vector<std::string> changed;
    for (const tag_t part : PART_ask_parts())
        if (PART_ask_modified(part)) changed.push_back(PART_name_for_display(part));
    if (!changed.empty())
        UI_print(UI_list(changed) + (changed.size() > 1 ? " have" : " has") +
                 " changes that are not saved (\"menu Save All\").");
}

static const Command command{{.name = "Save",
                              .menu = "File",
                              .help = "Saves the work part and its components.",
                              .obstacle = needs_work_part,
                              .run = save}};

// "Part file saved" is true only until the next change.
static void* withdraw_saved(int, void* change, void*) {
    if (static_cast<PART_modified_s*>(change)->modified && MT_ask_status_area().ends_with(" saved"))
        mtClearStatusArea();
    return nullptr;
}
static const SessionStep step{{.name = "save", .start = [] { PART_add_part_modified_cb(withdraw_saved, nullptr); }}};
