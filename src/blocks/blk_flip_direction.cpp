// The button that reverses a direction.
#include "qdutilsint/blocks/buttons.h"
#include "src/blocks/blk_definition.h"

namespace {

// A button with a text to its left, both from the same label, so one property changes the two
// together.
struct FlipDirection final : BLK_record<BLK_FlipDirection> {
    BLK_text label = "Reverse Direction", tooltip = "Reverse Direction", bitmap = "reverse_direction_sc";

    static BLK_properties<FlipDirection> properties() {
        return {{Type::label, "Label", "General", &FlipDirection::label},
                {Type::tooltip, &FlipDirection::tooltip},
                {Type::bitmap, &FlipDirection::bitmap}};
    }

    MT_items items() override {
        // The button has to stay first: the text is attached to item 0 and placed in its row. It
        // is also the item whose activation is passed on to the owner of the block.
        return {
            {MT_BUTTON, label.str(), pass_on(MT_ACTIVATED), BLK_bitmap(bitmap), BLK_attach(MT_TOP_SIDE, MT_RIGHT_SIDE)},
            {MT_LABEL, label.str(), BLK_attach(MT_TOP_SIDE, MT_LEFT_SIDE), BLK_attach_to(MT_RIGHT_SIDE, 0),
             BLK_in_row_of(0)}};
    }
};
const BLK_definition<FlipDirection> definition;

}  // namespace
