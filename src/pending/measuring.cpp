/*
 * Both calls only log their name; the first also returns 0.
 */
#include "src/pending/measuring.h"

#include "src/pending/pending.h"

int EXP__set_dialog_vis_if_up() { return pending(0); }
void EXP__clear_dialog_vis() { pending(); }
