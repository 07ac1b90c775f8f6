#include "widgetry/trees/qdtl_columns.h"

#include <sstream>

#include "corebase/reg.h"

std::vector<int> QDTL_ask_registry_column_widths(const std::string& key, const std::string& name) {
    std::string text;
    REG_ask_string(key, name, &text);
    std::istringstream numbers(text);
    std::vector<int> widths;
    for (int width; numbers >> width;) {
        if (width < 0) return {};
        widths.push_back(width);
    }
    return numbers.eof() ? widths : std::vector<int>();
}

void QDTL_write_registry_column_widths(const QDS::TL_tree_list* tree, const std::string& key, const std::string& name) {
    std::string text, stored;
    TL_column_data_t data{.mask = TL_column_width};
    for (int column = 0; tree->GetColumnData(column, &data); ++column)
        text += (column ? " " : "") + std::to_string(data.width);
    REG_ask_string(key, name, &stored);
    if (text != stored) REG_store_string(key, name, text);
}
