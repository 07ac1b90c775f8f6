// For whoever doesn't want to wait for a turn, but to know whether somebody lives who has it.
#pragma once
#include "corebase/cfi.h"

bool CFI_is_turn_taken(const std::string& spec);  // by this session or another
