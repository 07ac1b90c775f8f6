// What a link keeps of its source: PART_refer, and in the source's part a note if that is a piece of a divided face or
// edge. For while the link is closed, nothing else tells that the piece has to be followed.
#pragma once
#include "modelstore/part.h"

QDS::OM::Object* IP_refer(PART_part* holder, tag_t source);
