/*
 * Serves the commands that make or edit constructed objects, from the picked object to the kept
 * change. A command finds its object in the selection and lets refuse_followers filter what the
 * user picks as its definition. It ends with one of the two keep functions, which update the model
 * and leave the change unkept if anything fails.
 */
#include "application/point/constructed.h"

#include <algorithm>
#include <unordered_set>

#include "corebase/error.h"
#include "modelstore/part.h"
#include "occtree/as_shown.h"
#include "scriptrec/smart_object.h"
#include "scriptrec/update.h"
#include "spacework/so.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_refusal.h"

// Goes through the whole selection and lets later matches replace earlier ones. Objects that a
// feature made and those of other parts don't count; without a match the result is NULL_TAG.
tag_t ask_last_picked(int entity_type) {
    tag_t last = NULL_TAG;
    for (const tag_t picked : SEL_PSCM_ask_tags_in_persistent_list())
        if (const auto* entity = PART_ask_shown<QDS::RM_entity>(picked);
            entity && entity->GetEntityKind().type == entity_type && !entity->GetFeature() &&
            entity->GetPart()->tag() == CONTEXT_ask_work_part())
            last = entity->tag();
    return last;
}

bool has_open_part(tag_t part, const char* title) {
    if (TAG_ask<PART_part>(part)) return true;
    mtErrorDialog(title, {"No part is open that could hold it."});
    return false;
}

// Callers pass the result of their own last step as `error`. If that failed, the update is skipped
// and the change isn't kept.
void keep_construction(UNDO_change& change, const char* title, int error) {
    if (!error) error = OrvaneOpen::Update.DoUpdate.journalled(change.mark());
    if (error) return void(mtErrorDialog(title, {ERROR_decode(error)}));
    change.keep();
}

void keep_new_construction(UNDO_change& change, const char* title, tag_t object) {
    keep_construction(change, title, OrvaneOpen::SmartObject.SetVisibility.journalled(object, true));
}

// Searches upwards through the parents, depth first. An object counts as hanging on itself, and
// `seen` keeps shared parents from being searched twice.
static bool hangs_on(tag_t object, tag_t ancestor) {
    std::vector<tag_t> open{OCC_ask_own_of_work_part(object)};
    std::unordered_set<tag_t> seen;
    while (!open.empty() && open.back() != ancestor) {
        const tag_t next = open.back();
        open.pop_back();
        if (next && seen.insert(next).second) std::ranges::copy(SO_ask_parents(next), back_inserter(open));
    }
    return !open.empty();
}

int refuse_followers(tag_t* object, int*, void* edited, QDUI_selection_s*) {
    return hangs_on(*object, *static_cast<const tag_t*>(edited)) ? SEL_refuse("it would follow itself") : 1;
}
