// The commands of Tools > Picks: each asks for objects in its own way, and tells what came of it.
#pragma once
#include "application/command.h"
#include "application/console/object_names.h"
#include "corebase/scope.h"
#include "qdutilsint/legacy/sel_ftn.h"

inline void tell_listed(const std::vector<tag_t>& objects) {
    gt310s(objects);
    UI_print(objects.empty() ? "Nothing is listed." : "Listed " + list_names(objects) + ".");
}

inline Command make_pick_command(const char* name, const char* help, std::function<void()> run) {
    return Command{{.name = name, .menu = "Tools > Picks", .help = help, .obstacle = needs_work_part, .run = [run] {
                        const QDS::AtEnd unmarked(gt319);  // the points that were picked
                        run();
                    }}};
}
