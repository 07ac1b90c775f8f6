#include "modelstore/part_container.h"

#include <charconv>

#include "corebase/batch.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_follow.h"
#include "modelstore/part_table.h"
#include "modelstore/part_turns.h"
#include "vaultservice/vault.h"

using QDS::Error::Exception;

PART_file_state_s& PART_file_state(tag_t part) {
    static auto& states = *new PART_table<PART_file_state_s>;
    return states[part];
}

int PART_try(const std::string& file, const std::function<void()>& work, std::string* unknown) try {
    work();
    return 0;
} catch (const Exception& error) {
    ERROR_lprintf("%s: %s\n", file.c_str(), error.what());
    static const std::map<int, int> codes{{ZIP_damaged, PART_damaged},
                                          {ZIP_too_large, PART_too_large},
                                          {QDS::OM::damaged_archive, PART_damaged},
                                          {QDS::OM::newer_archive, PART_too_new}};
    const auto found = codes.find(error.GetCode());
    const int code = found == codes.end() ? error.GetCode() : found->second;
    if (unknown && code == PART_too_new) *unknown = error.what();
    return code;
}

// ---- On disk or in the database ----
bool PART_file_exists_already(const std::string& file) {
    return VAULT_is_managed_name(file) ? VAULT_exists(file) : CFI_ask_file_exist(file) == 0;
}

bool PART_ask_read_only(tag_t part) {
    const std::string file = PART_ask_filename_of_part(part);
    if (PART_ask_facts(part).read_only) return true;
    if (VAULT_is_managed_name(file)) return VAULT_is_locked_by_another(file);
    const std::string folder = CFI_split_filespec(file).directory;  // saving puts another file in the place of the old
    return (CFI_ask_file_exist(file) == 0 && CFI_is_protected(file)) ||
           (CFI_ask_directory_exist(folder) == 0 && CFI_is_protected(folder));
}

bool PART_is_new(tag_t part) { return PART_file_state(part).is_new; }
bool PART_take_followed(tag_t part) { return std::exchange(PART_file_state(part).has_followed, false); }

static ZIP_reader open_container(const std::string& file, decltype(VAULT_read)* read_from_vault) {
    constexpr int to_read = 4;
    if (!PART_file_exists_already(file)) throw Exception(PART_not_found, "not found");
    if (VAULT_is_managed_name(file)) return ZIP_reader(read_from_vault(file));
    if (!CFI_is_access_permitted(file, to_read)) throw Exception(CFI_no_access, "not readable");
    CFI_finish_file(file);
    return ZIP_reader(CFI_ask_path(file));
}
ZIP_reader PART_open_container(const std::string& file) { return open_container(file, VAULT_read); }
ZIP_reader PART_open_container_for_copy(const std::string& file) { return open_container(file, VAULT_read_for_copy); }

// ---- Versions of a file ----
static auto& latest_versions = *new std::unordered_map<std::string, PART_file_version_s>;  // by the files' keys

// Who saves the same once more has changed nothing.
static ZIP_checksums_t without_ages(ZIP_checksums_t contents) {
    contents.erase(PART_ages_entry);
    return contents;
}

PART_file_version_s PART_note_version(const std::string& file, ZIP_checksums_t contents) {
    contents = without_ages(std::move(contents));
    PART_file_version_s& latest = latest_versions[PART_ask_file_key(file)];
    if (contents != latest.contents) latest = {std::move(contents), latest.line + 1};
    return latest;
}

// A file that is moved away, and back, is the same one.
static PART_file_version_s ask_version(const std::string& file) {
    if (!PART_file_exists_already(file)) return latest_versions[PART_ask_file_key(file)];
    ZIP_checksums_t contents;
    const auto read = [&] { contents = PART_open_container(file).checksums(); };
    if (PART_try(file, read) != 0) contents = {{"damaged", 0}};
    return PART_note_version(file, std::move(contents));
}

// The vault itself notices who else has written since this session has read, as long as that isn't read first.
static void write_to_vault(const std::string& file, const std::string& bytes, const VAULT_description_s* description) {
    const VAULT_answer answer = VAULT_write(file, bytes, description);
    if (answer == VAULT_answer::locked) throw Exception(PART_in_other_hands, "locked");
    if (answer == VAULT_answer::taken) throw Exception(PART_file_exists, "taken meanwhile");
    if (answer == VAULT_answer::out_of_date) throw Exception(PART_out_of_step, "changed meanwhile");
}

PART_file_version_s PART_write_container(const std::string& file, const ZIP_entries_t& entries,
                                         const VAULT_description_s* description) {
    const auto bytes = std::make_shared<const std::string>(ZIP_pack(entries));
    const bool is_managed = VAULT_is_managed_name(file);
    const int line = is_managed ? latest_versions[PART_ask_file_key(file)].line : ask_version(file).line;
    if (is_managed)
        write_to_vault(file, *bytes, description);
    else if (const int error = CFI_replace_file(file, *bytes))
        throw Exception(error, ERROR_decode(error));
    return latest_versions[PART_ask_file_key(file)] = {without_ages(ZIP_reader(bytes).checksums()), line};
}

bool PART_is_file_gone(tag_t part) {
    return !PART_is_new(part) && !PART_file_exists_already(PART_ask_filename_of_part(part));
}

bool PART_is_file_changed(tag_t part) {
    const std::string file = PART_ask_filename_of_part(part);
    PART_file_state_s& state = PART_file_state(part);
    if (state.is_new || !PART_file_exists_already(file)) return false;
    state.found = ask_version(file);
    return state.found.line != state.version.line;
}

bool PART_is_overtaken(tag_t part) {
    const std::string file = PART_ask_filename_of_part(part);
    if (PART_is_new(part)) return false;
    return (VAULT_is_managed_name(file) && VAULT_is_newer(file)) || PART_is_file_changed(part);
}

bool PART_has_newer_file(tag_t part) {
    const std::string file = PART_ask_filename_of_part(part);
    PART_file_state_s& state = PART_file_state(part);
    if (state.is_new || !PART_file_exists_already(file)) return false;
    if (VAULT_is_managed_name(file)) {
        if (VAULT_is_newer(file)) return true;
    } else if (const std::string stamp = CFI_ask_stamp(file); stamp != state.stamp) {
        ask_version(file);
        state.stamp = stamp;
    }
    return latest_versions[PART_ask_file_key(file)].line != state.version.line;
}

bool PART_is_file_changed_again(tag_t part) {
    const int line = PART_file_state(part).found.line;
    PART_is_file_changed(part);
    return PART_file_state(part).found.line != line;
}

void PART_agree_to_replace_file(tag_t part) {
    PART_file_state_s& state = PART_file_state(part);
    if (PART_is_file_gone(part))
        state.may_come_back = true;
    else
        state.version = state.found;
}

std::uint64_t PART_read_id(ZIP_reader& container) {
    std::uint64_t id = 0;
    if (!container.list().contains(PART_id_entry)) return id;
    const std::string text = container.read(PART_id_entry).bytes;
    std::from_chars(text.data(), text.data() + text.size(), id, 16);
    return id;
}
std::uint64_t PART_read_id(const std::string& file) {
    std::uint64_t id = 0;
    const auto read = [&] {
        ZIP_reader container = PART_open_container(file);
        id = PART_read_id(container);
    };
    return PART_try(file, read) == 0 ? id : 0;
}

bool PART_is_behind_file(tag_t part) { return !PART_ask_modified(part) && PART_is_file_changed(part); }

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
