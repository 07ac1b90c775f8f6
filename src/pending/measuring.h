#pragma once

struct DLOG__measurement_data_s;

// The legacy expressions dialog steps aside for a measurement.
int EXP__set_dialog_vis_if_up();
void EXP__clear_dialog_vis();
void DLOG__create_requirement_check(DLOG__measurement_data_s* record);
