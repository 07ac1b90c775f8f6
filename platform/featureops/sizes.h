// What the expressions of a feature come to, as it is built from them. These throw a Zelt::Failure.
#pragma once
#include "modelstore/exp.h"

double MODL_ask_length(const QDS::EXP_generic& expression);  // in its part's unit; a plain number is one, too
double MODL_ask_angle(const QDS::EXP_generic& expression);   // in radians
