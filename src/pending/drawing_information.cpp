/*
 * Both reports only log their name; the tag isn't looked at.
 */
#include "src/pending/drawing_information.h"

#include "src/pending/pending.h"

void INFO_dmv(tag_t) { pending(); }
void INFO_drawing(tag_t) { pending(); }
