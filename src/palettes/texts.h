// Texts that functions answer as copies for their callers.
#pragma once
#include <memory>
#include <string>

#include "corebase/sm.h"

inline std::string PAL__take(char* text) {  // frees it; null is empty
    const std::unique_ptr<char, void (*)(void*)> owner(text, SM_free);
    return text ? text : "";
}
