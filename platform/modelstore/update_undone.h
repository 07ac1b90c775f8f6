// What undo has taken back, or redo has made again, is told to the next update as any change. But whatever had come of
// it is as it was by then.
#pragma once
#include "corebase/om.h"

QDS::OM::ChangedFlags UPDATE_ask_new_changed_flags(tag_t object);  // UPDATE_ask_changed_flags without those
