// Parts that are modelled without a history: the user changes their bodies, not the features that made them. Saved and
// undone.
#pragma once
#include "corebase/om.h"

bool PART_is_history_free(tag_t part);
void PART_set_history_free(tag_t part, bool on);
