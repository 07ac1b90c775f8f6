#include "toolshelf/listwin.h"

#include "widgetry/answer.h"

constexpr std::size_t rule_width = 60;

static auto& lines = *new std::vector<std::string>;
static bool device_open = false;

void BASE_LISTWIN_open_device() { device_open = true; }
void BASE_LISTWIN_close_device() { device_open = false; }
bool BASE_LISTWIN_is_listdev_closed() { return !device_open; }

void listUIaddLine(std::string_view text) {
    do {
        const std::size_t end = text.find('\n');
        UI_print(lines.emplace_back(text.substr(0, end)) + "\n");
        text.remove_prefix(end == text.npos ? text.size() : end + 1);
    } while (!text.empty());
}

void base_ListWin_OutputFixed(std::string_view text) {
    do {
        const std::string_view piece = STR_cut(text, text.size(), LISTWIN_columns);
        listUIaddLine(piece);
        text.remove_prefix(piece.size());
    } while (!text.empty());
}

void base_ListWin_OutputString(std::string_view label, std::string_view value) {
    listUIprintf("%-32s %s", label, value);
}
void base_ListWin_OutputInteger(std::string_view label, int value) {
    base_ListWin_OutputString(label, std::to_string(value));
}

void base_ListWin_OutputSep(int kind) {
    if (kind == LISTWIN_empty_line) listUIaddLine("");
    if (kind == LISTWIN_thin_rule) listUIaddLine(std::string(rule_width, '-'));
    if (kind == LISTWIN_thick_rule) listUIaddLine(std::string(rule_width, '='));
}

const std::vector<std::string>& LISTWIN_ask_lines() { return lines; }
void LISTWIN_clear() { lines.clear(); }
