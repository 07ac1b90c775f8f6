// The snap toolbar: a switch for each kind of snap (widgetry/gestures/infer_pt.h), and a button for the point
// constructor.
#pragma once
#include "widgetry/selection/sel.h"

using GIT_snap_candidate_fn_t = bool (*)(const INFER_PT_data_s* snap, void* client);  // false refuses the snap
using GIT_toggle_fn_t = void (*)(int bit, bool on, void* client);

// ---- For the owner of a selection. Null takes a callback away. ----
inline void GIT_add_snap_tb_methods(QDUI_selection_s* selection, int bits) { selection->snap_switches |= bits; }
inline void GIT_hide_snap_tb_methods(QDUI_selection_s* selection, int bits) { selection->snap_switches &= ~bits; }
void GIT_add_snap_types(QDUI_selection_s* selection, INFER_PT_type_e type);  // turns its switch on
void GIT_register_snap_candidate_cb(QDUI_selection_s* selection, GIT_snap_candidate_fn_t callback, void* client);
void GIT_TCB_register_callback(QDUI_selection_s* selection, GIT_toggle_fn_t callback, void* client);

// ---- What the user does. False: the toolbar has no such control now. ----
bool GIT_turn_snap_switch(QDUI_selection_s* selection, int bit, bool on);
bool GIT_press_snap_button(QDUI_selection_s* selection);

// ---- For the road of gestures ----
void GIT__infer_snap(const QDUI_selection_s& selection, SEL_gesture_s* gesture);  // a pick may become a position
std::string GIT__ask_snap_refusal(QDUI_selection_s* selection, const INFER_PT_data_s& snap);
