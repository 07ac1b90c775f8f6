// A curved arrow that marks an angle, as temporary graphics in every view.
#pragma once
#include "modelstore/context.h"
#include "qdutilsint/export.h"

// A line from the origin along dir1, and a sixth of a circle from there towards dir2, which is at right angles to it.
// The size is the radius, in inches on the screen.
QDUTILSINT_EXPORT void draw_angular_cone_head(int* colour, double origin[3], double* size, double dir1[3],
                                              double dir2[3], CONTEXT_geometry_e context);
