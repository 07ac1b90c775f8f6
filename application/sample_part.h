// The part that the application opens with, and others to try things on.
#pragma once
#include "modelstore/part.h"

// A bracket: datum plane, sketch, extrusion, two holes and an edge blend, with expressions that refer to each other.
tag_t create_sample_part();
// One of each: cylinder, cone, sphere, a block with a dent, a free-form sheet, a sketch, and without features a line,
// arcs, conics, a spline, a point and datums.
tag_t create_shapes_part();
// A spacer in inches: a cylinder with a bore.
tag_t create_inch_part();
// A stand: the bracket twice, two stacks in inches of two spacers each, the shapes, and a spacer that is suppressed.
tag_t create_sample_assembly();

// The samples' files are in the default directory. One that is open, or was saved there, is not made again.
tag_t find_sample(const char* name, tag_t (*create)());
tag_t create_empty_sample(const char* name, PART_units_t units);
