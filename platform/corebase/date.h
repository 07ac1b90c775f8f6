// The calendar, in local time.
#pragma once
#include <string>

struct CLOCK_date_time_s {
    std::string date, time;  // "26-Dec-2026", "14:05:09"
};
CLOCK_date_time_s CLOCK_ask_date_time();  // now
