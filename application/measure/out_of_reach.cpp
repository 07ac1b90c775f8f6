// A kept measure follows the rule under which its curves or faces were picked. Where a gap has come between them, that
// no longer reaches them all, and the rest would pass for the whole. What is gone, divided or joined needs no word. Nor
// would anybody expect that a sketch which touches them is measured, too, once it is shown for a moment.
#include <algorithm>
#include <functional>
#include <map>

#include "application/console/object_names.h"
#include "application/measure/measure_name.h"
#include "application/start.h"
#include "corebase/om_set.h"
#include "gaugework/inputs.h"
#include "gaugework/measure.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

static auto& chosen_before = *new std::map<tag_t, std::vector<tag_t>>;  // by measure, since the user was told last

static QDS::OM::Set ask_others_than(std::vector<tag_t> objects, const std::vector<tag_t>& others) {
    const std::size_t count = MEASURE_ask_present(objects).size();
    std::ranges::copy(others, back_inserter(objects));
    const std::vector<tag_t> all = MEASURE_ask_present(objects);  // each once, so the others come last
    return {all.begin() + count, all.end()};
}

static std::vector<tag_t> ask_measured(const SCALAR_so* scalar) {
    std::vector<tag_t> objects = JAUTL_ask_objects(&scalar->GetDefinition());
    std::ranges::copy(JAUTL_ask_objects(&scalar->GetDefinition(), 1), back_inserter(objects));
    return objects;
}

static bool is_no_loose_curve(tag_t object) { return !RM_is_curve_type(RM_ask_entity_type(object)); }

using Changes = std::map<std::pair<tag_t, QDS::OM::Set>, std::vector<std::string>>;  // measures, by part and objects

static void tell(const Changes& changes, const std::string& what, const std::string& why) {
    for (const auto& [change, names] : changes)
        if (const auto& [part, objects] = change; !objects.empty())
            UI_print(what + " measured by " + UI_list(names) + " of " + PART_name_for_display(part) + why + ": " +
                     list_names({objects.begin(), objects.end()}) + ".");
}

static void tell_what_is_chosen_again() {
    if (EVT_loop_ask_modal_level()) return;  // a dialog may still take the change back
    Changes lost, joined;
    for (auto& [measure, before] : std::exchange(chosen_before, {}))
        if (const SCALAR_so* scalar = SCALAR_ask(measure)) {
            const tag_t part = PART_ask_part_of_object(measure);
            std::vector<tag_t> now = ask_measured(scalar);
            std::erase_if(before, std::not_fn(JAUTL_MEASURE_MANAGER_tag_ok));
            lost[{part, ask_others_than(now, before)}].push_back(name_measure(scalar));
            std::erase_if(now, is_no_loose_curve);
            joined[{part, ask_others_than(before, now)}].push_back(name_measure(scalar));
        }
    tell(lost, "No longer", ", since no rule reaches that far");
    tell(joined, "Now also", "");
}

static const SessionStep step{{.name = "measures out of reach", .start = [] {
                                   MEASURE_when_chosen_again().add([](tag_t measure, const auto& before) {
                                       chosen_before.try_emplace(measure, before);
                                   });
                                   EVT_add_event_cb(tell_what_is_chosen_again);
                               }}};
