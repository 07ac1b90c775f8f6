#pragma once
#include "corebase/om.h"
#include "numerix/vec3.h"

struct DLOG__measurement_data_s;

// Labels of measurements.
void DLOG_activate_feedback();
void DLOG_disable_feedback();
void DLOG__set_feedback_undo_suppressed(bool suppressed);
// The legacy expressions dialog steps aside for a measurement.
int EXP__set_dialog_vis_if_up();
void EXP__clear_dialog_vis();
void DLOG__create_requirement_check(DLOG__measurement_data_s* record);
void DLOG__update_measure_label_on_ok(DLOG__measurement_data_s* record);
