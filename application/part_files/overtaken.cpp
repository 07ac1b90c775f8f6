#include "application/part_files/overtaken.h"

#include <set>

#include "application/start.h"
#include "featureops/exchange.h"
#include "modelstore/context.h"
#include "modelstore/exp_editor.h"
#include "modelstore/exp_file.h"
#include "modelstore/part_close.h"
#include "modelstore/part_file.h"
#include "modelstore/part_turns.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"
#include "widgetry/trees/easytl.h"

// Whoever opens what uses a part whose file is gone won't find it.
static bool is_overtaken(tag_t part, tag_t displayed) {
    return PART_has_newer_file(part) || (part != displayed && PART_is_file_gone(part));
}

static std::vector<tag_t> ask_overtaken_parts(tag_t displayed) {
    if (!displayed) return {};
    std::vector<tag_t> parts = PART_ask_followed_parts(displayed);
    std::erase_if(parts, [&](tag_t part) { return !is_overtaken(part, displayed); });
    return parts;
}

static void tell(const std::vector<tag_t>& parts, tag_t displayed) {
    std::vector<std::string> gone, changed;
    for (const tag_t part : parts) (PART_is_file_gone(part) ? gone : changed).push_back(PART_name_for_display(part));
    if (!gone.empty())
        UI_print("On disk, " + UI_list(gone) + (gone.size() == 1 ? " is" : " are") + " gone since you opened " +
                 (gone.size() == 1 ? "it" : "them") + ". \"menu Save As\" writes a part again, also under its name.");
    if (changed.empty()) return;
    const bool is_one = changed.size() == 1;
    UI_print("On disk, " + UI_list(changed) + (is_one ? " has" : " have") + " changed since you opened " +
             (is_one ? "it. " : "them. ") + PART_name_for_display(displayed) + " shows the former state.");
}

void tell_of_overtaken_parts() {
    const tag_t displayed = CONTEXT_ask_root_part();
    tell(ask_overtaken_parts(displayed), displayed);
}

void tell_of_newly_overtaken_parts() {
    static auto& told = *new std::set<std::pair<tag_t, tag_t>>;  // each with the assembly that was displayed
    std::erase_if(told, [](const auto& known) {
        return !TAG_ask<PART_part>(known.second) || !is_overtaken(known.second, known.first);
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

// The file goes to others, who can't see that.
static void look_after_export() { EVT_add_workproc(tell_of_overtaken_parts); }

// Such a file may be of all open parts, also of those that the displayed one doesn't use.
static void look_after_writing(tag_t, const std::vector<QDS::EXP_generic*>& expressions) {
    look_after_export();
    std::set<tag_t> others;
    for (const QDS::EXP_generic* expression : expressions) others.insert(EXP_part_of(expression));
    for (const tag_t followed : PART_ask_followed_parts(CONTEXT_ask_root_part())) others.erase(followed);
    for (const tag_t other : others)
        if (PART_has_newer_file(other)) tell({other}, other);
}

static const SessionStep step{{.name = "overtaken parts", .start = [] {
                                   PART_add_open_part_cb(look_after_step, nullptr);
                                   PART_add_save_part_cb(look_after_step, nullptr);
                                   MODL_when_exported().add([](auto&&...) { look_after_export(); });
                                   EASYTL_when_written().add(look_after_export);
                                   EXP_when_written().add(look_after_writing);
                               }}};
