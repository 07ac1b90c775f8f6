#include "sheetwork/view_lists.h"

#include <algorithm>

#include "sheetwork/dwg.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/view.h"

std::vector<tag_t> base_View_GetObjects(BASE_view_kind_e kind) {
    const tag_t part = CONTEXT_ask_root_part(), current = DWG_ask_current_drawing();
    if (!part || (kind == BASE_views_of_drawing && !current)) return {};
    if (kind == BASE_views_of_drawing) {
        std::vector<tag_t> views = DWG_ask_views_of_drawing(current);
        views.insert(views.begin(), DWG_ask_drawing_view(current));
        return views;
    }
    std::vector<tag_t> views = VIEW_ask_modeling_views_in_part(part);
    if (kind == BASE_all_views)
        for (const tag_t drawing : DWG_ask_drawings(part))
            std::ranges::copy(DWG_ask_views_of_drawing(drawing), back_inserter(views));
    return views;
}

void DSS_HILT_highlight_member_view(tag_t view, bool on) {
    if (on && VIEW_is_drafting_member(view))
        DSS_HILT_highlight_object(view);
    else
        DSS_HILT_unhighlight_object(view);
}
