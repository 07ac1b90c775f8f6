// Says of the parts that are opened what in them isn't as their values have it.
#include "application/start.h"
#include "featurecore/update_marks.h"
#include "modelstore/duc.h"
#include "modelstore/part_file.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

static void tell_of_waiting(tag_t part) {
    if (DUC_ask_waiting(part).empty()) return;
    const auto count = std::ranges::count_if(FREC_ask_features_of_part(part), FREC_is_out_of_date);
    UI_print(std::to_string(count) + (count == 1 ? " feature" : " features") + " of " + PART_name_for_display(part) +
             (count == 1 ? " waits" : " wait") + " until you choose Delay Model Update there.");
}

static void tell_of_failed(tag_t part) {
    constexpr std::size_t most = 5;
    std::vector<std::string> failed;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (feature->IsSuppressed(SUP_by_failure)) failed.push_back(feature->GetUserObjectName());
    if (failed.empty()) return;
    UI_print((failed.size() > most ? std::to_string(failed.size()) + " features" : UI_list(failed)) + " of " +
             PART_name_for_display(part) +
             (failed.size() == 1 ? " has failed and is left out." : " have failed and are left out."));
}

// Once the step is over: a part that a command has only looked into is closed by then.
static void* note(int, void* opened, void*) {
    EVT_add_workproc([part = *static_cast<tag_t*>(opened)] {
        if (!TAG_ask<PART_part>(part)) return;
        tell_of_waiting(part);
        tell_of_failed(part);
    });
    return nullptr;
}

static const SessionStep step{{.name = "opened parts", .start = [] { PART_add_open_part_cb(note, nullptr); }}};
