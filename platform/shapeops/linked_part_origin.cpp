/*
 * Looks up a part's record of being a linked copy through a map from the part's tag to the
 * record's. Loading and creation both enter the record there, and a part without one counts as
 * IP_origin::own.
 */
#include "shapeops/linked_part_origin.h"

#include <algorithm>
#include <map>

using namespace QDS;

static auto& origins_of_part = *new std::map<tag_t, tag_t>;  // those that undo has taken away too

static const OM::Class<IP_linked_origin, PART_member> origin_class{"QDS::IP_origin", "QDS::IP_origin", 1};

void IP_linked_origin::loaded() {
    const auto names_an_object = [](const auto& entry) { return entry.first.size() >= 2; };
    // The key {7, 1} passes, being a number and a stamp; {7} would be refused.
    if (!std::ranges::all_of(linked.get(), names_an_object)) OM::Archive::refuse("a linked part is unsound");
    origins_of_part[GetPart()->tag()] = tag();
}

IP_linked_origin* IP_linked_origin::Of(tag_t part) {
    const auto found = origins_of_part.find(part);
    return found == origins_of_part.end() ? nullptr : TAG_ask<IP_linked_origin>(found->second);
}

IP_linked_origin* IP_linked_origin::Create(tag_t part, IP_origin kind, const std::string& reference_set) {
    auto* origin = OM_create_object<IP_linked_origin>();
    origin->SetPart(TAG_ask<PART_part>(part));
    origin->kind = kind;
    origin->reference_set = reference_set;
    // Enters the new record in the map too, and needs the part set first, since its tag is the
    // key.
    origin->loaded();
    return origin;
}

IP_origin IP_ask_origin_of_part(tag_t part) {
    const IP_linked_origin* origin = IP_linked_origin::Of(part);
    return origin ? origin->kind.get() : IP_origin::own;
}
