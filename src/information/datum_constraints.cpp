/*
 * Prints one of two fixed tables into the listing window: the ways to constrain relative datum
 * axes, or those for datum planes. The tables are arrays of rows, and datum_info_lister walks one
 * of them and gives each row to datum_info_line, which prints either a separator or up to two
 * texts with a gap between them. A new constraint is therefore a new row in the right place,
 * without any change to the functions.
 */
#include "qdutilsint/information/datum_constraints.h"

#include <span>

#include "corebase/l10n.h"
#include "toolshelf/listwin.h"

namespace {
// The order of the members matters, because the rows are filled by position and datum_info_lister
// unpacks them by position. With either flag set, the texts and the gap are ignored.
struct Line {
    const char* first = nullptr;
    int gap = 0;
    const char* second = nullptr;
    bool ends_block = false, is_empty = false;
};
constexpr Line end_of_block{.ends_block = true}, empty{.is_empty = true};
// The gap of a row without a first text. Other rows count their gap from the end of the first
// text: "Through Point" has 13 characters, and 15 spaces bring the second text to column 28 as
// well.
constexpr int second_column = 28;
}  // namespace

static constexpr Line axes[] = {
    {"List of available constraints for relative Datum Axes"},
    empty,
    empty,
    {"Through Two Points"},
    {"Through Edge"},
    {"Through Cylindrical, Conical or Revolved Face Axis"},
    {"Through Intersection of Two Faces/Datum Planes"},
    {"Through Point and Tangent/Normal/Binormal to a Curve/Edge"},
    {"Through Point and Perpendicular to a Line/Linear Edge/Datum Axis/Planar Face/Datum Plane"}};

// A row with an empty first text continues the first constraint above it, so rows can't be sorted
// or moved out of their block. The separators show where the next first constraint begins.
static constexpr Line planes[] = {
    {"List of available constraints for relative Datum Planes"},
    empty,
    empty,
    {"Single Constraint:"},
    empty,
    {"Offset from Face or Datum Plane (Face/Plane)"},
    empty,
    empty,
    {"Double Constraints:"},
    empty,
    {"First Constraint", 12, "Second Constraint"},
    {"----------------", 12, "-----------------"},
    {"Offset From Face", 12, "Offset From Face (Center Plane)"},
    end_of_block,
    {"Through Point", 15, "Through Edge"},
    {"", second_column, "Through Datum Axis"},
    {"", second_column, "Through Cyl/Con/Rev Face Axis"},
    {"", second_column, "Parallel to Face/Datum Plane"},
    {"", second_column, "Tangent to Face"},
    {"", second_column, "Tangent/Normal/Binormal to a Curve/Edge"},
    end_of_block,
    {"Through Edge", 16, "Through Point"},
    {"", second_column, "Through Edge"},
    {"", second_column, "Through Datum Axis"},
    {"", second_column, "Through Cyl/Con/Rev Face Axis"},
    {"", second_column, "Angle to Face/Datum Plane"},
    end_of_block,
    {"Through Datum Axis", 10, "Through Point"},
    {"", second_column, "Through Edge"},
    {"", second_column, "Through Datum Axis"},
    {"", second_column, "Through Cyl/Con/Rev Face Axis"},
    {"", second_column, "Angle to Face/Datum Plane"},
    end_of_block,
    {"Thru Cyl/Con/Rev Face Axis", 2, "Through Point"},
    {"", second_column, "Through Edge"},
    {"", second_column, "Normal to Edge"},
    {"", second_column, "Normal to Datum Axis"},
    {"", second_column, "Through Datum Axis"},
    {"", second_column, "Through Cyl/Con/Rev Face Axis"},
    {"", second_column, "Angle to Face/Datum Plane"},
    end_of_block,
    {"Angle to Face/Datum Plane", 3, "Through Edge"},
    {"", second_column, "Through Datum Axis"},
    {"Angle is 0", 18, "Through Point"},
    {"", second_column, "Through Cyl/Con/Rev Face Axis"},
    {"Angle is 0 or 90", 12, "Tangent to Face"},
    end_of_block,
    {"Tangent to Face", 13, "Through Point"},
    {"", second_column, "Angle to Face/Datum Plane(Angle is 0,90)"},
    {"", second_column, "Tangent to Face"},
    end_of_block,
    {"Through Curve", 13, "Through Point"},
    end_of_block,
    empty,
    empty,
    {"Triple Constraint:"},
    empty,
    {"Through Three Points (End or Mid Points of Linear Edges)"},
    end_of_block,
    empty,
};

// The flag for the separator without a gap wins if both are set. The gap must not be negative, as
// it becomes the length of a string. It is a fixed number of spaces, so a first text that nat110
// returns longer or shorter moves the second column.
void datum_info_line(const char* first, const char* second, int gap, bool minus_separator, bool zero_separator) {
    if (minus_separator) return base_ListWin_OutputSep(LISTWIN_no_gap);
    if (zero_separator) return base_ListWin_OutputSep(LISTWIN_empty_line);
    // Rows with a single text leave the second one null, which has to become an empty string
    // before nat110 sees it.
    const auto localized = [](const char* text) { return text ? nat110(text) : std::string(); };
    base_ListWin_OutputLine(localized(first) + std::string(gap, ' ') + localized(second));
}

// Lists the axes for any value but 0, and the planes for 0. The window is opened only if it is
// closed.
int datum_info_lister(int lists_axes) {
    if (BASE_LISTWIN_is_listdev_closed()) BASE_LISTWIN_open_device();
    base_ListWin_OutputPart();
    base_ListWin_OutputSep(LISTWIN_empty_line);
    // The two tables are arrays of different lengths, so one is turned into a span explicitly to
    // give both branches a common type.
    for (const auto& [first, gap, second, ends_block, is_empty] : lists_axes ? std::span<const Line>(axes) : planes)
        datum_info_line(first, second, gap, ends_block, is_empty);
    return 0;
}
