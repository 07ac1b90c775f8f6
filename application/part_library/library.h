// The session's part library: the one of `--library FOLDER`, or the sample.
#pragma once
#include <string>

#include "corebase/listeners.h"
#include "partbase/dbc.h"

// For one command, as the file is now: somebody may have replaced it since the last one. Raises its errors.
std::unique_ptr<QDS::DBC> read_part_library();
void open_part_library(const std::string& folder);  // in place of the former one; raises its errors
QDS::Listeners<std::function<void()>>& when_part_library_is_opened();
std::string needs_part_library();  // an obstacle
