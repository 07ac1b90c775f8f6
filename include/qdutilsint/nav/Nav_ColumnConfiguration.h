// The columns of a navigator in their order, and how many of them stay in place when the user scrolls.
#pragma once
#include <memory>
#include <vector>

#include "qdutilsint/nav/nav_column.h"

namespace QDS::Nav {

// Owns its columns. Copies share them: a column goes with the last configuration that holds it.
class QDUTILSINT_EXPORT ColumnConfiguration {
public:
    ColumnConfiguration() = default;
    ColumnConfiguration(const ColumnConfiguration&) = default;
    ColumnConfiguration& operator=(const ColumnConfiguration&) = default;
    virtual ~ColumnConfiguration() = default;

    void GetColumns(std::vector<NAV_column*>& columns) const;
    void SetColumns(const std::vector<NAV_column*>& columns);
    NAV_column* FindColumn(long column) const;  // by the tree list's column

    // Only columns that are shown count.
    int GetNumFrozenColumns() const;
    void SetNumFrozenColumns(int count);
    NAV_column* GetFrozenColumn() const;  // the last one
    void SetFrozenColumn(NAV_column* column);

private:
    std::vector<std::shared_ptr<NAV_column>> m_columns;
    int m_numFrozenColumns = 0;
};

}  // namespace QDS::Nav
