// The components of the displayed part at the console. One is named by its path, "STACK 2/SPACER", and an object of
// it by both, "STACK 2/SPACER: Hole(2) wall".
#pragma once
#include "corebase/om.h"

void print_components();
// What a component shows, the faces and edges of its body, or a single one of these. False for anything else.
bool print_occurrences(tag_t owner);
