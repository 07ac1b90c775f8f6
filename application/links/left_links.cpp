#include "application/links/left_links.h"

#include <map>

#include "application/part_files/opened.h"
#include "modelstore/solid.h"
#include "shapeops/ip.h"

std::set<tag_t> LeftLinks::ask() const {
    std::set<tag_t> links;
    for (const EXTRACT_link* link : IP_ask_links_to_part(m_source_part))
        if (IP_ask_reason_for_inactive_status(link->tag()) == IP_source_asleep) links.insert(link->tag());
    return links;
}

void LeftLinks::tell_new() const {
    std::map<tag_t, std::vector<std::string>> names;  // by their parts
    for (const tag_t link : ask())
        if (!m_before.contains(link)) names[PART_ask_part_of_object(link)].push_back(OM_ask_user_name(link));
    for (const auto& [part, links] : names) tell_of_left(links, part);
}
