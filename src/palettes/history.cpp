#include "qdutilsint/palettes/history.h"

#include <utility>

static bool records = true;

bool HIST_PAL_set_record_flag(bool record) { return std::exchange(records, record); }
