// The display while the model changes.
#pragma once
#include "corebase/om.h"

// Pictures are painted when they are asked for, so this only calls those who keep one, for DSS_ask_regeneration_reason
// and with a pointer to the cause. They may raise errors.
constexpr int DSS_regenerate_for_update = 5;
void DSS_regenerate_display(int cause);
int DSS_ask_regeneration_reason();

// Of a feature that has made nothing yet, these take what it is built on.
std::vector<tag_t> UPDATE_hilite_failed_entity(tag_t failed);  // answers what wasn't highlighted before
void UPDATE_display_failed_entity(tag_t failed);               // brings it into the middle of the work view

bool DISPLAY_IsDoFitAfterHideOrShow();
void DISPLAY_SetDoFitAfterHideOrShow(bool on);
