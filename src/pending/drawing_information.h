#pragma once
#include "corebase/om.h"

void INFO_dmv(tag_t view);  // a member view of a drawing
void INFO_drawing(tag_t drawing);
