// How many bytes the program holds, for tests and benchmarks of what an action leaves behind.
#pragma once
#include <malloc.h>

extern "C" [[gnu::weak]] size_t __sanitizer_get_current_allocated_bytes();  // the sanitizer has a heap of its own

inline long heap_in_use() {
    if (__sanitizer_get_current_allocated_bytes) return static_cast<long>(__sanitizer_get_current_allocated_bytes());
    return static_cast<long>(mallinfo2().uordblks + mallinfo2().hblkhd);
}
