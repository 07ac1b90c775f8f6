#include "modelstore/part_names.h"

#include <algorithm>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/text.h"
#include "modelstore/context.h"
#include "modelstore/part.h"
#include "modelstore/part_close.h"
#include "prefstore/pman.h"
#include "vaultservice/vault.h"

int PART_create_full_filename(const std::string& name, std::string* full) {
    if (PART_get_leaf(name).empty()) return CFI_bad_name;
    if (VAULT_is_managed_name(name))
        return ERROR_catch("part_names", [&] {
            *full = VAULT_tidy_name(name);
            return 0;
        });
    const std::string merged = CFI_merge_filespec(CFI_get_default_directory(), PART_add_suffix(name));
    if (merged.empty()) return CFI_bad_name;
    *full = merged;
    return 0;
}

std::string PART_resolve_file_spec(const std::string& name) {
    std::string full;
    return PART_create_full_filename(name, &full) ? name : full;
}

std::string PART_get_leaf(const std::string& file) {
    return VAULT_is_managed_name(file) ? file.substr(VAULT_prefix.size()) : CFI_split_filespec(file).name;
}

bool PART_is_hidden_name(const std::string& file) {
    return !VAULT_is_managed_name(file) && CFI_split_filespec(file).name.starts_with('.');
}

std::string PART_get_stripped_leaf(const std::string& file) {
    const std::string leaf = PART_get_leaf(file);
    return VAULT_is_managed_name(file) ? leaf.substr(0, leaf.find('/')) : PART_strip_suffix(leaf);
}

std::string PART_add_leaf(const std::string& directory, const std::string& leaf) {
    return directory.empty() ? leaf : CFI_append_delimiter(directory) + leaf;
}

// "plate 1.5" has a point, but no extension.
static bool has_suffix(const std::string& name) {
    return CFI_remove_extension(name) != name && CFI_get_file_type(name);
}

std::string PART_add_suffix(const std::string& name) {
    return has_suffix(name) || VAULT_is_managed_name(name) ? name : name + "." + CFI_ask_full_extension(CFI_part);
}
std::string PART_strip_suffix(const std::string& name) { return has_suffix(name) ? CFI_remove_extension(name) : name; }

int PART_compare_leaf(const std::string& a, const std::string& b) {
    return PART_get_leaf(PART_add_suffix(a)).compare(PART_get_leaf(PART_add_suffix(b)));
}

bool PART_is_part_version(const std::string& a, const std::string& b) {
    return VAULT_is_managed_name(a) && VAULT_is_managed_name(b) && a != b &&
           PART_get_stripped_leaf(a) == PART_get_stripped_leaf(b);
}

std::string PART_name_for_display(int form, const std::string& file) {
    if (form == PART_full_name) return file;
    const std::string leaf = PART_get_leaf(file);
    return form == PART_leaf_name || VAULT_is_managed_name(file) ? leaf : PART_strip_suffix(leaf);
}

std::string PART_name_for_display(int form, tag_t part) {
    const std::string file = PART_ask_filename_of_part(part);
    return file.empty() ? PART_name_for_display(part) : PART_name_for_display(form, file);
}

int PART_ask_part_desc_style() { return PMAN_ask_int("QD_partDescriptionStyle"); }

int PART_map_foreign_name(const std::string& file, std::string* mapped) {
    const bool is_foreign = CFI_is_foreign_model_type(CFI_get_file_type(file));
    return PART_create_full_filename(is_foreign ? PART_add_suffix(PART_strip_suffix(file)) : file, mapped);
}

std::string PART_find_other_kind(const std::string& part_file) {
    const std::string other = PART_strip_suffix(part_file);
    const bool has_extension = CFI_remove_extension(other) != other;
    return has_extension && CFI_ask_file_exist(part_file) != 0 && CFI_ask_file_exist(other) == 0 ? other : "";
}

// ---- Open parts by name ----
// Copies of an assembly may be open side by side, each in its folder.
static bool is_near(tag_t part, tag_t asking_part) {
    const auto folder_of = [](tag_t one) {
        return CFI_split_filespec(PART_tidy_path(PART_ask_filename_of_part(one))).directory;
    };
    return std::ranges::count(PART_ask_users(part), asking_part) || folder_of(part) == folder_of(asking_part);
}

tag_t PART_choose_namesake(std::vector<tag_t> parts, tag_t asking_part) {
    if (parts.size() > 1) std::erase_if(parts, [&](tag_t part) { return !is_near(part, asking_part); });
    return parts.size() == 1 ? parts.front() : NULL_TAG;
}

std::string PART_explain_namesakes(const std::string& name, const std::string& one_file) {
    return QDS::UString::format("Several parts are called \"%s\". Say which by its file, as in %s.", name, one_file)
        .to_locale();
}

static bool is_called(tag_t part, const std::string& file) {
    const std::string own = PART_ask_filename_of_part(part);
    return PART_compare_leaf(own, file) == 0 || PART_is_part_version(own, file);
}

std::string PART_filename_of_display_name(const std::string& name) {
    if (PART_get_leaf(name) != name) return name;
    std::vector<tag_t> parts = PART_ask_parts();
    std::erase_if(parts, [&](tag_t part) { return !is_called(part, name); });
    const tag_t displayed = CONTEXT_ask_root_part();
    const tag_t part = std::ranges::count(parts, displayed) ? displayed : PART_choose_namesake(parts, displayed);
    return part ? PART_ask_filename_of_part(part) : name;
}

bool PART_is_exact_part_loaded(const std::string& file) {
    return PART_ask_part_of_filename(PART_resolve_file_spec(file));
}

tag_t PART_ask_part_of_filename_tol(const std::string& file) {
    if (const tag_t exact = PART_ask_part_of_filename(PART_resolve_file_spec(file))) return exact;
    const std::vector<tag_t> parts = PART_ask_parts();
    const auto found = std::ranges::find_if(parts, [&](tag_t part) { return is_called(part, file); });
    return found == parts.end() ? NULL_TAG : *found;
}

bool PART_is_part_loaded(const std::string& file) { return PART_ask_part_of_filename_tol(file); }
