// The update cycle, always in this order: start callbacks, deletions, evaluation of what depends on the changes,
// reports to the observers of changed objects, update() of those who asked for it, end callbacks, "Update exiting".
#pragma once
#include "corebase/callback.h"
#include "corebase/om.h"

constexpr int UPDATE_in_circles = 670025;

int UPDATE_do_update(int mark = -1);  // 0, or the code of the first error, which the caller undoes to its mark
int UPDATE_do_delete_no_update();     // the deletions alone

void UPDATE_log_entity_to_delete(tag_t object);
bool UPDATE_is_list_empty();  // nothing has changed since the last update
bool UPDATE_is_delete_list_empty();

CALLBACK_registered_fn_s* UPDATE_add_start_cb(CALLBACK_fn_t function, void* client);
CALLBACK_registered_fn_s* UPDATE_add_end_cb(CALLBACK_fn_t function, void* client);
CALLBACK_registered_fn_s* UPDATE_add_apply_events_end_cb(CALLBACK_fn_t function, void* client);

// What brings objects up to date: told what changed or came, it changes what depends on it. Those of a lower order come
// first, and what they change is told to the later ones. Answers 0 or an error code.
using UPDATE_evaluator_t = int (*)(const std::vector<tag_t>& changed);
void UPDATE_register_evaluator(int order, UPDATE_evaluator_t evaluator);
