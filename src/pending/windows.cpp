/*
 * Answers the window calls through pending, with no_window for the top window, false for the bool
 * results and -1 for an operation. The arguments are ignored, so the operation passed in is not
 * run.
 */
#include "src/pending/windows.h"

#include "src/pending/pending.h"

constexpr int no_window = -1;
void MGW_process_focus_change(int, bool) { pending(); }
int MGW_ask_top_zorder() { return pending(no_window); }
bool MGW_set_work_to_top_zorder(bool) { return pending(false); }
void MGW_close(int, int, bool) { pending(); }
void MGW_close_via_macro(int, int) { pending(); }
void MGW_activate_window(int) { pending(); }
bool LAYUI_ask_float(int) { return pending(false); }
void MGW_undisplay_all_layouts_for_part(tag_t) { pending(); }
int MGW_do_operation_in_window(int, int (*)(int, void*), void*) { return pending(-1); }
