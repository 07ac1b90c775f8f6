#pragma once
#include <string>

#include "spacework/scalar.h"

// One that was taken in Expressions bears a name like "p8" there: the user knows it by his own formula on it.
std::string name_measure(const SCALAR_so* measure);
