// Double and Integer: their limits, and what the user enters.
#include "qdutilsint/blocks/numbers.h"

#include "corebase/error.h"
#include "tests/blocks/blocks.h"

namespace {

using D = BLK_Double;
using I = BLK_Integer;

// Puts the three numbers in ascending order as they should stand: minimum, value, maximum. Each
// check below can then compare the whole state at once.
auto range_of(const BLK_block<D>& block) {
    return std::vector{block.ask(D::minimum), block.ask(D::initial_value), block.ask(D::maximum)};
}

// The property set last wins and pushes the other two out of its way. Value 7 lifts a maximum of 4
// to 7; a maximum of 1 pulls down both the value and the minimum of 1.5; a minimum of 3 then lifts
// all to 3. The value -2 moves only the minimum, since the maximum of 3 is not in its way.
TEST_F(Blocks, ValueAndLimitsMakeWayForEachOther) {
    BLK_block<D> block;
    // A limit that is not there has a null text, so the pointer must be checked before it is read
    // as a string.
    EXPECT_FALSE(block.ask(D::minimum_text).c_str());
    block.set(D::minimum_text, "1.5");
    block.set(D::maximum, 4);
    EXPECT_THAT(range_of(block), ElementsAre(1.5, 1.5, 4));
    block.set(D::initial_value, 7);
    EXPECT_THAT(range_of(block), ElementsAre(1.5, 7, 7));
    block.set(D::maximum_text, "1");
    EXPECT_THAT(range_of(block), ElementsAre(1, 1, 1));
    block.set(D::minimum, 3);
    EXPECT_THAT(range_of(block), ElementsAre(3, 3, 3));
    block.set(D::initial_value, -2);
    // Text that is no number leaves the limit as it was, and nan counts as such text although
    // number parsers usually accept it.
    for (const char* no_number : {"abc", "nan"}) block.set(D::minimum_text, no_number);
    EXPECT_THAT(range_of(block), ElementsAre(-2, -2, 3));
    block.set(D::minimum_text, "");
    EXPECT_FALSE(block.ask(D::minimum_text).c_str());
}

TEST_F(Blocks, AScaleOrASpinNeedsLimitsAndExcludesTheOther) {
    // A scale needs both ends, so limits of 0 and 5 are filled in and stretched to take in the
    // value: 12 gives 0 to 12, 3 gives 0 to 5, and -4 gives -4 to 5.
    for (const auto [value, minimum, maximum] : {std::array{12., 0., 12.}, {3, 0, 5}, {-4, -4, 5}}) {
        double record = value;
        BLK_block<D> block(&record);
        // A scale cannot leave out its ends, so choosing that form turns this flag back on.
        block.set(D::include_minimum, false);
        block.set(D::form, BLK_scale);
        EXPECT_THAT(range_of(block), ElementsAre(minimum, value, maximum));
        EXPECT_TRUE(block.ask(D::include_minimum));
        // Spin and form exclude each other, and the later one wins: the spin turns the scale into
        // an input box, and the combo box turns the spin off.
        block.set(D::show_spin, true);
        EXPECT_EQ(block.ask(D::form), BLK_input_box);
        block.set(D::form, BLK_combo_box);
        EXPECT_FALSE(block.ask(D::show_spin));
    }
}

TEST_F(Blocks, ARealMayBeACount) {
    BLK_block<D> block;
    block.set(D::dimensionality, MEASURE_COUNT);
    EXPECT_THAT(code_of(block), HasSubstr("'Dimensionality' to 'MEASURE_COUNT'"));
}

TEST_F(Blocks, ARealBeyondItsLimitsIsRejectedWithTheReason) {
    // The limits have a tolerance that lies between 5e-11 and 2e-10. With an included minimum of
    // 0, -5e-11 is still taken and -2e-10 is not. For an excluded limit it works the other way:
    // 5e-11 is above zero but too close to it, while 2e-10 passes. A row with one limit expects a
    // reason that names only that one.
    const struct {
        const char *minimum, *maximum;
        bool include_minimum, include_maximum;
        const char *good, *bad, *reason;
    } cases[] = {{"0", "2", true, true, "-5e-11", "-2e-10", "between zero and 2"},
                 {"1", "2", true, false, "1", "2", "greater than or equal to 1 and less than 2"},
                 {"1", "2", false, true, "2.00000000005", "1", "greater than 1 and less than or equal to 2"},
                 {"-1", "0", false, false, "-0.5", "3", "greater than -1 and less than zero"},
                 {"0.5", "", true, true, "1e200", "0.4", "greater than or equal to 0.5"},
                 {"0", "", false, true, "2e-10", "5e-11", "greater than zero"},
                 {"", "2", true, true, "2", "2.1", "less than or equal to 2"},
                 {"", "2", true, false, "-1e200", "1.99999999995", "less than 2"}};
    for (const auto& limits : cases) {
        SCOPED_TRACE(limits.reason);
        BLK_block<D> block;
        block.set(D::minimum_text, limits.minimum);
        block.set(D::maximum_text, limits.maximum);
        block.set(D::include_minimum, limits.include_minimum);
        block.set(D::include_maximum, limits.include_maximum);
        Shown shown(block);
        // The bad entry goes first, so the good one also shows that a rejection does not block the
        // field. A rejected entry is reported twice, once on activation and once on leaving.
        EXPECT_THAT(shown.after(std::string("set Double ") + limits.bad),
                    ElementsAre(Rejection(MT_ACTIVATED), Rejection(MT_LEFT)));
        EXPECT_EQ(shown.item(0).complaint, std::string("Enter a value ") + limits.reason);
        EXPECT_THAT(shown.after(std::string("set Double ") + limits.good),
                    ElementsAre(Report(MT_ACTIVATED, 0), Report(MT_LEFT, 0)));
        EXPECT_EQ(shown.value<double>(), std::stod(limits.good));
    }
}

TEST_F(Blocks, TextThatIsNoNumberStaysInItsInputBox) {
    double stored = 2;
    const BLK_block<D> block(&stored);
    Shown shown(block);
    for (const std::string wrong : {"wide", "1e999", "3 mm"}) {
        // Unlike a number beyond its limits, text that cannot be read gives no report at all.
        // 1e999 is too large for a double, and 3 mm has something left over after the number.
        EXPECT_THAT(shown.after("set Double " + wrong), IsEmpty());
        EXPECT_THAT(shown.text(), HasSubstr("Double: " + wrong + "\n      ! Enter a number"));
        // The call fails and leaves its target alone, so stored still holds the 2 from which the
        // block was made.
        EXPECT_FALSE(mtAskItemValue(shown.dialog, 0, &stored));
        EXPECT_EQ(stored, 2);
    }
    UI_do("set Double 4");
    EXPECT_THAT(shown.text(), Not(HasSubstr("!")));
    EXPECT_EQ(shown.value<double>(), 4);
}

TEST_F(Blocks, AWrongEntryStaysInItsFieldAndOkWaitsForABetterOne) {
    BLK_block<I> copies;
    copies.set(I::label, "Copies");
    copies.set(I::minimum, 1);
    copies.set(I::maximum, 10);
    int count = 3;
    // Returns false while the entry is wrong and leaves count untouched, which is how the dialog
    // knows that OK has to wait.
    const auto take = [&](DLG_cb_data_s* dialog, auto*) { return mtAskItemValue(dialog, 0, &count); };
    const auto still_wrong = [&] {
        EXPECT_THAT(UI_show().back(), testing::ContainsRegex("Copies: 11\n.*Enter a value between 1 and 10"));
        // The second argument is unused, but its type is deduced from a pointer, which a plain
        // nullptr would not allow; any address will do.
        EXPECT_FALSE(take(MT_dialogs_in_reach()[0].get(), &count));
        EXPECT_EQ(count, 3);
    };
    // The first OK brings up a message titled Copies. Once it is dismissed the same dialog is back
    // with 11 still in the field, and 10 lets it close.
    UI_script user{{"Pattern", {"set Copies 11", still_wrong, "press OK"}},
                   {"Copies", {"press OK"}},
                   {"Pattern", {still_wrong, "set Copies 10", "press OK"}}};
    EXPECT_EQ(mtDialogExtended("", "Pattern", {copies.item(), {MT_OK_CB, take}}), MT_OK);
    EXPECT_EQ(count, 10);
    // The minimum of 1 raised the initial value, and the 10 taken by the callback does not change
    // it.
    EXPECT_EQ(copies.ask(I::initial_value), 1);
}

TEST_F(Blocks, BoxAndScaleFollowEachOther) {
    BLK_block<D> block;
    block.set(D::form, BLK_input_box_and_scale);
    Shown shown(block);
    UI_do("set Double 2.5");
    // Item 0 is the box and item 1 the scale. The box takes 6, but the scale ends at 5 and stays
    // at 2.5, the last value it could show.
    UI_do("set Double 6");
    EXPECT_EQ(shown.item(1).shown, "2.5");
    EXPECT_THROW(UI_do("slide Double 6"), UI_refused);
    EXPECT_THAT(shown.after("slide Double 4"), ElementsAre(Report(MT_CHANGED, 1)));
    EXPECT_EQ(shown.value<double>(), 4);
    UI_do("slide Double 3.14159");
    EXPECT_EQ(shown.value<double>(), 3.14) << "a scale has two decimals";

    block.set(D::maximum, 3);  // the scale follows its limits
    EXPECT_EQ(shown.item(1).shown, "3");
    EXPECT_TRUE(is_refused("slide Double 4"));
    block.set(D::maximum, 20);
    UI_do("slide Double 12");
    EXPECT_EQ(shown.item(0).shown, "12");
}

// Changing a property while the dialog is up must not throw away what was typed. An increment or a
// lower minimum leaves 7 alone, and only the maximum of 4 excludes it and pulls it down.
TEST_F(Blocks, WhatIsEnteredStaysUntilAPropertyExcludesIt) {
    BLK_block<D> block;
    const Shown shown(block);
    UI_do("set Double 7");
    block.set(D::increment, 2);
    block.set(D::minimum, 1);
    EXPECT_EQ(shown.value<double>(), 7);
    block.set(D::maximum, 4);
    EXPECT_EQ(shown.value<double>(), 4);
    UI_do("set Double 9");
    block.set(D::increment, 3);
    // The argument is what comes back when the field has no valid value: 9 is above the maximum of
    // 4. Raising the maximum to 10 makes the same entry valid without typing it again.
    EXPECT_EQ(shown.value<double>(-1), -1) << "9 is still refused";
    block.set(D::maximum, 10);
    EXPECT_EQ(shown.value<double>(), 9);
    UI_do("set Double wide");
    // Text that is no number cannot be fitted to a limit, so it stays; only a new initial value
    // replaces it.
    block.set(D::maximum, 3);
    EXPECT_THAT(shown.text(), HasSubstr("Double: wide"));
    block.set(D::initial_value, 2);
    EXPECT_EQ(shown.value<double>(), 2);
}

TEST_F(Blocks, ASpinStopsAtTheLimitOrWraps) {
    for (const bool wraps : {false, true}) {
        BLK_block<I> block;
        block.set(I::show_spin, true);
        block.set(I::increment, 3);
        block.set(I::wrap_spin, wraps);
        const Shown shown(block);
        std::vector<int> values;
        for (const char* way : {"up", "up", "up", "down"}) {
            UI_do(std::string("spin Integer ") + way);
            values.push_back(shown.value<int>());
        }
        // The limits are 0 and 5. From 0 the first step gives 3; the next would be 6 and stops at
        // 5 even when the spin wraps. Only a step from the limit itself goes round to 0, and from
        // there down leads back to 5 instead of stopping.
        EXPECT_THAT(values, ElementsAre(3, 5, wraps ? 0 : 5, wraps ? 5 : 2));
        block.set(I::maximum, 9);
        block.set(I::initial_value, 8);
        UI_do("spin Integer up");
        EXPECT_EQ(shown.value<int>(), 9) << "the new limit";
    }
}

TEST_F(Blocks, AComboBoxWritesItsNumberAnew) {
    BLK_block<D> real;
    real.set(D::form, BLK_combo_box);
    real.set(D::minimum, 0);
    Shown shown(real);
    EXPECT_THAT(shown.after("set Double 25e-1"),
                ElementsAre(Report(MT_ENTERED, 2), Report(MT_ACTIVATED, 2), Report(MT_LEFT, 2)));
    // The entry is item 2 in a combo box. A valid number is rewritten in a fixed layout, while the
    // wrong texts below stay as they were typed.
    EXPECT_EQ(shown.item(2).shown, " 2.50000");
    EXPECT_THAT(
        ERROR_ask_log(),
        testing::IsSupersetOf({"convert_combo_value: read '25e-1' as 2.5",
                               "format_combo_value: value = 2.5, firstPos = 7, decimalPos = 8, visibleDecPlaces = 4"}));
    for (const char* wrong : {"-1", "many"}) {
        EXPECT_THAT(shown.after(std::string("set Double ") + wrong), testing::Contains(Rejection(MT_ACTIVATED)));
        EXPECT_EQ(shown.item(2).shown, wrong);
        EXPECT_EQ(shown.value<double>(7), 7);
    }
    EXPECT_EQ(ERROR_ask_log().back(), "convert_combo_value: failed to convert 'many' to a number");
    UI_do("set Double 1234.0000001");
    // The value keeps all seven decimals, more than the five written for 2.5, so it is not cut
    // down to the layout.
    EXPECT_EQ(shown.value<double>(), 1234.0000001);
}

TEST_F(Blocks, AnIntegerComboBoxTakesNoNumberThatOverflows) {
    BLK_block<I> block;
    block.set(I::form, BLK_combo_box);
    block.set(I::label, "");
    Shown shown(block);
    EXPECT_FALSE(shown.item(3).visible);
    // Leading zeros do not count towards the size of the number, however many there are.
    UI_do("type Value 0000000000000000000000042");
    UI_do("press Enter");
    EXPECT_EQ(shown.item(2).shown, "    42");
    // Cut to 32 bits this number would become 1 and look valid, so the overflow has to be noticed
    // while reading.
    EXPECT_THAT(shown.after("set Value 4294967297"), testing::Contains(Rejection(MT_LEFT)));
}

}  // namespace
