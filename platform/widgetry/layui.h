// Graphics windows as the user has them: opening and closing them, and which one has the focus.
#pragma once
#include <functional>

#include "viewkit/dss_dvc.h"

int LAYUI_create_gfx_window(const DSS_DVC_window_s& window);  // empty, until it is given a layout
void LAYUI_close_gfx_window(int window);                      // the main one gets the focus, if this one had it

// Gives it the focus, as a click into it does. False when there is no such window.
bool LAYUI_activate_graphics_window(int window);

// Whoever manages the windows is told who loses and who gains the focus, and decides what becomes current. Without
// anyone, the window does, with its layout.
void LAYUI_set_focus_handler(std::function<void(int window, bool gained)> handler);
