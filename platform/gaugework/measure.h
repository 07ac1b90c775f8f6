// Measurements kept in a part: features whose expressions hold what was measured.
#pragma once
#include "featurecore/frec.h"

bool MEASURE_is_measure_frec(const FEATURE_RECORD* feature);             // "Measure Distance" and its like
bool MEASURE_ask_so_in_formula(tag_t part, const std::string& formula);  // the formula uses a measurement
tag_t MEASURE_get_so_of_name(tag_t part, const std::string& name);       // NULL_TAG when no measurement has the name
