// For whoever reads the files of open parts in another process: no other session saves them meanwhile.
#pragma once
#include <list>
#include <vector>

#include "corebase/cfi.h"
#include "modelstore/part.h"

std::list<CFI_turn> PART_take_turns(const std::vector<tag_t>& parts);  // those in a vault have none
bool PART_is_file_changed_again(tag_t part);                           // since PART_is_file_changed was last asked
