// The menu's buttons for user-defined features.
#include "qdutilsint/features/udf_buttons.h"

#include "featurecore/flex.h"
#include "featurecore/frec_facts.h"
#include "tests/support/bracket.h"
#include "widgetry/menus/mb.h"

namespace {

class UdfButtons : public Bracket {};

// Insert, replace and palette are the three that come and go; the wizard and the library setup
// stay usable once a state has been entered.
TEST_F(UdfButtons, ThreeOfThemNeedModelling) {
    UI_UDF_register_buttons();
    const auto* menubar = MB_ask_main_menubar();
    const int ids[] = {UI_UDF_wizard, UI_UDF_insert, UI_UDF_replace, UI_UDF_palette, UI_UDF_library_setup};
    EXPECT_EQ(MB_ask_button_id_by_name("QD_UDF_REPLACE"), UI_UDF_replace);
    EXPECT_STREQ(MB_ask_popup_label(menubar, UI_UDF_palette), "Feature Library") << "the program's own stays";
    // Having a callback is not enough to be usable, as the empty list expected below shows.
    for (const int id : ids)
        MB_register({.id = id, .name = "", .label = "", .callback = [](int, void*, MB_callback_info_t*) {}});
    const auto usable = [&] {
        std::vector<int> usable;
        // The order of ids is kept, which the comparisons below rely on.
        std::ranges::copy_if(ids, back_inserter(usable), [&](int id) { return MB_ask_sensitivity(menubar, id); });
        return usable;
    };
    constexpr int sketcher = 68, sheets = 8;
    EXPECT_THAT(usable(), testing::IsEmpty());
    smUIenterState(MB_ask_main_menubar(), sheets);
    EXPECT_THAT(usable(), testing::ElementsAre(UI_UDF_wizard, UI_UDF_library_setup));
    smUIenterState(MB_ask_main_menubar(), sketcher);
    EXPECT_THAT(usable(), testing::ElementsAreArray(ids));
    // The three go although no other state is entered, and come back with the call for entering.
    UI_UDF_exit_modeling();
    EXPECT_THAT(usable(), testing::ElementsAre(UI_UDF_wizard, UI_UDF_library_setup));
    UI_UDF_enter_modeling();
    EXPECT_THAT(usable(), testing::ElementsAreArray(ids));
}

TEST_F(UdfButtons, CommandsNeedAFunctionAndAPart) {
    // It is static so that the lambda can count without a capture; with one it would not convert
    // to a plain function pointer.
    static int runs = 0;
    void (*command)() = [] { ++runs; };
    // The first call has no function to run and must return quietly. The count of 1 shows that
    // just the second one ran something.
    UI_UDF_enter_udf(UI_UDF_insert, nullptr, nullptr);
    UI_UDF_enter_udf(UI_UDF_insert, &command, nullptr);
    EXPECT_EQ(runs, 1);
}

// No object, a part and an ordinary feature are turned down before the same hole is made
// acceptable.
TEST_F(UdfButtons, OnlyUserDefinedFeaturesAreReplaced) {
    const tag_t hole = find("Hole(4)");
    EXPECT_FALSE(UI_UDF_is_valid_to_replace(NULL_TAG));
    EXPECT_FALSE(UI_UDF_is_valid_to_replace(part));
    EXPECT_FALSE(UI_UDF_is_valid_to_replace(hole));
    FREC_edit_facts(hole).grouping = FREC_grouping::udf_set;
    EXPECT_TRUE(UI_UDF_is_valid_to_replace(hole));
    // Being flexed outweighs the grouping, which is still udf_set here.
    FLEX_set_flexed(TAG_ask<FEATURE_RECORD>(hole), true);
    EXPECT_FALSE(UI_UDF_is_valid_to_replace(hole));
}

}  // namespace
