// Code for designers, names of bitmaps, bounded lists of texts.
#include "qdutilsint/blocks/blk_init.h"
#include "qdutilsint/blocks/numbers.h"
#include "tests/blocks/blocks.h"

namespace {

TEST_F(Blocks, CodeNamesWhatIsNotAsInANewBlock) {
    const std::string first = "#error \"TODO: Add a block of type 'Double (UICOMP_double)' to this dialog\"\n";
    BLK_block<BLK_Double> block;
    block.set(BLK_Double::increment, 1 + 5e-11);
    block.set(BLK_Double::width, 4);
    EXPECT_EQ(code_of(block), first + "    \n");

    block.set(BLK_Double::form, BLK_combo_box);
    block.set(BLK_Double::label, {});
    block.set(BLK_Double::bitmap, "a*/ b*\\\n/");
    block.set(BLK_Double::initial_value, 2.5);
    block.set(BLK_Double::dimensionality, KQ_UNIT_MEASURE_TYPE_e(90));
    block.set(BLK_Double::include_maximum, false);
    block.set(BLK_Double::wrap_spin, true);
    EXPECT_EQ(code_of(block), first +
                                  "    /* ==> Set 'Dialog Form' to 'Combo Box' */\n"
                                  "    /* ==> Set 'Label' to '<NULL>' */\n"
                                  "    /* ==> Set 'Bitmap' to 'a*\\/ b*\\\\n/_sc.bmp' */\n"
                                  "    /* ==> Set 'Initial Value' to 2.5 */\n"
                                  "    /* ==> Set 'Dimensionality' to 90 */\n"
                                  "    /* ==> Set 'Include Maximum Value' to False/Off */\n"
                                  "    /* ==> Set 'Wrap Spin' to True/On */\n"
                                  "    \n");
}

struct Snaps final : MT_component_s {
    using Value = void;
    enum { mask_id, names_id };
    int mask = 0;
    BLK_texts names;
    MT_items items() override { return {}; }
    void* ask_property(int id) override {
        return id == mask_id ? static_cast<void*>(&mask) : new QDS::MTComp::PropertyValue{names};
    }
};

TEST_F(Blocks, CodeSpellsOutSetsOfBitsAndListsOfTexts) {
    static const MT_property_option_s snaps[] = {{"Mid", 16}, {"End", 8}, {"Any", 24}, {"Centre", 128}, {}};
    const MT_component_property_s properties[] = {{Snaps::mask_id, "Mask", "General", MT_prop_bits, 0, snaps},
                                                  {Snaps::mask_id, "Owner", "General", MT_prop_pointer},
                                                  {Snaps::names_id, "Names", "General", MT_prop_texts},
                                                  MT_no_more_properties};
    const MT_TYPE type = MT_register_component<Snaps>("{SNAPS}", "Snaps", MT_NO_KIND, properties);
    const BLK_any_block block(type);
    const auto code_with = [&](int mask, BLK_texts names) {
        static_cast<Snaps*>(block.component())->mask = mask;
        static_cast<Snaps*>(block.component())->names = names;
        const std::string code =
            BLK_take_property<BLK_text>(BLK_generate_block_code(type, "Snaps", block.component())).str();
        return code.substr(code.find('\n') + 1);
    };
    EXPECT_EQ(code_with(0, {}), "    /* ==> Set 'Names' to NULL */\n    \n");
    EXPECT_EQ(code_with(8, {"a", ""}),
              "    /* ==> Set 'Mask' to 'End|Any' */\n    /* ==> Set 'Names' to {\"a\", \"\"} */\n    \n");
    EXPECT_THAT(code_with(3, {}), HasSubstr("'Mask' to 3 */"));
}

TEST(BlockBitmaps, NamesGetASizeAndAnExtension) {
    const std::pair<BLK_text, BLK_text> cases[] = {{{}, {}},
                                                   {"", ""},
                                                   {"ab", "ab_sc.bmp"},
                                                   {"_sm", "_sm_sc.bmp"},
                                                   {"x_sm.bmp", "x_sm.bmp"},
                                                   {"redball.bmp", "redball_sc.bmp"},
                                                   {"plane_lc", "plane_lc.bmp"},
                                                   {"big_lm.BMP", "big_lm.bmp"},
                                                   {"a.png", "a.png_sc.bmp"}};
    for (const auto& [name, file] : cases) EXPECT_STREQ(BLK_bitmap_file_name(name).c_str(), file.c_str());
}

TEST(BlockStringArrays, KeepWithinTheirBounds) {
    static const BLK_string_array_desc_s rows{2, 4, "Row %d"};
    BLK_string_array_s array = BLK_create_string_array(&rows, 2);
    const auto after = [&](QDS::MTComp::PropertyValue value) {
        BLK_set_string_array_from_property(&array, &value);
        return BLK_take_property<BLK_texts>(BLK_string_array_to_property(&array));
    };
    EXPECT_THAT(after({{"x"}}), ElementsAre("x", "Row 2"));
    BLK_resize_string_array(&array, 4);
    for (const int length : {-1, 1, 5}) BLK_resize_string_array(&array, length);
    EXPECT_THAT(take_assertions(), ElementsAre("size >= 0", HasSubstr("min_length"), HasSubstr("max_length")));
    EXPECT_THAT(array.strings, ElementsAre("x", "Row 2", "Row 3", "Row 4"));
    EXPECT_THAT(after({{"a", "b", "c", "d", "e"}}), ElementsAre("a", "b", "c", "d"));
    EXPECT_THAT(after({}), ElementsAre("a", "b"));
}

}  // namespace
