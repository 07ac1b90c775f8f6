// Palette files that another program or the command line hands over: each is opened in a tab.
#pragma once
#include "qdutilsint/export.h"

namespace QDS {
class INTEROP;
}
QDUTILSINT_EXPORT void PAL_init_interop(QDS::INTEROP* interop);  // only the first call does anything
