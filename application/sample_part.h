// The part that the application opens with, and others to try things on.
#pragma once
#include "corebase/om.h"

// A bracket: datum plane, sketch, extrusion, two holes and an edge blend, with expressions that refer to each other.
tag_t create_sample_part();
// One of each: cylinder, cone, sphere, a block with a dent, a free-form sheet, a sketch, and without features a line,
// arcs, conics, a spline, a point and datums.
tag_t create_shapes_part();
// A spacer in inches: a cylinder with a bore.
tag_t create_inch_part();
