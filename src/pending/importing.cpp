#include "src/pending/importing.h"

#include "src/pending/pending.h"

void v6041(const char*, int*, tag_t*, int* response, double[9], double[3]) {
    constexpr int cancelled = 2;
    *response = pending(cancelled);
}
std::vector<tag_t> UI_PART_export_ask_referencing_udobjs(tag_t) { return pending<std::vector<tag_t>>(); }
void QDS::SI::CleanSectionsMappingData() { pending(); }
