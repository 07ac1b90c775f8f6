// Settings that go from one part to another.
#pragma once
#include "modelstore/context.h"
#include "modelstore/part_unit.h"
#include "shapeops/ao_rows.h"

// Their lengths are in that PART_units_t, and then in the work part's.
template <class Parms> void AO_take_to_work_part(Parms* parms, int unit) {
    constexpr double millimetres[] = {1, PART_inch};
    AO_convert_lengths(parms, millimetres[unit], PART_ask_millimetres(CONTEXT_ask_work_part()));
}
