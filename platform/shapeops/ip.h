// What reports ask about links between parts: their status in numbers, and who feeds whom.
#pragma once
#include "corebase/om_set.h"
#include "shapeops/extract.h"

// ---- Status. The object is a link, or what one has made. ----
enum IP_status_e {
    IP_in_order = 0,  // also of what is no link
    IP_broken = 1,    // also of a copy that never was associative
    IP_newly_broken = 2,
    IP_position_independent = 3,  // and otherwise in order
    IP_inactive = 4,
    IP_not_loaded = 5  // its source, or the assembly between the two
};
IP_status_e IP_ask_status_of_tag(tag_t object);

enum IP_broken_reason_e {  // bits; none for a link that the user has broken
    IP_body_missing = 2,
    IP_assembly_changed = 4,
    IP_mirror_missing = 8,
    IP_mirror_assembly_changed = 16,
    IP_seed_face_missing = 32,
    IP_parent_missing = 64
};
int IP_ask_reason_for_broken_status(tag_t object);
enum IP_inactive_reason_e { IP_source_asleep = 2, IP_component_suppressed = 4 };
int IP_ask_reason_for_inactive_status(tag_t object);
// The component that a link's source is in, "STACK/SPACER 2", where its assembly has that part more than once. Else
// empty.
std::string IP_ask_source_component_name(tag_t link);

// ---- Between objects ----
// Of a link, its output, a smart object or an expression; stubs for what is not loaded.
std::vector<tag_t> IP_ask_interpart_parents(tag_t object);
// The links in other parts that copy it: of a body also its faces and edges, of a feature also its curves and datums.
// And the smart objects and expressions there that stand on it.
std::vector<tag_t> IP_ask_interpart_children(tag_t object);

// ---- Between parts ----
std::vector<EXTRACT_link*> IP_ask_links_of_part(tag_t part);  // in their order; broken ones and inner ones too
inline bool IP_has_extractions(tag_t part) { return !IP_ask_links_of_part(part).empty(); }
std::vector<EXTRACT_link*> IP_ask_links_to_part(tag_t part);  // of other loaded parts, the oldest first
// Points, coordinate systems and the like that follow geometry of other parts without a link.
std::vector<tag_t> IP_ask_smart_objects_of_part(tag_t part);
std::vector<tag_t> IP_ask_smart_objects_to_part(tag_t part);

// ---- Failed features ----
// Those whose work is missing in these parts and bodies: their own, and those of the bodies that their links copy.
QDS::OM::Set IP_ask_failed_features(const std::vector<tag_t>& objects);
