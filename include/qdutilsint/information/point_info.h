// Information > Point, and what the modelling kernel has to say of itself.
#pragma once
#include "qdutilsint/export.h"

struct MB_callback_info_t;

QDUTILSINT_EXPORT void MODL_ui_info_point(int*);  // the command: lists one point after the other until the user leaves
QDUTILSINT_EXPORT void MODL_ui_info_modelling(int = 0, void* = nullptr, MB_callback_info_t* = nullptr);
// Answers the former value. With 0, what the user does is part of the running command and none of its own.
QDUTILSINT_EXPORT int MODL_ui_info_swap_uifw_value(int value);
