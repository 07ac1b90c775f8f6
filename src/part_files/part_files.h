// What the commands on part files share.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "modelstore/part_file.h"
#include "qdutilsint/part_files/bui_part_open.h"
#include "widgetry/dialogs/notice.h"

struct DLG_cb_data_s;

// ---- Errors ----
int bui_Part__ShortenError(int error);         // of the file system, to -1 … -188; others stay
bool bui_Part__IsFileError(int error);         // in either form
std::string bui_Part__DecodeError(int error);  // in either form
void bui_Part__ShowLines(MT_notice_kind kind, const std::string& title, const std::vector<std::string>& lines);
void bui_Part__TellFailures(const std::string& title, const QDS::Part::SaveFailure& outcome);  // if there are any
void bui_Part__TellOfNativePart(const char* key);  // that managed mode doesn't save it

// ---- "Options..." in the file boxes ----
struct bui_Part_open_dialog_s {
    int file_type;  // of the filter
    bool initial_structure_only, structure_only;
    int initial_load_option, load_option;
    MENU_return_code_t (*options_proc)();  // may be null
    bool has_options = true;               // for files of that type
};
int bui_Part__AskLoadOption();  // the session's, as far as it is available
int bui_Part__OpenOptions(DLG_cb_data_s* box, bui_Part_open_dialog_s* dialog);
void bui_Part__OpenFilterChanged(DLG_cb_data_s* box, bui_Part_open_dialog_s* dialog);
int bui_Part__SaveAsOptions(DLG_cb_data_s* box, int file_type);
void bui_Part__SaveAsFilterChanged(DLG_cb_data_s* box, int* file_type);
bool bui_Part__HasSaveAsOptions(int file_type);

// ---- The name for a Save As ----
enum bui_Part_name_check_e {
    bui_Part_name_exists = -4,
    bui_Part_name_empty = -5,
    bui_Part_folder_protected = -10,
    bui_Part_folder_missing = -11
};

int bui_Part__SaveAsFilter(tag_t part);  // the kind of file box
int bui_Part__SaveAsFileBox(const std::string& cue, const std::string& title, std::string* name, int filter,
                            tag_t part);
int bui_Part__CheckSaveAsName(const std::string& old_name, const std::string& new_name);  // 0, or what is wrong
// Tells what the check has found; the lines are for a name that exists.
void bui_Part__RefuseSaveAsName(int problem, const std::vector<std::string>& exists);
// Where the preferences want a motion part saved; empty when it is free.
std::string bui_Part__MotionFolder(tag_t part);
bool bui_Part__CheckMotionFolder(tag_t part, const std::string& name, const char* title_key, const char* text_key);
// The type of a foreign file, by the name or else the box's filter, whose extension the name then gets; 0 for a part.
int bui_Part__ForeignTarget(int filter, std::string* name);
int bui_Part__ConfirmReplaceFile(const char* filename, int file_type);  // MT_OK to go on

// ---- Save As ----
int bui_Part__SaveAsWorkPart();
bool bui_Part__MaySaveOlderState(tag_t part);  // asks, where another session has saved the part meanwhile
// Asks, where some of them follow a part by its new name: saved, they are lost for whoever uses the former one.
bool bui_Part__MaySaveDiverted(const std::vector<tag_t>& parts);
// Between the callbacks of a Save As, which get a pointer to the part's tag. Errors are answered in their short form.
int bui_Part__SaveAsFile(tag_t part, const std::string& name);
// Asks before it replaces a file, and tells what came of it. Nothing: the user is to be asked for another name.
std::optional<int> bui_Part__SaveAsForeign(tag_t part, const std::string& name, int file_type);

struct bui_Part_save_as_entry_s {
    enum State { to_be_saved, saved, not_renamed, version, failed };
    tag_t part;
    std::string display_name, new_name{};
    State state = to_be_saved;
    int status = 0;             // in the where-used report
    int error = 0;              // of its new name, or of saving it
    std::vector<tag_t> used{};  // the parts of the list that it refers to
    int depth = 0;              // the work part has 0
    bool asked = false;
};
using bui_Part_save_as_list = std::vector<bui_Part_save_as_entry_s>;  // each part before those that use it

// The count is that of the work part's users; -1 after problems, which it shows. The width grows to that of the names.
bui_Part_save_as_list bui_Part__CollectSaveAsParts(int* count, int* width);
enum class bui_Part_outcome { not_saved, exported, saved };  // a foreign file renames nothing
bui_Part_outcome bui_Part__SaveAsWithDependents(bui_Part_save_as_list list, int width);
void bui_Part__ListSessionWhereUsed();
