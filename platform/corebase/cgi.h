// The calls that commands write down, so that a developer can make them again. They go to the session log.
#pragma once
#include "corebase/error.h"

inline void CGI_write(const char* call) { ERROR_lprintf("%s", call); }
