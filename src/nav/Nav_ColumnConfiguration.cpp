/*
 * Keeps an ordered list of columns, which it owns, and the number of them that are frozen.
 * SetColumns takes over the columns it is given, while the getters hand out plain pointers that
 * stay valid only as long as the column is held. The frozen number counts shown columns from the
 * front, so hidden ones in between don't add to it.
 */
#include "qdutilsint/nav/Nav_ColumnConfiguration.h"

#include <algorithm>

#include "corebase/error.h"

namespace QDS::Nav {

constexpr const char* source = "Nav_ColumnConfiguration";
using Column = std::shared_ptr<NAV_column>;

// By tag, since undo may take the column away first.
static Column own(NAV_column* column) {
    return {column, [tag = column->tag()](NAV_column*) { OM_delete_object(TAG_ask_pointer_of_tag(tag)); }};
}

void ColumnConfiguration::GetColumns(std::vector<NAV_column*>& columns) const {
    columns.clear();
    for (const Column& column : m_columns) columns.push_back(column.get());
}

void ColumnConfiguration::SetColumns(const std::vector<NAV_column*>& columns) {
    std::vector<Column> owned;
    for (NAV_column* column : columns) {
        // A column already held keeps its present owner, since a second one would delete it twice.
        // Columns missing from the new list are deleted when the old list is replaced, unless
        // something else shares them.
        const auto held = std::ranges::find(m_columns, column, &Column::get);
        owned.push_back(held != m_columns.end() ? *held : own(column));
    }
    m_columns = std::move(owned);
}

NAV_column* ColumnConfiguration::FindColumn(long column) const {
    const auto found = std::ranges::find(m_columns, column, [](const Column& held) { return held->ask_tl_column(); });
    return found == m_columns.end() ? nullptr : found->get();
}

int ColumnConfiguration::GetNumFrozenColumns() const {
    ERROR_check(m_numFrozenColumns >= 0 && m_numFrozenColumns <= static_cast<int>(m_columns.size()), source,
                "m_numFrozenColumns >= 0 && m_numFrozenColumns <= (int)m_columns.size()");
    return m_numFrozenColumns;
}
void ColumnConfiguration::SetNumFrozenColumns(int count) {
    ERROR_check(count >= 0 && count <= static_cast<int>(m_columns.size()), source,
                "numFrozenColumns >= 0 && numFrozenColumns <= (int)m_columns.size()");
    m_numFrozenColumns = count;
}

NAV_column* ColumnConfiguration::GetFrozenColumn() const {
    int shown = 0;
    for (const Column& column : m_columns)
        if (column->ask_shown() && ++shown == m_numFrozenColumns) return column.get();
    return nullptr;
}
void ColumnConfiguration::SetFrozenColumn(NAV_column* column) {
    const auto last = std::ranges::find(m_columns, column, &Column::get);
    ERROR_check(!column || last != m_columns.end(), source,
                "column == 0 || std::find(m_columns.begin(), m_columns.end(), column) != m_columns.end()");
    // The range includes the column itself. In the order A shown, B hidden, C shown, freezing C
    // gives 2; null gives an empty range and so 0.
    const auto end = !column ? m_columns.begin() : last == m_columns.end() ? last : std::next(last);
    m_numFrozenColumns = std::count_if(m_columns.begin(), end, [](const Column& held) { return held->ask_shown(); });
}

}  // namespace QDS::Nav
