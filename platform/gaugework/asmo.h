// Assembly motion: while it plays, objects are seen and measured where it has moved them.
#pragma once
#include "corebase/om.h"

// Answers whether the object is displaced, and by which 4x4 matrix by rows.
using MEASURE_asmo_transform_cb_t = bool (*)(tag_t object, double transform[16]);
void MEASURE_register_asmo_transform_cb(MEASURE_asmo_transform_cb_t function);  // null: nothing moves
bool MEASURE_ask_asmo_transform(tag_t object, double transform[16]);            // the identity when it is where it was
