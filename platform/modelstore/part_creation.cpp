#include "modelstore/part_creation.h"

#include "corebase/cfi.h"
#include "corebase/host.h"
#include "corebase/raise_if.h"
#include "modelstore/part_file.h"
#include "vaultservice/vault.h"

int PART_validate_part_for_creation(const std::string& name) {
    std::string file;
    ERROR_raise_if(PART_create_full_filename(name, &file));
    if (PART_file_exists_already(file) || PART_ask_part_of_filename(file)) return PART_name_taken;
    if (VAULT_is_managed_name(file)) return 0;
    const std::string directory = CFI_split_filespec(file).directory;
    if (!std::filesystem::is_directory(CFI_ask_path(directory))) return CFI_not_found;
    return CFI_allows_cloud_writing(directory) ? 0 : PART_no_cloud_access;
}

tag_t PART_create_part(const std::string& name, bool inches) {
    if (const int status = PART_validate_part_for_creation(name))
        ERROR_raise(status == PART_name_taken ? PART_file_exists : status, "part_creation", __LINE__);
    const std::string file = PART_resolve_file_spec(name);
    return PART_create(PART_get_stripped_leaf(file).c_str(), file.c_str(), inches ? PART_english : PART_metric);
}
