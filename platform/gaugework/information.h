// Measurements in the listing window, in the units of the work part's listings.
#pragma once
#include "gaugework/inputs.h"

class SCALAR_so;

// Measures anew, and lists all results. 0, or an error code with nothing listed.
int MEASURE_output_information(const SCALAR_so* scalar);

// From what a dialog has. Without a value it is taken from the screen points; a value is in the listing's unit.
void JAUTL_SINGLE_MEASURE_output_distance_info(const DLOG__ja_data_t* data);
void JAUTL_SINGLE_MEASURE_output_distance_info(const DLOG__ja_data_t* data, const QDS::Math::Point3& start,
                                               const QDS::Math::Vector3& direction, double value);
void JAUTL_SINGLE_MEASURE_output_angle_info(const DLOG__ja_data_t* data);
void JAUTL_SINGLE_MEASURE_output_angle_info(const DLOG__ja_data_t* data, double value);
void JAUTL_SINGLE_MEASURE_output_point_info(const DLOG__ja_data_t* data, const QDS::Math::Point3& coordinates);
void JAUTL_SINGLE_MEASURE_output_arclength_info(const DLOG__ja_data_t* data);
