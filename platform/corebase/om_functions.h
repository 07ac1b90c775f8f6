// Functions that go by a name, for tables and files that can only tell names.
#pragma once
#include <string>

using OM_function_t = void* (*)(void* argument);
void OM_declare_function(const std::string& name, OM_function_t function);  // in place of the one that had the name
OM_function_t OM_lookup_function(const std::string& name);                  // null: there is none
