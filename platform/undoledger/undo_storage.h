// Where undo keeps what it needs, for reports.
#pragma once
#include <cstdint>

// Everything stays in memory here, in one piece and without a limit, so only `memory_bytes` is not 0.
struct UNDO_storage_s {
    int block_size = 0, disk_threshold = 0, buffer_size = 0;  // of the kernel's marks, in bytes
    int limit_megabytes = 0;
    std::uint64_t memory_bytes = 0, disk_bytes = 0;
};
UNDO_storage_s UNDO_ask_storage();
