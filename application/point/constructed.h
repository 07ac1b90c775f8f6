// What the constructors of points, vectors and coordinate systems begin with, and how a command ends that has made or
// changed one for the user.
#pragma once
#include "undoledger/undo.h"

struct QDUI_selection_s;

// The last picked one of the work part that was made by itself, for the commands that edit it.
tag_t ask_last_picked(int entity_type);

// For the constructors' dialogs, which client libraries open at any time. False: the user was told that no part is
// open.
bool has_open_part(tag_t part, const char* title);

// Updates the model and keeps the change; the error is told under the title instead.
void keep_construction(UNDO_change& change, const char* title, int error = 0);
// The same for a new one, which shows from now on.
void keep_new_construction(UNDO_change& change, const char* title, tag_t object);

// The `filter_cb` of a constructor that edits; its data is the edited object's tag. What follows that can't define it.
int refuse_followers(tag_t* object, int types[], void* edited, QDUI_selection_s* selection);
