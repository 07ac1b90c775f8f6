// Blocks for one choice among several. Unlike a number, the user's choice goes into the value record at once.
#pragma once
#include "qdutilsint/blocks/block.h"

struct BLK_Enumeration : BLK_type<BLK_Enumeration> {  // reports MT_CHANGED
    static constexpr const char* name = "Enumeration";
    using Value = int;                                                // the number of the option, from 0
    enum Form : int { automatic, option_menu, radio, tool_palette };  // automatic: radio for fewer than three options
    static constexpr Id<BLK_text> label{0};
    static constexpr Id<Form> form{1};
    static constexpr Id<bool> show_bitmaps{2}, horizontal{7}, show_border{9}, show_text_with_bitmaps{10};
    static constexpr Id<int> option_count{3}, initial_value{6}, columns{8};
    static constexpr Id<BLK_texts> option_labels{4}, option_bitmaps{5};  // fewer than two labels are ignored
};
// Labels or bitmaps that are null stay as they are. The next dialog shows them.
QDUTILSINT_EXPORT void BLK_set_enumeration_options(MT_component_s* enumeration, int count, const char* const* labels,
                                                   const char* const* bitmaps);
// Whether the user can choose that option.
QDUTILSINT_EXPORT void BLK_set_enumeration_option_sensitivity(MT_component_s* enumeration, int index, bool sensitive);

struct BLK_Type : BLK_type<BLK_Type> {  // the kinds of a command: a menu of all, and buttons for the last ones
    static constexpr const char* name = "Type";
    static constexpr Id<BLK_text> label{0};
    static constexpr Id<BLK_texts> option_labels{5}, option_bitmaps{6};
    static constexpr Id<bool> show_bitmaps{7}, show_shortcut{8};
    static constexpr Id<int> button_count{9}, initial_value{10};
};
