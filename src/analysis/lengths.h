// Lengths that go from one part to another.
#pragma once
#include "modelstore/context.h"
#include "modelstore/part.h"

constexpr double AO_ask_millimetres(int unit) { return unit == PART_english ? 25.4 : 1; }
inline double AO_ask_scale_to_work_part(int from) {
    return AO_ask_millimetres(from) / AO_ask_millimetres(PART_ask_units(CONTEXT_ask_work_part()));
}
