// Libraries of features to use again. A library is a folder; each part file in it is a feature, with a picture and a
// web page of its name beside it. A library within another goes by both names: "Slots/Wide".
#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "partbase/dbc.h"

enum UDFS_error_e {
    UDFS_no_library_to_open = 670412,
    UDFS_no_such_library = 670418,
    UDFS_file_missing = 670419,
    UDFS_wrong_application = 670532
};

struct UDFS_config_s {
    std::vector<std::string> root_folders;  // QDII_FEATURE_LIBRARIES, with ";" between, or the user's own folder
    bool managed = false;                   // the libraries lie in the data management
    std::function<std::string(const std::string& file)> find_managed_file{};  // gives the path of a managed file
};
[[nodiscard]] int UDFS_lib_load_configuration();  // 0, or a code when one of the folders is missing
UDFS_config_s& UDFS_get_config();

struct UDFS_feature_s {
    std::string name;  // that of a library within this one ends in "/"
    std::string part_file{}, preview_file{},
        web_address{};  // a library has none of them, and a feature may have no page
};
std::vector<UDFS_feature_s> UDFS_ask_udfs_from_library(const std::string& library);  // by name
bool UDFS_does_library_exist(const std::string& library);
std::string UDFS_ask_path_of_library(const std::string& library);  // its folder; empty: there is no such library

int UDFS_enter_function();  // 0 when no command for such features can begin, as there is no part to work in

std::string UDFS_get_first_root_library();  // empty: none
const std::string& UDFS_get_current_library();
void UDFS_set_current_library(const std::string& library);

// Finds a file in the data management: set "file_name" and "file_type", evaluate "path_of_file", ask for "file_path".
QDS::DBC* UDFS_ask_dbc_object();  // null until the configuration has been loaded
