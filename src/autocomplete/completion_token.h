// The piece of a formula that completion is about.
#pragma once
#include <string_view>

struct DLOG__completion_token_s {
    enum Mode { ordinary = 0, qualified = 1, unit = 2 };
    std::string_view text, qualifier;  // "width" and "assy" of "2 * assy.width"
    std::size_t start, end;            // in bytes
    Mode mode;
};

DLOG__completion_token_s DLOG__find_completion_token(std::string_view text, std::size_t cursor);

// Behind "sin(" the status area says what the function does.
void DLOG__show_function_hint(std::string_view text);
