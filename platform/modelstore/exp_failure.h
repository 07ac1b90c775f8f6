// Expressions don't stop an update. Those that it leaves without a value, or without their source in another part, are
// told of at its end; after a trial or a failure, at the end of the next one, if they still are without.
#pragma once
#include <string>
#include <vector>

#include "corebase/archive.h"

struct EXP_update_failure_s {
    tag_t expression;
    std::vector<std::string> lines;  // for the user
};
using EXP_show_failure_fn_t = void (*)(const EXP_update_failure_s& failure, bool show);
void EXP_generic__declare_show_update_failure_fn(EXP_show_failure_fn_t function);
void EXP_file_reference__declare_show_update_failure_fn(EXP_show_failure_fn_t function);
