#include "corebase/clock.h"

#include <chrono>
#include <ctime>
#include <iomanip>
#include <sstream>

static double skipped = 0;

double CLOCK_ask_seconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count() + skipped;
}
void CLOCK_advance(double seconds) { skipped += seconds; }

void CLOCK_timer::start() {
    m_started = CLOCK_ask_seconds();
    m_running = true;
}

CLOCK_date_time_s CLOCK_ask_date_time() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    const auto write = [&](const char* format) {
        std::ostringstream text;
        text << std::put_time(&local, format);
        return text.str();
    };
    return {write("%d-%b-%Y"), write("%H:%M:%S")};
}
