// For the code of a call that nobody here can make up for.
#pragma once
#include <string>

#include "corebase/error.h"

// Raises every code but 0, in the name of the caller's source file. Without a text, the one of the code holds.
void ERROR_raise_if(int code, const std::string& text = "",
                    std::source_location place = std::source_location::current());
