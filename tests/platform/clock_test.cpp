/*
 * Turns date_s values into text and back, does arithmetic on them across clock changes and leap
 * days, and sets the program's clock to see it run on.
 */
#include "corebase/clock.h"

#include <gtest/gtest.h>

TEST(Clock, WritesDatesAndReadsThemBack) {
    const date_s date{2026, 3, 9, 7, 5, 0};
    // In the first two rows, time format 13 leaves out the time and date format 14 the date.
    const struct {
        int date_format, time_format;
        const char* text;
    } cases[] = {
        {0, 13, "09-Mar-2026"}, {14, 0, "07:05:00"}, {4, 7, "03/09/2026 07:05:00"}, {2, 5, "09 Mar 2026 07:05"}};
    for (const auto& [date_format, time_format, text] : cases)
        EXPECT_EQ(CLOCK_format_date_time(date, date_format, time_format), text);

    date_s read;
    EXPECT_TRUE(CLOCK_string_to_date("2026/03/09 07:05:00", &read));
    EXPECT_EQ(CLOCK_compare_dates(read, date), 0);
    for (const char* text : {"", "2026/03/09", "2026/02/30 07:05:00", "2026/13/01 07:05:00", "2026/03/09 24:00:00",
                             "2026/03/09 07:-5:00", "2026/03/09 07:05:00 or so"})
        EXPECT_FALSE(CLOCK_string_to_date(text, &read)) << text;
    // None of the refused texts, not even one with a valid start, may have altered the date read
    // before.
    EXPECT_EQ(CLOCK_compare_dates(read, date), 0);
}

TEST(Clock, CountsDaysAlikeWhereTheClocksAreChanged) {
    setenv("TZ", "Europe/Berlin", 1);
    tzset();
    // Real time between them is 90000 seconds, but a day must count as 86400.
    const date_s before{2026, 10, 25}, after{2026, 10, 26};  // 25 hours lie between them
    EXPECT_EQ(CLOCK_date_to_time(after) - CLOCK_date_to_time(before), 86400);
    EXPECT_EQ(CLOCK_compare_dates(CLOCK_date_add_seconds({2027, 12, 31, 23, 59, 59}, 1), {2028, 1, 1}), 0);
    EXPECT_EQ(CLOCK_compare_dates(CLOCK_date_add_seconds({2028, 3, 1}, -86400), {2028, 2, 29}), 0);
    EXPECT_LT(CLOCK_compare_dates(before, after), 0);
    EXPECT_GT(CLOCK_compare_dates(after, before), 0);
}

TEST(Clock, CanBeSetAndGoesOn) {
    // 23:00 plus 7200 seconds is 01:00 on the next day. Only the hour is compared, since the clock
    // keeps running between the calls.
    CLOCK_set_date({2026, 7, 1, 23, 0, 0});
    CLOCK_advance(7200);
    const date_s now = CLOCK_qd_comp_to_date(CLOCK_ask_qd_comp_time());
    EXPECT_EQ(CLOCK_format_date_time(now, CLOCK_date_in_digits, CLOCK_no_time), "07/02/2026");
    EXPECT_EQ(now.hour, 1);
}
