#include "featureops/modl_prefs.h"

MODL_rebuild_limits_s& MODL_rebuild_limits() {
    static MODL_rebuild_limits_s limits;
    return limits;
}

static int ask_usual_resolution(int* resolution) {
    *resolution = 10;
    return 0;
}
int (*MODELING_ask_anim_grid_resolution)(int* resolution) = ask_usual_resolution;
