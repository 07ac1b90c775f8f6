// What a command is refused with that changes a part of the vault on which another session works.
#pragma once

constexpr int QDMGR_part_is_locked = 943013;  // its text says who that is
