// A work part, and a unit to define in it.
#pragma once
#include "modelstore/unit_table.h"
#include "tests/expressions/exp_dialogs.h"

struct UnitsFixture : ExpressionDialogs {
    const QDS::Part::Unit::MeasureRef length{MEASURE_LENGTH};

    TypeRef define_hand(tag_t in, double millimeters = 101.6) const {
        TypeRef made;
        EXPECT_EQ(CreateType(in, length, {"Hand", "hh", "Four inches", millimeters, 0, false, true}, &made), 0);
        return made;
    }
};
