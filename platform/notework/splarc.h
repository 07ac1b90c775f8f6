// Curves that annotations may treat as arcs.
#pragma once
#include "corebase/om.h"

enum ANN_SPLARC_curve_type_e { ANN_no_curve, ANN_true_arc, ANN_maybe_arc, ANN_never_arc };
int ANN_SPLARC_ask_curve_type(tag_t object);  // ellipses and splines may be
// Whether it is a piece of a circle as the view shows it; without a view, in space.
bool ANN_SPLARC_is_object_a_valid_arc(tag_t object, tag_t view);
