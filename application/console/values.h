// Numbers with their units, as dialogs round them: "12 mm".
#pragma once
#include "modelstore/exp.h"

std::string write_value(double number, QDS::Part::Unit::TypeRef unit);
std::string write_value(const QDS::EXP_generic& expression);
