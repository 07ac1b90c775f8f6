// The views of the displayed part that a dialog may offer.
#pragma once
#include <vector>

#include "corebase/om.h"

enum BASE_view_kind_e {
    BASE_all_views = 7,          // those of the model, then the members of its drawings
    BASE_views_of_drawing = 12,  // the current one's sheet and members
    BASE_views_of_model = 13
};
std::vector<tag_t> base_View_GetObjects(BASE_view_kind_e kind);

void DSS_HILT_highlight_member_view(tag_t view, bool on);  // other views have no border to light up
