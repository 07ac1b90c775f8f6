/*
 * Lets journals fit a view, aim it, and read or set its display mode.
 */
#include "scriptrec/view.h"

#include "scriptrec/display.h"
#include "viewkit/view.h"

namespace OrvaneOpen {

const ViewClass View{
    {"OrvaneOpen.View.Fit",
     [](tag_t view) {
         DSS_VIEW_fit(view);
         return 0;
     }},
    {"OrvaneOpen.View.GetRenderingStyle",
     [](tag_t tag, JA_VIEW_rendering_style_type* style) {
         // For a tag that is no view, the caller's variable keeps its value and the call still
         // returns 0.
         if (const auto* view = TAG_ask<VIEW_view>(tag))
             *style = JA_VIEW_rendering_style_type{view->display_mode.get()};
         return 0;
     }},
    {"OrvaneOpen.View.SetRenderingStyle",
     [](tag_t tag, JA_VIEW_rendering_style_type style) {
         // Assigns only a style that differs, so repeating the present one leaves the field
         // untouched.
         if (auto* view = TAG_ask<VIEW_view>(tag); view && view->display_mode != style) view->display_mode = style;
         return 0;
     }},
    {"OrvaneOpen.View.SetOrientationOriginAndScale",
     [](tag_t view, QDS::Math::Matrix3 orientation, QDS::Math::Point3 origin, double scale) {
         // Starts from the present sight, so whatever else it holds goes back unchanged.
         DSS_view_s sight = DSS_VIEW_ask(view);
         sight.axes = orientation;
         sight.centre = origin;
         sight.scale = scale;
         return DSS_VIEW_change(view, sight) ? 0 : JA_invalid_look;
     }},
};

}  // namespace OrvaneOpen
