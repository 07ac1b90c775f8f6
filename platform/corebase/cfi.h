// Files. A file specification is a path with "\" and "/" in any mixture: on a drive ("C:\pal\x.pax"), from the root, or
// from the default directory. Functions that answer a number answer 0 for success, else a code for ERROR_decode.
#pragma once
#include <filesystem>
#include <fstream>
#include <string>
#include <string_view>

// A code is 1020000 and the system's error number.
enum CFI_error_e { CFI_not_found = 1020002, CFI_no_access = 1020013, CFI_bad_name = 1020022 };

void CFI_map_drive(char letter, const std::string& directory);
std::filesystem::path CFI_ask_path(std::string spec);  // for the standard library; empty on a drive that is not there

// ---- Names ----
struct CFI_filespec_s {
    std::string directory, name;
};
CFI_filespec_s CFI_split_filespec(const std::string& spec);
// Adds the extension of the type where it is missing. A full name stays as it is. Empty when the name is not allowed.
std::string CFI_merge_filespec(const std::string& directory, const std::string& name, int type = 0);
std::string CFI_merge_wildcard(const std::string& directory, const std::string& pattern, int type);  // "parts/*.prt"
std::string CFI_append_delimiter(std::string directory = "");  // the one that the rest of the path uses
std::string CFI_remove_extension(const std::string& spec);
std::string CFI_make_filename(std::string text);  // from any text, without an extension
std::string CFI_create_unique_filename();         // without a directory
std::string CFI_ask_temporary_directory();        // empty when there is none

// New files get no names that other systems cannot hold, except while one of these switches it off.
class CFI_character_checking {
public:
    explicit CFI_character_checking(bool on);
    ~CFI_character_checking();
    CFI_character_checking(const CFI_character_checking&) = delete;

private:
    const bool m_before;
};

// ---- Types ----
enum {
    CFI_part = 2,
    CFI_step_203 = 33,
    CFI_bitmap = 36,
    CFI_iges = 37,
    CFI_dxf = 41,
    CFI_gif = 53,
    CFI_expressions = 100,
    CFI_lightweight_part = 133,
    CFI_png = 144,
    CFI_tiff = 147,
    CFI_dwg = 151,
    CFI_catia_v4_model = 152,
    CFI_catia_v4_export = 153,
    CFI_palette = 157,
    CFI_jpeg = 162,
    CFI_bookmark = 163,  // says how an assembly is to be loaded
    CFI_completion_dump = 181,
    CFI_simulation_part = 190,
    CFI_role = 194,
    CFI_catia_v5_part = 196,
    CFI_catia_v5_product = 197,
    CFI_fem_part = 199,
    CFI_dialog_definition = 224,
    CFI_assembly_fem_part = 232,
    CFI_step_214 = 245,
    CFI_iges_long = 246,  // the same under its longer extension
    CFI_ribbon_tab = 274,
    CFI_ribbon_group = 275,
    CFI_ribbon_gallery = 276,
    CFI_ferrox_part = 300,
    CFI_obj = 306,
    CFI_acis_text = 332,
    CFI_acis_binary = 333,
    CFI_step_242 = 339,
    CFI_step_242_xml = 340,
    CFI_step_242_packed = 341,
    CFI_tessivo_model = 352,
    CFI_tessivo_assembly = 353
};
int CFI_get_file_type(const std::string& spec);  // a part without an extension, 0 with an unknown one
const char* CFI_ask_full_extension(int type);    // without the point
std::string CFI_ask_descriptive_name(int type);  // "Part File"; empty for a number that is no type
int CFI_get_num_file_types();                    // the numbers of all types lie below it
bool CFI_is_foreign_model_type(int type);        // of another system's models, or one for exchanging them
// The wanted one where the name leaves the choice: it has no extension, or one of STEP, which fits any protocol.
int CFI_choose_file_type(const std::string& spec, int wanted);

// ---- Files and directories ----
int CFI_ask_file_exist(const std::string& spec);
int CFI_ask_directory_exist(const std::string& spec);
bool CFI_is_access_permitted(const std::string& spec, int mode);  // 2 to write, 4 to read
bool CFI_is_protected(const std::string& spec);  // against writing; even for the superuser, if nobody may write it
int CFI_delete_file(const std::string& spec);
int CFI_copy_file(const std::string& from, const std::string& to);  // neither of these two replaces a file
int CFI_rename_file(const std::string& from, const std::string& to);
int CFI_create_directory(const std::string& spec);  // with those above it; it may be there already
int CFI_delete_directory(const std::string& spec);  // with all that is in it
std::string CFI_get_default_directory();
int CFI_set_default_directory(const std::string& spec);

// ---- Contents ----
// While one of these lives, every other session waits that wants to compare and replace this file. It ends with its
// session, however that ends. Where a folder takes no new files, nobody waits.
class CFI_turn {
public:
    explicit CFI_turn(const std::string& spec);
    ~CFI_turn();
    CFI_turn(const CFI_turn&) = delete;

private:
    std::filesystem::path m_name;  // empty: this session has it already
    int m_lock = -1;
};
// For new files whose names the program chooses: from the choice until they are there.
CFI_turn CFI_take_turn_at_naming(const std::string& folder);
int CFI_read_file(const std::string& spec, std::string* text);
// A crash at any moment leaves the old file or the new one. It keeps its group, its rights and its other names.
int CFI_replace_file(const std::string& spec, std::string_view text);
int CFI_finish_file(const std::string& spec);  // to be called before reading in another way than by CFI_read_file
std::ifstream CFI_open_file(const std::string& spec);       // to read it line by line
bool CFI_read_line(std::istream& file, std::string* line);  // without its end; false after the last one
