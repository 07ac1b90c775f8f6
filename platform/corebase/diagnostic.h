// Diagnostics: what went less well than it might have, without being a failure. They go to the session log.
#pragma once
#include <string>

#include "corebase/error.h"

namespace QDS::Diagnostic {

inline void LogDiagnostic(const std::string& text) { ERROR_lprintf("%s\n", text.c_str()); }

}  // namespace QDS::Diagnostic
