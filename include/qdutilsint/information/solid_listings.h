// What an object's listing says of bodies, faces, edges and curves. The listing window has to be open.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

enum MODL_info_kind_e { MODL_info_body = 0, MODL_info_face = 2, MODL_info_edge = 3 };  // for others nothing is listed
QDUTILSINT_EXPORT void MODL_ui_info_obj_solids(tag_t object, int kind);

QDUTILSINT_EXPORT void MODL_ui_info_face_attributes(tag_t body_or_face);  // unhighlights it, too

QDUTILSINT_EXPORT void MODL_ui_info_edge(tag_t edge);
// These list what only such a curve has.
QDUTILSINT_EXPORT void MODL_ui_info_arc(tag_t curve);
QDUTILSINT_EXPORT void MODL_ui_info_ellipse(tag_t curve);
QDUTILSINT_EXPORT void MODL_ui_info_spline(tag_t curve);
