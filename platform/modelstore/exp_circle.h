// Formulas that come back to their own expression.
#pragma once
#include "modelstore/exp.h"

// Whether the expression would depend on itself with this formula, in any part.
bool EXP_closes_circle(const QDS::EXP_generic* expression, const std::string& formula);
