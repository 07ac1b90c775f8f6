// Choosing, checking and listing the files of a translation.
#include <algorithm>

#include "corebase/batch.h"
#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/sm.h"
#include "modelstore/part.h"
#include "modelstore/part_names.h"
#include "src/translators/translators.h"
#include "toolshelf/listwin.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/dialogs/mt_filebox.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/dialogs/replace_file.h"

using namespace QDS;
using namespace QDS::Trans;

std::string Trans::variable(const char* name) {
    const char* value = ENV_translate_variable(name);
    return value ? value : "";
}
bool Trans::is_managed() { return VAULT_service().active; }
std::string Trans::leaf_of(const std::string& path) { return path.empty() ? "" : PART_get_leaf(path); }
std::string Trans::in_start_directory(const std::string& file) {
    const bool bare = !file.empty() && CFI_split_filespec(file).directory.empty();
    return is_managed() && bare ? QDMGR_startup_directory() + "\\" + file : file;
}
void Trans::show_error(const char* title, const Lines& lines) { MT_notice(MT_error_notice, nat110(title), lines); }

bool TransGetLeaf(char* path, char** leaf) {
    char* const former = *leaf;
    *leaf = path && *path ? SM_string_copy(leaf_of(path).c_str()) : nullptr;
    SM_free(former);
    return *leaf;
}

// ---- Checking a name ----
namespace {
struct FileWords {
    int type;
    std::string title, noun;
};
}  // namespace

static FileWords words_for(int type) {
    static const FileWords known[] = {{CFI_part, "Part File", "part file"},
                                      {CFI_step_203, "STEP File", "STEP file"},
                                      {CFI_iges, "IGES File", "IGES file"},
                                      {CFI_dxf, "DXF/DWG File", "DXF/DWG file"},
                                      {settings_type, "Defaults File", "defaults file"}};
    const auto found = std::ranges::find(known, type, &FileWords::type);
    return found == std::end(known) ? FileWords{0, "File", "file"} : *found;
}

static bool refuse(const std::string& title, const Lines& lines) {
    show_error(title.c_str(), lines);
    return false;
}

static bool accept_existing(const std::string& path, const FileWords& words, int mode) {
    if (mode == must_exist) return true;
    const std::string title = "Existing " + words.title,
                      exists = "The " + (words.type ? words.noun : "file name") + " specified already exists.";
    if (mode == must_be_new) return refuse(title, {exists, "Specify a different name."});
    if (CFI_is_protected(path))
        return refuse(words.title + " Protection", {"No write permission for the specified " + words.noun + ".",
                                                    "Specify a different file or change the file protection."});
    return !MT_refuse_open_part(words.title, path) &&
           MT_confirm_replacing(title, {exists, "Do you want to replace it?"}, path);
}

static bool accept_missing(const std::string& path, int mode) {
    if (mode == must_exist)
        return refuse("Part File Not Found",
                      {"The part file specified could not be found:", "    " + path, "",
                       "Possible causes are:", "1. Typographical error", "2. Mixed upper/lower case characters",
                       "3. The name is too long", "", "Enter a different name."});
    if (VAULT_is_managed_name(path)) return true;
    const std::string given = CFI_split_filespec(path).directory,
                      directory = given.empty() ? CFI_get_default_directory() : given;
    if (CFI_ask_directory_exist(directory))
        return refuse("Directory Not Found", {"The specified directory does not exist:", "    " + directory,
                                              "Specify a different directory."});
    return !CFI_is_protected(directory) ||
           refuse("Directory Protection", {"No write permission for the specified directory.",
                                           "Specify a different directory or change\nthe directory protection."});
}

// A log may have any extension.
static bool is_text(int type) { return type == log_type || type == settings_type; }

// "plate1.5" has a point, but no extension.
static std::string with_extension(const std::string& path, int type) {
    const std::string extension = !is_text(type) ? CFI_ask_full_extension(type) : type == log_type ? "log" : "def";
    const bool has_one = CFI_remove_extension(path) != path && (is_text(type) || CFI_get_file_type(path));
    return extension.empty() || has_one ? path : path + "." + extension;
}

