// Measuring while a motion is played: what the player's dialog asks, and what the measure library answers it with.
#pragma once
#include <optional>
#include <vector>

#include "gaugework/asmo.h"
#include "spacework/scalar.h"

// ---- The answers. Null takes one back. ----
void MEASURE_register_asmo_cb(void (*switch_sequencing)(bool on));
void MEASURE_register_asmo_feedback_cb(void (*switch_feedback)(bool on));
void MEASURE_register_asmo_value_cb(bool (*ask_value)(const QDS::EXP_generic* expression, double* value));
inline void MEASURE_register_is_app_cb(bool (*)(int application)) {}  // nothing depends on the application here

// ---- The questions ----
void MEASURE_switch_sequencing(bool on);     // whether measures follow the player
void MEASURE_switch_asmo_feedback(bool on);  // whether they do so on the way, or only where it stops
// At the present step: of a measure's result, or of a formula that uses one.
std::optional<double> MEASURE_ask_asmo_value(const QDS::EXP_generic* expression);
QDS::Math::Transform MEASURE_ask_displacement(tag_t occurrence);  // likewise

// The values of a measure's expressions with the objects where the motion has them, each in its own unit. Keeps
// nothing. Empty when it can't be taken there.
std::vector<double> MEASURE_take_in_motion(const SCALAR_so* scalar);

// ---- A measurement that is still in its dialog ----
void JAUTL_SINGLE_MEASURE_set_assembly_sequencing(bool on);
void JAUTL_SINGLE_MEASURE_follow_sequencing(std::function<void(bool rewinding)> measure_again);
void JAUTL_SINGLE_MEASURE_update_assembly_sequencing(bool rewinding);  // calls that, while sequencing is on
