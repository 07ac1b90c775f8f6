#pragma once
#include "corebase/om.h"

void fit_view(tag_t view);  // as "view fit" does
