// Which objects a measurement can be kept with.
#pragma once
#include "qdutilsint/measure/dlog_measure.h"

// An input of a distance, by how it was given (JA_POINT_INPUT...). A component without bodies says so in the status
// line.
bool DLOG__input_can_be_kept(int input_kind, tag_t object);
bool DLOG__curve_can_be_kept(tag_t curve);  // in a length or a polar extreme
bool DLOG__arm_can_be_kept(tag_t object);   // of an angle
// An expression follows the work part's own objects, and an assembly's one those of its components. Angles don't ask:
// theirs are numbers as soon as a component has an object.
bool DLOG__is_followed_by_expression(tag_t object);
// It is the work part's own, or an occurrence that the work part may refer to.
bool DLOG__belongs_to_work_part(tag_t object);
// A point that was made for the measurement is gone, or stands on something that can't be followed.
bool DLOG__is_unsuitable_point(tag_t point);
