// What a measurement shows in the graphics window while its dialog is up: the value box beside what is measured, and
// the ruler, the protractor or the axes.
#pragma once
#include "qdutilsint/measure/dlog_measure.h"

// ---- The value box ----
QDUTILSINT_EXPORT void DLOG__create_dyn_gwif(DLOG__measurement_data_s* record);  // near the cursor, not yet shown
// Shows the present value in its place, or nothing while inputs are missing.
QDUTILSINT_EXPORT void DLOG__manage_dynamic_gwif(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT void DLOG__hide_dynamic_gwif(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT DLG_cb_data_s* DLOG__get_dyn_gwif_data();  // the last one created; null when it is gone
QDUTILSINT_EXPORT void DLOG__clear_dyn_gwif_data();

// ---- Display objects ----
QDUTILSINT_EXPORT void DLOG__create_root_disp_obj(DLOG__measurement_data_s* record);  // unless it has one
QDUTILSINT_EXPORT void DLOG__make_display_current(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT void DLOG__clear_graphics_objects(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT void DLOG__draw_vector(const QDS::Math::Point3& point, const QDS::Math::Vector3& direction);
QDUTILSINT_EXPORT bool DLOG__is_circular_cae_geom(tag_t edge);
