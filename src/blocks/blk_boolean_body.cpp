// How a new body is combined with another, and with which.
#include "qdutilsint/blocks/modelling.h"
#include "qdutilsint/blocks/selections.h"
#include "src/blocks/blk_choice.h"

namespace {

// Sew is always known here as an initial option, even though the menu offers it only when show_sew
// is set.
const MT_property_option_s operations[] = {
    {"None", BLK_BooleanBody::none},         {"Unite", BLK_BooleanBody::unite},
    {"Subtract", BLK_BooleanBody::subtract}, {"Intersect", BLK_BooleanBody::intersect},
    {"Sew", BLK_BooleanBody::sew},           {}};

struct BooleanBody final : BLK_choice_record<BLK_BooleanBody> {
    bool show_sew = false;
    BLK_block<BLK_SelectBody> target;

    // The menu starts without names, because they depend on show_sew, which is not set yet;
    // items() fills them in.
    BooleanBody() : BLK_choice_record("Boolean Option", {}) {
        menu.set(BLK_Enumeration::show_bitmaps, true);
        menu.set(BLK_Enumeration::show_text_with_bitmaps, true);
    }

    static BLK_properties<BooleanBody> properties() {
        return {{Type::initial_option, "Initial Option", "General", &BooleanBody::option, operations},
                {Type::show_sew, "Display Sew Option", "General", &BooleanBody::show_sew},
                {Type::label, {&BooleanBody::menu, BLK_Enumeration::label}}};
    }
    // Runs after any property, as the initial option decides whether the target is wanted.
    void property_set(int) override { show_option(); }

    MT_items items() override {
        // Names and bitmaps are matched by position, so both lists must keep the order of the
        // options. Sew comes last, and leaving it out moves none of the others.
        offer(show_sew ? BLK_names{"##49None", "##02Unite", "##02Subtract", "##04Intersect", "Sew"}
                       : BLK_names{"##48None", "##01Unite", "##01Subtract", "##03Intersect"},
              {"booleancreate_sc", "booleanunite_sc", "booleansubtract_sc", "booleanintersect_sc", "sew_sc"});
        // A target body goes with every operation except none.
        return menu_and({{target.item(), BLK_unless(Type::none)}});
    }
};
const BLK_definition<BooleanBody> definition;

}  // namespace
