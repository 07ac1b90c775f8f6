/*
 * Turns the names of feature libraries into folders under a few configured roots, and lists what
 * lies in them. The roots sit in one shared configuration that loading fills; while there are
 * none, no name resolves and listings come back empty. A name begins with the last part of a
 * root's path, and both the existence check and the listing go through the same lookup from name
 * to folder. The current library is merely remembered, without a check that it exists.
 */
#include "shapeops/udfs.h"

#include <algorithm>
#include <sstream>

#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "corebase/env.h"
#include "corebase/error_texts.h"
#include "corebase/sys.h"
#include "modelstore/context.h"

static const ERROR_texts texts{{UDFS_no_library_to_open, "The entry names neither a feature nor a library."},
                               {UDFS_no_such_library, "The feature library was not found."},
                               {UDFS_file_missing, "The feature's part file or its picture is missing."},
                               {UDFS_wrong_application, "Features can be inserted only in the modeling applications."}};

// ---- Libraries ----
static std::string leaf_of(std::string path) {
    while (path.ends_with('/') || path.ends_with('\\')) path.pop_back();
    return CFI_split_filespec(path).name;
}

UDFS_config_s& UDFS_get_config() {
    static auto& config = *new UDFS_config_s;
    return config;
}

int UDFS_lib_load_configuration() {
    std::vector<std::string> folders;
    if (const char* given = ENV_translate_variable("QDII_FEATURE_LIBRARIES")) {
        std::istringstream list(given);
        for (std::string folder; std::getline(list, folder, ';');)
            if (!folder.empty()) folders.push_back(folder);
    } else {
        folders.push_back(QDS::System::GetOrvaneApplicationSubfolder("features"));
    }
    // The directory check gives 0 for a folder that exists, so this stops at the first one
    // missing. The roots are replaced only afterwards, and a failed load leaves the earlier ones
    // in force.
    if (std::ranges::any_of(folders, CFI_ask_directory_exist)) return UDFS_no_such_library;
    UDFS_get_config().root_folders = folders;
    return 0;
}

std::string UDFS_ask_path_of_library(const std::string& library) {
    // With a root "C:/parts/Slots", the name "Slots/Wide" gives "Slots", which must match the end
    // of the root, and "/Wide", which is put after it. Where two roots end alike, the first that
    // has the folder wins.
    const std::string root = library.substr(0, library.find('/'));
    if (library.find("..") != library.npos) return "";  // an entry from elsewhere leads nowhere else
    for (const std::string& folder : UDFS_get_config().root_folders) {
        const std::string path = folder + library.substr(root.size());
        if (leaf_of(folder) == root && CFI_ask_directory_exist(path) == 0) return path;
    }
    return "";
}
bool UDFS_does_library_exist(const std::string& library) { return !UDFS_ask_path_of_library(library).empty(); }

std::string UDFS_get_first_root_library() {
    const auto& folders = UDFS_get_config().root_folders;
    return folders.empty() ? "" : leaf_of(folders[0]);
}

static std::string current;
const std::string& UDFS_get_current_library() { return current; }
void UDFS_set_current_library(const std::string& library) { current = library; }

// ---- Features ----
// A part carries pictures of its own, which serve where there is none beside it.
static std::string find_picture(const std::string& part_file) {
    // The order is the preference: a PNG wins over a JPEG of the same name.
    for (const int type : {CFI_png, CFI_jpeg, CFI_bitmap, CFI_gif, CFI_tiff}) {
        const std::string file = CFI_merge_filespec("", CFI_remove_extension(part_file), type);
        if (CFI_ask_file_exist(file) == 0) return file;
    }
    return part_file;
}

std::vector<UDFS_feature_s> UDFS_ask_udfs_from_library(const std::string& library) {
    std::vector<UDFS_feature_s> features;
    std::vector<std::string> names;
    const std::string folder = UDFS_ask_path_of_library(library);
    if (folder.empty()) return features;
    CFI_list_directories(folder, &names);
    // Libraries within come first and under their whole name, as "Slots/Wide/", while a feature
    // below has just its own.
    for (const std::string& name : names) features.push_back({library + "/" + CFI_split_filespec(name).name + "/"});
    CFI_list_files(CFI_merge_wildcard(folder, "*", CFI_part), &names);
    for (const std::string& file : names) {
        const std::string page = CFI_remove_extension(file) + ".html";
        features.push_back({CFI_remove_extension(CFI_split_filespec(file).name), file, find_picture(file),
                            CFI_ask_file_exist(page) == 0 ? page : ""});
    }
    return features;
}

int UDFS_enter_function() { return CONTEXT_ask_work_part() != NULL_TAG; }

// ---- The data management ----
namespace {
struct ManagedFiles final : QDS::DBC {
    void Evaluate(const std::string& name) override {
        const auto& find = UDFS_get_config().find_managed_file;
        // Without a finder the path is set to empty, so the answer to an earlier request doesn't
        // stay.
        if (name == "path_of_file")
            SetValue("file_path", find ? find(AskValue("file_name") + AskValue("file_type")) : "");
    }
};
}  // namespace
QDS::DBC* UDFS_ask_dbc_object() {
    static auto& object = *new ManagedFiles;
    return UDFS_get_config().root_folders.empty() ? nullptr : &object;
}
