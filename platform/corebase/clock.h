// Time that passes in the session, and the calendar.
#pragma once
#include <compare>
#include <cstdint>
#include <ctime>
#include <string>

double CLOCK_ask_seconds();          // since some moment; it never runs backwards
void CLOCK_advance(double seconds);  // as if they had passed, on the calendar too

class CLOCK_timer {
public:
    void start();
    void reset() { m_running = false; }  // to 0, and stops it
    bool is_stopped() const { return !m_running; }
    double ask_seconds() const { return m_running ? CLOCK_ask_seconds() - m_started : 0; }

private:
    bool m_running = false;
    double m_started = 0;
};

// ---- The calendar ----
struct date_s {
    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
    auto operator<=>(const date_s&) const = default;
};
inline int CLOCK_compare_dates(const date_s& a, const date_s& b) { return (a > b) - (a < b); }

std::time_t CLOCK_ask_qd_comp_time();            // now
date_s CLOCK_qd_comp_to_date(std::time_t time);  // in local time
void CLOCK_set_date(const date_s& now);          // the calendar goes on from there

// Seconds since a fixed day. Every day has 86400 of them, also where the clocks are changed.
std::int64_t CLOCK_date_to_time(const date_s& date);
date_s CLOCK_date_add_seconds(const date_s& date, std::int64_t seconds);

enum CLOCK_date_format_e {
    CLOCK_date_with_month_name = 0,  // 26-Dec-2026
    CLOCK_date_in_listing = 2,       // 26 Dec 2026
    CLOCK_date_in_digits = 4,        // 12/26/2026
    CLOCK_no_date = 14
};
enum CLOCK_time_format_e {
    CLOCK_time = 0,             // 14:05:09
    CLOCK_time_in_minutes = 5,  // 14:05
    CLOCK_time_in_digits = 7,   // 14:05:09
    CLOCK_no_time = 13
};
std::string CLOCK_format_date_time(const date_s& date, int date_format, int time_format);
bool CLOCK_string_to_date(const std::string& text, date_s* date);  // "2026/12/26 14:05:09"; false leaves the date alone
