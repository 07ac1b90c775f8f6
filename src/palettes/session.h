// The folders that palettes work in. Each is looked for once.
#pragma once
#include <string>

const std::string& PAL__working_folder();          // of new palettes; empty: none
const std::string& PAL__clipboard_cache_folder();  // of the files of copied entries
