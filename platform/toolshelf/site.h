// Where a site has its say in the commands on files.
#pragma once
#include <functional>
#include <map>
#include <string>

enum UF_exit_e { UF_open_exit = 3, UF_reopen_exit = 4, UF_save_exit = 5, UF_import_exit = 6, UF_save_as_exit = 54 };
constexpr int UF_use_this_name = 2;  // a response: the command is to go on, with the name that the exit has left

// The status is 0 when the exit did nothing, and a negated error code when it failed.
using UF_exit_t = std::function<void(int code, std::string* name, int* response, int* status)>;
void ufexit(int code, std::string* name, int* response, int* status);

struct SITE_files_s {
    UF_exit_t user_exit;                     // empty: the site has none
    int save_as_box;                         // the kind of file box that the licensed package has for a piece part
    std::map<int, int> save_as_box_by_type;  // the one that is remembered for a file type
};
SITE_files_s& SITE_files();
