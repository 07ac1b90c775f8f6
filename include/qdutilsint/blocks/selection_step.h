// The two blocks that every selection block is made of. Both stand on a selection that their owner keeps: their value
// record is a pointer to it. Either pointer may be null.
#pragma once
#include "qdutilsint/blocks/block.h"
#include "widgetry/dialogs/mt_options.h"

class SEL_intent;

// While it is active, the user's picks go to its selection. One is active in the whole session, at most, and none when
// its dialog comes up. The item that holds it is told MT_CHANGED, with 1 when it becomes active and 0 when that ends.
struct BLK_SelectionToggle : BLK_type<BLK_SelectionToggle> {
    static constexpr const char* name = "SelectionToggle";
    using Value = QDUI_selection_s*;
    static constexpr Id<BLK_text> cue{0}, tooltip{1}, bitmap{2};
    static constexpr Id<const MT_options_s*> options{3};  // borrowed; with them it is a menu of methods
    static constexpr Id<int> option{4};
    static constexpr Id<MT_component_s*> label_component{5};  // borrowed; emphasised while the toggle is active
    static constexpr Id<bool> active{6};
};

// A label with the number of selected objects. It puts itself before the selection's callback for as long as it lives.
struct BLK_SelectObjectList : BLK_type<BLK_SelectObjectList> {
    static constexpr const char* name = "SelectObjectList";
    using Value = QDUI_selection_s*;
    static constexpr Id<BLK_text> label{0}, tooltip{1};
    static constexpr Id<bool> show_list_button{3};
    static constexpr Id<MT_component_s*> toggle{4};  // borrowed; pressing the label activates it
};

// ---- For the owner of a block that is made of these two. Any other block is an internal error. ----
// It lives as long as the block, and keeps what was picked when the dialog is gone. Whoever wants to hear of picks puts
// a callback there that calls the former one.
QDUTILSINT_EXPORT QDUI_selection_s& BLK_ask_selection(const BLK_any_block& block);
QDUTILSINT_EXPORT bool BLK_has_selection(const BLK_any_block& block);
QDUTILSINT_EXPORT SEL_intent& BLK_ask_intent(const BLK_any_block& block);   // the rules that its options leave
QDUTILSINT_EXPORT void BLK_activate_selection(const BLK_any_block& block);  // from the dialog's MT_START_CB on
