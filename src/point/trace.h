// What the point constructor tells a developer who has switched its flag on.
#pragma once
#include "corebase/error.h"
#include "corebase/rdebug.h"

inline constexpr const char* UI_POINT_debug_flag = "UI_POINT_DEBUG";
inline bool UI_POINT__is_tracing() { return RDEBUG_ask_flag(UI_POINT_debug_flag, 0); }
void UI_POINT__trace(const char* format, ...) ERROR_PRINTF(1, 2);  // to the standard output and the log
