// The viewer for the differences between two drawings.
#pragma once
#include "qdutilsint/export.h"

struct MB_callback_info_t;

enum { UI_CMP_DWG__MOUSE_CENTER, UI_CMP_DWG__MOUSE_ZOOM_IN, UI_CMP_DWG__MOUSE_ZOOM_OUT };  // what a press does

QDUTILSINT_EXPORT void UI_CMP_DWG_launch();  // the user opens a file in it
QDUTILSINT_EXPORT void UI_CMP_DWG_button_cb(int, void*, MB_callback_info_t*);
