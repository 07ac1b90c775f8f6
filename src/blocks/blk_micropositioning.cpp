// Whether a drag moves things by only a part of its way, and by how many percent.
#include "qdutilsint/blocks/buttons.h"
#include "qdutilsint/blocks/modelling.h"
#include "qdutilsint/blocks/numbers.h"
#include "src/blocks/blk_definition.h"

namespace {

struct Micropositioning final : BLK_record<BLK_Micropositioning> {
    static constexpr double least_rate = 1, usual_rate = 50, most_rate = 100;
    BLK_text title = "Micro Positioning";
    int unfolded = 0, enabled = MT_OFF;
    double rate = usual_rate;
    // The two blocks work on enabled and rate through these addresses. Both fields are declared
    // first because members are initialised in order of declaration.
    BLK_block<BLK_Toggle> toggle{&enabled};
    BLK_block<BLK_Double> scale{&rate};

    Micropositioning() {
        toggle.set(BLK_Toggle::label, "Enable");
        scale.set(BLK_Double::form, BLK_scale);
        scale.set(BLK_Double::label, "Rate");
        scale.set(BLK_Double::minimum, least_rate);
        scale.set(BLK_Double::maximum, most_rate);
    }
    static BLK_properties<Micropositioning> properties() {
        return {{Type::label, "Label", "Presentation", &Micropositioning::title}};
    }

    MT_items items() override {
        // The group's start counts as an item, so the toggle is item 1 and the scale item 2;
        // enable_item and rate_item have to match.
        return {{MT_GROUP, title.str(), &unfolded}, toggle.item(), scale.item(), {MT_GROUP_END}};
    }
    // Reads the dialog into the same two variables on which the toggle and the scale were built.
    void store() override {
        mtAskItemValue(dialog(), Type::enable_item, &enabled);
        mtAskItemValue(dialog(), Type::rate_item, &rate);
    }
};
const BLK_definition<Micropositioning> definition;

}  // namespace
