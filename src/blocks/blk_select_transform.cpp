// Objects that define a position.
#include "src/blocks/blk_step.h"

namespace {

struct SelectTransform final : BLK_record<BLK_SelectTransform>, BLK_step {
    SelectTransform() : BLK_step({"Define Position", "Select object", "csys_dynamics", "Position"}) {}

    static BLK_properties<SelectTransform> properties() {
        return {{Type::label, "Label", "Presentation", {&SelectTransform::list, List::label}},
                {Type::cue, "Cue", "Selection", {&SelectTransform::toggle, Toggle::cue}},
                {Type::tooltip, {&SelectTransform::toggle, Toggle::tooltip}},
                {Type::bitmap, {&SelectTransform::toggle, Toggle::bitmap}}};
    }

    MT_items items() override { return {toggle_item(), list_item()}; }
};
const BLK_definition<SelectTransform> definition;

}  // namespace
