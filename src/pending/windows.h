/*
 * Declares calls that address a window by an int. An operation is passed as a function with an
 * untyped data pointer, and takes the window as its first parameter.
 */
#pragma once
#include "qdutilsint/services/library_interfaces.h"

void MGW_process_focus_change(int window, bool gained);
int MGW_ask_top_zorder();
bool MGW_set_work_to_top_zorder(bool on);
void MGW_close(int window, int mode, bool flag);
void MGW_close_via_macro(int window, int mode);
void MGW_activate_window(int window);
bool LAYUI_ask_float(int window);
void MGW_undisplay_all_layouts_for_part(tag_t part);
int MGW_do_operation_in_window(int window, int (*operation)(int window, void* data), void* data);
