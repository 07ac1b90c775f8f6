// Closing a part, and quitting: neither loses changes without asking.
#include <algorithm>

#include "application/command.h"
#include "application/start.h"
#include "corebase/raise_if.h"
#include "qdutilsint/part_files/bui_part_save.h"
#include "scriptrec/part.h"
#include "userwords/user.h"
#include "widgetry/mt.h"

// False: the parts are to stay open, as they do when saving fails.
static bool may_leave(const std::string& title, const std::vector<tag_t>& parts, void (*save)()) {
    enum { saving = 1, discarding };
    if (std::ranges::none_of(parts, PART_ask_modified)) return true;
    std::vector<std::string> lines;  // all that Save writes
    for (const tag_t part : parts)
        if (PART_needs_saving(part))
            lines.push_back(PART_name_for_display(part) +
                            (PART_ask_modified(part) ? " has changes that are not saved." : " has no part file yet."));
    const int answer = mtMessage(title, lines, {{"Save", saving}, {"Discard", discarding}, {"Cancel", MT_CANCEL}});
    if (answer != saving) return answer == discarding;
    save();
    return std::ranges::none_of(parts, PART_ask_modified);
}

static void close_work_part() {
    const tag_t part = CONTEXT_ask_work_part();
    const std::string name = PART_name_for_display(part);
    if (!may_leave("Close", {part}, [] { bui_Part_Save(true, false); })) return;
    ERROR_raise_if(OrvaneOpen::BasePart.Close.journalled(part));
    bui_Part__ActivateNextPartAfterClose();
    const tag_t next = CONTEXT_ask_root_part();
    UI_print(name + " is closed." + (next ? " " + PART_name_for_display(next) + " is displayed." : ""));
}

static const Command command{{.name = "Close",
                              .menu = "File",
                              .help = "Closes the work part; its components stay open.",
                              .obstacle = needs_work_part,
                              .run = close_work_part}};

static bool may_quit() {
    return !Session::is_interactive() || may_leave("Quit", PART_ask_parts_to_save(), [] { bui_Part_SaveAll(nullptr); });
}
static const SessionStep step{{.name = "unsaved parts", .may_quit = may_quit}};
