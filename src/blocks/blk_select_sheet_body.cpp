// Sheet bodies. The filter is left to the owner.
#include "src/blocks/blk_step.h"

namespace {

struct SelectSheetBody final : BLK_record<BLK_SelectSheetBody>, BLK_step {
    SelectSheetBody() : BLK_step({"Select Sheet Body", "Select sheet body", "select_sheet", "Sheet Body"}) {}

    static BLK_properties<SelectSheetBody> properties() {
        return {{Type::label, "Label", "General", {&SelectSheetBody::list, List::label}},
                {Type::tooltip, "Tooltip", "General", {&SelectSheetBody::toggle, Toggle::tooltip}},
                {Type::bitmap, "Bitmap", "General", {&SelectSheetBody::toggle, Toggle::bitmap}},
                {Type::cue, "Cue", "General", {&SelectSheetBody::toggle, Toggle::cue}}};
    }

    MT_items items() override { return {toggle_item(), list_item()}; }
};
const BLK_definition<SelectSheetBody> definition;

}  // namespace
