// A parameter must not be measured on what it drives. A height that is measured between its own faces agrees with them,
// so no update fails, and it could never change again. The automation classes refuse it for every editor.
//
// Only another height shows it: where a measure is involved, these update the model on trial and undo that again. Log
// objects for deletion afterwards.
#pragma once
#include "spacework/scalar.h"

// By formulas of its part, at any depth.
std::vector<const SCALAR_so*> MEASURE_ask_used(const QDS::EXP_generic* expression);
bool MEASURE_measures_itself(QDS::EXP_generic* expression);  // after its formula has changed
// The same as 0, or as a code of exp_errors.h.
[[nodiscard]] int MEASURE_check_not_measured_on_itself(QDS::EXP_generic* expression);
// For many at the cost of a few. Of several, it may also refuse one that merely follows such a circle.
[[nodiscard]] int MEASURE_check_none_measured_on_itself(const std::vector<QDS::EXP_generic*>& expressions);
bool MEASURE_drives_itself(const SCALAR_so* measure);  // after what it measures has changed
