/*
 * Stores a tree's column widths in the registry as one text such as "80 120" and reads them back.
 * A read also fills known_widths, by which a later write tells the widths changed in this session
 * from those stored by another since.
 */
#include "widgetry/trees/qdtl_columns.h"

#include <map>
#include <sstream>
#include <utility>

#include "corebase/reg.h"

// As this session has read or stored them last. Only those that differ from them are the user's.
static auto& known_widths = *new std::map<std::pair<std::string, std::string>, std::vector<int>>;

static std::vector<int> read_widths(const std::string& key, const std::string& name) {
    std::string text;
    REG_ask_string(key, name, &text);
    std::istringstream numbers(text);
    std::vector<int> widths;
    for (int width; numbers >> width;) {
        if (width < 0) return {};
        widths.push_back(width);
    }
    // A stop before the end means something that is no number, which voids the whole list.
    return numbers.eof() ? widths : std::vector<int>();
}

std::vector<int> QDTL_ask_registry_column_widths(const std::string& key, const std::string& name) {
    return known_widths[{key, name}] = read_widths(key, name);
}

void QDTL_write_registry_column_widths(const QDS::TL_tree_list* tree, const std::string& key, const std::string& name) {
    std::vector<int> widths;
    TL_column_data_t data{.mask = TL_column_width};
    for (int column = 0; tree->GetColumnData(column, &data); ++column) widths.push_back(data.width);
    const std::vector<int> present = read_widths(key, name), known = std::exchange(known_widths[{key, name}], widths);
    // Known 80 120, stored by now 80 200, on the tree 100 120: the second is unchanged here, so
    // 100 200 is stored. Where the counts differ, the tree's widths go in as they are.
    if (present.size() == widths.size() && known.size() == widths.size())
        for (std::size_t i = 0; i < widths.size(); ++i)
            if (widths[i] == known[i]) widths[i] = present[i];
    if (widths == present) return;
    std::string text;
    for (const int width : widths) text += (text.empty() ? "" : " ") + std::to_string(width);
    REG_store_string(key, name, text);
}
