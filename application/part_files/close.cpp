// Closing a part, and quitting: neither loses changes without asking.
#include <algorithm>

#include "application/command.h"
#include "application/start.h"
#include "corebase/raise_if.h"
#include "modelstore/part_close.h"
#include "occtree/occ.h"
#include "qdutilsint/part_files/bui_part_save.h"
#include "scriptrec/part.h"
#include "userwords/user.h"
#include "widgetry/dialogs/mt.h"

namespace {
enum Answer { saving = 1, discarding };  // any other: the parts are to stay open
}

// Names the work that Save would write.
static std::vector<std::string> describe(const std::vector<tag_t>& to_save) {
    std::vector<std::string> lines;
    for (const tag_t part : to_save)
        if (PART_ask_modified(part) || PART_is_new(part))
            lines.push_back(PART_name_for_display(part) +
                            (PART_ask_modified(part) ? " has changes that are not saved." : " has no part file yet."));
    return lines;
}

static int ask_what_to_do(const std::string& title, const std::vector<tag_t>& to_save) {
    return mtMessage(title, describe(to_save), {{"Save", saving}, {"Discard", discarding}, {"Cancel", MT_CANCEL}});
}

// Others may refer to what has no file yet, and would never find it again.
static bool may_lose(const std::vector<tag_t>& closing) {
    const auto stays = [&](tag_t user) { return !std::ranges::count(closing, user); };
    return std::ranges::any_of(closing, [&](tag_t part) {
        return PART_ask_modified(part) || (PART_is_new(part) && std::ranges::any_of(PART_ask_users(part), stays));
    });
}

static std::string tell_who_keeps(tag_t part) {
    std::vector<std::string> names;
    for (const tag_t assembly : OCC_ask_parents_of_part(part)) names.push_back(PART_name_for_display(assembly));
    return PART_name_for_display(part) + " stays open, since it is in " + UI_list(names) + "." +
           (PART_ask_modified(part) ? " Its changes are not saved yet." : "");
}

static void close_work_part() {
    const tag_t part = CONTEXT_ask_work_part(), displayed = CONTEXT_ask_root_part();
    const std::string name = PART_name_for_display(part);
    const std::vector<tag_t> closing = JA_PART_ask_parts_to_close(part);
    const int answer = may_lose(closing) ? ask_what_to_do("Close", closing) : discarding;
    if (answer == saving) {
        bui_Part_Save(true, true);
    } else if (answer == discarding) {
        ERROR_raise_if(OrvaneOpen::BasePart.Close.journalled(part));
        bui_Part__ActivateNextPartAfterClose();
    }
    const tag_t next = CONTEXT_ask_work_part();
    if (next == part) return;
    const std::string outcome = TAG_ask<PART_part>(part) ? tell_who_keeps(part) : name + " is closed.";
    const char* role = next == displayed ? " is the work part." : " is displayed.";
    UI_print(outcome + (next ? " " + PART_name_for_display(next) + role : ""));
}

static const Command command{{.name = "Close",
                              .menu = "File",
                              .help = "Closes the work part, and its components that nothing else uses. It stays open "
                                      "while an open assembly has it.",
                              .obstacle = needs_work_part,
                              .run = close_work_part}};

static bool may_quit() {
    const std::vector<tag_t> parts = PART_ask_parts_to_save();
    if (std::ranges::none_of(parts, PART_ask_modified)) return true;
    if (!Session::is_interactive()) {  // nobody is there to ask
        for (const std::string& line : describe(parts)) UI_print(line);
        return true;
    }
    const int answer = ask_what_to_do("Quit", parts);
    if (answer == saving) bui_Part_SaveAll(nullptr);
    return answer == discarding || (answer == saving && std::ranges::none_of(parts, PART_ask_modified));
}
static const SessionStep step{{.name = "unsaved parts", .may_quit = may_quit}};
