// What undo has taken back, or redo has made again, is told to the next update as any change. But whatever had come of
// it is as it was by then.
#pragma once
#include "corebase/om.h"

QDS::OM::ChangedFlags UPDATE_ask_new_changed_flags(tag_t object);  // UPDATE_ask_changed_flags without those
// Nothing else has changed the object, and all was up to date then. So is what was calculated for it, even where it
// would come out differently by now, as in parts that follow each other.
bool UPDATE_is_only_brought_back(tag_t object);
void UPDATE_report_brought_back(tag_t object);  // for evaluators: it shows or follows what is only brought back
