// Rounds a dragged distance to steps of 1 or 5 times a power of ten, which look about a millimetre and a half long on
// the screen: finer as the user zooms in, coarser where the direction is seen foreshortened.
#pragma once
#include "corebase/om.h"
#include "numerix/vec3.h"
#include "qdutilsint/export.h"

enum DMT_RND_vector_e {
    DMT_RND_VEC_WCS_X = 1,
    DMT_RND_VEC_WCS_Y,
    DMT_RND_VEC_WCS_Z,
    DMT_RND_VEC_ABS_DP_X,
    DMT_RND_VEC_ABS_DP_Y,
    DMT_RND_VEC_ABS_DP_Z,
    DMT_RND_VEC_VIEW_X,  // any other number counts as this
    DMT_RND_VEC_VIEW_Y,
    DMT_RND_VEC_ARBITRARY_ABS_DP,
    DMT_RND_VEC_ARBITRARY_WCS
};

struct DMT_RND_data_s {
    int vector_type = DMT_RND_VEC_VIEW_X;  // what the value is measured along
    QDS::Math::Point3 p1{}, p2{1, 0, 0};   // the ends of an arbitrary vector
    double scale = 1, factor = 1;          // both enlarge the step
};

QDUTILSINT_EXPORT DMT_RND_data_s* DMT_RND_create_data();  // for the caller to free
QDUTILSINT_EXPORT void DMT_RND_free_data(DMT_RND_data_s* round_data);
QDUTILSINT_EXPORT void DMT_RND_set_scale(DMT_RND_data_s* round_data, double scale);
// The points are read for an arbitrary vector only.
QDUTILSINT_EXPORT void DMT_RND_set_vector(DMT_RND_data_s* round_data, int vector_type, const QDS::Math::Point3* p1,
                                          const QDS::Math::Point3* p2);
// Halves go away from zero. The precision is the decimal places of the step. Without a step above 0, nothing is
// rounded.
QDUTILSINT_EXPORT double DMT_RND_round_value(const DMT_RND_data_s* round_data, tag_t view, double value,
                                             int* precision);
