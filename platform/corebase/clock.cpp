#include "corebase/clock.h"

#include <chrono>

static double skipped = 0;

double CLOCK_ask_seconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count() + skipped;
}
void CLOCK_advance(double seconds) { skipped += seconds; }

void CLOCK_timer::start() {
    m_started = CLOCK_ask_seconds();
    m_running = true;
}
