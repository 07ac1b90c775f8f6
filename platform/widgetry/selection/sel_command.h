// Selecting the objects that a command works on.
#pragma once
#include "widgetry/selection/sel_class.h"

// What the user has selected before the command, if any of it will do, and then the session's selection is emptied.
// Else as SEL_select_class, which also goes on from what the record holds already.
int SEL_select_class_or_inherit(const std::string& cue, QDUI_selection_s* selection);
// Tells which of the objects that the user had selected before the command this selection has not taken over, and why.
void SEL_tell_left_out(QDUI_selection_s* selection);
// For a dialog's start callback: picks what the user had selected before the command. If any of it is taken, the
// session's selection is emptied, and the user is told what was left out. Else nothing is said: it was selected for
// something else.
void SEL_pick_preselected(DLG_cb_data_s* dialog, QDUI_selection_s* selection);
// The item of a dialog that does nothing else at its start.
MT_item_s SEL_start_with_preselected(QDUI_selection_s* selection);
// For the callback of a selection that is to hold one object: the latest stays.
void SEL_keep_latest(QDUI_selection_s* selection);
// What a feature stands for where features are of no use: the one object that it has made and that is taken, or else
// its one face or edge. Itself where that leaves a choice.
SEL_selected_object_s SEL_ask_meant(QDUI_selection_s* selection, const SEL_selected_object_s& feature);
// Adds those of another selection's objects that this one takes.
void SEL_inherit_selection_list(const QDUI_selection_s* seed, QDUI_selection_s* selection);

void SEL_remove_component_members(SEL_list_s* list);  // objects of components that are in the list themselves
void SEL_preprocess_datum_csys(SEL_list_s* list);     // such a feature gives way to its point, axes and planes

// What other applications add to the selection of a dialog, by the dialog's number.
namespace QDS::SEL::DialogFilterManager {

struct Entry {
    std::vector<SEL_triple_s> kinds{};
    bool replaces = false;  // the dialog's own kinds
    SEL_filter_procedure_t procedure{};
};
Entry& EntryOf(int dialog);  // to set it

inline bool IsFilterReplaceAllowed(int dialog) { return EntryOf(dialog).replaces; }
void AppendSelFilterListFromOtherApps(int dialog, SEL_filter_s* filter);
void ReplaceSelFilterListFromOtherApps(int dialog, SEL_filter_s* filter);
bool FilterCallBackFromOtherApps(SEL_selected_object_s* object, QDUI_selection_s* selection, int dialog);

}  // namespace QDS::SEL::DialogFilterManager
