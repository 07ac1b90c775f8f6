// Closing a part together with what was opened for its sake.
#pragma once
#include "modelstore/part.h"

class PART_stub;

// The part itself first, then its components and the sources of its links, as far as no other open part uses them. What
// has been displayed stays: the user has opened it for its own sake.
std::vector<tag_t> PART_ask_parts_to_close(tag_t part);
void PART_close_with_components(tag_t part);
// It stays open for the sake of others, as if it had never been displayed.
void PART_leave(tag_t part);
std::vector<tag_t> PART_ask_users(tag_t part);       // the open parts that refer to it
std::vector<tag_t> PART_ask_used_parts(tag_t part);  // those that it refers to
// The part itself first, then all whose state it shows: its components, the sources of its links and formulas, and what
// these follow in their turn.
std::vector<tag_t> PART_ask_followed_parts(tag_t part);
bool PART_is_followed(const PART_stub* stub);  // something refers to its target, or to a member of that
