// Says of the parts that are opened what in them isn't as their values have it. Of broken requirements it is said where
// changes break them.
#include "application/part_files/opened.h"

#include "application/links/unseen.h"
#include "application/start.h"
#include "featurecore/update_marks.h"
#include "featureops/position.h"
#include "gaugework/measure.h"
#include "modelstore/behind.h"
#include "modelstore/context.h"
#include "modelstore/duc.h"
#include "modelstore/exp_queries.h"
#include "modelstore/part_file.h"
#include "modelstore/part_follow.h"
#include "shapeops/ip.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

static void tell_of_waiting(tag_t part) {
    const auto count = std::ranges::count_if(FREC_ask_features_of_part(part), FREC_is_out_of_date);
    UI_print(std::to_string(count) + (count == 1 ? " feature" : " features") + " of " + PART_name_for_display(part) +
             (count == 1 ? " waits" : " wait") + " until you choose Delay Model Update there.");
}

void tell_of(const std::vector<std::string>& names, tag_t part, const char* of_one, const char* of_several,
             const char* kind) {
    constexpr std::size_t most = 5;
    if (names.empty()) return;
    UI_print((names.size() > most ? std::to_string(names.size()) + kind : UI_list(names)) + " of " +
             PART_name_for_display(part) + (names.size() == 1 ? of_one : of_several));
}

void tell_of_incomplete_measures(const std::vector<std::string>& measures, tag_t part) {
    tell_of(measures, part, " is incomplete: something that it measured isn't there.",
            " are incomplete: something that they measured isn't there.", " measures");
}
void tell_of_left(const std::vector<std::string>& links, tag_t part) {
    tell_of(links, part, " stays as it was: what it was linked from isn't there.",
            " stay as they were: what they were linked from isn't there.");
}

// A link that is known to be broken was told of before.
static bool has_lost_source(const EXTRACT_link* link) {
    return link && (IP_ask_status_of_tag(link->tag()) == IP_newly_broken ||
                    IP_ask_reason_for_inactive_status(link->tag()) == IP_source_asleep);
}
// One on the way to the source, or the one that the linked copy's part was itself.
static bool has_lost_component(const EXTRACT_link* link) {
    const int reason = IP_ask_reason_for_broken_status(link->tag());
    return reason == IP_assembly_changed || reason == IP_mirror_assembly_changed;
}
// Nothing says where the source lies to it, as when somebody has deleted that assembly's file.
static bool lacks_assembly(const EXTRACT_link* link) { return link->LacksData() && link->GetSourcePart(); }

static void tell_of_links(tag_t part) {
    std::vector<std::string> left, displaced, apart;
    for (const EXTRACT_link* link : IP_ask_links_of_part(part)) {
        if (has_lost_source(link)) (has_lost_component(link) ? displaced : left).push_back(link->GetUserObjectName());
        if (lacks_assembly(link)) apart.push_back(link->GetUserObjectName());
    }
    tell_of_unseen(IP_ask_links_of_part(part));
    tell_of_left(left, part);
    tell_of(displaced, part, " stays as it was: a component through which it was linked isn't there.",
            " stay as they were: a component through which they were linked isn't there.");
    tell_of(apart, part, " stays as it was: the assembly in which it was linked isn't there.",
            " stay as they were: the assembly in which they were linked isn't there.");
}

// A measure in Expressions has no feature that would be told of, so the user's formula on it is.
static void add_measured(tag_t part, bool (*is_so)(tag_t object), std::vector<std::string>& names) {
    const auto is_measure = [](const QDS::EXP_generic* used) {
        const SCALAR_so* measure = SCALAR_ask_of_expression(used);
        return measure && !measure->GetFeature();
    };
    for (const QDS::EXP_generic* expression : EXP_ask_sorted_exps(part, EXP_oldest_first))
        if (EXP_is_user_defined(expression) && std::ranges::any_of(expression->GetUsed(), is_measure) &&
            is_so(expression->tag()))
            names.push_back(expression->GetVarName());
}

