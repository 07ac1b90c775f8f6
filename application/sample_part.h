// The part that the application opens with.
#pragma once
#include "corebase/om.h"

// A bracket: datum plane, sketch, extrusion, two holes and an edge blend, with expressions that refer to each other.
tag_t create_sample_part();
