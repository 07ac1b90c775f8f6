// Whether a part was made as a linked copy of another one. It is saved with the part.
#pragma once
#include "corebase/archive.h"

enum class IP_origin { own, linked, mirrored };
constexpr IP_origin last_of(IP_origin) { return IP_origin::mirrored; }

void IP_set_origin_of_part(tag_t part, IP_origin origin);  // once, when it is made
IP_origin IP_ask_origin_of_part(tag_t part);
