#include "navpanel/show_hide.h"

#include <algorithm>

#include "modelaid/looks.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"

bool PN_execute_show_hide(const std::vector<tag_t>& objects, bool show) {
    std::vector<tag_t> changing;
    for (const tag_t object : objects) {
        if (PART_ask_shown<QDS::DisplayableObject>(object) && ES_is_blanked(object) == show) changing.push_back(object);
        // What an assembly alone hides is shown there by whoever works on its part in place.
        const tag_t seen = show ? OCC_find_occurrence(CONTEXT_ask_work_occ(), object) : NULL_TAG;
        if (seen && seen != object && ES_is_blanked(seen)) changing.push_back(seen);
    }
    if (changing.empty()) return false;
    UNDO_change change(show ? "Show" : "Hide");
    for (const tag_t object : changing) LOOK_set_blanked(object, !show);
    change.keep();
    return true;
}
