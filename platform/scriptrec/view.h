// The automation class for views.
#pragma once
#include "scriptrec/xforms.h"

enum JA_VIEW_rendering_style_type : int {  // a view's display mode (viewkit/view.h)
    JA_VIEW_unchanged_style = -1,
    JA_VIEW_wireframe = 0,
    JA_VIEW_partly_shaded = 1,
    JA_VIEW_shaded = 2,
    JA_VIEW_face_analysis = 3
};

namespace OrvaneOpen {

extern const struct ViewClass {
    JAM_operation<int(tag_t)> Fit;
    JAM_operation<int(tag_t, JA_VIEW_rendering_style_type*)> GetRenderingStyle;
    JAM_operation<int(tag_t, JA_VIEW_rendering_style_type)> SetRenderingStyle;
    // As DSS_view_s has them: the origin is what stands in the middle. An error for axes that can't be looked along.
    JAM_operation<int(tag_t, QDS::Math::Matrix3 orientation, QDS::Math::Point3 origin, double scale)>
        SetOrientationOriginAndScale;
} View;

}  // namespace OrvaneOpen
