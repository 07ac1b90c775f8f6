// The sheet that is shown, and the views on it, can be named like any object.
#include "application/console/object_names.h"
#include "sheetwork/dwg.h"

static const ObjectNames names{[](UI_names<tag_t>& names) {
    const tag_t drawing = DWG_ask_current_drawing();
    if (!drawing) return;
    std::vector<tag_t> views = DWG_ask_views_of_drawing(drawing);
    views.push_back(DWG_ask_drawing_view(drawing));
    for (const tag_t view : views) names.add(OM_ask_user_name(view), view);
}};
