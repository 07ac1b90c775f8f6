// Traces that a debug flag switches on.
#pragma once
#include <cstdarg>

void RDEBUG_vtrace(const char* format, std::va_list arguments);  // to the standard output and the session log
