// The session's part library: the one of `--library FOLDER`, or the sample.
#pragma once
#include <string>

#include "corebase/listeners.h"
#include "partbase/dbc.h"

QDS::DBC* ask_part_library();                       // null: there is none
void open_part_library(const std::string& folder);  // in place of the former one; raises its errors
QDS::Listeners<std::function<void()>>& when_part_library_is_opened();
std::string needs_part_library();  // an obstacle
