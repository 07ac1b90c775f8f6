// The parts list of a part. The drafting application makes it; these facts hold for the session.
#pragma once
#include <map>
#include <set>

#include "corebase/om.h"

struct PLIST_s {
    tag_t list = NULL_TAG;            // none: the part has no single one
    std::set<tag_t> sections;         // of its table
    std::map<tag_t, tag_t> callouts;  // with what each refers to
    std::set<tag_t> in_balloon_groups;
};
PLIST_s& PLIST_get_single_plist(tag_t part);
