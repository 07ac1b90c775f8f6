// All that makes one loaded part depend on another, as a graph.
#include <span>

#include "corebase/sm.h"
#include "qdutilsint/links/ui_plexa_info.h"
#include "qdutilsint/links/ui_plexa_utils.h"
#include "shapeops/ip.h"
#include "shapeops/link_facts.h"
#include "toolshelf/dag.h"
#include "toolshelf/listwin.h"

enum { link_to_source, mating_to_generator, mating_timestamp, feature_order };  // the kinds of the graph's links

// ---- Building ----
static void add_links(DAG_graph& graph, tag_t part) {
    QDS::OM::Set links;
    UI_PLEXA__collect_extractions(part, &links);
    for (const tag_t link : links) {
        if (const IP_status_e status = IP_ask_status_of_tag(link); status != IP_in_order && status != IP_not_loaded)
            continue;
        tag_t* sources = nullptr;
        const int count = ui_plexa_ask_object_interpart_sources(link, &sources);
        for (const tag_t source : std::span(sources, count)) graph.add_link(link, source, link_to_source);
        SM_free(sources);
    }
}

static tag_t feature_before(tag_t feature, tag_t part) {
    const std::vector<FEATURE_RECORD*> features = FREC_ask_features_of_part(part);
    const auto place = std::ranges::find(features, feature, &FEATURE_RECORD::tag);
    return place == features.begin() ? NULL_TAG : place[-1]->tag();
}

static void add_mating_conditions(DAG_graph& graph, tag_t part) {
    for (const IP_mating_condition_s& mating : IP_mating_conditions())
        for (const tag_t generator : mating.generators)
            if (mating.part == part && TAG_ask_pointer_of_tag(generator))
                graph.add_link(mating.condition, generator, mating_to_generator);
    for (const IP_mating_condition_s& mating : IP_mating_conditions()) {
        if (PART_ask_part_of_object(mating.solved_before) == part) {
            const tag_t before = feature_before(mating.solved_before, part);
            if (!before) continue;
            graph.add_link(mating.solved_before, mating.condition, mating_timestamp);
            graph.add_link(mating.condition, before, mating_timestamp);
        } else if (PART_ask_part_of_object(mating.solved_after) == part) {
            graph.add_link(mating.condition, mating.solved_after, mating_timestamp);
        }
    }
}

static void add_feature_order(DAG_graph& graph) {
    std::map<tag_t, std::set<const FEATURE_RECORD*, FREC_earlier>> parts;
    for (const DAG_graph::Link& link : graph.links())
        for (const tag_t element : {link.first, link.second})
            if (const auto* feature = TAG_ask<FEATURE_RECORD>(element))
                parts[feature->GetPart()->tag()].insert(feature);
    for (const auto& [part, features] : parts)
        for (auto later = std::next(features.begin()); later != features.end(); ++later)
            graph.add_link((*later)->tag(), (*std::prev(later))->tag(), feature_order);
}

// ---- Writing ----
static void write_step(tag_t from, tag_t to) {
    const auto part_of = [](tag_t element) {
        return TAG_ask_tag_loaded(element) ? PART_name_for_display(PART_ask_part_of_object(element))
                                           : "unloaded object";
    };
    listUIprintf("%s (in part %s) [tag=%u] --> %s (in part %s) [tag=%u]\n", OM_ask_user_name(from), part_of(from), from,
                 OM_ask_user_name(to), part_of(to), to);
}

static void write_title(std::string_view title) {
    listUIprintf("%s\n", title);
    listUIprintf("%s\n", std::string(title.size() - title.starts_with('\n'), '-'));
}

static void list_references(const DAG_graph& graph) {
    constexpr std::pair<int, const char*> kinds[] = {
        {link_to_source, "Linked feature interpart references"},
        {mating_to_generator, "\nMating condition to generating feature references"},
        {mating_timestamp, "\nMating condition timestamp references"}};
    for (const auto& [kind, title] : kinds) {
        if (std::ranges::count(graph.links(), kind, &DAG_graph::Link::kind)) write_title(title);
        for (const DAG_graph::Link& link : graph.links())
            if (link.kind == kind && link.first) write_step(link.second, link.first);
    }
}

static bool are_features_of_one_part(std::initializer_list<tag_t> elements) {
    return std::ranges::all_of(elements, [&](tag_t element) {
        return TAG_ask<FEATURE_RECORD>(element) &&
               PART_ask_part_of_object(element) == PART_ask_part_of_object(*elements.begin());
    });
}

// Of each part, only the features by which it comes in and goes out.
static void list_loop(const std::vector<tag_t>& loop) {
    if (loop.empty()) return write_title("No circularities exist");
    write_title("The following loop was found. Fix this and try again to find other loops");
    tag_t previous = loop.front();
    for (std::size_t i = 1; i < loop.size(); ++i)
        if (!are_features_of_one_part({previous, loop[i], loop[(i + 1) % loop.size()]}))
            write_step(std::exchange(previous, loop[i]), loop[i]);
    write_step(previous, loop.front());
}

void UI_PLEXA_debug_graph_relations(bool findLoops, bool listReferences) {
    DAG_graph graph;
    for (const tag_t part : PART_ask_parts()) {
        add_links(graph, part);
        add_mating_conditions(graph, part);
    }
    add_feature_order(graph);
    if (listReferences) list_references(graph);
    if (findLoops) list_loop(graph.find_loop());
}
