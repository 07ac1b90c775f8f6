// The reuse library: the folders where the session finds templates, and what the files there say of themselves. Such
// files may come from anyone.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

// ---- Folders ----
void KRU_open_library(const std::string& folder);  // in place of the one before
std::string KRU_ask_library();                     // empty: there is none
std::vector<std::string> KRU_ask_templates();      // the files in it and in the folders below, by name
std::vector<std::string> KRUNAV_ask_lib_path(const std::string& entry);  // the folders that a template may be from
std::string KRU_ask_relative_path_to_lib(const std::string& file, const std::string& folder);

// ---- Templates. Another application makes them; this is kept in their files, and read without opening them. ----
struct KRU_template_s {
    bool family_member = false;
    bool clones = false;          // a copy is placed, not the template itself
    std::string reference_set{};  // of its component
};
[[nodiscard]] int KRU_TE_set_part_attributes(const std::string& file, const KRU_template_s& attributes);
KRU_template_s KRU_TE_get_part_attributes(const std::string& file);
bool KRU_TE_is_template_file(const std::string& file);         // on disk or in the database
bool KRU_TE_is_template_file_native(const std::string& file);  // on disk
bool PART_has_reuse_template(tag_t part);

// Notes with a component where its part came from.
void KRU_ATTR_assign_library_info_for_part(tag_t component, const std::string& file, const std::string& entry);
inline constexpr char KRU_library_file[] = "LIBRARY_FILE", KRU_library_entry[] = "LIBRARY_ENTRY";  // user attributes
