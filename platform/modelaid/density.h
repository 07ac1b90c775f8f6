// What bodies are made of, as far as their mass goes. Saved and undone with the part.
#pragma once
#include <optional>

#include "corebase/om.h"

constexpr double MEASURE_steel = 7.85e-6;  // kg/mm^3; a body without a density of its own counts as steel

std::optional<double> MEASURE_ask_own_density(tag_t body);  // kg/mm^3; an occurrence has that of its prototype
void MEASURE_set_own_density(tag_t body, std::optional<double> density);
