// Extremes of the first set of objects. Points and directions are answered in the work part's space; a value in the
// record's unit type or, without one that suits, in the work part's base unit. 0, or an error code with the results as
// they were.
#pragma once
#include "gaugework/inputs.h"

// What lies farthest along the first input; of those, along the second, then the third. The point is the first of all.
int JAUTL_SINGLE_MEASURE_ask_extreme_point(const DLOG__ja_data_t* data, QDS::Math::Point3* point,
                                           std::vector<QDS::Math::Point3>* all);
// How far the objects reach from the first input's axis, or how near they come to it.
int JAUTL_SINGLE_MEASURE_ask_extreme_radius(const DLOG__ja_data_t* data, double* value, QDS::Math::Point3* on_axis,
                                            QDS::Math::Point3* extreme, QDS::Math::Vector3* axis);
// Where a half-plane that turns about that axis leaves the objects, or first meets them: counted from the second
// input's direction, up to half a turn either way.
int JAUTL_SINGLE_MEASURE_ask_extreme_angle(const DLOG__ja_data_t* data, double* value, QDS::Math::Point3* on_axis,
                                           QDS::Math::Point3* reference, QDS::Math::Point3* extreme,
                                           QDS::Math::Vector3* axis);
// The radius of the smallest circle around objects that lie in one plane.
int JAUTL_SINGLE_MEASURE_ask_extreme_area(const DLOG__ja_data_t* data, double* value, QDS::Math::Point3* centre,
                                          QDS::Math::Point3* extreme, QDS::Math::Vector3* axis);
