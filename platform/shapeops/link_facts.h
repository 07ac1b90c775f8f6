// What other applications know about the objects that take part in links, and this one only asks. For the session.
#pragma once
#include <vector>

#include "corebase/archive.h"

struct IP_facts_s {
    bool augmented = false;  // another application has added it to its part

    // ---- Of a part, or of an instance of one ----
    bool shape_design = false;
    bool only_visualized = false;  // just its looks are loaded
    bool udf_file = false;         // its file defines a user's feature
    bool reflected = false;        // of an instance: it stands mirrored in its assembly

    // ---- Of a body ----
    bool disjoint = false;         // direct modelling has left it in several pieces
    tag_t owning_body = NULL_TAG;  // of a piece of a facet body
    tag_t material = NULL_TAG;
    tag_t parent_material = NULL_TAG;  // of a material that was derived from another

    // ---- Of a curve, a section or an edge ----
    bool thread_curve = false;     // it only stands for a thread
    bool spans_parts = false;      // a section whose curves may come from several
    bool lacks_reference = false;  // an edge that no feature answers for

    // ---- Of routing ----
    bool stock_port = false, fabrication_port = false, terminal_port = false;
    tag_t segment_curve = NULL_TAG;     // what a segment runs along
    std::vector<tag_t> segment_ends{};  // its two control points

    // ---- Of manufacturing information ----
    bool pmi = false;         // it is some
    bool pmi_linked = false;  // it follows that of another part
};
IP_facts_s& IP_facts(tag_t object);            // to set them
const IP_facts_s& IP_ask_facts(tag_t object);  // an occurrence has those of its prototype

struct IP_mating_condition_s {
    tag_t condition, part;
    std::vector<tag_t> generators{};  // the features that its constraints came from
    // Its place among a part's features is told by one of these.
    tag_t solved_before = NULL_TAG, solved_after = NULL_TAG;
};
std::vector<IP_mating_condition_s>& IP_mating_conditions();
