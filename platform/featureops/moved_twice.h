// What the user is told of holes and bosses once their body has moved, where they may not stand as he meant.
#pragma once
#include <functional>

#include "corebase/listeners.h"
#include "featureops/modl.h"

// A formula that was there before what moves the body counted on the same, or in an older file, is moved twice by it.
QDS::Listeners<std::function<void(tag_t feature)>>& MODL_when_moved_twice();  // told at the end of the update
// A formula may mean a place in the part or in the body, and nobody knows which. Where that shows, the user is told:
// the body has gone and the feature stays, or that has gone further than its number says. Told at the end of the
// update.
QDS::Listeners<std::function<void(tag_t feature, const QDS::EXP_generic* place, bool stays)>>& MODL_when_left_body();
// Or it goes along, though its formula may be for a place between what its body is fitted in. Told with the number by
// which a new one there would stand. with_body: else only with what lies below that, or it had gone along before. So is
// whoever types a number or a formula that isn't the place.
QDS::Listeners<std::function<void(tag_t feature, const QDS::EXP_generic* place, double stands, bool with_body)>>&
MODL_when_taken_along();
// A mere number has gone along with a corner of its body, and out of the middle of its face. Told at the end of the
// update.
QDS::Listeners<std::function<void(tag_t feature, const QDS::EXP_generic* place)>>& MODL_when_off_middle();

// Before it or what carries it gets its new place; was_built: it wasn't left out until now.
void MODL_watch_moves(const MODL_feature* feature, bool was_built);
// The same for one that is left out, or gets its first formula meanwhile: what happens is told once it is back.
void MODL_note_left_out(MODL_feature* feature, bool was_built);
