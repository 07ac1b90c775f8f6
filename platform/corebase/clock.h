// Time that passes in the session, and the calendar.
#pragma once
#include <string>

double CLOCK_ask_seconds();          // since some moment; it never runs backwards
void CLOCK_advance(double seconds);  // as if they had passed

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

struct CLOCK_date_time_s {
    std::string date, time;  // "26-Dec-2026", "14:05:09"
};
CLOCK_date_time_s CLOCK_ask_date_time();  // now, in local time
