#include "modelstore/part_interop.h"

#include <map>

#include "corebase/cfi.h"
#include "modelstore/part_file.h"

static std::map<int, PART_updater_t>& updaters() {
    static std::map<int, PART_updater_t> updaters;
    return updaters;
}
void PART_register_updater(int file_type, PART_updater_t updater) { updaters()[file_type] = std::move(updater); }

int PART_interop_update_part(tag_t part, const std::string& file) {
    if (!PART_is_foreign_file_type(file)) return PART_load(file, nullptr, nullptr);
    const auto updater = updaters().find(CFI_get_file_type(file));
    return updater == updaters().end() ? PART_no_translator : updater->second(part, file);
}
