// A push button: with its label on it, or with a bitmap on it and the label beside it.
#include "qdutilsint/blocks/buttons.h"
#include "src/blocks/blk_definition.h"

namespace {

struct ActionButton final : BLK_record<BLK_ActionButton> {
    BLK_text label = "Push Button", tooltip, bitmap;

    static BLK_properties<ActionButton> properties() {
        return {{Type::label, "Label", "Presentation", &ActionButton::label},
                {Type::tooltip, "Tooltip", "Presentation", &ActionButton::tooltip},
                {Type::bitmap, "Bitmap", "Presentation", &ActionButton::bitmap}};
    }

    // Both layouts consist of a button followed by a label, so each item keeps its place when a
    // bitmap is set or removed.
    MT_items items() override {
        // Without a bitmap the button carries the label and fills all four sides; the separate
        // label is there but hidden.
        if (bitmap.empty())
            return {{MT_BUTTON, label.str(), pass_on(MT_ACTIVATED),
                     BLK_attach(MT_TOP_SIDE, MT_BOTTOM_SIDE, MT_LEFT_SIDE, MT_RIGHT_SIDE)},
                    {MT_LABEL, label.str(), BLK_shown(false)}};
        // The button's text is the tooltip here, or the label if there is none. The label item
        // beside it is shown only if it has text.
        return {{MT_BUTTON, (tooltip.empty() ? label : tooltip).str(), pass_on(MT_ACTIVATED), BLK_bitmap(bitmap),
                 BLK_no_margin(), BLK_attach(MT_TOP_SIDE, MT_BOTTOM_SIDE, MT_RIGHT_SIDE)},
                {MT_LABEL, label.str(), BLK_shown(!label.empty()),
                 BLK_attach(MT_TOP_SIDE, MT_BOTTOM_SIDE, MT_LEFT_SIDE), BLK_attach_to(MT_RIGHT_SIDE, 0)}};
    }
};
const BLK_definition<ActionButton> definition;

}  // namespace
