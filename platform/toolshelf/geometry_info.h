// Lines about splines and section lines, for the listing window.
#pragma once
#include "corebase/om.h"

void INFO_spline(tag_t curve);
void INFO_bsurf(tag_t face);
void INFO_section_line(tag_t curve);  // that it belongs to
