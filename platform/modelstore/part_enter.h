// What the user displays or works in is loaded fully, and follows other parts from then on.
#pragma once
#include <functional>

#include "corebase/om.h"

// Lets `enter` make the part the displayed or the work part; one that was only partly loaded then catches up. What it
// can't follow is logged, and no reason to keep the user from it.
void PART_enter(tag_t part, const std::function<void()>& enter);
// Lets `close` close parts. What they have set elsewhere, and another open part sets too, follows that one.
void PART_let_close(const std::function<void()>& close);
// The user has closed it since, and an open assembly has kept it.
bool PART_was_left(tag_t part);
