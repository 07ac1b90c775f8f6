// Showing and erasing objects in one view, and blanking them in all. A component counts as a whole; an object of the
// work part is meant in the work component.
#pragma once
#include <vector>

#include "corebase/om.h"

void ES_VDE_show_in_view(tag_t object, tag_t view);  // a view with such records shows nothing else
void ES_VDE_remove_all_showvw(tag_t view);

constexpr int ES_VDE_cannot_erase = 1140010;
void ES_VDE_erase_in_view(tag_t object, tag_t view);  // raises that for what isn't shown by itself: a face, a feature
void ES_VDE_unerase_in_view(tag_t object, tag_t view);

void DSS_ATTR_blank_objects(const std::vector<tag_t>& objects);
void DSS_ATTR_unblank_objects(const std::vector<tag_t>& objects);
