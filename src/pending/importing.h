#pragma once
#include "corebase/om.h"

// The response is 1 for Back, 2 for Cancel, 3 for OK.
void v6041(const char* cue, int* method, tag_t* csys, int* response, double matrix[9], double origin[3]);
