/*
 * Tells whether a part belongs to a collaborative design, from two sets of tags kept for the
 * session and from the part's own workset fact.
 */
#include "groupwork/design_parts.h"

#include "modelstore/part_facts.h"

ASSY_design_parts_s& ASSY_design_parts() {
    static ASSY_design_parts_s parts;
    return parts;
}
bool ASSY_is_design_part(tag_t part) {
    const auto& [shape_elements, subsets] = ASSY_design_parts();
    return PART_ask_facts(part).workset || shape_elements.contains(part) || subsets.contains(part);
}
