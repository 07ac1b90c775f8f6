// Requirements as the user meets them.
#pragma once
#include "qdutilsint/measure/dlog_measure_requirement.h"

// "Gap: 12.000 mm, at least 15.000 mm, failed"; in a motion, with the value of the step.
std::string describe_check(const QDS::VALIDATION* check);
// Whether the limits that the user has chosen are for values of that unit's kind. Null suits all.
bool requirement_suits(const DLOG__requirement_s& chosen, const QDS::Part::Unit::Type* unit);
void show_labels_of_checks();  // of the work part's measures
