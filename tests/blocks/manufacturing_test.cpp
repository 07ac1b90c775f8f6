// The blocks of manufacturing.
#include "qdutilsint/blocks/manufacturing.h"

#include "application/sample_part.h"
#include "corebase/error.h"
#include "modelstore/context.h"
#include "tests/blocks/blocks.h"

namespace {

// The block is bound to local, so a choice in the popup writes straight into it. Both steps leave
// it true with the integer 1: the second picks the value already held and is reported all the
// same.
TEST_F(Blocks, ALockReportsEveryChoiceAndShowsWhatItIsTold) {
    bool local = false;
    const BLK_block<BLK_CamPulldown> lock(&local);
    Shown shown(lock);
    for (const char* step : {"popup locked Local", "popup unlocked Local"}) {
        const auto reports = shown.after(step);
        ASSERT_THAT(reports, ElementsAre(Report(MT_CHANGED, 0)));
        EXPECT_EQ(reports[0].integer, 1);
        EXPECT_TRUE(local);
    }
    const bool inherited = false;
    // Setting the item from the program changes only the picture; local keeps what the user chose.
    // False shows the lock, and null falls back to the unlocked picture.
    mtSetItemValue(shown.dialog, 0, &inherited);
    EXPECT_EQ(shown.item(0).bitmap, "lock_sc.bmp");
    EXPECT_TRUE(local);
    mtSetItemValue(shown.dialog, 0, nullptr);
    EXPECT_EQ(shown.item(0).bitmap, "unlocked_sc.bmp");
}

TEST_F(Blocks, AnInheritedNumberCannotBeChanged) {
    const std::pair<const char*, const char*> cases[] = {{"CamDouble", nullptr},
                                                         {"CamInteger", nullptr},
                                                         {"CamFeed", "set Option mmpr"},
                                                         {"CamToolDepDouble", "set Option % Tool"}};
    for (const auto& [type, set_unit] : cases) {
        SCOPED_TRACE(type);
        const BLK_any_block block(BLK_ask_type(type));
        // One property number sets the label of all four types, so they have to agree on it; the
        // steps below find the field as Stock.
        BLK_set_property(block.component(), BLK_CamDouble::label.number, BLK_text("Stock"));
        // A step that is not refused is carried out, so expect_locked(false) also enters 3, which
        // the value check below relies on.
        const auto expect_locked = [set_unit = set_unit](bool locked) {
            EXPECT_EQ(is_refused("set Stock 3"), locked);
            if (set_unit) { EXPECT_EQ(is_refused(set_unit), locked); }
        };
        {
            Shown shown(block);
            expect_locked(false);
            EXPECT_EQ(shown.value<double>(), 3);
            const auto reports = shown.after("popup unlocked Inherited");
            ASSERT_THAT(reports, ElementsAre(Report(MT_CHANGED, BLK_CamDouble::lock_item)));
            EXPECT_EQ(reports[0].integer, 0);
            expect_locked(true);
        }
        // The lock is kept by the block and not by its dialog, hence a second dialog opens locked
        // after the first has closed.
        const Shown again(block);
        expect_locked(true);
        UI_do("popup locked Local");
        expect_locked(false);
    }
    // The loop locks four blocks through the popup, yet the log must hold this line once.
    EXPECT_EQ(
        std::ranges::count(ERROR_ask_log(), "pulldown_changed_cb: use_local_value = 0 => setting text to be read only"),
        1);
}

TEST_F(Blocks, TheUnitsOfManufacturingAreThoseOfTheWorkPart) {
    // Made before the inch part becomes the root part, so it keeps its metric units even when it
    // is shown later; blocks made afterwards get inches.
    BLK_block<BLK_CamFeed> metric;
    CONTEXT_set_root_part(create_inch_part());
    EXPECT_THAT(Shown(BLK_block<BLK_CamFeed>()).text(), HasSubstr("[None] | ipm | ipr"));
    EXPECT_THAT(Shown(BLK_block<BLK_CamToolDepDouble>()).text(), HasSubstr("[in] | % Tool"));
    const Shown shown(metric);
    metric.set(BLK_CamFeed::unit, BLK_CamFeed::per_minute);
    EXPECT_THAT(shown.text(), HasSubstr("None | [mmpm] | mmpr"));
}

TEST_F(Blocks, AParentIsChosenMadeOrEdited) {
    using T = BLK_CamEditTool;
    const BLK_block<T> block;
    Shown shown(block);
    EXPECT_THAT(shown.after("press Create a new tool parent"), ElementsAre(Report(MT_ACTIVATED, T::new_item)));
    EXPECT_THAT(shown.after("press Edit the current parent tool"), ElementsAre(Report(MT_ACTIVATED, T::edit_item)));
    EXPECT_THAT(shown.after("set Tool TOOL_1"), ElementsAre(Report(MT_CHANGED, T::parent_item)));
    EXPECT_EQ(shown.value<int>(), 2);
}

}  // namespace
