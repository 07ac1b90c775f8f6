// The session's selection: one list, shared by the graphics window and the navigators, whose clients hear of each
// change.
#pragma once
#include "widgetry/selection/sel.h"

enum PSCM_notify_reason_e {
    PSCM_all_removed = 1,
    PSCM_collapsed = 2,
    PSCM_selected = 3,
    PSCM_deselected = 4,
    PSCM_reset = 5,
    PSCM_cut = 7,
    PSCM_copy = 8,
    PSCM_delete = 9,
    PSCM_paste = 10,
    PSCM_paste_special = 11,
    PSCM_suspended = 12,
    PSCM_resumed = 13,
    PSCM_rebuilt = 20,
    PSCM_switched_off = 21,
    PSCM_offered = 22,    // a client may take the selection over for this object
    PSCM_taken_back = 23  // none has it any longer
};
struct PSCM_registration_s {
    int kind = 3;
    tag_t (*filter)(tag_t object) = nullptr;  // what the client sees of an object; NULL_TAG: nothing
    void (*notify)(int reason, const SEL_selected_object_s* object) = nullptr;
    int data_type = 0;  // of what it pastes (widgetry/palettes/clipboard.h); 0: nothing
};
int PSCM_client_register(const PSCM_registration_s* registration);
void PSCM_client_deregister(int client);

// A client's own report comes back to it, with the `client` that it has put into the record.
void PSCM_object_selected(const SEL_selected_object_s* object);
void PSCM_object_deselected(const SEL_selected_object_s* object);
void PSCM_tag_selected(tag_t object);
void PSCM_tag_deselected(tag_t object);
inline void PSCM_object_deleted(tag_t object) { PSCM_tag_deselected(object); }
void PSCM_remove_all_objects(int client);  // -1: not for a client
enum { PSCM_user_cleared = 1 };
void PSCM_notify_user_event(int event, int client);

// A client that holds the selection as its own carries out the commands of its mode on it.
enum PSCM_mode_e { PSCM_no_commands = 0, PSCM_cut_copy_delete = 14 };
void PSCM_set_client_private_selection(int client, bool on, int mode);
// Hands Cut, Copy or Delete to that client, and Paste to the one whose data are on the clipboard. False: there is none.
bool PSCM_route_command(PSCM_notify_reason_e command);

std::vector<tag_t> SEL_PSCM_ask_tags_in_persistent_list();
bool PSCM_is_on_list(tag_t object);
// Walks the list: begin with a null object; null again at the end.
const SEL_selected_object_s* PSCM_find_next_in_list(int client, const SEL_selected_object_s* object);

// Takes the gestures when no dialog does. Its list is the session's, and changes through the functions above only.
QDUI_selection_s* SEL_ask_persistent_context();
// Adds to a command's selection what it takes of the session's, without calling back. Answers how many those are.
int SEL_inherit_persistent_list(QDUI_selection_s* selection);

// While the user picks for a command, the session's selection is not what counts.
bool PSCM_is_transient_selection_active();
void PSCM_set_transient_selection(bool active);
void PSCM_notify(int reason, const SEL_selected_object_s* object = nullptr);  // tells all clients
