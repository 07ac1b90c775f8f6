#include "reusekit/kru.h"

#include <algorithm>
#include <sstream>

#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "modelstore/part_confinement.h"
#include "modelstore/part_file.h"
#include "modelstore/qaf.h"
#include "occtree/occ.h"
#include "vaultservice/vault.h"

using namespace QDS;

// ---- Folders ----
std::string KRU_ask_library() { return ASSY_ask_load_options().library; }

void KRU_open_library(const std::string& folder) {
    ASSY_ask_load_options().library = CFI_make_full(folder);
    PART_confine_folder(KRU_ask_library());
}

std::vector<std::string> KRU_ask_templates() {
    std::vector<std::string> templates;
    if (KRU_ask_library().empty()) return templates;
    std::error_code error;
    using Walk = std::filesystem::recursive_directory_iterator;  // which follows no links
    for (Walk file(CFI_ask_path(KRU_ask_library()), error); !error && file != Walk(); file.increment(error)) {
        const std::string name = file->path().string();
        if (CFI_get_file_type(name) == CFI_part && file->is_regular_file(error) && PART_lies_in_its_folder(name) &&
            KRU_TE_is_template_file(name))
            templates.push_back(name);
    }
    std::ranges::sort(templates);
    return templates;
}

std::vector<std::string> KRUNAV_ask_lib_path(const std::string& entry) {
    const std::string folder = PART_ask_confining_folder(entry);
    return folder.empty() ? std::vector<std::string>() : std::vector{folder};
}

std::string KRU_ask_relative_path_to_lib(const std::string& file, const std::string& folder) {
    return folder.empty() ? file : CFI_ask_path(file).lexically_relative(CFI_ask_path(folder)).string();
}

// ---- Templates ----
constexpr char template_folder[] = "template", clones[] = "clones", family_member[] = "family member",
               reference_set[] = "reference set ";  // a line for each, if it holds

int KRU_TE_set_part_attributes(const std::string& file, const KRU_template_s& attributes) {
    std::string text;
    if (attributes.clones) text += std::string(clones) + '\n';
    if (attributes.family_member) text += std::string(family_member) + '\n';
    if (!attributes.reference_set.empty()) text += reference_set + attributes.reference_set + '\n';
    return QAF_write_data(file, template_folder, text);
}

KRU_template_s KRU_TE_get_part_attributes(const std::string& file) {
    KRU_template_s attributes;
    std::string text;
    if (QAF_ask_data(file, template_folder, &text)) return attributes;
    std::istringstream lines(text);
    for (std::string line; getline(lines, line);) {
        if (line == clones) attributes.clones = true;
        if (line == family_member) attributes.family_member = true;
        if (line.starts_with(reference_set)) attributes.reference_set = line.substr(std::size(reference_set) - 1);
    }
    return attributes;
}

bool KRU_TE_is_template_file(const std::string& file) { return QAF_does_folder_exist(file, template_folder); }
bool KRU_TE_is_template_file_native(const std::string& file) {
    return !VAULT_is_managed_name(file) && KRU_TE_is_template_file(file);
}
bool PART_has_reuse_template(tag_t part) { return KRU_TE_is_template_file(PART_ask_filename_of_part(part)); }

void KRU_ATTR_assign_library_info_for_part(tag_t component, const std::string& file, const std::string& entry) {
    auto* instance = PART_ask_shown<OCC_instance>(component);
    if (!instance) return;
    instance->SetUserAttribute(KRU_library_file, file);
    if (!entry.empty()) instance->SetUserAttribute(KRU_library_entry, entry);
}
