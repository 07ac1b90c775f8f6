// For a filter procedure that knows why it refuses an object:  return SEL_refuse("it is no face");
#pragma once
#include <string>

int SEL_refuse(std::string reason);
