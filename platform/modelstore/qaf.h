// Folders: named data that a part file carries along, such as "images/preview". Those of a closed file are read
// without loading the part. Those of an open part are in memory, modify nothing, and are written when it is saved.
// Functions that answer a number answer 0, or an error code.
#pragma once
#include <ctime>
#include <string>
#include <vector>

struct QAF_folder_stats_s {
    std::size_t size = 0;
    std::time_t modified = 0;  // to two seconds
};

[[nodiscard]] int QAF_meta_ask_folders(const std::string& file, std::vector<std::string>* folders);
[[nodiscard]] int QAF_meta_ask_folder_stats(const std::string& file, const std::string& folder,
                                            QAF_folder_stats_s* stats);
bool QAF_does_folder_exist(const std::string& file, const std::string& folder);
[[nodiscard]] int QAF_ask_data(const std::string& file, const std::string& folder, std::string* data);
[[nodiscard]] int QAF_write_data(const std::string& file, const std::string& folder, std::string data);
[[nodiscard]] int QAF_delete_folder(const std::string& file, const std::string& folder);
