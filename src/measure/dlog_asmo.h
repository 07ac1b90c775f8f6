// What the constraint, the evaluation of steps and the toolbar share.
#pragma once
#include "qdutilsint/measure/dlog_measure_asmo.h"

inline constexpr char DLOG_asmo_debug_flag[] = "DlogUI_Asmo";

// Under which the constraint keeps its value: the tag of the scalar for a measure's first result, else its own.
tag_t DLOG__ask_dynamic_value_key(const QDS::EXP_generic* expression);

// The toolbar then offers to ignore the violations, and not to change what happens at one.
void DLOG__set_violation_state(bool on);
