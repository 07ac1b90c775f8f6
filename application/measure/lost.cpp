// Says which kept measures have lost what they measured, whoever has deleted or changed that.
#include <algorithm>
#include <limits>
#include <map>

#include "application/measure/measure_name.h"
#include "application/part_files/opened.h"
#include "application/start.h"
#include "corebase/om_cast.h"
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
    for (const tag_t changed : UPDATE_ask_logged_objects()) {
        for (const SCALAR_so* scalar : SCALAR_ask_affected(changed)) affected.insert(scalar->tag());
        if (const SCALAR_so* own = OM_cast_tag<FEATURE_RECORD>(changed) ? SCALAR_ask(changed) : nullptr)
            affected.insert(own->tag());
    }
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

// One that is suppressed measures nothing, and is told of when it comes back.
static Standing ask_standing(const SCALAR_so* scalar) {
    if (scalar->GetFeature() && scalar->GetFeature()->IsSuppressed()) return {};
    return {MEASURE_is_lost(scalar->tag()), MEASURE_count_gone(scalar->tag())};
}

// A requirement that gets out of date names its measure.
static bool is_told_with_requirement(const SCALAR_so* scalar) {
    return std::ranges::any_of(scalar->GetExpressions(), [](const QDS::EXP_generic* result) {
        return result && !OM_ask_referrers<QDS::VALIDATION>(result, "checked").empty();
    });
}

static void tell_what_is_lost() {
    if (EVT_loop_ask_modal_level()) return;                      // a dialog may still take back what it has changed
    std::map<tag_t, std::vector<std::string>> lost, incomplete;  // by part
    for (const SCALAR_so* scalar : std::exchange(suspects, {}).all<SCALAR_so>()) {
        const Standing now = ask_standing(scalar), before = std::exchange(known[scalar->tag()], now);
        if (now.is_lost && !before.is_lost && !is_told_with_requirement(scalar))
            lost[scalar->GetPart()->tag()].push_back(name_measure(scalar));
        if (!now.is_lost && now.gone > before.gone)
            incomplete[scalar->GetPart()->tag()].push_back(name_measure(scalar));
    }
    for (const auto& [part, names] : lost)
        tell_of(names, part, " can't be measured any more, and keeps its last value.",
                " can't be measured any more, and keep their last values.", " measures");
    for (const auto& [part, names] : incomplete) tell_of_incomplete_measures(names, part);
}

static const SessionStep step{{.name = "lost measures", .start = [] {
                                   UPDATE_add_end_cb(note_changed, nullptr);
                                   PART_add_open_part_cb(note_opened, nullptr);
                                   EVT_add_event_cb(tell_what_is_lost);
                               }}};
