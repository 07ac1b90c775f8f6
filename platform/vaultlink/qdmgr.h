// Managed parts. Their file names and the names on a command line are the same.
#pragma once
#include <optional>

#include "corebase/om.h"
#include "vaultservice/vault.h"

inline bool QDMGR_get_native_mode() { return VAULT_service().active && VAULT_service().native_mode; }
inline bool QDMGR_ask_four_tier_mode() { return VAULT_service().four_tier; }
inline std::string QDMGR_ask_user_id() { return VAULT_service().user; }
inline std::string QDMGR_startup_directory() { return VAULT_service().startup_directory; }

// ---- Names ----
struct QDMGR_part_id_s {
    std::string number, revision;
};
std::string QDMGR_encode_part_filename(const std::string& number, const std::string& revision);
std::optional<QDMGR_part_id_s> QDMGR_decode_part_filename(const std::string& file);
bool QDMGR_is_valid_id(const QDMGR_part_id_s& id);  // as the user has typed it
bool QDMGR_is_managed_file_name_string(const std::string& file);
std::string QDMGR_decode_cli_part_file(const std::string& name);            // empty when it names no managed part
int QDMGR_convert_name_to_cli(const std::string& file, std::string* name);  // 1 for a name that only looks managed

// ---- Revisions ----
std::string QDMGR_ask_newest_revision(const std::string& number);  // or the first that the item would have
enum QDMGR_existence_e { QDMGR_exists = 0, QDMGR_missing = 1, QDMGR_not_managed = 2 };
QDMGR_existence_e QDMGR_check_file_existence(const std::string& file);
// False when another user has one of them; the rest are locked or released all the same.
bool QDMGR_auto_lock_parts(int count, const tag_t* parts, bool lock);
