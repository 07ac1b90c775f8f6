// Blocks for lists and tables. Their properties take effect in the next dialog.
#pragma once
#include "qdutilsint/blocks/block.h"

// It only reports, as MT_ACTIVATED: the owner does what the buttons say. mtQueryList gives the selection, and
// mtChangeItemRows changes what is shown. All buttons but Add start switched off; the owner switches them on by
// mtChangeItemSensitivity(MT_ask_component_dialog_data(list.component()), BLK_ListBox::delete_item, true).
struct BLK_ListBox : BLK_type<BLK_ListBox> {
    static constexpr const char* name = "ListBox";
    enum Selection : int { single, multiple };
    enum Controls : int { no_controls, add_and_remove, move_up_and_down, all_controls };
    enum { list_item = 1, add_item, delete_item, move_down_item, move_up_item };  // a callback's inner_item
    static constexpr Id<BLK_text> label{0};
    static constexpr Id<BLK_texts> list_items{4};
    static constexpr Id<Selection> selection{5};
    static constexpr Id<int> height{6}, maximum_height{8}, minimum_height{9};  // in rows
    static constexpr Id<bool> resize_with_dialog{7}, fixed_width_font{10};
    static constexpr Id<int> characters_per_line{11};  // only kept
    static constexpr Id<Controls> controls{12};
};

struct BLK_SetList : BLK_type<BLK_SetList> {  // adds and deletes sets itself; moving them is the owner's to do
    static constexpr const char* name = "SetList";
    using Value = int;  // the number of sets
    enum { move_down_item = 3, move_up_item, tree_item };
    static constexpr Id<int> column_count{0};
    static constexpr Id<bool> show_reorder_controls{1};
    static constexpr Id<BLK_texts> column_titles{2};
};

struct BLK_IntDoubleTable : BLK_type<BLK_IntDoubleTable> {
    static constexpr const char* name = "IntDoubleTable";
    static constexpr Id<BLK_texts> row_titles{4}, column_titles{5};
    static constexpr Id<MT_TYPE> cell_type{6};  // that of Integer, Double or Expression

    // Which of the block's items holds a cell. A row runs from its last column to its title, each cell in a frame.
    static constexpr int cell_item(int row, int column, int columns) {
        constexpr int items_per_cell = 3;
        return columns + row * (items_per_cell * columns + 1) + items_per_cell * (columns - 1 - column) + 1;
    }
};
