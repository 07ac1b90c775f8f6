// Collectors: sets of faces or curves that are measured or changed as one.
#pragma once
#include "modelstore/part.h"

namespace QDS {

class SC_collector final : public PART_member {
public:
    std::vector<OM::Object*> AskQdEids() const { return m_members.all(); }  // those that still exist

private:
    friend tag_t SC_create_collector(tag_t part, const std::vector<tag_t>& members);
    friend void SC_set_members(tag_t collector, const std::vector<tag_t>& members);
    OM::LinkSet<OM::Object> m_members{1, "members"};
};

tag_t SC_create_collector(tag_t part, const std::vector<tag_t>& members);
void SC_set_members(tag_t collector, const std::vector<tag_t>& members);
std::vector<tag_t> SC_ask_members(tag_t collector);  // none for what is no collector

}  // namespace QDS
