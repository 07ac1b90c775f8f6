// The data-management service. A managed part's file name is "@DB/number/revision", that of a document of a revision
// "@DB/number/revision;type;name". All users of a machine may share one vault file; without one, a vault in memory
// lasts as long as the session. What fails throws a code of `corebase/database.h`.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "corebase/cfi.h"

std::string VAULT_ask_system_user();

struct VAULT_service_s {
    bool active = false;       // the session is in managed mode
    bool native_mode = false;  // it may open files from disk, but not save them
    bool smart_save = false, four_tier = false;
    std::string user = VAULT_ask_system_user(), startup_directory{};
    int templates = 0;  // for new parts
};
VAULT_service_s& VAULT_service();

constexpr int VAULT_foreign = 580240;  // the file is the database of something else
// In place of the vault before; makes the file where there is none. Where another vault is put into its place later,
// the session goes on with that one, and keeps its locks.
void VAULT_open(const std::string& vault_file);

// ---- Revisions and documents, by their file names ----
constexpr std::string_view VAULT_prefix = "@DB/";
bool VAULT_is_managed_name(const std::string& file);  // never outside managed mode
// As the vault writes the number and the revision: blanks around them don't count, nor does a revision's letter case.
std::string VAULT_tidy_name(const std::string& file);
bool VAULT_exists(const std::string& file);
std::shared_ptr<const std::string> VAULT_read(const std::string& file);           // null when there is none
std::shared_ptr<const std::string> VAULT_read_for_copy(const std::string& file);  // VAULT_write takes it for unread

// A lock belongs to a session, and ends with it.
std::string VAULT_ask_locker(const std::string& file);  // the user of another session that has it; empty for none
inline bool VAULT_is_locked_by_another(const std::string& file) { return !VAULT_ask_locker(file).empty(); }
bool VAULT_lock(const std::string& file, bool lock);  // false when there is none, or another session has it
bool VAULT_is_newer(const std::string& file);         // than what this session has read or written last
void VAULT_release_locks();                           // all of this session

struct VAULT_description_s {
    std::string name;               // of the item, if this makes it
    std::vector<std::string> uses;  // the files of its components
};
enum class VAULT_answer { done, locked, out_of_date, taken };  // taken: it was to be a new one
// Replaces nothing but what this session has read or written last. Without a description, the former one holds.
VAULT_answer VAULT_write(const std::string& file, std::string_view bytes, const VAULT_description_s* description);

// Deletes a revision that this session has made, unless another has changed it since. An item without any goes, too.
void VAULT_discard(const std::string& file);
CFI_turn VAULT_take_turn_at_naming();  // for new items whose numbers the program chooses

// Makes the item and the revision if need be; the item is of this type then. False while another session has locked the
// revision. A document of that name is a DB_conflict, unless it is to be replaced.
bool VAULT_store_document(const std::string& file, std::string_view bytes, const std::string& item_type,
                          bool replaces = false);

// ---- Looking around ----
using VAULT_id = std::int64_t;         // 0: there is none
constexpr VAULT_id VAULT_root = 1;     // a folder; in it, each user has one for the items that he made
constexpr char VAULT_part[] = "Item";  // the type of those that are parts

struct VAULT_folder_s {
    VAULT_id id;
    std::string name;
};
struct VAULT_revision_s {
    std::string name;  // "A"
    bool has_parts;    // in it
};
struct VAULT_item_s {
    VAULT_id id;
    std::string number, name, type;
    std::vector<VAULT_revision_s> revisions{};  // the newest last
};
struct VAULT_document_s {
    std::string type, name;
};
std::string VAULT_ask_folder_name(VAULT_id folder);
std::vector<VAULT_folder_s> VAULT_ask_folders(VAULT_id folder);  // by name, as items are by number
std::vector<VAULT_item_s> VAULT_ask_items(VAULT_id folder);
VAULT_item_s VAULT_find_item(const std::string& number);
std::vector<std::string> VAULT_ask_uses(const std::string& file);            // the numbers of the items in it
std::vector<VAULT_document_s> VAULT_ask_documents(const std::string& file);  // of a revision