// Some formats have two.
static int first_type_like(int type) {
    constexpr std::pair<int, int> others[] = {
        {CFI_step_214, CFI_step_203}, {CFI_iges_long, CFI_iges}, {CFI_dwg, CFI_dxf}};
    for (const auto& [other, first] : others)
        if (type == other) return first;
    return type;
}

// The translators tell by a part's extension whether to read or write it. A foreign file is read whatever its name.
static bool fits(const std::string& name, int type, int mode) {
    const bool is_free = is_text(type) || !*CFI_ask_full_extension(type) || (mode == must_exist && type != CFI_part);
    return is_free || first_type_like(CFI_get_file_type(name)) == first_type_like(type);
}

int TransCheckFileName(std::string* path, int type, int mode) {
    const FileWords words = words_for(type);
    if (type == CFI_part && VAULT_is_managed_name(*path))
        return QDMGR_check_file_existence(*path) == QDMGR_exists ? accept_existing(*path, words, mode)
                                                                 : accept_missing(*path, mode);
    const bool reads = mode == must_exist;
    if (reads) CFI_wait_for_promised(in_start_directory(*path));
    const bool as_typed = (reads || is_text(type)) && !CFI_ask_file_exist(*path);
    const std::string name = as_typed ? *path : with_extension(*path, type);
    std::error_code error;
    const bool exists = std::filesystem::exists(CFI_ask_path(name), error);
    if (error == std::errc::filename_too_long)
        return refuse("File Specification",
                      {"Filename cannot have more than 30 characters.", "Specify a different name."});
    if (error || (exists && CFI_ask_file_exist(name)))
        return refuse(words.type ? words.title : "File Specification",
                      {"Could not verify the existence of the " + std::string(type == settings_type ? "the " : "") +
                           "specified " + words.noun + ".",
                       "Specify a different name."});
    if ((exists || !reads) && !fits(name, type, mode))
        return refuse(words.title,
                      {"The name has the extension of another kind of file.", "Specify a different name."});
    if (!reads && CFI_is_promised(in_start_directory(name)))
        return refuse(words.title, {"A translation that still runs is going to write the file.",
                                    "Specify a different name, or wait until it has ended."});
    if (!(exists ? accept_existing(name, words, mode)
                 : accept_missing(name, mode) && !MT_refuse_open_part(words.title, name)))
        return 0;
    *path = name;
    return 1;
}

// ---- Listing ----
static std::optional<Lines> read_lines(const std::string& path) {
    std::ifstream file = CFI_open_file(path);
    if (!file) return std::nullopt;
    Lines lines;
    for (std::string line; CFI_read_line(file, &line);) lines.push_back(line);
    return lines;
}

static void list(const Lines& lines) {
    const BASE_LISTWIN_device device;
    LISTWIN_clear();
    for (const std::string& line : lines) listUIaddLine(line);
}

int TransShowFile(const std::string& title, const std::string& path, bool as_message) {
    const Lines lines = read_lines(path).value_or(
        Lines{"Failed to open file. This could be caused by:", "1. File does not exist.",
              "2. You do not have read privilege to the file.", "3. There was a read error on open."});
    if (as_message)
        MT_notice_list(MT_information_notice, title, lines);
    else
        list(lines);
    return MT_OK;
}

constexpr struct Log {
    int kind;
    bool exporting;
    const char *banner, *what;
} logs[] = {{TRANS_iges, false, "IGES to Orvane", "an IGES import"},
            {TRANS_iges, true, "Orvane to IGES", "an IGES export"},
            {TRANS_step_203, false, "STEP to Orvane", "a STEP AP203 import"},
            {TRANS_step_203, true, "Orvane to STEP", "a STEP export"},
            {TRANS_step_214, false, "STEP to Orvane", "a STEP AP214 import"},
            {TRANS_step_214, true, "Orvane to STEP", "a STEP export"},
            {TRANS_dxf, false, "DXF to Orvane", "a DXF import"},
            {TRANS_dxf, true, "Orvane to DXF", "a DXF export"},
            {TRANS_c4x, false, "C4X to Orvane", "a C4X import"},
            {TRANS_c4x, true, "Orvane to C4X", "a C4X export"},
            {TRANS_2d, true, "Orvane to 2D", "a 2D Exchange"},
            {TRANS_heal, true, "Orvane Heal Geometry", "a Heal Geometry"}};

