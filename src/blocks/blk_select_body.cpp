// Bodies, with a direction that may be reversed.
#include "src/blocks/blk_step.h"

namespace {

struct SelectBody final : BLK_record<BLK_SelectBody>, BLK_step {
    bool show_reverse_direction = false;
    BLK_block<BLK_FlipDirection> flip;

    SelectBody()
        : BLK_step({"Select Body", "Select body", "select_body", "Body"}, refresh_list(this, Type::list_item)) {
        SEL_enable_all_bodies(&selection.filter);
    }

    static BLK_properties<SelectBody> properties() {
        return {{Type::label, "Label", "General", {&SelectBody::list, List::label}},
                {Type::bitmap, "Bitmap", "General", {&SelectBody::toggle, Toggle::bitmap}},
                {Type::tooltip, "Tooltip", "General", {&SelectBody::toggle, Toggle::tooltip}},
                {Type::cue, "Cue", "General", {&SelectBody::toggle, Toggle::cue}},
                {Type::show_reverse_direction, "Display Reverse Direction", "General",
                 &SelectBody::show_reverse_direction}};
    }

    MT_items items() override {
        return {toggle_item(), list_item(), below_row(flip.item(BLK_shown(show_reverse_direction)))};
    }
};
const BLK_definition<SelectBody> definition;

}  // namespace
