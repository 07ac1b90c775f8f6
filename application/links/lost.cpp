// Says which links have lost what they copy, whoever has left that out, cut it away or covered it. Who deletes it was
// asked before.
#include <map>

#include "application/part_files/opened.h"
#include "application/start.h"
#include "corebase/om_cast.h"
#include "corebase/om_set.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "shapeops/ip.h"
#include "widgetry/session/evt.h"

static auto& suspects = *new QDS::OM::Set;  // since the user was told last
static auto& known = *new std::set<tag_t>;  // that the user has been told of

static void* note_changed(int, void*, void*) {
    for (const tag_t changed : UPDATE_ask_logged_objects()) {
        if (!OM_cast_tag<EXTRACT_link>(changed)) continue;
        suspects.insert(changed);
        QDS::OM::add_follower([changed] { suspects.insert(changed); });
    }
    return nullptr;
}
// Whoever opens a part is told of all that have lost something in it.
static void* note_opened(int, void* part, void*) {
    for (const EXTRACT_link* link : IP_ask_links_of_part(*static_cast<tag_t*>(part))) {
        suspects.insert(link->tag());
        known.insert(link->tag());
    }
    return nullptr;
}

static void tell_what_is_lost() {
    if (EVT_loop_ask_modal_level()) return;          // a dialog may still take back what it has changed
    std::map<tag_t, std::vector<std::string>> lost;  // by part
    for (const EXTRACT_link* link : std::exchange(suspects, {}).all<EXTRACT_link>()) {
        if (IP_ask_reason_for_inactive_status(link->tag()) != IP_source_asleep)
            known.erase(link->tag());
        else if (known.insert(link->tag()).second)
            lost[link->GetPart()->tag()].push_back(link->GetUserObjectName());
    }
    for (const auto& [part, names] : lost) tell_of_left(names, part);
}

static const SessionStep step{{.name = "lost links", .start = [] {
                                   UPDATE_add_end_cb(note_changed, nullptr);
                                   PART_add_open_part_cb(note_opened, nullptr);
                                   EVT_add_event_cb(tell_what_is_lost);
                               }}};
