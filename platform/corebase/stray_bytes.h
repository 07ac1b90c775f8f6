// For files that other programs read as UTF-8, while texts here may hold any bytes: those that belong to no character
// are written as private characters, and become bytes again when the file is read.
#pragma once
#include <string>
#include <string_view>

std::string STR_hide_stray_bytes(std::string_view text);
std::string STR_restore_stray_bytes(std::string_view text);
