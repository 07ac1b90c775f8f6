// The tags of objects, which callers keep across what may delete some of them.
#pragma once
#include <vector>

#include "corebase/om.h"

template <class Objects> std::vector<tag_t> OM_tags_of(const Objects& objects) {
    std::vector<tag_t> tags;
    for (const auto* object : objects) tags.push_back(object->tag());
    return tags;
}
