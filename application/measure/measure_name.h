#pragma once
#include <string>

#include "proofline/check.h"
#include "spacework/scalar.h"

// One that was taken in Expressions bears a name like "p8" there: the user knows it by his own formula on it.
std::string name_measure(const SCALAR_so* measure);
// "Gap on Measure Distance(8)", since others may have that requirement, too. Also while both are being deleted.
std::string name_requirement(const QDS::VALIDATION* check);
