#pragma once

// The legacy expressions dialog steps aside for a measurement.
int EXP__set_dialog_vis_if_up();
void EXP__clear_dialog_vis();
