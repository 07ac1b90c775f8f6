// Which constraints define a datum axis or a datum plane, for the dialogs of datums.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT int datum_info_lister(int axes);  // 0 lists those of planes. The listing window stays open; answers 0

// One line: a separator of the kind -1 or 0, else two texts with so many blanks between them. A text may be null.
QDUTILSINT_EXPORT void datum_info_line(const char* first, const char* second, int gap, bool minus_separator,
                                       bool zero_separator);
