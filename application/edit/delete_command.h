#pragma once
#include <vector>

#include "corebase/om.h"

// Tells the user what would go with the objects, where that is not obvious. False: they are to stay.
bool confirm_delete(const std::vector<tag_t>& objects);

// Deletes objects of the part under an undo mark. 0, or the error after which everything is as before.
int delete_objects(const std::vector<tag_t>& objects);
