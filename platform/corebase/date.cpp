#include "corebase/date.h"

#include <ctime>
#include <iomanip>
#include <sstream>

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
