/*
 * Builds a row of two items in which the bitmap stays in the list even when hidden, so the entry
 * is item 1 either way; only its attachment changes, from the bitmap to the form's left edge.
 */
#include "src/blocks/blk_items.h"

MT_items BLK_entry_with_bitmap(MT_item_s entry, const BLK_text& bitmap, bool bitmap_shown) {
    constexpr int bitmap_item = 0;
    entry.attributes.insert(
        entry.attributes.end(),
        {BLK_in_row_of(bitmap_shown ? bitmap_item : BLK_entry_item), BLK_attach(MT_TOP_SIDE, MT_RIGHT_SIDE),
         bitmap_shown ? BLK_attach_to(MT_LEFT_SIDE, bitmap_item) : BLK_attach(MT_LEFT_SIDE),
         BLK_offset(MT_LEFT_SIDE, bitmap_shown ? BLK_gap_after_bitmap : 0)});
    return {{MT_LABEL, "", BLK_bitmap(bitmap.c_str() ? bitmap : "blank_sc.bmp"), BLK_no_margin(),
             BLK_shown(bitmap_shown), BLK_attach(MT_TOP_SIDE, MT_LEFT_SIDE)},
            std::move(entry)};
}
