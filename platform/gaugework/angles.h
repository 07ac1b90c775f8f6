// Angles, in the space of the displayed part. An angle is three points: the end of the first arm, the vertex, and the
// end of the second arm.
#pragma once
#include "gaugework/inputs.h"

bool MEASURE_UTILS_is_linear(tag_t object, bool exact);  // a line, a straight edge, a datum axis
bool MEASURE_UTILS_is_planar(tag_t object, bool exact);  // a flat face, a datum plane
// The start and the end of a curve or an edge. False, with those as they were, for anything else.
bool JAUTL_SINGLE_MEASURE_ask_coordinates_of_line(tag_t curve, bool exact, QDS::Math::Point3 ends[2]);
// The end of a curve that a qualifier names; for any other qualifier the point stays as it is.
void JAUTL_MEASURE_MANAGER_get_seed_point(tag_t curve, int qualifier, bool exact, QDS::Math::Point3* point);
// The line of what is straight, the axis of what is round, the normal of what is flat: of a face, out of its body.
// The direction has length 1. 0, or an error code.
int MEASURE_ask_axis(tag_t object, QDS::Math::Point3* point, QDS::Math::Vector3* direction);

// A curve's arm begins at the end that the qualifier names, and follows the curve. Any other one runs along the
// object's axis, from beside the pick. False when the object has no arm.
bool JAUTL_SINGLE_MEASURE_calculate_point_and_vector(tag_t object, const QDS::Math::Point3& pick, int qualifier,
                                                     bool exact, QDS::Math::Point3* point, QDS::Math::Vector3* vector,
                                                     int* point_type);
// Where the first two inputs meet, or come nearest: between planes the angle that they enclose, between a line and a
// plane its slope, between curves that of their tangents, away from the ends near the picks.
bool JAUTL_SINGLE_MEASURE_calculate_true_angle(const DLOG__ja_data_t* data, QDS::Math::Point3 angle[3]);

// The angle as the mode shows it. 0, or an error code when an arm has no length there.
int JAUTL_SINGLE_MEASURE_update_ruler_line(const DLOG__ja_data_t* data, const QDS::Math::Point3 angle[3],
                                           QDS::Math::Point3 protractor[3]);
// In radians where a unit is NULL_TAG.
double JAUTL_SINGLE_MEASURE_calculate_angle(const DLOG__ja_data_t* data, tag_t base_unit, tag_t info_unit,
                                            const QDS::Math::Point3 protractor[3]);
