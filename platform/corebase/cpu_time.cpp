#include "corebase/cpu_time.h"

#include <ctime>

double CLOCK_ask_cpu_seconds() { return static_cast<double>(std::clock()) / CLOCKS_PER_SEC; }
