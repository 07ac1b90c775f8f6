// A kept measure follows the rule under which its curves or faces were picked. Where a gap has come between them, that
// no longer reaches them all, and the rest would pass for the whole. What is gone, divided or joined needs no word.
#include <algorithm>
#include <map>

#include "application/console/object_names.h"
#include "application/measure/measure_name.h"
#include "application/start.h"
#include "corebase/om_set.h"
#include "gaugework/inputs.h"
#include "gaugework/measure.h"
#include "modelstore/part_file.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

static auto& chosen_before = *new std::map<tag_t, std::vector<tag_t>>;  // by measure, since the user was told last

static QDS::OM::Set ask_out_of_reach(const SCALAR_so* scalar, const std::vector<tag_t>& before) {
    std::vector<tag_t> objects = JAUTL_ask_objects(&scalar->GetDefinition());
    std::ranges::copy(JAUTL_ask_objects(&scalar->GetDefinition(), 1), back_inserter(objects));
    const std::size_t measured = MEASURE_ask_present(objects).size();
    std::ranges::copy_if(before, back_inserter(objects), JAUTL_MEASURE_MANAGER_tag_ok);
    const std::vector<tag_t> all = MEASURE_ask_present(objects);  // each once, so the others come last
    return {all.begin() + measured, all.end()};
}

static void tell_what_is_out_of_reach() {
    if (EVT_loop_ask_modal_level()) return;  // a dialog may still take the change back
    std::map<std::pair<tag_t, QDS::OM::Set>, std::vector<std::string>> measures;  // by part and what they have lost
    for (const auto& [measure, before] : std::exchange(chosen_before, {}))
        if (const SCALAR_so* scalar = SCALAR_ask(measure))
            measures[{PART_ask_part_of_object(measure), ask_out_of_reach(scalar, before)}].push_back(
                name_measure(scalar));
    for (const auto& [lost, names] : measures)
        if (const auto& [part, objects] = lost; !objects.empty())
            UI_print("No longer measured by " + UI_list(names) + " of " + PART_name_for_display(part) +
                     ", since no rule reaches that far: " + list_names({objects.begin(), objects.end()}) + ".");
}

static const SessionStep step{{.name = "measures out of reach", .start = [] {
                                   MEASURE_when_chosen_again().add([](tag_t measure, const auto& before) {
                                       chosen_before.try_emplace(measure, before);
                                   });
                                   EVT_add_event_cb(tell_what_is_out_of_reach);
                               }}};
