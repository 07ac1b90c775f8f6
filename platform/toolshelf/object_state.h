// How an object stands, as lists and reports word it: "Failed", "Suppressed", "Out of Date", "Incomplete"; of a link,
// why it doesn't follow. Empty where it shows the present state of the model.
#pragma once
#include <string>

#include "modelstore/part.h"

std::string INFO_describe_state(const PART_member* object);
