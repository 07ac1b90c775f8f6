// Buttons may name their callbacks. Libraries enter those that they export.
#pragma once
#include <string>

struct MB_callback_info_t;
using MB_callback_t = void (*)(int button, void* data, MB_callback_info_t* info);

struct MB_exported_callback {
    MB_exported_callback(const char* name, MB_callback_t callback);
};
MB_callback_t MB_find_callback(const std::string& name);  // null: no library has it
