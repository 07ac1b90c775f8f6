// What a query has found in a part library.
#pragma once
#include <algorithm>
#include <string>
#include <vector>

namespace QDS {

enum RSET_type { RSET_integer = 0, RSET_real = 1, RSET_text = 2 };

class RSET {  // its receiver deletes it
public:
    struct Column {
        const char* name;  // as the library has it
        RSET_type type;
        std::vector<std::string> values{};  // one for each record
    };
    explicit RSET(std::vector<Column> columns) : m_columns(std::move(columns)) {}

    int AskRowCount() const { return static_cast<int>(m_columns.front().values.size()); }
    const std::vector<Column>& AskColumns() const { return m_columns; }
    const char* AskKeyColumn() const { return m_columns.front().name; }  // its values tell the records apart
    const std::string& AskValue(int row, const std::string& column) const {
        return std::ranges::find(m_columns, column, &Column::name)->values.at(row);
    }

private:
    const std::vector<Column> m_columns;
};

}  // namespace QDS
