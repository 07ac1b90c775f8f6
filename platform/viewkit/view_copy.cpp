#include "viewkit/view_copy.h"

#include <map>

#include "corebase/error.h"
#include "modelstore/part_unit.h"
#include "viewkit/disp_obj.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/view.h"
#include "viewkit/view_size.h"

using QDS::Math::Transform;

Transform DSS_VIEW_ask_transform(tag_t view) {
    const DSS_view_s& as = DSS_VIEW_ask(view);
    return Transform{as.centre, as.axes}.inverse();
}

static void set_sight(tag_t view, const DSS_view_s& as) {
    if (!VIEW_is_modeling_type(view) || !DSS_VIEW_is_sound(as)) return;
    TAG_ask<VIEW_view>(view)->SetSight(as);
    DISP_OBJ_update_all_objects();
}
void DSS_VIEW_set_transform(tag_t view, const Transform& transform, double scale) {
    Transform space = transform.inverse();
    MTX3_init(space.axes, space.axes.x, space.axes.y);  // rounding errors would add up from turn to turn
    set_sight(view, {.axes = space.axes, .centre = space.origin, .scale = scale});
}
void DSS_VIEW_copy_cache(tag_t from, tag_t to) {
    if (VIEW_is_modeling_type(from)) set_sight(to, DSS_VIEW_ask(from));
}

double DSS_VIEW_ask_width(tag_t layout, tag_t view) {
    const double inch = PART_inch / PART_ask_millimetres(PART_ask_part_of_object(view));
    return DSS_ask_size_on_screen(view, layout).width * inch / DSS_VIEW_ask(view).scale;
}

// ---- Names ----
static bool is_taken(const std::string& name, tag_t view) {
    const tag_t bearer = ES_find_existing_view(PART_ask_part_of_object(view), name);
    return bearer && bearer != view;
}
void VIEW_set_name(tag_t tag, const std::string& name) {
    if (is_taken(name, tag)) ERROR_raise(VIEW_name_in_use, "view_copy", __LINE__, "The name is already used");
    if (auto* view = TAG_ask<VIEW_view>(tag); view && view->name.get() != name) view->name = name;
}
std::string DSS_increment_name(tag_t view, const std::string& name, char separator) {
    return is_taken(name, view) ? VIEW_increment_view_name(PART_ask_part_of_object(view), name, separator) : name;
}
bool DSS_is_canned_view_name(const std::string& name) {
    return VIEW_is_canned(ES_find_existing_view(CONTEXT_ask_root_part(), name));
}

VIEW_names_borders_s& VIEW_names_borders(tag_t part) {
    static std::map<tag_t, VIEW_names_borders_s> by_part;
    return by_part[part];
}

void LAYOUT_delete_with_views(tag_t layout) {
    const std::vector<tag_t> views = DSS_LYT_ask_list_of_views(layout);
    OM_delete_object(TAG_ask_pointer_of_tag(layout));
    for (const tag_t view : views)
        if (!VIEW_is_canned(view)) OM_delete_object(TAG_ask_pointer_of_tag(view));
}
