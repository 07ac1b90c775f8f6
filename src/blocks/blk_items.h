// Short words for the attributes that blocks give their items.
#pragma once
#include "qdutilsint/blocks/block.h"

inline MT_attribute BLK_shown(bool shown) { return {MT_VISIBLE, shown}; }
inline MT_attribute BLK_bitmap(const BLK_text& name) { return {MT_BITMAP, name.str().c_str()}; }
inline MT_attribute BLK_no_margin() { return {MT_NO_MARGIN, true}; }
inline MT_attribute BLK_in_row_of(int item) { return {MT_IN_ROW_OF, item}; }
inline MT_attribute BLK_attach(std::same_as<MT_side> auto... sides) { return {MT_ATTACH_TO_FORM, sides...}; }
inline MT_attribute BLK_fill() { return BLK_attach(MT_TOP_SIDE, MT_BOTTOM_SIDE, MT_LEFT_SIDE, MT_RIGHT_SIDE); }
inline MT_attribute BLK_attach_to(MT_side side, int item) { return {MT_ATTACH_TO_ITEM, side, item}; }
inline MT_attribute BLK_offset(MT_side side, int pixels) { return {MT_ATTACH_OFFSET, side, pixels}; }
inline constexpr int BLK_gap_after_bitmap = 5;  // pixels

inline MT_rows BLK_blank_combo_rows() { return {" ", " ", " ", " "}; }

// Two items: a bitmap where there is one to show, and the entry beside it.
MT_items BLK_entry_with_bitmap(MT_item_s entry, const BLK_text& bitmap, bool bitmap_shown);
inline constexpr int BLK_entry_item = 1;
