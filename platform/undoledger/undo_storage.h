// What undo may keep, and keeps.
#pragma once
#include <cstdint>

// Everything stays in memory here and in one piece, so what concerns disks and blocks is 0.
struct UNDO_storage_s {
    int block_size = 0, disk_threshold = 0, buffer_size = 0;  // of the kernel's marks, in bytes
    int limit_megabytes = 0;
    std::uint64_t memory_bytes = 0, disk_bytes = 0;
};
UNDO_storage_s UNDO_ask_storage();

constexpr std::uint64_t UNDO_megabyte = 1024 * 1024;
void UNDO_set_limit(int megabytes);
// Above the limit the oldest steps go; the latest always stays. For the outermost event loop, as OM_sweep.
void UNDO_free_excess();
