/*
 * Words the notice that something stays put when the objects it was placed by change, naming a
 * component if all picks lie in the work part and the picks' parts otherwise.
 */
#include "application/links/unfollowed.h"

#include <algorithm>

#include "modelstore/context.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "widgetry/session/answer.h"

static tag_t ask_part(tag_t picked) { return PART_ask_shown<QDS::RM_entity>(picked)->GetPart()->tag(); }

std::string describe_unfollowed(const std::string& what, const std::vector<tag_t>& picked, const std::string& placed) {
    const std::string stays = what + " stays there when ";
    // There must be at least one pick: all_of is true for an empty list, and front() would then
    // have no element.
    if (std::ranges::all_of(picked, [](tag_t object) { return ask_part(object) == CONTEXT_ask_work_part(); })) {
        std::vector<tag_t> components;
        std::ranges::transform(picked, std::back_inserter(components), OCC_ask_part_occurrence);
        // The work component takes along what is in it.
        const auto other = std::ranges::find_if(components, [](tag_t one) { return one != CONTEXT_ask_work_occ(); });
        return stays + OM_ask_user_name(other == components.end() ? components.front() : *other) + " moves or changes.";
    }
    std::vector<std::string> parts;
    // Each part is named once, in the order of the picks: picks in a, b and a give "a or b".
    for (const tag_t object : picked)
        if (const std::string part = PART_name_for_display(ask_part(object)); !std::ranges::count(parts, part))
            parts.push_back(part);
    return stays + UI_list(parts, " or ") + " changes; " + placed + " a link, it would follow.";
}