// They keep what they had: what they measure or copy has gone meanwhile, or isn't loaded.
static void tell_of_former(tag_t part) {
    std::vector<std::string> former;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (FREC_is_out_of_date(feature) && !has_lost_source(dynamic_cast<const EXTRACT_link*>(feature)))
            former.push_back(feature->GetUserObjectName());
    for (const QDS::RM_entity* entity : RM_ask_entities_of_part(part))  // points and vectors by themselves
        if (!entity->GetFeature() && !entity->GetWhole() && DUC_is_behind(entity->tag()))
            former.push_back(entity->GetUserObjectName());
    add_measured(part, DUC_is_behind, former);
    tell_of(former, part, " is out of date.", " are out of date.", " objects");
}

static void tell_of_incomplete(tag_t part) {
    std::vector<std::string> incomplete;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (MEASURE_is_incomplete(feature->tag()) && !FREC_is_out_of_date(feature))
            incomplete.push_back(feature->GetUserObjectName());
    add_measured(
        part, [](tag_t object) { return DUC_is_in_state(object, DUC_incomplete); }, incomplete);
    tell_of_incomplete_measures(incomplete, part);
}

static void tell_of_unplaced(tag_t part) {
    std::vector<std::string> left;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (RPO_lacks_target(feature)) left.push_back(feature->GetUserObjectName());
    tell_of(left, part, " stays where it was: what it was measured from isn't there.",
            " stay where they were: what they were measured from isn't there.");
}

// Only in the part that the user sees, or a missing part would be told of by all that use it.
static void tell_of_last_known(tag_t part) {
    if (part != CONTEXT_ask_root_part()) return;
    std::vector<std::string> names;
    for (const QDS::EXP_generic* expression : EXP_ask_sorted_exps(part, EXP_oldest_first))
        if (DUC_is_in_state(expression->tag(), DUC_last_known) &&
            !EXP_jq_is_measure_exp(expression))  // a measure has many results
            names.push_back(expression->GetVarName());
    tell_of(names, part, " has its last known value: it uses a part that isn't fully loaded.",
            " have their last known values: they use parts that aren't fully loaded.", " expressions");
    std::vector<std::string> links;
    for (const EXTRACT_link* link : IP_ask_links_of_part(part))
        if (link->LacksData() && !lacks_assembly(link)) links.push_back(link->GetUserObjectName());
    tell_of(links, part, " stays as it was: its source isn't loaded.",
            " stay as they were: their sources aren't loaded.");
}

static void tell_of_failed(tag_t part) {
    std::vector<std::string> failed;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (feature->IsSuppressed(SUP_by_failure)) failed.push_back(feature->GetUserObjectName());
    tell_of(failed, part, " has failed and is left out.", " have failed and are left out.");
}

// What a command opens besides, as the copies of a template, is its own affair.
static void tell_of_followers(tag_t opened) {
    std::vector<std::string> names;
    for (const tag_t part : PART_ask_parts())
        if (PART_take_followed(part)) names.push_back(PART_name_for_display(part));
    if (!names.empty() && opened == CONTEXT_ask_root_part())
        UI_print(UI_list(names) + (names.size() == 1 ? " follows other parts, and has changed since it was saved."
                                                     : " follow other parts, and have changed since they were saved."));
}
static void* note_opened(int, void* opened, void*) {
    EVT_add_workproc([part = *static_cast<tag_t*>(opened)] { tell_of_followers(part); });
    return nullptr;
}

// Once the step is over: a part that a command has only looked into is closed by then.
static void* note(int, void* opened, void*) {
    EVT_add_workproc([part = *static_cast<tag_t*>(opened)] {
        if (!TAG_ask<PART_part>(part)) return;
        tell_of_links(part);
        if (DUC_ask_waiting(part).empty())
            tell_of_former(part);
        else
            tell_of_waiting(part);
        tell_of_incomplete(part);
        tell_of_unplaced(part);
        tell_of_failed(part);
        tell_of_last_known(part);
    });
    return nullptr;
}

static const SessionStep step{{.name = "opened parts", .start = [] {
                                   PART_add_open_part_cb(note, nullptr);
                                   CALLBACK_add_function(PART_open_complete_reason(), note_opened, nullptr);
                               }}};
