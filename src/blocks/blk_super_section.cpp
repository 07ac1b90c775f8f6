// A section that is picked, or sketched.
#include "src/blocks/blk_step.h"

namespace {

struct SuperSection final : BLK_record<BLK_SuperSection>, BLK_step {
    int sketch_state = MT_OFF;
    BLK_text sketch_text = "Sketch Section", sketch_bitmap = "sketch_sc";

    SuperSection()
        : BLK_step({"Select Section", "Select curve", "sectionbuilder", "Select Section"},
                   refresh_list(this, Type::list_item)) {
        SEL_enable_all_wires_and_edges(&selection.filter, true);
        intent.curves = SEL_offer_rules(SEL_edge_rules);
    }

    static BLK_properties<SuperSection> properties() {
        return {{Type::label, "Label", "General", {&SuperSection::list, List::label}},
                {Type::cue, "Cue", "General", {&SuperSection::toggle, Toggle::cue}},
                {Type::sketch_text, &SuperSection::sketch_text},
                {Type::sketch_bitmap, &SuperSection::sketch_bitmap}};
    }

    MT_items items() override {
        return {toggle_item(), beside_toggle({MT_TOGGLE, sketch_text.str(), &sketch_state, BLK_bitmap(sketch_bitmap)}),
                list_item(true)};
    }
};
const BLK_definition<SuperSection> definition;

}  // namespace
