// Pools of memory: what is taken from one lives as long as the pool.
#pragma once
#include <cstring>
#include <memory_resource>

struct CMEM_pool_s {
    std::pmr::monotonic_buffer_resource memory;
};

inline void* CMEM_alloc_private(CMEM_pool_s* pool, std::size_t size, std::size_t count) {  // filled with zeros
    return std::memset(pool->memory.allocate(size * count), 0, size * count);
}
