// Which of the session's parts use a part: as a component, or as the model of an FEM part.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

constexpr int ASSY_part_modified = 720029;  // a status, and no error

struct ASSY_where_used_s {
    tag_t part = NULL_TAG;
    int status = 0;                          // 0, ASSY_part_modified, or what is wrong with the part
    std::vector<ASSY_where_used_s> users{};  // a part that is met again has its users only where it came first
};

struct ASSY_where_used_report_s {
    ASSY_where_used_s tree;
    std::vector<std::pair<std::string, int>> problems;  // the name of a part, and a code
};
ASSY_where_used_report_s ASSY_report_session_where_used(tag_t part);
std::vector<std::string> ASSY_write_where_used(const ASSY_where_used_s& tree);  // as lines for a listing
