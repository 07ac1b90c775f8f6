#pragma once
#include <vector>

#include "corebase/om.h"

// Deletes objects of the part under an undo mark. 0, or the error after which everything is as before.
int delete_objects(const std::vector<tag_t>& objects);
