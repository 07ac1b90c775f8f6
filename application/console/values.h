#pragma once
#include "modelstore/exp.h"

std::string write_value(const QDS::EXP_generic& expression);  // a number as dialogs round it, with its unit: "12 mm"
