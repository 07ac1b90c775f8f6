// What other applications know about the objects that take part in links, and this one only asks. For the session.
#pragma once
#include <vector>

#include "corebase/archive.h"

struct IP_facts_s {
    bool disjoint = false;             // of a body: direct modelling has left it in several pieces
    tag_t owning_body = NULL_TAG;      // of a piece of a facet body
    tag_t material = NULL_TAG;         // of a body
    tag_t parent_material = NULL_TAG;  // of a material that was derived from another
    bool stock_port = false, fabrication_port = false, terminal_port = false;  // of a routing port
    bool pmi = false, pmi_linked = false;  // manufacturing information; it follows that of another part
    bool spans_parts = false;              // a section whose curves may come from several
    bool shape_design = false;             // of a part
    bool thread_curve = false;             // it only stands for a thread
    bool augmented = false;                // another application has added it to its part
    bool lacks_reference = false;          // an edge that no feature answers for
    bool reflected = false;                // of an instance: it stands mirrored in its assembly
    bool only_visualized = false;          // of a part: just its looks are loaded
    tag_t segment_curve = NULL_TAG;        // of a routing segment: what it runs along,
    std::vector<tag_t> segment_ends{};     // and its two control points
    bool udf_file = false;                 // of a part: its file defines a user's feature
};
IP_facts_s& IP_facts(tag_t object);            // to set them
const IP_facts_s& IP_ask_facts(tag_t object);  // an occurrence has those of its prototype

struct IP_mating_condition_s {
    tag_t condition, part;
    std::vector<tag_t> generators{};  // the features that its constraints came from
    tag_t solved_before = NULL_TAG;   // its place among a part's features: ahead of this one,
    tag_t solved_after = NULL_TAG;    // or behind this one
};
std::vector<IP_mating_condition_s>& IP_mating_conditions();
