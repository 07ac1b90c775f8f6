#include "src/pending/importing.h"

#include "src/pending/pending.h"

void v6041(const char*, int*, tag_t*, int* response, double[9], double[3]) {
    constexpr int cancelled = 2;
    *response = pending(cancelled);
}
