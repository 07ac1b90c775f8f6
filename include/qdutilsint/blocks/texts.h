// Blocks that show or take a text.
#pragma once
#include <array>

#include "corebase/text.h"
#include "qdutilsint/blocks/block.h"

struct BLK_Label : BLK_type<BLK_Label> {
    static constexpr const char* name = "Label";
    static constexpr Id<BLK_text> label{0}, bitmap{1};
    static constexpr Id<bool> word_wrap{2};
};

struct BLK_String : BLK_type<BLK_String> {
    static constexpr const char* name = "String";
    using Value = TEXT_s*;  // owned by the record; may be null
    enum Form : int { input_box, wide_string, combo_box };
    static constexpr Id<BLK_text> label{0}, second_text{1}, bitmap{2}, initial_value{3};
    static constexpr Id<int> maximum_length{4};  // in characters; 0 for any
    static constexpr Id<bool> flag{5};           // only kept
    static constexpr Id<Form> form{6};
};

struct BLK_FileSelect : BLK_type<BLK_FileSelect> {
    static constexpr const char* name = "FileSelect";
    static constexpr int most_characters = 1156;
    using Value = std::array<char, 3 * most_characters + 1>;  // a file name, which may hold environment variables
    enum Scope : int { native_and_managed, native_only };
    enum Layout : int { narrow, wide };
    static constexpr Id<BLK_text> label{0}, button_label{1}, button_bitmap{2}, value{5}, title{7}, cue{8};
    static constexpr Id<Scope> scope{3};
    static constexpr Id<Layout> layout{4};
    static constexpr Id<int> width{6}, filter{9};  // in characters; a file type of CFI_
};
