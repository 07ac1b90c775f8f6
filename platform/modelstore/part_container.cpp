#include "modelstore/part_container.h"

#include <algorithm>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_table.h"
#include "vaultservice/vault.h"

using QDS::Error::Exception;

PART_file_state_s& PART_file_state(tag_t part) {
    static auto& states = *new PART_table<PART_file_state_s>;
    return states[part];
}

int PART_try(const std::string& file, const std::function<void()>& work) try {
    work();
    return 0;
} catch (const Exception& error) {
    ERROR_lprintf("%s: %s\n", file.c_str(), error.what());
    const int code = error.GetCode();
    return code == ZIP_damaged || code == QDS::OM::damaged_archive ? PART_damaged : code;
}

// ---- On disk or in the database ----
bool PART_file_exists_already(const std::string& file) {
    return VAULT_is_managed_name(file) ? VAULT_read(file) != nullptr : CFI_ask_file_exist(file) == 0;
}

bool PART_ask_read_only(tag_t part) {
    const std::string file = PART_ask_filename_of_part(part);
    if (PART_facts(part).read_only) return true;
    if (VAULT_is_managed_name(file)) return VAULT_is_locked_by_another(file);
    return PART_file_exists_already(file) && CFI_is_protected(file);
}

bool PART_is_new(tag_t part) { return PART_file_state(part).is_new; }

ZIP_reader PART_open_container(const std::string& file) {
    constexpr int to_read = 4;
    if (!PART_file_exists_already(file)) throw Exception(PART_not_found, "not found");
    if (VAULT_is_managed_name(file)) return ZIP_reader(VAULT_read(file));
    if (!CFI_is_access_permitted(file, to_read)) throw Exception(CFI_no_access, "not readable");
    return ZIP_reader(CFI_ask_path(file));
}

void PART_write_container(const std::string& file, const ZIP_entries_t& entries) {
    if (VAULT_is_managed_name(file)) {
        if (VAULT_is_locked_by_another(file)) throw Exception(PART_read_only, "locked");
        VAULT_service().revisions[file].bytes = std::make_shared<std::string>(ZIP_pack(entries));
    } else if (const int error = CFI_replace_file(file, ZIP_pack(entries))) {
        throw Exception(error, ERROR_decode(error));
    }
}

// ---- Foreign files ----
static auto& translators() {
    static auto& translators = *new std::map<int, PART_translator_s>;
    return translators;
}
void PART_register_translator(int file_type, PART_translator_s translator) {
    translators()[file_type] = std::move(translator);
}
const PART_translator_s& PART_ask_translator(const std::string& file) { return translators()[CFI_get_file_type(file)]; }

bool PART_is_foreign_file_type(const std::string& file) {
    return !VAULT_is_managed_name(file) && CFI_is_foreign_model_type(CFI_get_file_type(file));
}

// ---- Recent files ----
static auto& recent_files = *new std::vector<std::string>;

void PART_add_to_ruf_list(tag_t part) {
    const std::string file = PART_ask_filename_of_part(part);
    if (file.empty()) return;
    std::erase(recent_files, file);
    recent_files.insert(recent_files.begin(), file);
}
const std::vector<std::string>& PART_ask_ruf_list() { return recent_files; }
