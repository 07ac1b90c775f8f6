// Points from a text file that the user names: three numbers on each line, with blanks or commas between them. Empty
// lines are passed over, and so is all behind a "#".
#pragma once
#include <vector>

#include "numerix/vec3.h"

// Answers MT_OK, MT_BACK or MT_CANCEL. A file that can't be read is reported, and another is asked for. Unless
// coincident points are kept, one that repeats the point before it is left out.
int SEL_ask_points_from_file(bool keep_coincident, std::vector<QDS::Math::Point3>* points);
