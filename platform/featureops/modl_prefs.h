// Preferences of the modelling operations, as they hold now.
#pragma once
#include "corebase/om.h"

struct MODL_rebuild_limits_s {  // of curves and faces that are made anew with simpler formulas
    int max_degree = 0, max_segments = 0;
};
MODL_rebuild_limits_s& MODL_rebuild_limits();
inline void modl_prefs_rebuild_set_max_degree(int degree) { MODL_rebuild_limits().max_degree = degree; }
inline void modl_prefs_rebuild_set_max_segments(int segments) { MODL_rebuild_limits().max_segments = segments; }

// Of the grid by which the displayed part's faces are previewed; a part may keep its own. 0, or an error code.
extern int (*MODELING_ask_anim_grid_resolution)(int* resolution);
