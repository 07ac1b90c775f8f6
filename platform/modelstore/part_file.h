// Opening and saving parts. Functions that answer a number answer 0, or a code for ERROR_decode (part_errors.h); the
// session log has the details. Opening and closing are changes like any other, which undo takes back; saving is not.
#pragma once
#include <functional>
#include <optional>
#include <set>

#include "modelstore/part.h"
#include "modelstore/part_errors.h"
#include "modelstore/part_names.h"

// ---- Opening ----
struct KQ_PART_load_status_s {
    struct Entry {
        std::string file;
        int code;
        // For PART_is_another, the file of the part that was found in its place. For PART_too_new, what the file holds
        // that this version doesn't know, as "class Acme::Clip".
        std::string other{};
    };
    bool failed = false;         // the part itself could not be opened; else the entries are warnings
    std::vector<Entry> entries;  // the files with which there was trouble
};

enum PART_search_e {
    PART_from_load_directory = 0,  // where they lie beside the assembly, which may have moved with them
    PART_from_search_directories = 1,
    PART_as_saved = 2
};
struct PART_load_options_s {  // for the components of an assembly
    PART_search_e search = PART_from_load_directory;
    std::vector<std::string> directories;
    std::string library{};   // a folder that is searched last, however one searches; empty: there is none
    bool components = true;  // false: the structure only
    bool partially = false;
    bool only_to_copy = false;  // the assembly is closed again, and sets no sizes in its components meanwhile
    // Only reported; loading knows nothing of these. defaultset/load_texts.h has the words for the numbers.
    std::vector<std::string> searched_below{};  // those directories whose subdirectories count, too
    bool latest = false;
    int substitution = 0, on_failure = 0, managed_search = 0;
};
PART_load_options_s& ASSY_ask_load_options();
// Places where that file would lie in the folders that the user has named for searching; the library comes last.
std::vector<std::string> PART_ask_places_to_search(const std::string& other);

// For a program that the session starts, in this variable: so it finds the components where the session does.
constexpr char PART_search_variable[] = "QDII_SEARCH_FOLDERS";
std::string PART_write_search();
void PART_read_search(const std::string& text);

// Each opens a part with its components. A file that cannot be read leaves the session as it was; a component that
// cannot is a warning, and stays unloaded. A foreign file becomes a new part beside it, which is not saved yet.
// The part and the status may be null.
[[nodiscard]] int PART_load(const std::string& file, tag_t* part, KQ_PART_load_status_s* status);  // it may be open
[[nodiscard]] int BASE_open_part_quietly(const std::string& file, tag_t* part, KQ_PART_load_status_s* status);
[[nodiscard]] int BASE_open_part(const std::string& file, tag_t* part, KQ_PART_load_status_s* status);  // and displays

// A partly loaded part is all there, but catches up with other parts only when it is loaded fully or made the work
// part.
enum PART_load_state_e { PART_not_loaded = 0, PART_fully_loaded = 1, PART_partly_loaded = 2 };
PART_load_state_e PART_ask_load_status(tag_t part);
PART_load_state_e PART_ask_load_status(const std::string& file);
inline bool PART_is_part_fully_loaded(tag_t part) { return PART_ask_load_status(part) == PART_fully_loaded; }
inline bool PART_is_partially_loaded(tag_t part) { return PART_ask_load_status(part) == PART_partly_loaded; }
// The open part of a file; of a foreign one, what was made from it. A part that only has its name is another.
tag_t PART_ask_part_opened_from(const std::string& file);
void PART_ensure_parts_fully_loaded(const std::vector<tag_t>& parts);

// ---- Saving ----
namespace QDS::Part {
struct SaveFailure {  // what came of saving several parts
    std::vector<tag_t> saved;
    std::vector<std::pair<tag_t, int>> failed;  // with the code

    std::optional<std::set<tag_t>> left_out{};  // the caller's, for PART_save_modified
};
}  // namespace QDS::Part

// A failure at any moment leaves the old file or the new one. A new part doesn't replace a file that is there.
[[nodiscard]] int PART_save(tag_t part);
bool PART_needs_saving(tag_t part);  // it is modified, or its file is not there yet or lacks what came from others
// All that are open, but for what was only looked at: foreign files, and untouched parts that have no file.
std::vector<tag_t> PART_ask_parts_to_save();
// What the file lacks, though nobody has modified the part: how a view was turned, without an object what its foreign
// file held last, or, with the part itself as the object, what came from other parts. Saving writes that where it can,
// and nobody is asked about it. The first two are no reason for others to get a new version, unless the user saves this
// very part.
void PART_note_lacking(tag_t part, tag_t object, bool is_lacking);
bool PART_is_lacking(tag_t part, tag_t object);
// Those of them that need it. `left_out` are the parts that the user knows can't be saved: what refers to
// something that only they have isn't saved either, and nothing is if there are others. Without it, all are saved that
// can be.
QDS::Part::SaveFailure PART_save_modified(const std::vector<tag_t>& parts,
                                          const std::optional<std::set<tag_t>>& left_out = {});
// The part has the new file from now on, and the open parts that refer to it are modified. A foreign file is only
// written, and may be replaced.
[[nodiscard]] int PART_save_as(tag_t part, const std::string& file);

// Another session has written the part's file since this one read or wrote it. Saving then answers PART_out_of_step,
// unless the user agrees to replace what lies there now; so it does where the file is gone, unless he wants it again.
bool PART_is_file_changed(tag_t part);
bool PART_is_overtaken(tag_t part);  // the same, for whoever won't save: a vault counts what is read as known
void PART_agree_to_replace_file(tag_t part);

// For a Save As of several parts, which may fail half-way: what it answers gives the open parts back the files that
// they have now, and leaves them as saved or modified as they are.
[[nodiscard]] std::function<void()> PART_remember_files();

std::vector<std::string> PART_ask_files_in_use(tag_t part);  // of its components and of the sources of its links
bool PART_file_exists_already(const std::string& file);      // on disk or in the database
bool PART_ask_read_only(tag_t part);
bool PART_is_new(tag_t part);  // it was never saved, nor opened from a part file

// The one that was displayed last; none while a part is displayed, or when no other ever was.
tag_t PART_get_next_part_to_activate_after_close();

// ---- Foreign files ----
struct PART_translator_s {  // either may be missing; both raise their errors
    std::function<void(tag_t part, const std::string& file)> read, write;
};
void PART_register_translator(int file_type, PART_translator_s translator);
bool PART_is_foreign_file_type(const std::string& file);  // whether or not there is a translator

// ---- Recent files. The front end would list them; this one has no such list. ----
inline void PART_add_to_ruf_list(tag_t) {}
inline void PART_update_ruf_list(tag_t) {}

// ---- Events. Functions are called with a pointer to the part's tag. ----
// Before it is written, in time for its folders (qaf.h). At a Save As it has its new name by then.
int PART_start_save_reason();
int PART_start_save_as_reason();
int PART_pre_save_as_reason();  // these two are raised by the user's Save As, whether it succeeds or not
int PART_post_save_as_reason();
int PART_open_complete_reason();                                                        // once for an assembly
CALLBACK_registered_fn_s* PART_add_open_part_cb(CALLBACK_fn_t function, void* client);  // for its components, too
CALLBACK_registered_fn_s* PART_add_save_part_cb(CALLBACK_fn_t function, void* client);
CALLBACK_registered_fn_s* PART_add_save_as_part_cb(CALLBACK_fn_t function, void* client);
