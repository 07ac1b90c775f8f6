// Which characters the site allows in names.
#pragma once
#include <algorithm>
#include <cctype>
#include <string_view>

enum { UU_object_name = 3 };  // may hold blanks and some signs; all other kinds only letters, digits and "_"

inline bool uu332(std::string_view name, int kind) {
    const std::string_view signs = kind == UU_object_name ? "_ .-+#$%/()" : "_";
    return std::ranges::all_of(name, [&](unsigned char byte) {
        constexpr unsigned char last_ascii = 127;
        return byte > last_ascii || std::isalnum(byte) || signs.find(byte) != signs.npos;
    });
}
