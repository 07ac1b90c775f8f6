/*
 * Finds the objects that a part has gained since a given number and deletes those that are of no
 * use. The list from made_since can go straight to delete_leftovers: newest first, so that an
 * object goes before the older ones it was built from.
 */
#include "application/point/leftovers.h"

#include "corebase/scope.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_queries.h"
#include "scriptrec/expression.h"
#include "spacework/so_values.h"

std::vector<tag_t> made_since(tag_t part, int last_member) {
    const auto* owner = TAG_ask<PART_part>(part);
    std::vector<tag_t> made;
    // With 12 as the last number and 9 as `last_member`, it looks at 12, 11 and 10. Numbers
    // without an object are passed over. The part has to be open.
    for (int number = owner->GetLastNumber(); number > last_member; --number)
        if (const auto* member = owner->GetMember(number)) made.push_back(member->tag());
    return made;
}

void delete_leftovers(const std::vector<tag_t>& candidates, tag_t result) {
    // Nothing may use the result yet, so it is held while its surroundings are cleared away. The
    // capture sets the hold and remembers the earlier state, which comes back at the end.
    const QDS::AtEnd released([=, held = SO_set_hold_state(result, true)] { SO_set_hold_state(result, held); });
    for (const tag_t object : candidates) {
        const auto* expression = TAG_ask<QDS::EXP_generic>(object);
        if (!expression)
            SO_delete_if_unused(object);
        else if (EXP_is_a_system_exp(expression) && !EXP_is_in_use(expression))
            JAM_log_failure(
                OrvaneOpen::ExpressionCollection.Delete.journalled(PART_ask_part_of_object(object), object));
    }
}
