// Coordinate systems, axes and planes for the numbered routines. Cues and responses are those of corebase/c_msg.h. The
// rows of a matrix are its axes.
#pragma once
#include "corebase/c_msg.h"
#include "corebase/om.h"
#include "qdutilsint/export.h"

// Through the constructor, in the work part's space. The code names the method to start with, and then the one used.
QDUTILSINT_EXPORT void v6040(const C_MSG_PTR* cue, int* code, const void*, int* response, double matrix[9],
                             double origin[3]);
QDUTILSINT_EXPORT tag_t v6041(const C_MSG_PTR* cue, int* code, const void*, int* response, double matrix[9],
                              double origin[3]);  // keeps the object
QDUTILSINT_EXPORT void v6030(const C_MSG_PTR* cue, int* code, int* response, double matrix[9], double origin[3]);

// ---- These answer in the displayed part's space ----
// The ends of a line: first the one nearer to a position, for which the default point is offered.
QDUTILSINT_EXPORT void v6032(const C_MSG_PTR* cue, double first[3], double second[3], const double default_point[3],
                             int* response);
QDUTILSINT_EXPORT void v6065(const C_MSG_PTR* cue, double first[3], double second[3], double third[3], int* response);

constexpr int V7_given_in_work_part = 2;  // a code: the plane comes in the work part's space
// Moves the origin along Z by a distance, to the side of a point.
QDUTILSINT_EXPORT void v7017(const int* code, double matrix[9], double origin[3], int* response);
// X along a line, to its picked end, and Y on the side of the former Z. A plane is its normal and its constant.
QDUTILSINT_EXPORT void v7018(const void*, const int* code, double plane[4], int* response, double matrix[9],
                             double origin[3]);
