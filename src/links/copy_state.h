// What the dialogs that copy geometry and make parts share among themselves.
#pragma once
#include "qdutilsint/links/link_browser_state.h"
#include "qdutilsint/links/ui_plexa_copy.h"
#include "undoledger/undo.h"
#include "widgetry/menus/uifw.h"

enum class CopyStep { geometry, components };
enum class TargetLevel { any, same, next };  // where targets may stand in the assembly, seen from the source

struct LinkCopyState : LinkBrowserState {
    // Takes any number of objects, by the remembered filter.
    LinkCopyState(LinkDialog kind, tag_t context_part, tag_t context_occurrence, int mark);
    LinkCopyState(const LinkCopyState&) = delete;
    ~LinkCopyState();

    const tag_t context_part, context_occurrence;
    const int dialog_mark;  // undoing it ends the dialog
    int current_mark;       // undoing it empties the selections
    QDS::OM::Set strings;   // the selected curves that came as members of whole strings

    // Of "Interpart Copy".
    CopyStep step = CopyStep::geometry;
    QDUI_selection_s components;
    TargetLevel level = TargetLevel::any;
    tag_t target_part = NULL_TAG;
    bool at_timestamp = false;

    // What the user had selected before the command; not what was selected before a command that this one runs inside.
    bool takes_preselected = !MT_ask_da2_dialog_exist();

private:
    int m_undo_callback = 0;
};

void ui_plexa_take_preselected(LinkCopyState* state);  // once, as soon as the dialog is up
// One pass of the dialog; the state knows it meanwhile.
int ui_plexa_show_dialog(LinkCopyState* state, const char* cue, const char* title, const MT_items& items);
MT_item_s ui_plexa_filter_menu(LinkCopyState* state);
int ui_plexa_select_class(const char* cue, QDUI_selection_s* selection);  // a SEL_class_response_e

// ---- Filters ----
SEL_filter_s ui_plexa_filter_of_flags(int flags);     // of UI_PLEXA_copy_flag_e
bool ui_plexa_takes_wholes(LinkBrowserState* state);  // a pick stands for its sketch, its string, its feature's bodies

using UI_PLEXA_copy_filter_t = int(SEL_selected_object_s* object, LinkCopyState* state, QDUI_selection_s* selection);
UI_PLEXA_copy_filter_t ui_plexa_copy_geometry_filter;       // what the product interfaces allow
UI_PLEXA_copy_filter_t ui_plexa_copy_to_component_filter;   // of that, what may go into the target part
UI_PLEXA_copy_filter_t ui_plexa_component_geometry_filter;  // of that, what the work component shows
UI_PLEXA_copy_filter_t ui_plexa_other_part_filter;          // what lies outside the work part
UI_PLEXA_copy_filter_t ui_plexa_target_component_filter;

// ---- After a pick ----
void ui_plexa_copy_selection_callback(DLG_cb_data_s* dialog, LinkCopyState* state, QDUI_DIALOG_PICK_CB_s* pick);
void ui_plexa_update_ok(LinkCopyState* state);  // it needs geometry

class InterfaceEmphasis {  // what parts offer stands out, for as long as it lives
public:
    InterfaceEmphasis();
    ~InterfaceEmphasis();
    InterfaceEmphasis(const InterfaceEmphasis&) = delete;
};
