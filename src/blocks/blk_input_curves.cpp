// What becomes of the curves that a command starts from. An associative result needs them.
#include "qdutilsint/blocks/buttons.h"
#include "qdutilsint/blocks/modelling.h"
#include "src/blocks/blk_choice.h"

namespace {

// A menu of what to do with the curves, with a toggle above it that decides which choices are
// open.
struct InputCurves final : BLK_choice_record<BLK_InputCurves> {
    int associative = MT_OFF;
    BLK_block<BLK_Toggle> toggle{&associative};

    InputCurves() : BLK_choice_record("Input Curves", {"Keep", "Hide", "Delete", "Replace"}) {
        toggle.set(BLK_Toggle::label, "Associative");
    }
    static BLK_properties<InputCurves> properties() {
        return {{Type::label, {&InputCurves::menu, BLK_Enumeration::label}}};
    }

    int main_item() override { return Type::option_item; }
    MT_items items() override {
        // The option is chosen afresh each time items are made: keep when associative, replace
        // when not. An earlier option does not survive this.
        option = associative ? Type::keep : Type::replace;
        set_associative(associative);
        // The own handler comes first, so the menu is up to date before the change is passed on.
        return {toggle.item(MT_on(MT_CHANGED, [this](auto*, auto* told) { set_associative(told->integer); }),
                            pass_on(MT_CHANGED)),
                menu.item()};
    }
    void set_associative(int state) {
        associative = state;
        // An associative result cannot lose its curves, so these two rows are closed while it is
        // on. The states are stored in the menu, so this also works before there is a dialog.
        for (const int row : {Type::remove, Type::replace})
            BLK_set_enumeration_option_sensitivity(menu.component(), row, !associative);
    }
};
const BLK_definition<InputCurves> definition;

}  // namespace
