#include "modelstore/part_creation.h"

#include <algorithm>

#include "corebase/cfi.h"
#include "corebase/host.h"
#include "corebase/raise_if.h"
#include "modelstore/part_file.h"
#include "vaultservice/vault.h"

static bool means_part(const std::string& name) {
    constexpr int types[] = {0, CFI_part, CFI_fem_part, CFI_simulation_part, CFI_assembly_fem_part};
    return std::ranges::count(types, CFI_get_file_type(name));
}

static int place_in_vault(const std::string& name, std::string* file) {
    const std::string id = VAULT_is_managed_name(name) ? PART_get_leaf(name) : PART_strip_suffix(name);
    const std::size_t slash = id.find('/');
    const std::string number = id.substr(0, slash), revision = slash == std::string::npos ? "A" : id.substr(slash + 1);
    if (number.empty() || revision.empty() || revision.find('/') != std::string::npos ||
        id.find_first_of(";\n") != std::string::npos)
        return CFI_bad_name;
    return PART_create_full_filename(std::string(VAULT_prefix) + number + "/" + revision, file);
}

int PART_place_new(const std::string& name, std::string* file) {
    constexpr std::size_t longest_leaf = 240;  // less than file systems take: others stand beside it while it is saved
    if (!VAULT_is_managed_name(name) && !means_part(name)) return CFI_bad_name;
    if (VAULT_service().active) return place_in_vault(name, file);
    if (const int error = PART_create_full_filename(name, file)) return error;
    return PART_get_leaf(*file).size() > longest_leaf ? CFI_bad_name : 0;
}

int PART_validate_part_for_creation(const std::string& name) {
    std::string file;
    ERROR_raise_if(PART_create_full_filename(name, &file));
    if (const int error = PART_place_new(name, &file)) return error;
    if (PART_is_hidden_name(file)) return CFI_bad_name;
    if (PART_file_exists_already(file) || PART_ask_part_of_filename(file)) return PART_name_taken;
    if (VAULT_is_managed_name(file)) return 0;
    const std::string directory = CFI_split_filespec(file).directory;
    if (!std::filesystem::is_directory(CFI_ask_path(directory))) return CFI_not_found;
    return CFI_allows_cloud_writing(directory) ? 0 : PART_no_cloud_access;
}

tag_t PART_create_part(const std::string& name, bool inches) {
    if (const int status = PART_validate_part_for_creation(name))
        ERROR_raise(status == PART_name_taken ? PART_file_exists : status, "part_creation", __LINE__);
    std::string file;
    ERROR_raise_if(PART_place_new(name, &file));
    return PART_create(PART_get_stripped_leaf(file).c_str(), file.c_str(), inches ? PART_english : PART_metric);
}
