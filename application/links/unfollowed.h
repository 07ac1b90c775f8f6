// What is placed by an object of another component or part doesn't follow that, and the user is told.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

// "It stays there when bracket changes; centred on a link, it would follow." from "It" and "centred on". One pick from
// elsewhere is enough, and it follows none of them.
std::string describe_unfollowed(const std::string& what, const std::vector<tag_t>& picked, const std::string& placed);
