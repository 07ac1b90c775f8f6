// The time of day, and a steady time for delays. A test can stop both and move them on.
#pragma once
#include <chrono>
#include <ctime>
#include <string>

struct date_s {
    int year, month, day, hour, minute, second;  // January is 1
};

std::time_t CLOCK_ask_qd_comp_time();
date_s CLOCK_qd_comp_to_date(std::time_t time);  // the local one
// Dates: 0 2024-05-31, 2 31 May 2024, 4 05/31/2024, 14 none. Times: 0 and 7 13:05:00, 5 13:05, 13 none.
std::string CLOCK_format_date_time(const date_s& date, int date_format, int time_format);

std::chrono::milliseconds CLOCK_ask_steady_time();  // since some moment before the session

void CLOCK_stop(const date_s& date);
void CLOCK_advance(std::chrono::milliseconds time);  // and stops it there
