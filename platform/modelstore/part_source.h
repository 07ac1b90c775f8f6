// The foreign file that a part was made from. The part's own file tells what that held, so that a newer one is noticed.
#pragma once
#include <string>

#include "corebase/om.h"

constexpr int PART_source_changed = 641450;

// For the part's file: the name of the foreign one, and what tells its contents.
std::string PART_describe_source(const std::string& foreign_file);
// A new part is made from the foreign file, which counts where it lies beside the part.
void PART_note_source(tag_t part, const std::string& foreign_file);
// The part has taken in what the foreign file holds, or has written it: if it was made from an earlier one, that is no
// news any more.
void PART_catch_up_with_source(tag_t part, const std::string& foreign_file);
// The name of the foreign file, where it lies beside the part and holds something else by now; empty else. For the
// user to read: who saves the part then knows of it.
std::string PART_take_changed_source(tag_t part);