// Null for a kind whose logs may begin anyhow.
static const Log* find_log(int kind, bool exporting) {
    const auto found =
        std::ranges::find_if(logs, [=](const Log& log) { return log.kind == kind && log.exporting == exporting; });
    return found == std::end(logs) ? nullptr : found;
}

void TransReviewLog(const std::string& path, int kind, bool exporting) {
    auto lines = read_lines(path);
    if (!lines)
        return list({"Failed to open log file.  Could be caused by:", "1. File does not exist.",
                     "2. You do not have read privilege to the file.", "3. There was a read failure on open."});
    const Log* log = find_log(kind, exporting);
    if (log && (lines->empty() || !lines->front().starts_with(log->banner)))
        return list({format("The file specified is not %s log file.", log->what)});
    lines->insert(lines->end(), {"", "                            ***** End of Log *****", ""});
    list(*lines);
}

// ---- Items of both dialogs ----
std::string Trans::settings_label(const std::string& chosen) {
    return format(chosen.empty() ? "Standard settings in use" : "Settings File: %s", leaf_of(chosen));
}
bool Trans::takes_settings(const std::string& standard) { return !standard.empty() && !CFI_ask_file_exist(standard); }
std::string Trans::log_label(const std::string& log) {
    return format(log.empty() ? "No log file specified" : "Log File: %s", leaf_of(log));
}

bool Trans::choose_file(int box, const char* cue, const char* title, int type, Check check, std::string* file) {
    for (std::string name = *file; BUI_create_filebox(box, cue, title, &name) == MT_OK;)
        if (TransCheckFileName(&name, type, check)) {
            *file = name;
            return true;
        }
    return false;
}
bool Trans::choose_settings(int box, std::string* file) {
    return choose_file(box, "Choose settings file", "Settings File", settings_type, must_exist, file);
}
void Trans::choose_log(std::string* file) {
    choose_file(BUI_log_box, "Specify log file", "Log File", log_type, may_replace, file);
}
static std::string rename_while(std::string file, const std::function<bool(const std::string& file)>& is_taken) {
    for (const char* suffix = "_a"; is_taken(in_start_directory(file)); suffix = "a")
        file.insert(CFI_remove_extension(file).size(), suffix);
    return file;
}
std::string Trans::unpromised(const std::string& file) { return rename_while(file, CFI_is_promised); }

std::string Trans::propose_log(const std::string& file, int kind, bool exporting) {
    const Log* own = find_log(kind, exporting);
    return rename_while(file, [own](const std::string& name) {
        std::string first;
        std::ifstream text = CFI_open_file(name);
        const bool is_former = own && CFI_read_line(text, &first) && first.starts_with(own->banner);
        return CFI_is_promised(name) || (text.is_open() && !is_former);
    });
}
bool Trans::accepts_log(const Files& files) {
    const std::string file = in_start_directory(files.log);
    if (file.empty()) return true;
    for (const std::string& other : {files.input, files.output})
        if (!other.empty() && PART_ask_file_key(in_start_directory(other)) == PART_ask_file_key(file))
            return refuse("Log File", {"The log needs a file of its own.", "Specify a different name."});
    if (CFI_ask_file_exist(file)) return accept_missing(file, may_replace);
    return !CFI_is_protected(file) ||
           refuse("Log File Protection", {"No write permission for the specified log file.",
                                          "Specify a different file or change the file protection."});
}
void Trans::review_log(std::string file, int kind, bool exporting) {
    if (BUI_create_filebox(BUI_log_box, "Choose log file for review", "Log File", &file) != MT_OK) return;
    CFI_wait_for_promised(in_start_directory(file));
    TransReviewLog(file, kind, exporting);
}
