#include "modelstore/part_confinement.h"

#include <algorithm>
#include <vector>

#include "modelstore/part.h"
#include "vaultservice/vault.h"

static auto& folders = *new std::vector<std::string>;

static bool is_below(const std::string& file, const std::string& folder) {
    return file.size() > folder.size() && file.starts_with(folder) &&
           (folder.ends_with('/') || file[folder.size()] == '/');
}
static bool leads_into(const std::string& file, const std::string& folder) {
    return !VAULT_is_managed_name(file) && is_below(PART_ask_file_key(file), PART_ask_file_key(folder));
}

void PART_confine_folder(const std::string& folder) {
    const std::string path = PART_tidy_path(folder);
    if (!std::ranges::count(folders, path)) folders.push_back(path);
}

std::string PART_ask_confining_folder(const std::string& file) {
    if (folders.empty()) return "";
    const std::string path = PART_tidy_path(file);
    const auto folder = std::ranges::find_if(
        folders, [&](const std::string& one) { return is_below(path, one) || leads_into(file, one); });
    return folder == folders.end() ? "" : *folder;
}

bool PART_may_refer(const std::string& file, const std::string& other) {
    const std::string folder = PART_ask_confining_folder(file);
    return folder.empty() || leads_into(other, folder);
}
bool PART_lies_in_its_folder(const std::string& file) { return PART_may_refer(file, file); }
