// Writes the present result of a measure dialog to the listing window.
#pragma once
#include "qdutilsint/measure/dlog_measure.h"

QDUTILSINT_EXPORT void DLOG__output_distance_info(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT void DLOG__output_angle_info(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT void DLOG__output_point_info(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT void DLOG__output_arclength_info(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT void DLOG__output_mass_prop_info(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT void DLOG__output_face_prop_info(DLOG__measurement_data_s* record);
// As for faces; also of extremes.
QDUTILSINT_EXPORT void DLOG__output_points_on_curve_info(DLOG__measurement_data_s* record);
