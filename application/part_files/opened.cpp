// Says of the parts that are opened what in them isn't as their values have it.
#include <algorithm>

#include "application/measure/requirement.h"
#include "application/start.h"
#include "featurecore/update_marks.h"
#include "modelstore/duc.h"
#include "modelstore/part_file.h"
#include "proofline/check.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

constexpr std::size_t most = 5;  // that are named one by one

static std::string name_features(const std::vector<std::string>& names) {
    return names.size() > most ? std::to_string(names.size()) + " features" : UI_list(names);
}

static void tell_of_waiting(tag_t part) {
    const auto count = std::ranges::count_if(FREC_ask_features_of_part(part), FREC_is_out_of_date);
    UI_print(std::to_string(count) + (count == 1 ? " feature" : " features") + " of " + PART_name_for_display(part) +
             (count == 1 ? " waits" : " wait") + " until you choose Delay Model Update there.");
}

// They keep what they had: what they measure or copy has gone meanwhile, or isn't loaded.
static void tell_of_former(tag_t part) {
    std::vector<std::string> former;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (FREC_is_out_of_date(feature)) former.push_back(feature->GetUserObjectName());
    if (former.empty()) return;
    UI_print(name_features(former) + " of " + PART_name_for_display(part) + (former.size() == 1 ? " is" : " are") +
             " out of date.");
}

static void tell_of_failed(tag_t part) {
    std::vector<std::string> failed;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (feature->IsSuppressed(SUP_by_failure)) failed.push_back(feature->GetUserObjectName());
    if (failed.empty()) return;
    UI_print(name_features(failed) + " of " + PART_name_for_display(part) +
             (failed.size() == 1 ? " has failed and is left out." : " have failed and are left out."));
}

// A component may have changed since, and no label shows yet what that breaks.
static void tell_of_broken_requirements(tag_t part) {
    std::vector<const QDS::VALIDATION*> broken;
    for (const QDS::VALIDATION* check : MQC_ask_checks_of_part(part)) {
        const JA_VALIDATION_result result = check->GetResult();
        if (result != JA_VALIDATION_passed && result <= JA_VALIDATION_failed) broken.push_back(check);
    }
    const std::string name = PART_name_for_display(part);
    if (broken.size() > most)
        return UI_print(std::to_string(broken.size()) + " requirements of " + name +
                        " are broken. Check Requirements lists them.");
    for (const QDS::VALIDATION* check : broken) UI_print(name + ": " + describe_check(check));
}

// Once the step is over: a part that a command has only looked into is closed by then.
static void* note(int, void* opened, void*) {
    EVT_add_workproc([part = *static_cast<tag_t*>(opened)] {
        if (!TAG_ask<PART_part>(part)) return;
        if (DUC_ask_waiting(part).empty())
            tell_of_former(part);
        else
            tell_of_waiting(part);
        tell_of_failed(part);
        tell_of_broken_requirements(part);
    });
    return nullptr;
}

static const SessionStep step{{.name = "opened parts", .start = [] { PART_add_open_part_cb(note, nullptr); }}};
