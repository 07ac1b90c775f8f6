// Texts and names of files.
#include "qdutilsint/blocks/texts.h"

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "tests/blocks/blocks.h"
#include "toolshelf/rtenv.h"
#include "widgetry/dialogs/managed_name.h"

namespace {

using S = BLK_String;
using F = BLK_FileSelect;

int width_of(const MT_item_s& item) {
    return std::ranges::find(item.attributes, MT_WIDTH, &MT_attribute::code)->values.at(0);
}

TEST_F(Blocks, AStringIsEnteredInEachFormAndHasItsBitmapOnlyInABox) {
    const std::pair<S::Form, int> cases[] = {
        {S::input_box, MT_TEXT}, {S::wide_string, MT_WIDE_TEXT}, {S::combo_box, MT_COMBO_BOX}};
    for (const auto& [form, kind] : cases) {
        BLK_block<S> block;
        block.set(S::form, form);
        block.set(S::bitmap, "add_new");
        block.set(S::initial_value, "rib");
        Shown shown(block);
        EXPECT_EQ(shown.item(0).bitmap, "add_new_sc.bmp");
        EXPECT_EQ(shown.item(0).visible, form == S::input_box);
        EXPECT_EQ(shown.item(1).kind, kind);
        EXPECT_THAT(shown.text(), HasSubstr("String: rib\n"));
        EXPECT_THAT(shown.after("set String web"), ElementsAre(Report(MT_CHANGED, 1), Report(MT_ACTIVATED, 1)));
        EXPECT_EQ(shown.value<std::string>(), "web");
        EXPECT_EQ(block.ask(S::initial_value).str(), "rib");
    }
}

TEST_F(Blocks, AStringMayHaveNoTextAndALimit) {
    BLK_block<S> block;
    block.set(S::initial_value, {});
    block.set(S::maximum_length, 3);
    EXPECT_FALSE(block.ask(S::initial_value).c_str());
    const Shown shown(block);
    UI_do("type String äöüß");
    EXPECT_EQ(shown.value<std::string>(), "äöü");
}

TEST_F(Blocks, AFileFieldsLayoutAndWidthGoTogether) {
    BLK_block<F> block;
    block.set(F::width, 12);
    EXPECT_EQ(block.ask(F::layout), F::wide);
    EXPECT_EQ(width_of(Shown(block).item(2)), 12);
    block.set(F::layout, F::narrow);
    EXPECT_EQ(width_of(Shown(block).item(2)), 0);
    block.set(F::layout, F::wide);
    EXPECT_EQ(width_of(Shown(block).item(2)), 30);
    block.set(F::value, std::string(2000, 'x'));
    EXPECT_EQ(block.ask(F::value).str().size(), 1156u);
}

TEST_F(Blocks, FiltersAreTheFileTypesWithANameOfTheirOwn) {
    const MT_component_property_s* filter = MT_ask_component_type_properties(BLK_ask_type(F::name));
    while (filter->id != F::filter.number) ++filter;
    std::map<int, std::string> names;
    for (auto* option = filter->options; option->name; ++option) names[option->value] = option->name;
    EXPECT_EQ(names[CFI_part], "Part File (*.prt)");
    EXPECT_FALSE(names.contains(0) || names.contains(CFI_completion_dump));
}

TEST_F(Blocks, BrowsingBeginsWhereTheFileIs) {
    const std::string folder = CFI_ask_temporary_directory();
    ENV_set_variable("JOB", folder.c_str());
    const struct {
        std::string value, shown;
        int filter;
        std::string pattern, chosen;
    } cases[] = {{"${JOB}", folder, CFI_part, folder + "/*.prt", folder + "/b.prt"},
                 {"${JOB}/a.prt", folder + "/a.prt", CFI_part, folder + "/*.prt", folder + "/b.prt"},
                 {"${NO_JOB}", "${NO_JOB}", CFI_png, "*.png", "b.prt"},
                 {"", "", 0, "*", "b.prt"}};
    for (const auto& file : cases) {
        BLK_block<F> block;
        block.set(F::value, file.value);
        block.set(F::filter, file.filter);
        block.set(F::title, "Open");
        Shown shown(block);
        const auto look = [&] { EXPECT_THAT(UI_show().back(), HasSubstr("Filter: " + file.pattern + "\n")); };
        UI_script user{{"Open", {look, "set File Name c.prt", "press Cancel", "set File Name b.prt", "press OK"}}};
        EXPECT_THAT(shown.after("press Browse..."), IsEmpty());
        EXPECT_EQ(shown.value<std::string>(), file.shown);
        EXPECT_THAT(shown.after("press Browse..."), ElementsAre(Report(MT_CHANGED, 2)));
        EXPECT_THAT(shown.text(), HasSubstr("<Label>: " + file.chosen + "\n"));
    }
}

TEST_F(Blocks, UnderDataManagementOnlyANativeFileIsBrowsedFor) {
    RTENV_set_qdmanager_active(true);
    int browsed = 0;
    MT_browse_managed_names_by([&](DLG_cb_data_s* dialog, int field) {
        ++browsed;
        const std::string name = "@DB/P1/A";
        mtSetItemValue(dialog, field, &name, true);
    });
    BLK_block<F> block;
    UI_script user{{"File Select Dialog Title", {"press Cancel"}}};
    for (const F::Scope scope : {F::native_and_managed, F::native_only}) {
        block.set(F::scope, scope);
        Shown shown(block);
        shown.after("press Browse...");
        EXPECT_EQ(shown.value<std::string>(), scope == F::native_only ? "" : "@DB/P1/A");
    }
    MT_browse_managed_names_by(nullptr);
    EXPECT_EQ(browsed, 1);
}

}  // namespace
