#include "modelstore/part_foreign.h"

#include "corebase/error.h"
#include "corebase/heap.h"

PART_library_s& PART_library(PART_format format) {
    static auto& libraries = *new std::map<PART_format, PART_library_s>;
    return libraries[format];
}

bool PART_load_library(PART_format format, int variant) {
    PART_library_s& library = PART_library(format);
    const bool is_the_kernels = format == PART_format::step || format == PART_format::iges;
    library.variant = variant;
    library.loaded = is_the_kernels || !library.entries.empty();
    return library.loaded;
}
void PART_unload_library(PART_format format) { PART_library(format).loaded = false; }

PART_foreign_settings_s& PART_foreign_settings() {
    static auto& settings = *new PART_foreign_settings_s;
    return settings;
}

std::size_t PART__foreign_debug_ask_memory() { return heap_in_use(); }
void PART__foreign_debug_check_memory(const char* function, std::size_t before) {
    ERROR_lprintf("%s kept %ld bytes\n", function, static_cast<long>(PART__foreign_debug_ask_memory() - before));
}
