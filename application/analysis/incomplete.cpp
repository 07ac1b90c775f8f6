// Says which analyses have lost what they are of. They keep what is left, and one that has nothing left shows nothing.
#include <map>

#include "application/nav/analysis_rows.h"
#include "application/part_files/opened.h"
#include "application/start.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "widgetry/session/evt.h"

using QDS::AO;

static auto& suspects = *new QDS::OM::Set;                  // since the user was told last
static auto& known = *new std::map<tag_t, std::ptrdiff_t>;  // how much each lacked then

static void* note_changed(int, void*, void*) {
    for (const tag_t analysis : ask_analyses_of_woken()) {
        suspects.insert(analysis);
        QDS::OM::add_follower([analysis] { suspects.insert(analysis); });
    }
    return nullptr;
}
static void* note_opened(int, void* part, void*) {
    for (const AO* analysis : ask_all_analyses(*static_cast<tag_t*>(part))) suspects.insert(analysis->tag());
    return nullptr;
}

static void tell_of_incomplete() {
    if (EVT_loop_ask_modal_level()) return;                // a dialog may still take back what it has changed
    std::map<tag_t, std::vector<std::string>> incomplete;  // by part
    for (const AO* analysis : std::exchange(suspects, {}).all<AO>())
        if (const auto gone = analysis->CountGone(); gone > std::exchange(known[analysis->tag()], gone))
            incomplete[analysis->GetPart()->tag()].push_back(analysis->GetUserObjectName());
    for (const auto& [part, names] : incomplete)
        tell_of(names, part, " is incomplete: something that it needs is gone.",
                " are incomplete: something that they need is gone.", " analyses");
}

static const SessionStep step{{.name = "incomplete analyses", .start = [] {
                                   UPDATE_add_end_cb(note_changed, nullptr);
                                   PART_add_open_part_cb(note_opened, nullptr);
                                   EVT_add_event_cb(tell_of_incomplete);
                               }}};
