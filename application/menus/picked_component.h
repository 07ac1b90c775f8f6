#pragma once
#include <optional>

#include "occtree/occ.h"
#include "widgetry/selection/pscm.h"

// The one component that the user has picked before a command that takes just one.
inline std::optional<tag_t> ask_picked_component() {
    const std::vector<tag_t> picked = SEL_PSCM_ask_tags_in_persistent_list();
    return picked.size() == 1 && OCC_is_part_occurrence(picked.front()) ? std::optional(picked.front()) : std::nullopt;
}
