// Directions as temporary graphics, and in the views of a drawing.
#include <algorithm>

#include "modelaid/px.h"
#include "scriptrec/direction.h"
#include "scriptrec/xforms.h"
#include "sheetwork/drafting_facts.h"
#include "sheetwork/dwg.h"
#include "spacework/point_methods.h"
#include "src/vector/ui_dirr_private.h"
#include "viewkit/dss_temp.h"
#include "viewkit/so_temp.h"
#include "viewkit/view.h"
#include "widgetry/selection/sel_legacy.h"

// Takes the drawing route only when there is a current drawing, a view was given and that view is
// a drafting member. Each of these alone can send it to the plain display, which is how
// UI_DIRR__temp_display, passing a null view, gets there.
void UI_DIRR_display_temp_dirr(tag_t direction, tag_t view) {
    if (DWG_ask_current_drawing() && view && VIEW_is_drafting_member(view))
        DIRR_temp_display_on_drawing(direction, view);
    else
        DIRR_temp_display(direction);
}

void UI_DIRR_display_temp_point(tag_t point) {
    constexpr int asterisk = 3;
    DSS_TEMP_display_markers({PX_ask_point_on(point)}, asterisk);
}

void UI_DIRR__temp_display(UI_DIRR_frame_s* frame) {
    UI_DIRR__trace("UI_DIRR__temp_display\nUI_DIRR__temp_display, tag is %u\n", frame->vector);
    if (!frame->vector || frame->options.no_temp_display) return;
    if (UI_DIRR__makes_axis(frame))
        AXIS_temp_display(frame->vector);
    else
        UI_DIRR_display_temp_dirr(frame->vector, NULL_TAG);
    UI_DIRR__trace("  actually did a display\n");
}

void UI_DIRR_erase_temp_display(UI_DIRR_frame_s* frame) {
    UI_DIRR__trace("UI_DIRR__erase_temp_display\n");
    // The no_temp_display option is not asked here, so graphics shown before it was set can still
    // be erased.
    if (!frame->vector) return;
    SO_temp_display_delete(frame->vector);
    UI_DIRR__trace("  actually erased display\n");
}

bool UI_DIRR_pt_in_sel_ball(const QDS::Math::Point3& first, const QDS::Math::Point3& second) {
    return SEL_is_in_ball(first, second);
}

// Climbs from the object through its parents until it meets a point extracted into this view. The
// depth bounds the climb: with 2, parents and grandparents are looked at, and at 0 the answer is
// false.
static bool stands_in_view(tag_t object, tag_t view, int depth) {
    return depth > 0 && std::ranges::any_of(SO_ask_parents(object), [&](tag_t parent) {
               return (POINT_is_extracted_point(parent) && POINT_GetView(parent) == view) ||
                      stands_in_view(parent, view, depth - 1);
           });
}

tag_t VECTOR_extract_view(tag_t view, SO_update_option_t update_option, tag_t direction) {
    UI_DIRR__trace("VECTOR_extract_view\n");
    constexpr int generations = 2;
    if (!view || !DSS_VIEW_is_unexpanded_member_view(view)) return direction;
    // A direction that already rests on a point extracted into the view is returned as it is;
    // otherwise it would be put through the view's transform a second time.
    if (DIRR_is_dirr(direction) && stands_in_view(direction, view, generations)) return direction;

    const tag_t part = CONTEXT_ask_work_part();
    tag_t xform = NULL_TAG, in_view = NULL_TAG;
    // The transform has to exist before the next call, which takes it as input along with the
    // direction.
    ERROR_raise_if(OrvaneOpen::XformCollection.CreateViewTransform.journalled(part, view, update_option, &xform));
    ERROR_raise_if(UI_DIRR__transformer_for(direction).journalled(part, direction, xform, update_option, &in_view));
    return in_view;
}
