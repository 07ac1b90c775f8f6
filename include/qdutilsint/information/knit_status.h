// What came of knitting sheets into a body.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

// Draws where a sheet is still open, and tells how many sheets were left over.
QDUTILSINT_EXPORT void display_knit_status(tag_t body, int disjoint_sheets);
