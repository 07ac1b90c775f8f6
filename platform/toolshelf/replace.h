// In managed mode these ask for a part of the database, before a file box would ask for a file.
#pragma once
#include <string>
#include <vector>

#include "widgetry/dialogs/mt.h"

enum REPLACE_return_code_t {
    REPLACE_cancelled = 1,
    REPLACE_go_on = 2,  // with the file box, starting from the name; always so outside managed mode
    REPLACE_done = 3    // the name is the one chosen
};

// A part that is in the database. With a list, the choice is appended to that.
REPLACE_return_code_t REPLACE_select_part_file_dialog(const std::string& title, const std::string& label,
                                                      std::string* name, std::vector<std::string>* names = nullptr);
REPLACE_return_code_t REPLACE_open_as_dialog(const std::string& title, const std::string& label, std::string* name);
REPLACE_return_code_t REPLACE_open_part_file_dialog(const std::string& title, std::string* name, bool* structure_only,
                                                    const MT_items& more = {});  // the caller's rows
REPLACE_return_code_t REPLACE_import_part_file_dialog(const std::string& title, std::string* name);
REPLACE_return_code_t REPLACE_import_udf_file_dialog(const std::string& title, std::string* name);

// A part that is not there yet. These only ask: the caller saves. Units are 1 for millimetres, 2 for inches.
REPLACE_return_code_t REPLACE_saveas_part_file_dialog(const std::string& title, std::string* name);
REPLACE_return_code_t REPLACE_create_comp_dialog(const std::string& title, const std::string& label, std::string* name,
                                                 int* units);
