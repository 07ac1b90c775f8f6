#include "corebase/clock.h"

#include <chrono>
#include <cmath>
#include <cstdio>

#include "corebase/text.h"

using namespace std::chrono;

static double skipped = 0;
static std::time_t calendar_is_ahead = 0;  // of the computer's

double CLOCK_ask_seconds() { return duration<double>(steady_clock::now().time_since_epoch()).count() + skipped; }
void CLOCK_advance(double seconds) { skipped += seconds; }

void CLOCK_timer::start() {
    m_started = CLOCK_ask_seconds();
    m_running = true;
}

// ---- The calendar ----
std::time_t CLOCK_ask_qd_comp_time() {
    return std::time(nullptr) + static_cast<std::time_t>(std::floor(skipped)) + calendar_is_ahead;
}

date_s CLOCK_qd_comp_to_date(std::time_t time) {
    std::tm local{};
    localtime_r(&time, &local);
    return {local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec};
}

void CLOCK_set_date(const date_s& now) {
    std::tm local{};
    local.tm_year = now.year - 1900;
    local.tm_mon = now.month - 1;
    local.tm_mday = now.day;
    local.tm_hour = now.hour;
    local.tm_min = now.minute;
    local.tm_sec = now.second;
    local.tm_isdst = -1;  // the computer knows
    calendar_is_ahead += std::mktime(&local) - CLOCK_ask_qd_comp_time();
}

static year_month_day day_of(const date_s& date) {
    return year(date.year) / month(static_cast<unsigned>(date.month)) / day(static_cast<unsigned>(date.day));
}

std::int64_t CLOCK_date_to_time(const date_s& date) {
    const auto time = sys_days(day_of(date)) + hours(date.hour) + minutes(date.minute) + seconds(date.second);
    return time.time_since_epoch().count();
}

date_s CLOCK_date_add_seconds(const date_s& date, std::int64_t added) {
    const sys_seconds time{seconds(CLOCK_date_to_time(date) + added)};
    const auto midnight = floor<days>(time);
    const year_month_day day(midnight);
    const hh_mm_ss clock(time - midnight);
    return {static_cast<int>(day.year()),
            static_cast<int>(static_cast<unsigned>(day.month())),
            static_cast<int>(static_cast<unsigned>(day.day())),
            static_cast<int>(clock.hours().count()),
            static_cast<int>(clock.minutes().count()),
            static_cast<int>(clock.seconds().count())};
}

// ---- As text ----
static std::string format_date(const date_s& date, int format) {
    static constexpr const char* months[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                             "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    if (format == CLOCK_no_date || !day_of(date).ok()) return "";
    if (format == CLOCK_date_in_digits)
        return QDS::UString::format("%02d/%02d/%04d", date.month, date.day, date.year).to_locale();
    return QDS::UString::format(format == CLOCK_date_in_listing ? "%02d %s %04d" : "%02d-%s-%04d", date.day,
                                months[date.month - 1], date.year)
        .to_locale();
}

static std::string format_time(const date_s& date, int format) {
    if (format == CLOCK_no_time) return "";
    const std::string minutes = QDS::UString::format("%02d:%02d", date.hour, date.minute).to_locale();
    return format == CLOCK_time_in_minutes ? minutes : minutes + QDS::UString::format(":%02d", date.second).to_locale();
}

std::string CLOCK_format_date_time(const date_s& date, int date_format, int time_format) {
    const std::string day = format_date(date, date_format), time = format_time(date, time_format);
    return day + (day.empty() || time.empty() ? "" : " ") + time;
}

bool CLOCK_string_to_date(const std::string& text, date_s* date) {
    date_s read;
    int end = 0;
    const int count = std::sscanf(text.c_str(), "%4d/%2d/%2d %2d:%2d:%2d%n", &read.year, &read.month, &read.day,
                                  &read.hour, &read.minute, &read.second, &end);
    const auto is_below = [](int value, int limit) { return value >= 0 && value < limit; };
    if (count != 6 || end != static_cast<int>(text.size()) || !day_of(read).ok() || !is_below(read.hour, 24) ||
        !is_below(read.minute, 60) || !is_below(read.second, 61))
        return false;
    *date = read;
    return true;
}
