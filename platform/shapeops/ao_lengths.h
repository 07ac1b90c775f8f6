// Settings that go from one part to another.
#pragma once
#include "modelstore/context.h"
#include "modelstore/part.h"
#include "shapeops/ao_rows.h"

// Their lengths are in that PART_units_t, and then in the work part's.
template <class Parms> void AO_take_to_work_part(Parms* parms, int unit) {
    constexpr double millimetres[] = {1, 25.4};
    AO_convert_lengths(parms, millimetres[unit], millimetres[PART_ask_units(CONTEXT_ask_work_part())]);
}
