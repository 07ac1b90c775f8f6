// What labels ask of a motion of the assembly that is played. No player holds a constraint yet, so none of this is a
// failure, and nothing is logged.
#pragma once
#include "featurecore/frec.h"
#include "modelstore/exp.h"

inline bool DLOG__has_current_constraint() { return false; }
inline bool DLOG__is_step_evaluation_pending() { return false; }  // labels are not redrawn meanwhile
inline bool DLOG__feature_moves_in_step(const FEATURE_RECORD*) { return false; }
inline void DLOG__evaluate_requirements_now() {}
inline void DLOG_sequencing_add_volation(tag_t) {}
inline void DLOG_sequencing_remove_volation(tag_t) {}
inline bool DLOG__ask_dynamic_value_of_expression(const QDS::EXP_generic*, double* value) {
    *value = 0;
    return false;
}
