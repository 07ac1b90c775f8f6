// A part that is brought in line with others before the update. That is no change of the user's.
#pragma once
#include <cstdint>
#include <functional>

#include "corebase/callback.h"
#include "corebase/om.h"

void PART_follow(tag_t part, const std::function<void()>& follow);
// Opening has changed it for that reason, and its file hasn't got that yet. True once, to tell the user.
bool PART_take_followed(tag_t part);

struct PART_followed_s {
    tag_t part;
    std::uint64_t former_revision;
};
CALLBACK_registered_fn_s* PART_add_part_followed_cb(CALLBACK_fn_t function, void* client);  // where that has changed it
