// Requirements as the user meets them.
#pragma once
#include "qdutilsint/measure/dlog_measure_requirement.h"

// "Gap: 12.000 mm, at least 15.000 mm, failed"; in a motion, with the value of the step.
std::string describe_check(const QDS::VALIDATION* check);
void show_labels_of_checks();  // of the work part's measures
