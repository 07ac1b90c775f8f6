// A table of numbers, each cell a block.
#include "corebase/error.h"
#include "qdutilsint/blocks/dimensions.h"
#include "qdutilsint/blocks/lists.h"
#include "qdutilsint/blocks/numbers.h"
#include "src/blocks/blk_definition.h"

namespace {

// A new table has usual_size rows and columns, thus 3 * 3 = 9 cells.
constexpr int unbounded = BLK_string_array_desc_s::unbounded, usual_size = 3, cell_width = 4;
const BLK_string_array_desc_s named_rows{unbounded, unbounded, "Row %d"}, named_columns{unbounded, unbounded, "Col %d"};

// A block together with the action that keeps what was entered in it. The action refers to the
// block without owning it, so the two must stay together.
struct Cell {
    std::shared_ptr<BLK_any_block> block;
    std::function<void()> keep_entry;
};

// One template serves the three number types: a setting that a type lacks is dropped at compile
// time. The cell's own label is emptied because the titles of the table stand in its place.
template <class Type> Cell make_cell() {
    const auto block = std::make_shared<BLK_block<Type>>();
    block->set(Type::label, "");
    if constexpr (requires { Type::width; }) block->set(Type::width, cell_width);
    // The reference is to the block on the heap, not to the Cell, so it stays valid when a vector
    // moves or copies its cells.
    return {block, [&block = *block] {
                if constexpr (requires { Type::initial_value; }) BLK_keep_entry(block, Type::initial_value);
            }};
}

using CellMaker = Cell (*)();
// Gives nullptr for a type that cannot be a cell, which set_cell_type() uses as its test.
CellMaker find_maker(MT_TYPE type) {
    if (type == BLK_ask_type(BLK_Integer::name)) return make_cell<BLK_Integer>;
    if (type == BLK_ask_type(BLK_Double::name)) return make_cell<BLK_Double>;
    return type == BLK_ask_type(BLK_Expression::name) ? make_cell<BLK_Expression> : nullptr;
}

struct Matrix final : BLK_record<BLK_IntDoubleTable> {
    BLK_string_array_s rows = BLK_create_string_array(&named_rows, usual_size);
    BLK_string_array_s columns = BLK_create_string_array(&named_columns, usual_size);
    MT_TYPE cell_type = BLK_ask_type(BLK_Integer::name);
    std::vector<Cell> cells;  // row by row
    std::vector<Cell> shown;  // the dialog needs them still when a property has replaced them

    Matrix() { fit_cells(); }

    static BLK_properties<Matrix> properties() {
        static const MT_property_option_s cell_types[] = {
            {"Double", BLK_ask_type(BLK_Double::name)}, {"Integer", BLK_ask_type(BLK_Integer::name)}, {}};
        return {{Type::row_titles, "Row Titles", "Presentation", &Matrix::row_titles},
                {Type::column_titles, "Column Titles", "Presentation", &Matrix::column_titles},
                {Type::cell_type, "Data Type", "Value", {&Matrix::cell_type, &Matrix::set_cell_type}, cell_types}};
    }
    BLK_texts& row_titles() { return rows.strings; }
    BLK_texts& column_titles() { return columns.strings; }
    void set_cell_type(MT_TYPE type) {
        // A refused type leaves the table as it was. Otherwise the cells are cleared, because
        // fit_cells() fills only empty places and would keep blocks of the former type.
        if (!ERROR_check(find_maker(type), "blk_matrix", "false")) return;
        cells.clear();
        cell_type = type;
    }
    void property_set(int) override { fit_cells(); }
    void fit_cells() {
        const CellMaker make = find_maker(cell_type);
        // Existing cells keep their blocks, and only new places get one. A fourth column on a
        // table of 3 by 3 makes 12 cells, 3 of them new.
        cells.resize(rows.strings.size() * columns.strings.size());
        for (Cell& cell : cells)
            if (!cell.block) cell = make();
    }

    // From right to left, as the items attach to one another.
    MT_items items() override {
        // The copy shares the blocks with cells, so clearing cells does not destroy those on
        // display. For the same reason store() goes through shown.
        shown = cells;
        MT_items items;
        // With 3 columns, item 0 is the title of column 2 and item 2 that of column 0.
        for (auto title = column_titles().rbegin(); title != column_titles().rend(); ++title) {
            MT_item_s& label = items.emplace_back(MT_LABEL, *title);
            if (items.size() > 1) label.attributes.push_back(BLK_in_row_of(0));
            if (items.size() > 2) label.attributes.emplace_back(MT_IN_COLUMN_OF, 1);
        }
        for (int row = 0; row < std::ssize(row_titles()); ++row) add_row(row, items);
        return items;
    }
    void store() override {
        for (const Cell& cell : shown) cell.keep_entry();
    }
    void add_row(int row, MT_items& items) {
        const int width = static_cast<int>(column_titles().size());
        // Taken before the row adds anything, so it names the row's first item, the rightmost
        // frame, to which the others align.
        const MT_attribute in_row = BLK_in_row_of(static_cast<int>(items.size()));
        for (int column = width - 1; column >= 0; --column) {
            // Each cell hangs below the frame above it, or below its column title in row 0. The -
            // 1 steps from a component back to its frame. Type::cell_item() must agree with the
            // order of pushes here: with 3 columns a row takes 3 * 3 + 1 = 10 items, and the
            // rightmost frame of row 0 is item 3, its component item 4.
            const int above = row == 0 ? width - 1 - column : Type::cell_item(row - 1, column, width) - 1;
            items.push_back({MT_FRAME, "", in_row, MT_attribute(MT_IN_COLUMN_OF, above), MT_attribute(MT_BORDER, 0)});
            items.push_back({MT_COMPONENT, row_titles()[row] + " " + column_titles()[column],
                             cells[row * width + column].block->component()});
            items.emplace_back(MT_FRAME_END);
        }
        items.push_back({MT_LABEL, row_titles()[row], in_row});
    }
};
const BLK_definition<Matrix> definition;

}  // namespace
