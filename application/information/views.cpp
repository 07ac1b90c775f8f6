// The sheet that is shown, and the views on it, can be named like any object.
#include "application/console/object_names.h"
#include "sheetwork/dwg.h"

static const ObjectNames names{[](UI_names<tag_t>& names) {
    const tag_t drawing = DWG_ask_current_drawing();
    if (!drawing) return;
    names.add(OM_ask_user_name(drawing), drawing);
    for (const tag_t view : DWG_ask_views_of_drawing(drawing)) names.add(OM_ask_user_name(view), view);
}};
