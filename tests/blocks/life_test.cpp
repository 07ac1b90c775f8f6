// Every type that is registered, through its life.
#include <set>

#include "application/sample_part.h"
#include "corebase/error.h"
#include "modelstore/context.h"
#include "tests/blocks/blocks.h"

namespace {

struct BlockLife : Blocks {
    BlockLife() { CONTEXT_set_root_part(create_sample_part()); }
    void for_each_type(const std::function<void(const BLK_type_s&, MT_TYPE)>& check) {
        for (const BLK_type_s& type : BLK_ask_types()) {
            SCOPED_TRACE(type.name);
            if (const MT_TYPE number = BLK_ask_type(type.name)) check(type, number);
            EXPECT_THAT(take_assertions(), IsEmpty());
        }
    }
};

template <class T> T ask(const BLK_any_block& block, const MT_component_property_s& property) {
    return BLK_take_property<T>(MT_ask_component_property(block.component(), property.id));
}

// Set before a dialog shows the block, and while one does. Designers hear of it unless it is the default.
template <class T> void expect_kept(MT_TYPE type, const MT_component_property_s& property, const T& value) {
    const BLK_any_block before(type), meanwhile(type);
    const bool is_default = ask<T>(before, property) == value;
    BLK_set_property(before.component(), property.id, value);
    EXPECT_EQ(ask<T>(before, property), value);
    EXPECT_EQ(code_of(before).find(std::string("Set '") + property.name + "' to ") == std::string::npos, is_default);
    { const Shown shown(before); }
    const Shown shown(meanwhile);
    BLK_set_property(meanwhile.component(), property.id, value);
    EXPECT_EQ(ask<T>(meanwhile, property), value);
}

void expect_property_kept(MT_TYPE type, const MT_component_property_s& property) {
    SCOPED_TRACE(property.name);
    const BLK_any_block fresh(type);
    const bool is_bitmap = std::string_view(property.name) == "Bitmap";
    if (property.type == MT_prop_text) expect_kept<BLK_text>(type, property, is_bitmap ? "ball_sc.bmp" : "2");
    if (property.type == MT_prop_integer) expect_kept(type, property, ask<int>(fresh, property) + 1);
    if (property.type == MT_prop_real) expect_kept(type, property, ask<double>(fresh, property) + 0.5);
    if (property.type == MT_prop_logical) expect_kept(type, property, !ask<bool>(fresh, property));
    if (property.type == MT_prop_texts) expect_kept(type, property, BLK_texts{"a", "b", "c"});
    ASSERT_EQ(property.options != nullptr, property.type == MT_prop_choice || property.type == MT_prop_bits);
    for (auto* option = property.options; option && option->name; ++option) expect_kept(type, property, option->value);
}

TEST_F(BlockLife, TypesAreNumberedInTheOrderOfTheirTable) {
    std::set<std::string> class_ids;
    for (const BLK_type_s& type : BLK_ask_types()) class_ids.insert(type.class_id);
    EXPECT_EQ(class_ids.size(), 66u);
    std::vector<MT_TYPE> numbers;
    for_each_type([&](auto&, MT_TYPE number) { numbers.push_back(number); });
    EXPECT_EQ(numbers.size(), 66u);
    EXPECT_TRUE(std::ranges::is_sorted(numbers));
}

TEST_F(BlockLife, EachDescribesItselfToDesigners) {
    for_each_type([](const BLK_type_s& type, MT_TYPE number) {
        const char *bitmap{}, *name = "", *description{}, *author{}, *comment{};
        MT_call_component_function(
            number, MT_fn_describe_type,
            {(MT_word_t)&bitmap, (MT_word_t)&name, (MT_word_t)&description, (MT_word_t)&author, (MT_word_t)&comment});
        EXPECT_STREQ(bitmap, type.bitmap);
        EXPECT_STREQ(description, type.description);
        EXPECT_TRUE(!name && author && comment);
        EXPECT_EQ((const char*)MT_call_component_function(number, MT_fn_designer_name).value(),
                  std::string("STYLERNAME___") + type.designer_key);
        EXPECT_EQ(MT_call_component_function(number, MT_fn_question, {true}), 0);
        for (int id = MT_fn_write_include; id <= MT_fn_write_assignment; ++id)
            EXPECT_EQ(MT_call_component_function(number, id), 0);
        EXPECT_THAT(code_of(BLK_any_block(number)),
                    testing::StartsWith(std::string("#error \"TODO: Add a block of type '") + type.display_name +
                                        "' to this dialog\"\n"));
    });
}

TEST_F(BlockLife, OnlySomeHaveTheOptionalFunctions) {
    using Answer = std::optional<MT_word_t>;
    const std::tuple<const char*, Answer, Answer> cases[] = {
        {"Integer", false, 0},  {"Double", false, 0},   {"String", true, 1},  {"Toggle", {}, {}},
        {"Enumeration", {}, 0}, {"ListBox", false, {}}, {"LinearDim", {}, {}}};
    for (const auto& [name, flag, main_item] : cases) {
        const MT_TYPE type = BLK_ask_type(name);
        const BLK_any_block block(type);
        const auto self = (MT_word_t)block.component();
        bool answer = flag == false;
        const bool answered = MT_call_component_function(type, MT_fn_ask_flag, {self, (MT_word_t)&answer}).has_value();
        EXPECT_EQ(answered ? Answer(answer) : Answer(), flag) << name;
        EXPECT_EQ(MT_call_component_function(type, MT_fn_main_item, {self}), main_item) << name;
        EXPECT_EQ(MT_call_component_function(type, MT_fn_question, {false}), true) << name;
    }
}

TEST_F(BlockLife, EachKeepsEveryPropertyThatDesignersSee) {
    for_each_type([](auto&, MT_TYPE number) {
        std::set<int> ids;
        for (auto* property = MT_ask_component_type_properties(number); property->type != MT_prop_end; ++property) {
            EXPECT_TRUE(ids.insert(property->id).second);
            expect_property_kept(number, *property);
        }
    });
}

TEST_F(BlockLife, EachIsShownStoredAndShownAgainUnchanged) {
    for_each_type([](auto&, MT_TYPE number) {
        const BLK_any_block block(number);
        const std::string code = code_of(block);
        std::vector<std::string> seen;
        const auto look = [&] { seen.push_back(UI_show().back()); };
        UI_script user{{"Block", {look, "press OK", look, "press Cancel"}}};
        EXPECT_EQ(mtDialogExtended("", "Block", {block.item()}), MT_OK);
        EXPECT_EQ(mtDialogExtended("", "Block", {block.item()}), MT_CANCEL);
        EXPECT_GT(std::ranges::count(seen[0], '\n'), 2) << "more than a title and buttons";
        EXPECT_EQ(seen[0], seen[1]);
        EXPECT_EQ(code_of(block), code);
        EXPECT_FALSE(MT_ask_component_dialog_data(block.component()));
    });
}

TEST_F(BlockLife, AnUnknownPropertyFailsAnAssertionOfTheTypesFile) {
    for_each_type([](auto&, MT_TYPE number) {
        const BLK_any_block block(number);
        constexpr int unknown = 99;
        EXPECT_FALSE(MT_ask_component_property(block.component(), unknown));
        BLK_set_property(block.component(), unknown, 1);
        for (const ERROR_assertion_s& failed : ERROR_ask_assertions())
            EXPECT_THAT(failed.source, testing::MatchesRegex("blk_[a-z_]+"));
        const std::vector<std::string> failed = take_assertions();
        if (MT_ask_component_type_properties(number)->type != MT_prop_end) {
            EXPECT_THAT(failed, ElementsAre("false", "false"));
        }
    });
}

}  // namespace
