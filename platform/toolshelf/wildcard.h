// Patterns in which only "*" and "?" mean something, so that a formula's brackets and backslashes can be looked for.
#pragma once
#include <string>

#include "toolshelf/rexp.h"

inline bool l1021a_text(const std::string& pattern, const std::string& text) {
    std::string escaped;
    for (const char character : pattern) {
        if (character == '[' || character == '\\') escaped += '\\';
        escaped += character;
    }
    return QD_STRING_standard_filter(escaped, text);
}
