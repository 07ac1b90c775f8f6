// The listing window: reports as plain lines. The user sees each line as it is written.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "corebase/text.h"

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

// Each call ends its line; line feeds inside the text make several, and one at its end makes no further one.
void listUIaddLine(std::string_view text);
inline void base_ListWin_AddLine(std::string_view text) { listUIaddLine(text); }
inline void base_ListWin_OutputLine(std::string_view text) { listUIaddLine(text); }
template <class... Arguments> void listUIprintf(std::string_view format, const Arguments&... arguments) {
    listUIaddLine(QDS::UString::format(format, arguments...));
}

constexpr std::size_t LISTWIN_columns = 132;
void base_ListWin_OutputFixed(std::string_view text);  // in pieces of at most that many characters, a line each

// The values stand in one column.
void base_ListWin_OutputString(std::string_view label, std::string_view value);
void base_ListWin_OutputInteger(std::string_view label, int value);

enum { LISTWIN_no_gap = -1, LISTWIN_empty_line = 0, LISTWIN_thin_rule = 1, LISTWIN_thick_rule = 2 };
void base_ListWin_OutputSep(int kind);

const std::vector<std::string>& LISTWIN_ask_lines();  // all since the window was last cleared
void LISTWIN_clear();
