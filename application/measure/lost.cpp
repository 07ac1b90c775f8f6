// Says which kept measures have lost what they measured, whoever has deleted or changed that. Of a requirement on one
// it is said beside the requirement, too.
#include <limits>
#include <map>

#include "application/measure/measure_name.h"
#include "application/part_files/opened.h"
#include "application/start.h"
#include "corebase/om_set.h"
#include "gaugework/measure.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "widgetry/session/evt.h"

namespace {
struct Standing {
    bool is_lost = false;
    std::ptrdiff_t gone = 0;
};
}  // namespace
static auto& suspects = *new QDS::OM::Set;            // since the user was told last
static auto& known = *new std::map<tag_t, Standing>;  // how each stood then
constexpr Standing told_of{true, std::numeric_limits<std::ptrdiff_t>::max()};

static void* note_changed(int, void*, void*) {
    QDS::OM::Set affected;
    for (const tag_t changed : UPDATE_ask_logged_objects())
        for (const SCALAR_so* scalar : SCALAR_ask_affected(changed)) affected.insert(scalar->tag());
    suspects.add(affected);
    for (const tag_t measure : affected) QDS::OM::add_follower([measure] { suspects.insert(measure); });
    return nullptr;
}
// Whoever opens a part is told of all that is out of date in it.
static void* note_opened(int, void* part, void*) {
    for (const SCALAR_so* scalar :
         OM_ask_referrers<SCALAR_so>(TAG_ask_pointer_of_tag(*static_cast<tag_t*>(part)), "part")) {
        suspects.insert(scalar->tag());
        known[scalar->tag()] = told_of;
    }
    return nullptr;
}

static void tell_what_is_lost() {
    if (EVT_loop_ask_modal_level()) return;                      // a dialog may still take back what it has changed
    std::map<tag_t, std::vector<std::string>> lost, incomplete;  // by part
    for (const SCALAR_so* scalar : std::exchange(suspects, {}).all<SCALAR_so>()) {
        const Standing now{MEASURE_is_lost(scalar->tag()), MEASURE_count_gone(scalar->tag())};
        const Standing before = std::exchange(known[scalar->tag()], now);
        if (scalar->GetFeature() && scalar->GetFeature()->IsSuppressed()) continue;  // which is told instead
        if (now.is_lost ? !before.is_lost : now.gone > before.gone)
            (now.is_lost ? lost : incomplete)[scalar->GetPart()->tag()].push_back(name_measure(scalar));
    }
    for (const auto& [part, names] : lost)
        tell_of(names, part, " can't be measured any more, and keeps its last value.",
                " can't be measured any more, and keep their last values.", " measures");
    for (const auto& [part, names] : incomplete)
        tell_of(names, part, " is incomplete: something that it measured isn't there.",
                " are incomplete: something that they measured isn't there.", " measures");
}

static const SessionStep step{{.name = "lost measures", .start = [] {
                                   UPDATE_add_end_cb(note_changed, nullptr);
                                   PART_add_open_part_cb(note_opened, nullptr);
                                   EVT_add_event_cb(tell_what_is_lost);
                               }}};
