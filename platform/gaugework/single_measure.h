// Computes what a dialog measures. Points are in the space of the displayed part; units may be NULL_TAG.
#pragma once
#include "gaugework/ja_data.h"

// The ends of a distance and, behind the end, the point off the ruler that a projected one measures to. 0, or an error
// code with the points as they were. Without recompute only the direction is applied anew.
int JAUTL_SINGLE_MEASURE_setup_ruler(const DLOG__ja_data_t* data, bool recompute, QDS::Math::Point3 ruler[3],
                                     QDS::Math::Vector3* direction);
bool JAUTL_SINGLE_MEASURE_ask_approximate(const DLOG__ja_data_t* data);
double JAUTL_SINGLE_MEASURE_ruler_length(const QDS::Math::Point3 ruler[3], bool along_curve, tag_t base_unit,
                                         tag_t info_unit);
int JAUTL_SINGLE_MEASURE_ask_collector_distance(const DLOG__ja_data_t* data, double* value, QDS::Math::Point3* start,
                                                QDS::Math::Point3* end, QDS::Math::Point3* third = nullptr);
int JAUTL_SINGLE_MEASURE_ask_arc_length(tag_t curve, tag_t base_unit, tag_t info_unit, bool exact, double* length,
                                        bool* approximate);
