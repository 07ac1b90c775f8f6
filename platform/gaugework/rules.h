// Measures that follow the rules under which their objects were picked.
#pragma once
#include "spacework/scalar.h"

// What the measure has to measure now. Where what was picked is away, what the rule took last stays.
SCALAR_definition_s MEASURE_choose_again(const SCALAR_so* scalar);

// For the dialog: the rules as the user sees them, in the displayed part. What the measure doesn't have of a rule's
// members was taken off by the user; a rule of which it has none is dropped.
std::vector<SCALAR_rule_s> MEASURE_ask_pick_rules(const SCALAR_so* scalar);
void MEASURE_set_pick_rules(SCALAR_so* scalar, std::vector<SCALAR_rule_s> rules);
