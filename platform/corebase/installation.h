// What is installed: the product's version, and the entries of its manifests.
#pragma once
#include <string>
#include <vector>

struct SYS_version_s {
    std::string product, channel;
    std::string release_name{};  // of the package; empty when it has none
    int release = 0, build = 0;
    std::string hot_fix{};                 // the version of a customer's; empty when this is none
    int part_file_release = 0;             // the oldest release that opens the parts which this one saves
    std::vector<std::string> copyright{};  // lines; an empty one ends a paragraph
};
SYS_version_s& SYS_ask_version();
std::string SYS_ask_build_display_name();

std::string SYS_ask_log_file();  // its path, or why there is none

// The application enters these at its start.
void SYS_add_manifest_string(const std::string& entry, const std::string& value);
std::vector<std::string> SYS_ask_manifest_strings(const std::string& entry);  // in the order of their coming
