// A text, with a bitmap before it.
#include "qdutilsint/blocks/texts.h"
#include "src/blocks/blk_definition.h"

namespace {

// Makes two items in both of its layouts, so the text is item 1 with or without a bitmap.
struct Label final : BLK_record<BLK_Label> {
    BLK_text label = "<Label>", bitmap;
    bool word_wrap = false;

    static BLK_properties<Label> properties() {
        return {{Type::label, "Label", "Presentation", &Label::label},
                {Type::bitmap, "Bitmap", "Presentation", &Label::bitmap},
                {Type::word_wrap, "Word Wrap", "Presentation", &Label::word_wrap}};
    }

    MT_items items() override {
        MT_items items = bitmap.empty() ? text_alone() : text_after_bitmap();
        // The text is last in both layouts, so the wrapping lands on it and not on the bitmap.
        if (word_wrap) items.back().attributes.emplace_back(MT_WORD_WRAP);
        return items;
    }
    // The hidden first item takes the place of the bitmap, and the text fills the form on all four
    // sides.
    MT_items text_alone() const {
        return {{MT_LABEL, "", BLK_shown(false), BLK_no_margin()},
                {MT_LABEL, label.str(), BLK_attach(MT_TOP_SIDE, MT_BOTTOM_SIDE, MT_LEFT_SIDE, MT_RIGHT_SIDE)}};
    }
    // The text starts 5 pixels to the right of item 0, so the bitmap has to come first.
    MT_items text_after_bitmap() const {
        return {
            {MT_LABEL, "", BLK_bitmap(bitmap), BLK_no_margin(), BLK_attach(MT_TOP_SIDE, MT_BOTTOM_SIDE, MT_LEFT_SIDE)},
            {MT_LABEL, label.str(), BLK_attach(MT_TOP_SIDE, MT_BOTTOM_SIDE, MT_RIGHT_SIDE),
             BLK_attach_to(MT_LEFT_SIDE, 0), BLK_offset(MT_LEFT_SIDE, BLK_gap_after_bitmap)}};
    }
};
const BLK_definition<Label> definition;

}  // namespace
