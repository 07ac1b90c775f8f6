#include "viewkit/view_copy.h"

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
