// What a command is refused with that changes a part of the vault on which another session works.
#pragma once
#include <string>
#include <vector>

constexpr int QDMGR_part_is_locked = 943013;  // its text says who that is

// After a command. A layout or a coordinate system changes without an update, which would refuse it. Where another
// session has the part, such a change stays, keeps no other command from working, and is refused by saving. Answers
// what the user should know of that now.
std::vector<std::string> QDMGR_lock_parts_changed_without_update();
