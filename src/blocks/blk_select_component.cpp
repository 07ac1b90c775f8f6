// Components of an assembly. The filter is left to the owner.
#include "src/blocks/blk_step.h"

namespace {

struct SelectComponent final : BLK_record<BLK_SelectComponent>, BLK_step {
    SelectComponent() : BLK_step({"Select Component", "Select component", "piecepart", "Component"}) {}

    static BLK_properties<SelectComponent> properties() {
        return {{Type::label, "Label", "General", {&SelectComponent::list, List::label}},
                {Type::tooltip, "Tooltip", "General", {&SelectComponent::toggle, Toggle::tooltip}},
                {Type::bitmap, "Bitmap", "General", {&SelectComponent::toggle, Toggle::bitmap}},
                {Type::cue, "Cue", "General", {&SelectComponent::toggle, Toggle::cue}}};
    }

    MT_items items() override { return {toggle_item(), list_item()}; }
};
const BLK_definition<SelectComponent> definition;

}  // namespace
