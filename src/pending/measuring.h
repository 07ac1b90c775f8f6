#pragma once
#include "corebase/om.h"
#include "numerix/vec3.h"

struct DLOG__measurement_data_s;

// The qualifier that tells where an angle's object was picked.
int DLOG__get_qualifier(tag_t object, bool exact, const QDS::Math::Point3& point, bool reverse);
// The legacy expressions dialog steps aside for a measurement.
int EXP__set_dialog_vis_if_up();
void EXP__clear_dialog_vis();
void DLOG__create_requirement_check(DLOG__measurement_data_s* record);
