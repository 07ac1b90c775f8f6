#include "navpanel/show_hide.h"

#include <algorithm>

#include "modelstore/displayable.h"
#include "modelstore/part.h"
#include "undoledger/undo.h"

bool PN_execute_show_hide(const std::vector<tag_t>& objects, bool show) {
    std::vector<QDS::DisplayableObject*> changing;
    for (const tag_t object : objects)
        if (auto* displayable = PART_ask_shown<QDS::DisplayableObject>(object))
            if (displayable->IsBlanked() == show) changing.push_back(displayable);
    if (changing.empty()) return false;
    UNDO_change change(show ? "Show" : "Hide");
    for (QDS::DisplayableObject* displayable : changing) displayable->SetBlanked(!show);
    change.keep();
    return true;
}
