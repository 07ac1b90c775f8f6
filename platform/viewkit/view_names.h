// The names of views. Nothing here tells the lists of qd_reason.h.
#pragma once
#include <string>

#include "corebase/om.h"

constexpr int VIEW_name_in_use = 580200;
void VIEW_set_name(tag_t view, const std::string& name);  // raises that
// The name, or where another view of the part has it, "name#1".
std::string DSS_increment_name(tag_t view, const std::string& name, char separator);
bool DSS_is_canned_view_name(const std::string& name);

// What a part's views show of themselves. Kept for those who ask, for the session.
struct VIEW_names_borders_s {
    bool names = false, borders = false;
};
VIEW_names_borders_s& VIEW_names_borders(tag_t part);
