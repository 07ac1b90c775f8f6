// The update cycle, always in this order: start callbacks, deletions, evaluation of what depends on the changes, word
// of new objects, reports to the observers of changed ones, update() of those who asked for it, end callbacks, "Update
// exiting". It costs what has changed.
#pragma once
#include "corebase/callback.h"
#include "corebase/om.h"

constexpr int UPDATE_failed = 670024;  // its text names the object and the reason
constexpr int UPDATE_in_circles = 670025;

int UPDATE_do_update(int mark = -1);  // 0, or the code of the first error, which the caller undoes to its mark
int UPDATE_do_update_no_message();    // for trials: nobody is asked about a failure (update_failure.h)
int UPDATE_do_delete_no_update();     // the deletions alone: all that aren't refused; 0, or the first refusal's code
bool UPDATE_is_update_in_progress();
bool UPDATE_has_failed();  // for end callbacks: the caller is about to undo what they see

// ---- What the next update has to do ----
// The bits of QDS::OM::ChangedFlags.
enum UPDATE_change_e {
    UPDATE_broad_change = 7,  // too much to tell of one by one; never said by the cycle itself
    UPDATE_any_change = 8,    // set for every change, and alone for those that have no bit below
    UPDATE_name_change = 16,
    UPDATE_display_change = 32,  // layer, colour, font, width, translucency, blanking
    UPDATE_geometry_change = 64,
    UPDATE_suppression_change = 128,  // falling asleep and waking too
    UPDATE_order_change = 256,
    UPDATE_attribute_change = 512,  // of user attributes
    UPDATE_formula_change = 1024,   // of an expression that was written anew
};
// Assigning an attribute is enough to be updated; this adds what kind of change it was, also for its undo.
void UPDATE_log_entity_to_update(tag_t object, int changes = UPDATE_geometry_change);
bool UPDATE_is_list_empty();  // nothing has changed since the last update

void UPDATE_log_entity_to_delete(tag_t object);
void UPDATE_unlog_entity_from_delete(tag_t object);
bool UPDATE_is_entity_logged_to_delete(tag_t object);
bool UPDATE_is_delete_list_empty();

// ---- What the running update has seen; to be asked up to its last callback ----
enum UPDATE_event_e {
    UPDATE_no_event = -1,
    UPDATE_modified = 0,  // before the update
    UPDATE_followed = 1,  // by the update, since something else was
    UPDATE_created = 2,
    UPDATE_to_be_deleted = 7,  // logged for that, and still there; known outside an update too
    UPDATE_deleted = 8,
};
int UPDATE_ask_entity_event(tag_t object);
QDS::OM::ChangedFlags UPDATE_ask_changed_flags(tag_t object);
std::vector<tag_t> UPDATE_ask_logged_event_objects(int event);  // the oldest first
std::vector<tag_t> UPDATE_ask_logged_objects();                 // changed or new, and still there

// ---- Callbacks ----
CALLBACK_registered_fn_s* UPDATE_add_start_cb(CALLBACK_fn_t function, void* client);
CALLBACK_registered_fn_s* UPDATE_add_end_cb(CALLBACK_fn_t function, void* client);
CALLBACK_registered_fn_s* UPDATE_add_apply_events_end_cb(CALLBACK_fn_t function, void* client);
// The reason for which an update calls with each new member of a part, as a QDS::OM::TaggedObject*.
int ES_create_rmdisp_entity_reason();

// What brings objects up to date: told what changed or came, it changes what depends on it. They take turns in this
// order, and what one changes is told to the later ones. Answers 0 or an error code.
enum UPDATE_turn_e {
    UPDATE_locks,  // of parts that other sessions could change, too
    UPDATE_attributes,
    UPDATE_expressions,
    UPDATE_features,
    UPDATE_datums,  // and sketches, after what they stand on
    UPDATE_stubs,   // from here on other parts know
    UPDATE_links,   // and what components show
    UPDATE_smart_objects,
    UPDATE_measures
};
using UPDATE_evaluator_t = int (*)(const std::vector<tag_t>& changed);
void UPDATE_register_evaluator(UPDATE_turn_e turn, UPDATE_evaluator_t evaluator);
