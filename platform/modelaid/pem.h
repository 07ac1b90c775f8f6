// What stands for an object in the displayed part.
#pragma once
#include "corebase/om_set.h"

// Its occurrence in that component, or else itself where it belongs to the displayed part. None for what isn't shown.
tag_t PEM__find_displayed_object(tag_t object, tag_t occurrence);
// Adds those of a feature's curves, points and datums, and of the bodies that it has faces on. False: one is missing,
// or there are none.
bool PEM__find_display_objects_for_frec(tag_t feature, tag_t occurrence, QDS::OM::Set* displayed);

// A part module may keep its own objects out of sight. Facts of the session.
bool PEM_is_shown_in_part_module(tag_t object);
void PEM_set_shown_in_part_module(tag_t object, bool shown);
