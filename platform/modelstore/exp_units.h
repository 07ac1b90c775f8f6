// The unit of an expression that goes to another part, by a file or as a copy.
#pragma once
#include "modelstore/exp.h"

// The coordinates of a point are in the unit of its part, so it takes that along. There it has one of its own only
// where that differs.
QDS::Part::Unit::TypeRef EXP_ask_unit_to_take_along(const QDS::EXP_generic* expression);
QDS::Part::Unit::TypeRef EXP_ask_unit_on_arrival(tag_t part, QDS::EXP_generic::Type type,
                                                 QDS::Part::Unit::TypeRef unit);
