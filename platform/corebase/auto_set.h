// A set of objects, outside the store, that deleted objects drop out of.
#pragma once
#include <set>

#include "corebase/om.h"

namespace QDS::OM {

class AutoSet {
public:
    void add(tag_t object) { m_objects.insert(object); }
    void clear() { m_objects.clear(); }
    std::vector<tag_t> all() const {  // the oldest first
        std::vector<tag_t> alive;
        std::ranges::copy_if(m_objects, back_inserter(alive), TAG_ask_pointer_of_tag);
        return alive;
    }

private:
    std::set<tag_t> m_objects;
};

}  // namespace QDS::OM
