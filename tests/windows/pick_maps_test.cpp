/*
 * Checks the text that the pick-map reports write: totals over views by way of standard output,
 * and one cell's fields by way of a printf-like function that the caller passes.
 */
#include "qdutilsint/windows/pick_maps.h"

#include <cstdarg>

#include "tests/windows/windows.h"

using namespace testing;

TEST_F(Windows, PickMapStatisticsAreSummedOverTheViewsThatHaveOne) {
    const auto views = split_into({"Top", "Front", "Right"});
    SEL_idmap_s filled{}, empty{};
    // Depth, cells, tags and bytes. 10 tags in 2 cells give 5 a cell, and 300 bytes give 30 a tag.
    // The empty map adds 72 bytes, all of it overhead: 372 and 332 in total. Its zero counts must
    // not be divided by, hence the check for nan.
    filled.statistics = {3, 2, 10, 300};
    empty.statistics = {1, 0, 0, 72};
    SEL_set_map_of_view(DSS_VIEW_ask_active_vseq_of_tag(views[0]) - 1, &filled);
    SEL_set_map_of_view(DSS_VIEW_ask_active_vseq_of_tag(views[2]) - 1, &empty);
    internal::CaptureStdout();
    SEL_print_all_idmap_statistics();
    EXPECT_THAT(internal::GetCapturedStdout(),
                AllOf(HasSubstr("300 total bytes used, 260 total overhead of which 200 is base overhead and 60 tag"),
                      HasSubstr("average of 5.000000 tags per cell and 30.000000 bytes per tag stored\n\nMap for"),
                      HasSubstr("Total - 10 tags in 2 cells with a maximimum map depth of 3\n"
                                "Total - 372 bytes used, 332 overhead of which 272 is base overhead and 60 tag"),
                      Not(HasSubstr("nan"))));
}

static void append(void* text, const char* format, ...) {
    std::array<char, 100> line;
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line.data(), line.size(), format, arguments);
    va_end(arguments);
    *static_cast<std::string*>(text) += line.data();
}

TEST(PickMaps, ARecordIsDumpedFieldByField) {
    const SEL_idmap_cell_s cell{{0, 0.1, 2, 3}, nullptr, nullptr, 4, 8, -1, 2};
    std::string text;
    // With no function given, nothing may reach text: the pattern has to match it whole and starts
    // at the second dump.
    SEL_dump_idmap_cell(&cell, &text, nullptr);
    SEL_dump_idmap_cell(&cell, &text, append);
    SEL_dump_bounds(cell.view_bounds, &text, append);
    EXPECT_THAT(text, MatchesRegex("cell +&0x.*num_tags +4\nlistsize +8\nstatus +-1\nnum_children +2\nbounds +&.*"
                                   "bounds.1. {24}0.10000000000000001\n.*"));
}
