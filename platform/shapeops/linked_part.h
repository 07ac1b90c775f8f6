// New parts that consist of links to another one.
#pragma once
#include "shapeops/extract.h"

namespace QDS::Assy {
// The reference sets that all these parts have, the most useful first. So far every part has the same: "Model" with its
// bodies, "Entire Part" with all its geometry, and "Empty".
std::vector<std::string> GetSortedRefsetNamesInParts(const std::vector<tag_t>& parts);
}  // namespace QDS::Assy

struct IP_mirror_s {  // as in EXTRACT_request_s
    tag_t plane = NULL_TAG;
    std::optional<QDS::Zelt::Frame> fixed{};
};
bool IP_are_components_loaded(tag_t assembly);  // all but the suppressed ones; else what they hold can't be linked
// False where a part made of that reference set would come out empty, although it isn't the one that is meant to be.
bool IP_has_anything_to_link(tag_t source_part, const std::string& reference_set);
// In the source's unit, with a link to each member of the reference set, of its components too. They lie as in the
// source, wherever that stands. It is not displayed yet. What the set gets later is linked as well, until the user has
// deleted or broken all these links.
// An error is raised, with nothing changed.
tag_t IP_create_new_link_part(tag_t source_part, const std::string& name, const std::string& reference_set,
                              const IP_mirror_s& mirror = {});

struct IP_linked_mirror_part_s {  // the object of the command "QDS::PartUI::LinkedMirrorPart"
    tag_t source_part;
    tag_t new_part = NULL_TAG;
};
