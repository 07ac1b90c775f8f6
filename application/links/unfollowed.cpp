#include "application/links/unfollowed.h"

#include "modelstore/context.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"

std::string describe_unfollowed(const std::string& what, tag_t picked, const std::string& placed) {
    const tag_t part = PART_ask_shown<QDS::RM_entity>(picked)->GetPart()->tag();
    const std::string stays = what + " stays there when ";
    if (part == CONTEXT_ask_work_part())
        return stays + OM_ask_user_name(OCC_ask_part_occurrence(picked)) + " moves or changes.";
    return stays + PART_name_for_display(part) + " changes; " + placed + " a link, it would follow.";
}
