// What the two halves of measuring angles share.
#pragma once
#include "numerix/transform.h"
#include "qdutilsint/measure/dlog_measure.h"

// Notes whether the input is displaced, and answers by what.
QDS::Math::Transform DLOG__check_arm(DLOG__measurement_data_s* record, int input);
// Sets the angle's points, and those of the protractor.
void DLOG__set_angle(DLOG__measurement_data_s* record, QDS::Math::Point3 vertex, QDS::Math::Vector3 first,
                     QDS::Math::Vector3 second);
