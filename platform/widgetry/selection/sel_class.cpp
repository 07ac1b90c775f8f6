/*
 * Runs a dialog with a single selection item and translates its answer. OK with an empty list
 * prints a message but still returns SEL_class_ok, so callers must check the list.
 */
#include "widgetry/selection/sel_class.h"

#include "widgetry/session/answer.h"

int SEL_select_class(const std::string& cue, QDUI_selection_s* selection) {
    selection->mask |= GIT_GCB_CLASS_LIKE_SELECTION;
    const int response = mtDialogExtended(cue, "Class Selection", {{MT_SELECTION, "Objects", selection}});
    SEL_unhighlight_list(&selection->selected);
    if (response == MT_OK && selection->selected.empty()) UI_print("Nothing is selected.");
    return response == MT_OK ? SEL_class_ok : response == MT_BACK ? SEL_class_back : SEL_class_cancel;
}
