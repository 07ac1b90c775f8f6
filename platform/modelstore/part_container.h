// What opening, saving and the folders share. A part file is a ZIP archive of "objects", "shapes" and "folders/…".
#pragma once
#include "corebase/zip.h"
#include "modelstore/part_file.h"

constexpr char PART_objects_entry[] = "objects", PART_shapes_entry[] = "shapes", PART_id_entry[] = "identity",
               PART_source_entry[] = "source", PART_ages_entry[] = "ages";
constexpr std::string_view PART_folder_prefix = "folders/";

// Versions that this session has read or written one after the other are of one line. A version of another session
// begins a new one.
struct PART_file_version_s {
    ZIP_checksums_t contents;  // none: there is no file
    int line = 0;
};

struct PART_file_state_s {  // of an open part
    ZIP_entries_t folders;  // by the names of their entries
    bool is_new = true, partly_loaded = false;
    bool only_to_copy = false;       // as in the load options
    PART_file_version_s version{};   // that the part was read from or written to last
    PART_file_version_s found{};     // in the file, when it was last asked whether another session has changed it
    bool may_come_back = false;      // the user knows that his file is gone, and wants it there again
    std::string stamp{};             // of the file, when it was last looked at for a newer version
    std::string translated_from{};   // the key of the foreign file that it was made from
    std::string translated_stamp{};  // of that file as it was then
    std::string source{};            // the same for later sessions; see part_source.h
    int last_number = 0;             // of the members that its file has
    std::set<tag_t> lacking{};       // in its file; see PART_note_lacking
    std::string misreference{};      // why saving last answered PART_foreign_reference, where that is known
    int translation_warning = 0;     // what the user should know of that, as an error code
    bool has_followed = false;       // see PART_take_followed
    // When the file was saved, in microseconds, and when those had been that it was saved with, by the numbers of their
    // stubs: so an older copy of one is noticed.
    std::int64_t saved_at = 0;
    std::map<int, std::int64_t> used_saved_at{};
};
PART_file_state_s& PART_file_state(tag_t part);
bool PART_is_behind_file(tag_t part);  // another session has saved it, and this one has changed nothing
// For the log, of a part that comes or goes: when undo or redo revives it, its file may hold something else by now.
std::function<void()> PART_compare_when_back(tag_t part, bool comes);

void PART_follow_context();  // and undo, once there are parts

// On disk or in the database. These raise their errors.
ZIP_reader PART_open_container(const std::string& file);
ZIP_reader PART_open_container_for_copy(const std::string& file);  // doesn't count as read when it is saved
PART_file_version_s PART_write_container(const std::string& file, const ZIP_entries_t& entries,
                                         const struct VAULT_description_s* description = nullptr);
PART_file_version_s PART_note_version(const std::string& file, ZIP_checksums_t contents);  // that was found in it
std::uint64_t PART_read_id(ZIP_reader& container);
std::uint64_t PART_read_id(const std::string& file);  // 0 where none can be read
const PART_translator_s& PART_ask_translator(const std::string& file);

// 0, or the code of what the work raises, whose text goes to the session log. `unknown` gets it too where it says what
// this version doesn't know.
int PART_try(const std::string& file, const std::function<void()>& work, std::string* unknown = nullptr);
