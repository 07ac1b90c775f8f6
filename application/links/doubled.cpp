// A body that is linked into another component stays where it was, be it hidden. From then on the assembly is weighed
// with both, which the user is told.
#include <algorithm>

#include "application/console/object_names.h"
#include "application/start.h"
#include "corebase/om_set.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "shapeops/extract.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

static auto& made = *new QDS::OM::Set;  // since the user was told last

static void* note_links(int, void*, void*) {
    for (const tag_t object : UPDATE_ask_logged_objects())
        if (UPDATE_ask_entity_event(object) == UPDATE_created && TAG_ask<EXTRACT_link>(object)) made.insert(object);
    return nullptr;
}

// As the assembly shows it that holds both.
static std::vector<tag_t> ask_seen_sources(const EXTRACT_link* link) {
    const IP_xform* way = link->GetKind() == EXTRACT_kind::body && !link->IsMirrored() ? link->GetXform() : nullptr;
    const tag_t assembly = way ? way->GetContextAssembly() : NULL_TAG;
    std::vector<tag_t> found;
    if (!assembly) return found;
    for (const tag_t own : OCC_ask_occs_of_part_in_assy(link->GetPart()->tag(), assembly))
        for (const tag_t source : link->GetSources())
            if (const tag_t seen = OCC_find_occurrence(way->AskSourceComponent(own), source);
                ES_solid_is_a_solid_body(seen))
                found.push_back(seen);
    return found;
}

static void tell_of_doubled() {
    if (made.empty() || EVT_loop_ask_modal_level()) return;
    QDS::OM::Set doubled;
    for (const EXTRACT_link* link : std::exchange(made, {}).all<EXTRACT_link>())
        for (const tag_t source : ask_seen_sources(link)) doubled.insert(source);
    if (!doubled.empty())
        UI_print("Weighed twice from now on, since a linked copy lies in the same place: " +
                 list_names({doubled.begin(), doubled.end()}) + ".");
}

static const SessionStep step{{.name = "doubled bodies", .start = [] {
                                   UPDATE_add_end_cb(note_links, nullptr);
                                   EVT_add_event_cb(tell_of_doubled);
                               }}};
