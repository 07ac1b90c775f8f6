// Open parts whose files other sessions may write.
#pragma once
#include <list>
#include <vector>

#include "corebase/cfi.h"
#include "modelstore/part.h"

// As PART_is_overtaken, for whoever only tells of it, and often: a file is read only when its date or size is another.
bool PART_has_newer_file(tag_t part);
bool PART_is_file_gone(tag_t part);  // it had one, and somebody has moved or deleted it

// For whoever reads the files in another process: no other session saves them meanwhile.
std::list<CFI_turn> PART_take_turns(const std::vector<tag_t>& parts);  // those in a vault have none
bool PART_is_file_changed_again(tag_t part);                           // since PART_is_file_changed was last asked

// Changed here and by others, it counts as saved from now on, so that opening it reads the file anew.
void PART_give_up_changes(tag_t part);
