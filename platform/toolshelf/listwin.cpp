/*
 * Turns labels, numbers, points, matrices and layer sets into plain lines. The output functions
 * all end in listUIaddLine, which splits its text at line feeds and passes each piece to add_line.
 * That records the line, then hands it to the open section of the information window or, without
 * one, prints it. Numbers are formatted by LISTWIN_write_number, after a change of unit where the
 * object's part calls for it.
 */
#include "toolshelf/listwin.h"

#include "corebase/l10n.h"
#include "layerdesk/category.h"
#include "modelstore/unit.h"
#include "toolshelf/info_window.h"
#include "toolshelf/listed_value.h"
#include "widgetry/session/answer.h"

using namespace QDS::Part::Unit;
using QDS::Math::Point3;
using QDS::Math::Vector3;

// A value starts after 32 characters of label and a blank; a longer label isn't cut but pushes its
// value to the right.
constexpr std::size_t rule_width = 60, label_width = 32;

// Allocated once and never destroyed, so lines can still be recorded while other statics are
// destroyed at exit.
static auto& lines = *new std::vector<std::string>;
// A flag, not a count: when devices are nested, the end of the inner one closes the listing for
// both. Writing lines doesn't depend on it.
static bool device_open = false;

void BASE_LISTWIN_open_device() { device_open = true; }
void BASE_LISTWIN_close_device() { device_open = false; }
bool BASE_LISTWIN_is_listdev_closed() { return !device_open; }

// ---- Lines ----
static void add_line(const std::string& line) {
    // Recorded without its line feed and wherever it is shown, so LISTWIN_ask_lines also has the
    // lines that went into a section.
    lines.push_back(line);
    const auto document = QDS::Gateway::InfoWindow::GetDocument();
    if (document->IsSectionOpen())
        document->AddText(line + "\n");
    else
        UI_print(line + "\n");
}

void listUIaddLine(std::string_view text) {
    // The test comes last so that an empty text still makes one empty line.
    do {
        const std::size_t end = text.find('\n');
        add_line(std::string(text.substr(0, end)));
        text.remove_prefix(end == text.npos ? text.size() : end + 1);
    } while (!text.empty());
}

// Pieces go through listUIaddLine, so a line feed inside one still splits it. An empty text makes
// one empty line.
void base_ListWin_OutputFixed(std::string_view text) {
    do {
        const std::string_view piece = STR_cut(text, text.size(), LISTWIN_columns);
        listUIaddLine(piece);
        text.remove_prefix(piece.size());
    } while (!text.empty());
}

// Kinds other than these three, such as LISTWIN_no_gap, write nothing.
void base_ListWin_OutputSep(int kind) {
    if (kind == LISTWIN_empty_line) listUIaddLine("");
    if (kind == LISTWIN_thin_rule) listUIaddLine(std::string(rule_width, '-'));
    if (kind == LISTWIN_thick_rule) listUIaddLine(std::string(rule_width, '='));
}

// ---- Labels and values ----
void base_ListWin_OutputString(std::string_view label, std::string_view value) {
    // The label is translated here and the value is not, so a caller whose value is a text of the
    // program must translate it first.
    listUIprintf("%-" + std::to_string(label_width) + "s %s", nat110(std::string(label).c_str()), value);
}
void base_ListWin_OutputInteger(std::string_view label, int value) {
    base_ListWin_OutputString(label, std::to_string(value));
}
void base_ListWin_OutputPart() {
    base_ListWin_OutputString("Work Part", PART_name_for_display(CONTEXT_ask_work_part()));
}

static std::string write_in_unit(tag_t object, double value, MeasureRef measure) {
    // A null object has no part to ask for a unit, so it gets an invalid one and the number is
    // written bare.
    const TypeRef unit = object ? GetInfoType(PART_ask_part_of_object(object), measure) : TypeRef();
    if (!unit.IsValid()) return LISTWIN_write_number(value, measure);
    // The value comes in the displayed part's base unit, whichever part owns the object, so the
    // conversion starts there: 25.4 stored in millimeters is listed as 1.00000 for a part listed
    // in inches.
    const TypeRef stored = measure == MEASURE_ANGLE ? GetTypeWithName(MEASURE_ANGLE, "Radian")
                                                    : GetBaseType(CONTEXT_ask_root_part(), measure);
    return LISTWIN_write_number(Convert(stored, unit, value), measure) + " " + GetLocalizedSymbol(unit);
}

void base_ListWin_OutputReal(tag_t object, std::string_view label, double value, MeasureRef measure) {
    base_ListWin_OutputString(label, write_in_unit(object, value, measure));
}

void base_ListWin_OutputPoint(tag_t object, std::string_view label, const Point3& in_wcs, const Point3& absolute) {
    const auto output_axis = [object](std::string_view label, const char* axis, double in_wcs, double absolute) {
        // "XC = 20.00000 mm" takes 16 characters and is padded to 20, which keeps the absolute
        // coordinates in a column of their own.
        const std::string work = std::string(axis) + "C = " + write_in_unit(object, in_wcs, MEASURE_LENGTH);
        base_ListWin_OutputString(
            label, QDS::UString::format("%-20s %s = %s", work, axis, write_in_unit(object, absolute, MEASURE_LENGTH)));
    };
    output_axis(label, "X", in_wcs.x, absolute.x);
    output_axis("", "Y", in_wcs.y, absolute.y);
    output_axis("", "Z", in_wcs.z, absolute.z);
}

// The components are written with the default measure, a length, so they keep fixed places:
// 0.0000001 shows as zero, not with extra digits.
void base_ListWin_OutputCoordinates(std::string_view label, const char* const labels[3], const Vector3& vector) {
    base_ListWin_OutputString(
        label, QDS::UString::format("%s = %s, %s = %s, %s = %s", labels[0], LISTWIN_write_number(vector.x), labels[1],
                                    LISTWIN_write_number(vector.y), labels[2], LISTWIN_write_number(vector.z)));
}

void base_ListWin_OutputMatrix(std::string_view label, const QDS::Math::Matrix3& matrix) {
    for (const Vector3& row : {matrix.x, matrix.y, matrix.z}) {
        base_ListWin_OutputString(
            label, QDS::UString::format("%10s %10s %10s", LISTWIN_write_number(row.x), LISTWIN_write_number(row.y),
                                        LISTWIN_write_number(row.z)));
        // Only the first row carries the label; the others are indented by its empty column.
        label = "";
    }
}

void base_ListWin_BitMask(std::string_view label, const LAYER_set& layers) {
    constexpr std::size_t value_width = LISTWIN_columns - label_width - 1;
    const std::string text = LAYER_write(layers);
    for (std::string_view rest = text;; label = "") {
        // Of 132 columns, 99 are left for the value. The search for a blank starts at index 98 and
        // the blank stays with the piece, so a piece has at most 99 characters and no range is
        // torn apart. This relies on the blanks that LAYER_write puts between ranges: without one,
        // the piece would be empty and the loop would not advance.
        const std::size_t end = rest.size() > value_width ? rest.rfind(' ', value_width - 1) + 1 : rest.size();
        base_ListWin_OutputString(label, rest.substr(0, end));
        rest.remove_prefix(end);
        // Tested after the output, so that an empty text still gets a line with its label.
        if (rest.empty()) return;
    }
}

// ---- What was written ----
const std::vector<std::string>& LISTWIN_ask_lines() { return lines; }
// Empties the record alone; sections of the information window keep their text.
void LISTWIN_clear() { lines.clear(); }
