#include "corebase/clock.h"

#include <iomanip>
#include <map>
#include <optional>
#include <sstream>

using namespace std::chrono;

struct Clock {
    system_clock::time_point day;
    steady_clock::time_point steady;
};
static std::optional<Clock> stopped;
static Clock now() { return stopped ? *stopped : Clock{system_clock::now(), steady_clock::now()}; }

std::time_t CLOCK_ask_qd_comp_time() { return system_clock::to_time_t(now().day); }
milliseconds CLOCK_ask_steady_time() { return duration_cast<milliseconds>(now().steady.time_since_epoch()); }

date_s CLOCK_qd_comp_to_date(std::time_t time) {
    std::tm date;
    localtime_r(&time, &date);
    return {date.tm_year + 1900, date.tm_mon + 1, date.tm_mday, date.tm_hour, date.tm_min, date.tm_sec};
}

static std::tm to_tm(const date_s& date) {
    std::tm parts{};
    parts.tm_year = date.year - 1900, parts.tm_mon = date.month - 1, parts.tm_mday = date.day;
    parts.tm_hour = date.hour, parts.tm_min = date.minute, parts.tm_sec = date.second;
    parts.tm_isdst = -1;  // whether it is summer time, the date tells
    return parts;
}

std::string CLOCK_format_date_time(const date_s& date, int date_format, int time_format) {
    static const std::map<int, std::string> dates = {{0, "%Y-%m-%d"}, {2, "%d %b %Y"}, {4, "%m/%d/%Y"}, {14, ""}};
    static const std::map<int, std::string> times = {{0, "%H:%M:%S"}, {5, "%H:%M"}, {7, "%H:%M:%S"}, {13, ""}};
    const std::string &day = dates.at(date_format), &time = times.at(time_format);
    const std::string format = day + (day.empty() || time.empty() ? "" : " ") + time;
    const std::tm parts = to_tm(date);
    std::ostringstream text;
    text << std::put_time(&parts, format.c_str());
    return text.str();
}

void CLOCK_stop(const date_s& date) {
    std::tm parts = to_tm(date);
    stopped = Clock{system_clock::from_time_t(std::mktime(&parts)), now().steady};
}
void CLOCK_advance(milliseconds time) { stopped = Clock{now().day + time, now().steady + time}; }
