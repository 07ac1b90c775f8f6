// Other parts' links lose what they follow without a question where features only leave it out: the user is told.
#pragma once
#include <set>

#include "corebase/om.h"

class LeftLinks {
public:
    explicit LeftLinks(tag_t source_part) : m_source_part(source_part), m_before(ask()) {}
    void tell_new() const;  // of those that were left since then

private:
    std::set<tag_t> ask() const;

    tag_t m_source_part;
    std::set<tag_t> m_before;
};
