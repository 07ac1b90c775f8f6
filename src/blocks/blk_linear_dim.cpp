// A distance, whose direction may be reversed.
#include "qdutilsint/blocks/buttons.h"
#include "src/blocks/blk_dimension.h"

namespace {

struct LinearDim final : BLK_dimension_record<BLK_LinearDim> {
    // Decides only whether the flip button is visible, not whether it exists.
    bool show_reverse_direction = false;
    BLK_block<BLK_FlipDirection> flip;

    static BLK_properties<LinearDim> properties() {
        return {{Type::label, "Label", "General", {&LinearDim::field, BLK_field::label}},
                {Type::value, "Value", "General", {&LinearDim::ask_formula, &LinearDim::set_formula}},
                {Type::show_reverse_direction, &LinearDim::show_reverse_direction}};
    }
    // The dialog call gets nullptr in place of a variable, so no answer comes back through it; the
    // text returned is what the field holds afterwards, with or without a dialog.
    BLK_text ask_formula() const {
        if (dialog()) mtAskItemValue(dialog(), 0, nullptr);
        return field.ask(BLK_field::value);
    }
    void set_formula(const BLK_text& text) { field.set(BLK_field::value, text); }

    MT_items items() override {
        // The flip button stays in the list while hidden, so the item count is fixed.
        return {field.item(pass_on(MT_CHANGED), pass_on(MT_ACTIVATED)), flip.item(BLK_shown(show_reverse_direction))};
    }
};
const BLK_definition<LinearDim> definition;

}  // namespace
