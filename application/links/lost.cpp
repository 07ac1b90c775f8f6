// Says which links, points and the like have lost what they follow, whoever has left that out, cut it away or covered
// it.
#include <map>

#include "application/part_files/opened.h"
#include "application/start.h"
#include "corebase/error.h"
#include "corebase/om_cast.h"
#include "corebase/om_set.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "shapeops/ip.h"
#include "spacework/so_method.h"
#include "widgetry/session/evt.h"

static auto& suspects = *new QDS::OM::Set;  // links and methods, since the user was told last
static auto& known = *new std::set<tag_t>;  // of these, the lost ones that the user knows

static void* note_changed(int, void*, void*) {
    for (const tag_t changed : UPDATE_ask_logged_objects()) {
        if (!OM_cast_tag<EXTRACT_link>(changed) && !OM_cast_tag<SO_parms>(changed)) continue;
        suspects.insert(changed);
        QDS::OM::add_follower([changed] { suspects.insert(changed); });
    }
    return nullptr;
}
// Whoever opens a part is told of all that have lost something in it.
static void* note_opened(int, void* part, void*) {
    for (const PART_member* member :
         OM_ask_referrers<PART_member>(TAG_ask_pointer_of_tag(*static_cast<tag_t*>(part)), "part"))
        if (OM_cast<EXTRACT_link>(member) || OM_cast<SO_parms>(member)) {
            suspects.insert(member->tag());
            known.insert(member->tag());
        }
    return nullptr;
}

static bool is_news(tag_t object, bool is_lost) {
    if (is_lost) return known.insert(object).second;
    known.erase(object);
    return false;
}

// One that is suppressed follows nothing, and is told of when it comes back.
static bool is_lost(const EXTRACT_link* link) {
    const IP_status_e status = IP_ask_status_of_tag(link->tag());
    return !link->IsSuppressed() && (status == IP_inactive || status == IP_broken || status == IP_newly_broken);
}
static void tell_of_links(const QDS::OM::Set& changed) {
    std::map<tag_t, std::vector<std::string>> lost;  // by part
    for (const EXTRACT_link* link : changed.all<EXTRACT_link>())
        if (is_news(link->tag(), is_lost(link)) &&
            IP_ask_reason_for_inactive_status(link->tag()))  // who breaks it was asked before
            lost[link->GetPart()->tag()].push_back(link->GetUserObjectName());
    for (const auto& [part, names] : lost) tell_of_left(names, part);
}

// What hangs on one that can't be made any more isn't told of besides.
static void tell_of_smart_objects(const QDS::OM::Set& changed) {
    std::map<tag_t, int> errors;  // one that the user sees may stand on several that he doesn't
    for (const SO_parms* method : changed.all<SO_parms>()) {
        const int error = method->GetError();
        if (!is_news(method->tag(), error && error != SO_parent_out_of_date)) continue;
        const tag_t object = method->GetObject()->tag();
        for (const tag_t seen : SO_IsSoInternal(object) ? SO_ask_known_children(object) : std::vector{object})
            errors.emplace(seen, error);
    }
    std::map<std::pair<tag_t, int>, std::vector<std::string>> lost;  // by part and reason
    for (const auto& [object, error] : errors)
        lost[{PART_ask_part_of_object(object), error}].push_back(OM_ask_user_name(object));
    for (const auto& [place, names] : lost) {
        const std::string reason = ". " + ERROR_decode(place.second);
        tell_of(names, place.first, (" stays as it was" + reason).c_str(), (" stay as they were" + reason).c_str(),
                " objects");
    }
}

static void tell_what_is_lost() {
    if (EVT_loop_ask_modal_level()) return;  // a dialog may still take back what it has changed
    const QDS::OM::Set changed = std::exchange(suspects, {});
    tell_of_links(changed);
    tell_of_smart_objects(changed);
}

static const SessionStep step{{.name = "lost links", .start = [] {
                                   UPDATE_add_end_cb(note_changed, nullptr);
                                   PART_add_open_part_cb(note_opened, nullptr);
                                   EVT_add_event_cb(tell_what_is_lost);
                               }}};
