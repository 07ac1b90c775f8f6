/*
 * Both picks log their name and return 0, with their output pointers unwritten.
 */
#include "src/pending/drafting_picks.h"

#include "src/pending/pending.h"

int drf_Pick_PosInDrawing(double*, int*, double*) { return pending(); }
int drf_Pick_ViewFromPos(int, double*, int, tag_t*, int, tag_t*) { return pending(); }
