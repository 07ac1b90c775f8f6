#include "application/part_files/overtaken.h"

#include <algorithm>
#include <set>

#include "application/start.h"
#include "modelstore/context.h"
#include "modelstore/part_close.h"
#include "modelstore/part_file.h"
#include "modelstore/part_turns.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

// Of components, and of what links and formulas follow.
static std::vector<tag_t> ask_overtaken_parts(tag_t displayed) {
    if (!displayed) return {};
    std::vector<tag_t> parts{displayed};
    std::set<tag_t> known{displayed};
    for (std::size_t i = 0; i < parts.size(); ++i)
        for (const tag_t used : PART_ask_used_parts(parts[i]))
            if (known.insert(used).second) parts.push_back(used);
    std::erase_if(parts, [&](tag_t part) { return part == displayed || !PART_has_newer_file(part); });
    return parts;
}

static void tell(const std::vector<tag_t>& parts, tag_t displayed) {
    if (parts.empty()) return;
    std::vector<std::string> names;
    for (const tag_t part : parts) names.push_back(PART_name_for_display(part));
    const bool is_one = names.size() == 1;
    UI_print("On disk, " + UI_list(names) + (is_one ? " has" : " have") + " changed since you opened " +
             (is_one ? "it. " : "them. ") + PART_name_for_display(displayed) + " shows the former state.");
}

void tell_of_overtaken_parts() {
    const tag_t displayed = CONTEXT_ask_root_part();
    tell(ask_overtaken_parts(displayed), displayed);
}

void tell_of_newly_overtaken_parts() {
    static auto& told = *new std::set<std::pair<tag_t, tag_t>>;  // each with the assembly that was displayed
    std::erase_if(told, [](const auto& known) {
        return !TAG_ask<PART_part>(known.second) || !PART_has_newer_file(known.second);
    });
    const tag_t displayed = CONTEXT_ask_root_part();
    std::vector<tag_t> parts = ask_overtaken_parts(displayed);
    std::erase_if(parts, [&](tag_t part) { return !told.emplace(displayed, part).second; });
    tell(parts, displayed);
}

// Once for all that a step opens or saves.
static void* look_after_step(int, void*, void*) {
    static bool is_waiting = false;
    if (std::exchange(is_waiting, true)) return nullptr;
    EVT_add_workproc([] {
        is_waiting = false;
        tell_of_newly_overtaken_parts();
    });
    return nullptr;
}

static const SessionStep step{{.name = "overtaken parts", .start = [] {
                                   PART_add_open_part_cb(look_after_step, nullptr);
                                   PART_add_save_part_cb(look_after_step, nullptr);
                               }}};
