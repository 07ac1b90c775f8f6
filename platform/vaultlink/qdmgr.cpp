#include "vaultlink/qdmgr.h"

#include <span>

#include "corebase/trim.h"
#include "modelstore/part.h"
#include "vaultlink/crash_recovery.h"

std::string QDMGR_encode_part_filename(const std::string& number, const std::string& revision) {
    return std::string(VAULT_prefix) + number + "/" + revision;
}

std::optional<QDMGR_part_id_s> QDMGR_decode_part_filename(const std::string& file) {
    if (!file.starts_with(VAULT_prefix)) return std::nullopt;
    const std::string id = file.substr(VAULT_prefix.size());
    const std::size_t slash = id.find('/');
    if (slash == 0 || slash == std::string::npos || slash != id.rfind('/') || id.ends_with('/')) return std::nullopt;
    return QDMGR_part_id_s{id.substr(0, slash), id.substr(slash + 1)};
}

bool QDMGR_is_valid_id(const QDMGR_part_id_s& id) {
    constexpr char separators[] = "/;\n";  // in the names of files
    return !STR_trim(id.number).empty() && !STR_trim(id.revision).empty() &&
           (id.number + id.revision).find_first_of(separators) == std::string::npos;
}

bool QDMGR_is_managed_file_name_string(const std::string& file) { return QDMGR_decode_part_filename(file).has_value(); }

std::string QDMGR_decode_cli_part_file(const std::string& name) {
    return QDMGR_is_managed_file_name_string(name) ? name : "";
}

int QDMGR_convert_name_to_cli(const std::string& file, std::string* name) {
    if (file.starts_with(VAULT_prefix) && !QDMGR_is_managed_file_name_string(file)) return 1;
    *name = file;
    return 0;
}

std::string QDMGR_ask_newest_revision(const std::string& number) {
    const std::vector<VAULT_revision_s> revisions = VAULT_find_item(std::string(STR_trim(number))).revisions;
    return revisions.empty() ? "A" : revisions.back().name;
}

QDMGR_existence_e QDMGR_check_file_existence(const std::string& file) {
    if (!VAULT_is_managed_name(file)) return QDMGR_not_managed;
    return VAULT_exists(file) ? QDMGR_exists : QDMGR_missing;
}

bool QDMGR_auto_lock_parts(int count, const tag_t* parts, bool lock) {
    bool all = true;
    for (const tag_t part : std::span(parts, count)) {
        const std::string file = PART_ask_filename_of_part(part);
        if (QDMGR_check_file_existence(file) != QDMGR_exists) continue;
        all = VAULT_lock(file, lock) && all;
    }
    return all;
}

static bool recovers = false;
bool QDMGR_ask_crash_recovery_mode() { return recovers; }
void QDMGR_set_crash_recovery_mode(bool on) { recovers = on; }
