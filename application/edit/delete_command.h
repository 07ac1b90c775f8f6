#pragma once
#include <vector>

#include "corebase/om.h"

// Tells the user what would go with the objects, where that is not obvious. False: they are to stay. The bodies among
// the picks go knowingly.
bool confirm_delete(const std::vector<tag_t>& objects, std::vector<tag_t> picks = {});

// Deletes objects of the part under an undo mark. 0, or the error after which everything is as before.
int delete_objects(std::vector<tag_t> objects);
