// The listing window: reports as plain lines. The user sees each line as it is written. While a section of the
// information window is open, lines belong to that section, and are seen with it.
//
//   const BASE_LISTWIN_device device;
//   base_ListWin_OutputString("Edge Geometry", "Circle/Arc");
//   base_ListWin_OutputReal(edge, "Radius", 4, MEASURE_LENGTH);
//   base_ListWin_OutputSep(LISTWIN_empty_line);
//   base_ListWin_OutputPoint(edge, "Center Point", map13(center), center);
// writes
//   Edge Geometry                    Circle/Arc
//   Radius                           4.00000 mm
//
//   Center Point                     XC = 20.00000 mm     X = 30.00000 mm
//                                    YC = 20.00000 mm     Y = 30.00000 mm
//                                    ZC = 0.00000 mm      Z = 12.00000 mm
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "corebase/text.h"
#include "layerdesk/layer.h"
#include "numerix/mtx3.h"
#include "numerix/units.h"

// A report stands between these two. Lines that are written outside them are shown all the same.
void BASE_LISTWIN_open_device();
void BASE_LISTWIN_close_device();  // harmless when it is closed
bool BASE_LISTWIN_is_listdev_closed();

class BASE_LISTWIN_device {
public:
    BASE_LISTWIN_device() { BASE_LISTWIN_open_device(); }
    ~BASE_LISTWIN_device() { BASE_LISTWIN_close_device(); }
    BASE_LISTWIN_device(const BASE_LISTWIN_device&) = delete;
};

// ---- Lines ----
// Each call ends its line; line feeds inside the text make several, and one at its end makes no further one.
void listUIaddLine(std::string_view text);
inline void base_ListWin_AddLine(std::string_view text) { listUIaddLine(text); }
inline void base_ListWin_OutputLine(std::string_view text) { listUIaddLine(text); }
template <class... Arguments> void listUIprintf(std::string_view format, const Arguments&... arguments) {
    listUIaddLine(QDS::UString::format(format, arguments...));
}
template <class... Arguments> void base_ListWin_OutputPrintf(std::string_view format, const Arguments&... arguments) {
    listUIprintf(format, arguments...);
}

constexpr std::size_t LISTWIN_columns = 132;
void base_ListWin_OutputFixed(std::string_view text);  // in pieces of at most that many characters, a line each

enum { LISTWIN_no_gap = -1, LISTWIN_empty_line = 0, LISTWIN_thin_rule = 1, LISTWIN_thick_rule = 2 };
void base_ListWin_OutputSep(int kind);

// ---- Labels and values ----
// The values stand in one column. Labels are texts for nat110, and are shown in the user's language; a text that is a
// value is shown as it stands.
void base_ListWin_OutputString(std::string_view label, std::string_view value);
void base_ListWin_OutputInteger(std::string_view label, int value);
void base_ListWin_OutputPart();  // the name of the work part

// What geometry functions answer can be handed on as it is: numbers and points are in what the displayed part stores
// them in, whatever part the object is of, and angles in radians. They are shown in the unit that listings of the
// object's part have. Without an object, or with MEASURE_UNITLESS, a number is shown as it is.
void base_ListWin_OutputReal(tag_t object, std::string_view label, double value, QDS::Part::Unit::MeasureRef measure);
void base_ListWin_OutputPoint(tag_t object, std::string_view label, const QDS::Math::Point3& in_wcs,
                              const QDS::Math::Point3& absolute);

// Plain numbers: a direction on one line, each component with its own label ("I", "J", "K"); a matrix row by row.
void base_ListWin_OutputCoordinates(std::string_view label, const char* const labels[3],
                                    const QDS::Math::Vector3& vector);
void base_ListWin_OutputMatrix(std::string_view label, const QDS::Math::Matrix3& matrix);

void base_ListWin_BitMask(std::string_view label, const LAYER_set& layers);  // "1, 5-9"

// ---- What was written ----
const std::vector<std::string>& LISTWIN_ask_lines();  // all since the window was last cleared
void LISTWIN_clear();
