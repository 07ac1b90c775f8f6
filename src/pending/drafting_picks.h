/*
 * Declares two picks in a drawing that report through pointers and an int.
 */
#pragma once
#include "corebase/om.h"

int drf_Pick_PosInDrawing(double* position, int* view, double* drawing_position);
int drf_Pick_ViewFromPos(int mode, double* position, int highlight, tag_t* views, int view_count, tag_t* view);
