// Lines as text, and how the columns of a tree line up.
#include <algorithm>
#include <ranges>
#include <string_view>

#include "corebase/text_class.h"
#include "userwords/screen.h"
#include "widgetry/trees/tl.h"

// The cells are views into the line, so the line's text must outlive them. An empty line gives no
// cells, and a tab at the end gives an empty last one.
static std::vector<std::string_view> split_cells(const std::string& line) {
    std::vector<std::string_view> cells;
    for (const auto cell : line | std::views::split('\t')) cells.emplace_back(cell.begin(), cell.end());
    return cells;
}

static void widen_columns(const UI_line& line) {
    // The widths are kept in the tree and are only raised here, so a tree keeps its columns from
    // one printing to the next. A cell wider than UI_widest_column doesn't count.
    std::vector<std::size_t>& widths = line.tree->printed_widths;
    const std::vector<std::string_view> cells = split_cells(line.text);
    widths.resize(std::max(widths.size(), cells.size()));
    for (std::size_t i = 0; i + 1 < cells.size(); ++i)  // the last needs no width
        if (const std::size_t width = TEXT_count_places(cells[i]); width <= UI_widest_column)
            widths[i] = std::max(widths[i], width);
}

static std::string align(const UI_line& line) {
    std::string text;
    // With a width of 3, "ab\tc" becomes "ab  |c": one blank fills up to the edge at 3, and " |"
    // moves length and edge on to 5. After a cell that is too wide, length runs ahead of edge, and
    // no blanks are added until edge catches up.
    std::size_t length = 0, edge = 0, column = 0;
    for (const std::string_view cell : split_cells(line.text)) {
        if (column) {
            edge += line.tree->printed_widths[column - 1];
            text.append(edge - std::min(edge, length), ' ') += " |";
            length = std::max(edge, length) + 2;
            edge += 2;
        }
        text += cell;
        length += TEXT_count_places(cell);
        ++column;
    }
    return text;
}

std::string UI_write(const std::vector<UI_line>& lines) {
    // All lines have to be measured before the first is aligned, or early lines would miss the
    // width of later ones.
    for (const UI_line& line : lines)
        if (line.tree) widen_columns(line);
    std::string text;
    for (const UI_line& line : lines) text += (line.tree ? align(line) : line.text) + "\n";
    return text;
}

std::string UI_write_plain(const std::vector<UI_line>& lines) {
    std::string text;
    for (const UI_line& line : lines) {
        for (const char c : line.text)
            if (line.tree && c == '\t')
                text += " |";
            else
                text += c;
        text += "\n";
    }
    return text;
}
