// What OK does in every measure dialog.
#pragma once
#include "qdutilsint/measure/dlog_measure.h"

bool DLOG__is_motion_playing();  // nothing can be kept meanwhile
inline bool DLOG__is_displaced(const DLOG__measurement_data_s* record) {
    return record->transformed[0] || record->transformed[1];
}

// Before anything is kept: the choices are remembered, and the caller may learn the unit of the value.
void DLOG__begin_ok(DLOG__measurement_data_s* record, bool tell_unit = true);
// In place of a measure that an expression can't follow.
void DLOG__hand_back_value(DLOG__measurement_data_s* record, const char* format = "%12.10f");
// The answer of OK. What was kept gets its requirement and its label; else the graphics come back.
int DLOG__end_ok(DLOG__measurement_data_s* record, bool kept);
