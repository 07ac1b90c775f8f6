// What there is to know of a drawing and of its member views, through the listing window.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void INFO_drawing(tag_t drawing);  // with all its views; names them in the picture when it is shown
QDUTILSINT_EXPORT void INFO_dmv(tag_t view);         // the listing window is open
QDUTILSINT_EXPORT void INFO_view_display_names();    // beside the views of the drawing that is shown

// ---- Pieces of a member view's listing; points and directions are objects, or none ----
QDUTILSINT_EXPORT void INFO_dmv_out_of_date_reasons(tag_t view);
QDUTILSINT_EXPORT void INFO_dmv_anchor_point(tag_t drawing, tag_t view, tag_t point, const char* label);
QDUTILSINT_EXPORT void INFO_dmv_alignment_vector(tag_t drawing, tag_t view, tag_t direction, const char* label);
QDUTILSINT_EXPORT void INFO_dmv_orientation_2d(tag_t view);
QDUTILSINT_EXPORT void INFO_dmv_orientation(tag_t view);
QDUTILSINT_EXPORT void INFO_dmv_hinge_line(tag_t section_line, tag_t view);
QDUTILSINT_EXPORT void INFO_dmv_width(const char* label, int width, tag_t view);  // a view's width; 0: the original one
