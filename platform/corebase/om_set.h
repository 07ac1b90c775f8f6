// A passing collection of objects, in the order of their making. It keeps tags, and is neither undone nor stored.
#pragma once
#include <set>

#include "corebase/om.h"

namespace QDS::OM {

class Set : public std::set<tag_t> {
public:
    using set::set;
    void add(const auto& tags) { insert(tags.begin(), tags.end()); }
    template <class T> std::vector<T*> all() const {  // those that are a T
        std::vector<T*> found;
        for (const tag_t tag : *this)
            if (T* object = TAG_ask<T>(tag)) found.push_back(object);
        return found;
    }
};

}  // namespace QDS::OM
