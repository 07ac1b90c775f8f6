#include "undoledger/undo_storage.h"

#include "corebase/memory_statistics.h"

UNDO_storage_s UNDO_ask_storage() { return {.memory_bytes = OM_ask_statistics().undo_used}; }
