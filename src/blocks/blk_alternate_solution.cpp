// The button that leads from one solution to the next.
#include "qdutilsint/blocks/buttons.h"
#include "src/blocks/blk_definition.h"

namespace {

struct AlternateSolution final : BLK_record<BLK_AlternateSolution> {
    BLK_block<BLK_ActionButton> button;

    // These are defaults of the inner button, set before any property of the block can replace
    // them.
    AlternateSolution() {
        button.set(BLK_ActionButton::label, "Alternate Solution");
        button.set(BLK_ActionButton::bitmap, "cycle_solutions");
    }

    // Both properties lead straight to the inner button, so the record holds no copies that would
    // have to be kept in step.
    static BLK_properties<AlternateSolution> properties() {
        return {{Type::label, "Label", "General", {&AlternateSolution::button, BLK_ActionButton::label}},
                {Type::bitmap, "Bitmap", "General", {&AlternateSolution::button, BLK_ActionButton::bitmap}}};
    }

    MT_items items() override { return {button.item()}; }
};
const BLK_definition<AlternateSolution> definition;

}  // namespace
