#include "src/pending/measuring.h"

#include "src/pending/pending.h"

void DLOG_activate_feedback() { pending(); }
void DLOG_disable_feedback() { pending(); }
void DLOG__set_feedback_undo_suppressed(bool) { pending(); }
int EXP__set_dialog_vis_if_up() { return pending(0); }
void EXP__clear_dialog_vis() { pending(); }
void DLOG__create_requirement_check(DLOG__measurement_data_s*) { pending(); }
void DLOG__update_measure_label_on_ok(DLOG__measurement_data_s*) { pending(); }
