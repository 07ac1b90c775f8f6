// The names of part files. A leaf is a name without its directory. Only managed parts have versions: their revisions.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

// From the default directory, with ".prt" where it has no extension. 0, or an error code.
[[nodiscard]] int PART_create_full_filename(const std::string& name, std::string* full);
std::string PART_resolve_file_spec(const std::string& name);  // the same; the name itself where that fails

std::string PART_get_leaf(const std::string& file);           // "bracket.prt"; of a managed part "0042/A"
std::string PART_get_stripped_leaf(const std::string& file);  // "bracket"; "0042"
bool PART_is_hidden_name(const std::string& file);            // ".bracket.prt", which no file box would show again
std::string PART_add_leaf(const std::string& directory, const std::string& leaf);
std::string PART_add_suffix(const std::string& name);  // ".prt", where it has no known extension
std::string PART_strip_suffix(const std::string& name);
int PART_compare_leaf(const std::string& a, const std::string& b);  // 0 when they are equal
bool PART_is_part_version(const std::string& a, const std::string& b);

enum PART_name_form_e {
    PART_full_name = 0,    // with its directory
    PART_leaf_name = 1,    // "bracket.prt"
    PART_simple_name = 2,  // "bracket", as all other forms
};
std::string PART_name_for_display(int form, const std::string& file);
std::string PART_name_for_display(int form, tag_t part);  // of one without a file, its own name
inline std::string PART_name_for_display_quiet(int form, const auto& part_or_file) {
    return PART_name_for_display(form, part_or_file);
}

constexpr int PART_style_with_extension = 2;
int PART_ask_part_desc_style();  // how the user wants parts named in lists

// The part file that a foreign file becomes; any other is itself. 0, or an error code.
[[nodiscard]] int PART_map_foreign_name(const std::string& file, std::string* mapped);

// "notes.txt", which is there, where that was taken for the name of a part "notes.txt.prt", which isn't. Else empty.
std::string PART_find_other_kind(const std::string& part_file);

// ---- Open parts by name ----
// Of several open parts of one name, the one that is meant from another part: the only one that this refers to, or that
// is in its folder. Where that leaves a choice, none; the user is told how to say which.
tag_t PART_choose_namesake(std::vector<tag_t> parts, tag_t asking_part);
std::string PART_explain_namesakes(const std::string& name, const std::string& one_file);

// The displayed part's file, else that of the one meant from there. The name itself where that leads to no open part.
std::string PART_filename_of_display_name(const std::string& name);
bool PART_is_exact_part_loaded(const std::string& file);
tag_t PART_ask_part_of_filename_tol(
    const std::string& file);                       // that one, else one of its name, in any version or folder
bool PART_is_part_loaded(const std::string& file);  // in that tolerant sense
