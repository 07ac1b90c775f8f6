// Writes the database of a part library.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "partbase/dbc.h"

namespace QDS {

struct DBC_new_attribute_s {
    std::string name, label;
    char type = 's';         // 'i' integer, 'd' real, 's' text
    bool is_length = false;  // its values are in millimetres
    std::vector<DBC_option_s> options{};
};
struct DBC_new_record_s {
    std::string key, file;            // which part it is, and its file in the library's folder
    std::vector<std::string> values;  // of the attributes, in their order
};
struct DBC_new_class_s {
    std::string name, label, parent{};  // the name of a class before it; empty: at the top
    std::vector<DBC_new_attribute_s> attributes{};
    std::vector<DBC_new_record_s> records{};  // without attributes, it only groups others
    std::string pictures{};                   // "qry=<file>;rset=<file>;": legends of the search and of its results
};
// In place of the one that the folder has. The presets are those of the template's attributes.
void DBC_write_library(const std::filesystem::path& folder, const std::vector<DBC_new_class_s>& classes,
                       const std::vector<std::string>& presets = {});

}  // namespace QDS
