// Blocks of buttons and toggles. They only report: a press as MT_ACTIVATED, a toggle as MT_CHANGED.
#pragma once
#include "qdutilsint/blocks/block.h"

struct BLK_ActionButton : BLK_type<BLK_ActionButton> {
    // BLK_block finds the type by this text through BLK_ask_type, which answers 0 when no such
    // name is registered.
    static constexpr const char* name = "ActionButton";
    static constexpr Id<BLK_text> label{0}, tooltip{1}, bitmap{2};
};

struct BLK_AlternateSolution : BLK_type<BLK_AlternateSolution> {
    static constexpr const char* name = "AlternateSolution";
    // Number 1 is passed over; the component knows a property by its number, so the gap has to
    // stay.
    static constexpr Id<BLK_text> label{0}, bitmap{2};
};

struct BLK_FlipDirection : BLK_type<BLK_FlipDirection> {
    static constexpr const char* name = "FlipDirection";
    static constexpr Id<BLK_text> label{0}, tooltip{1}, bitmap{2};
};

struct BLK_Preview : BLK_type<BLK_Preview> {
    static constexpr const char* name = "Preview";
    static constexpr Id<bool> dynamic_preview{0}, show_result{1}, alternate_solution{2};  // which items there are
    static constexpr Id<BLK_text> preview_label{3}, show_result_label{4}, show_result_bitmap{5};
    // Number 2 is passed over: the alternate solution reports 3, though the property that shows it
    // is number 2.
    enum { preview_item = 0, show_result_item = 1, alternate_solution_item = 3 };  // a callback's inner_item
};

struct BLK_Toggle : BLK_type<BLK_Toggle> {
    static constexpr const char* name = "Toggle";
    using Value = int;  // an MT_toggle_state
    static constexpr Id<BLK_text> label{0}, bitmap{1}, second_text{5};
    // An int, not a bool: BLK_set_property hands the component the address of a value of just this
    // type.
    static constexpr Id<int> value{2};
    static constexpr Id<bool> indicator{3}, on_off_only{4};
};
