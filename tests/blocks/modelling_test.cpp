// The blocks of modelling commands.
#include "qdutilsint/blocks/modelling.h"

#include "application/sample_part.h"
#include "corebase/error.h"
#include "defaultset/defaults.h"
#include "modelstore/context.h"
#include "numerix/toler.h"
#include "tests/blocks/blocks.h"
#include "userwords/items.h"

namespace {

// Every test starts with a fresh sample part as the root part, set before the test body makes its
// first block.
struct Modelling : Blocks {
    Modelling() { CONTEXT_set_root_part(create_sample_part()); }
};

// A block is item 0 of the dialog and carries its own items in its part. The result holds
// positions within that part in ascending order, so it can be compared with a list of numbers
// directly; position 0, the menu, is left out.
std::vector<int> visible_items(const Shown& shown) {  // behind the menu
    std::vector<int> numbers;
    const MT_items& items = shown.dialog->item(0).part->items;
    for (int item = 1; item < std::ssize(items); ++item)
        if (items[item].visible) numbers.push_back(item);
    return numbers;
}

TEST_F(Modelling, EachOptionShowsTheItemsThatItNeeds) {
    // Seven options of Law share these lists. Items 8, 9, 12 and 13 are there for each option, and
    // the rest change with the choice.
    const std::vector<int> by_value{1, 8, 9, 12, 13}, by_ends{2, 3, 8, 9, 12, 13}, by_spine{4, 5, 6, 7, 8, 9, 12, 13};
    const struct {
        const char* type;
        // The index into by_option is the option's number in the menu: for LinearLimit, options 3
        // and 4 show item 2 and the others item 1. Its size must equal the number of rows in the
        // menu, which is asserted before a row is read.
        std::vector<std::vector<int>> by_option;
    } cases[] = {
        {"AngularLimit", {{1}, {2}}},
        {"LinearLimit", {{1}, {1}, {1}, {2}, {2}, {1}}},
        {"PlanarOffset", {{}, {2}, {1, 2}, {1, 2}}},
        {"CurveFit", {{}, {}, {1, 2}}},
        {"BooleanBody", {{}, {1}, {1}, {1}}},
        {"ProjectionDirection", {{}, {2}, {1, 2}}},
        {"SmBendRelief", {{}, {1, 2, 3}, {1, 2, 3}}},
        {"Law", {by_value, by_ends, by_ends, by_spine, by_spine, {8, 9, 10, 11, 12, 13}, {8, 9, 12, 13, 14, 15}}}};
    for (const auto& [type, by_option] : cases) {
        const BLK_any_block block(BLK_ask_type(type));
        EXPECT_EQ(visible_items(Shown(block)), by_option[0]) << type;
        // Counting down makes the first choice differ from the option the block starts with, so
        // every step is a real change, and option 0 is reached by choosing it and not just by
        // being the default.
        for (int option = static_cast<int>(by_option.size()) - 1; option >= 0; --option) {
            SCOPED_TRACE(type + std::to_string(option));
            {
                // This dialog has to close before the next one is opened on the same block, which
                // then proves that the option and its items were kept by the block.
                const Shown shown(block);
                const MT_item_s& menu = shown.item(0).part->item(0);
                ASSERT_EQ(menu.rows.size(), by_option.size());
                // The step is put together from the menu's own label and row, so the table needs
                // no wording for the options.
                UI_do("set " + menu.label + " " + UI_plain(menu.rows[option]));
                EXPECT_EQ(shown.value<int>(), option);
                EXPECT_EQ(visible_items(shown), by_option[option]);
            }
            EXPECT_EQ(visible_items(Shown(block)), by_option[option]) << "in the next dialog";
        }
    }
}

TEST_F(Modelling, AnOptionThatTheProgramSetsBringsItsItemsToo) {
    BLK_block<BLK_LinearLimit> limit;
    const Shown shown(limit);
    // The dialog is already up. A new LinearLimit shows item 1, so finding item 2 alone means that
    // the property swapped the items just as a user's choice does.
    limit.set(BLK_LinearLimit::initial_option, BLK_LinearLimit::until_extended);
    EXPECT_THAT(shown.text(), HasSubstr("[Until Extended]"));
    EXPECT_THAT(visible_items(shown), ElementsAre(2));
}

TEST_F(Modelling, PlainMenusOfferTheirOptionsAndReport) {
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"BodyType", "set Body Type Sheet", "Body Type: Solid | [Sheet]"},
        {"CurveJoin", "set Join Curves General", "Join Curves: No | Cubic | [General] | Quintic"},
        {"FlowDirection", "set Flow Direction Iso Curve V", "Iso Curve U | [Iso Curve V] | Perpendicular"}};
    for (const auto& [type, step, seen] : cases) {
        const BLK_any_block block(BLK_ask_type(type));
        Shown shown(block);
        // ElementsAre takes the whole list of reports, so a second report for one choice would
        // fail here as much as a missing one.
        EXPECT_THAT(shown.after(step), ElementsAre(Report(MT_CHANGED, 0)));
        EXPECT_THAT(shown.text(), HasSubstr(seen));
    }
}

// These blocks react to their own menus or toggles, for example by changing which items are
// visible. The owner must still get exactly one report for item 0. CurveFitAndJoin gives
// MT_ACTIVATED where the others give MT_CHANGED, so a callback has to look for the right reason.
TEST_F(Modelling, WhatABlockSeesToItselfIsReportedAsWell) {
    struct {
        const char *type, *step;
        int reason, item;
    } const cases[] = {{"LinearLimit", "set Limit Option Through All", MT_CHANGED, 0},
                       {"PlanarOffset", "set Offset Option Two Sided", MT_CHANGED, 0},
                       {"CurveFit", "set Curve Fit Advanced", MT_CHANGED, 0},
                       {"InputCurves", "set Associative on", MT_CHANGED, 0},
                       {"CurveFitAndJoin", "set Curve Fit Quintic", MT_ACTIVATED, 0}};
    for (const auto& [type, step, reason, item] : cases) {
        const BLK_any_block block(BLK_ask_type(type));
        Shown shown(block);
        EXPECT_THAT(shown.after(step), ElementsAre(Report(reason, item))) << type;
    }
    const BLK_block<BLK_PlanarOffset> offset;
    Shown shown(offset);
    UI_do("set Offset Option Symmetric");
    // In a symmetric offset an entry also changes the other side, so the test asks only that the
    // report of end_item is among those that arrive.
    EXPECT_THAT(shown.after("set End 7"), testing::Contains(Report(MT_ACTIVATED, BLK_PlanarOffset::end_item)));
}

TEST_F(Modelling, SewingIsOfferedOnRequest) {
    BLK_block<BLK_BooleanBody> block;
    // The fifth option is there only after this property is set. The line break in the expected
    // text below pins it as the last one.
    block.set(BLK_BooleanBody::show_sew, true);
    const Shown shown(block);
    EXPECT_THAT(shown.text(), HasSubstr("[None] | Unite | Subtract | Intersect | Sew\n"));
    EXPECT_EQ(shown.item(0).part->item(0).row_bitmaps.at(BLK_BooleanBody::sew), "sew_sc");
}

TEST_F(Modelling, ASymmetricOffsetMirrorsWhatIsEntered) {
    const BLK_block<BLK_PlanarOffset> block;
    const Shown shown(block);
    // Reads a side as the text of its formula and not as a number, because the mirroring works on
    // text: width has to come back as -width without being evaluated.
    const auto side = [&](int item) {
        std::string formula;
        mtAskItemValue(block.component()->dialog(), item, &formula);
        return formula;
    };
    // While the offset is two sided the sides are independent: entering 1 at the start leaves the
    // end at 5.0.
    UI_do("set Offset Option Two Sided");
    UI_do("set Start 1");
    EXPECT_EQ(side(BLK_PlanarOffset::end_item), "5.0");
    // On switching to symmetric the end wins: the start becomes -5.0 and the 1 entered before is
    // lost. After that an entry on either side rewrites the other.
    UI_do("set Offset Option Symmetric");
    EXPECT_EQ(side(BLK_PlanarOffset::start_item), "-5.0");
    EXPECT_THAT(ERROR_ask_log(), testing::Contains("sync_values: new value is '-5.0'"));
    UI_do("set End 12.5");
    EXPECT_EQ(side(BLK_PlanarOffset::start_item), "-12.5");
    // The mirrored side is the negated text. A minus in front is dropped only if it covers
    // everything: -(1+2) gives 1+2, but -(1)+(2) is 1, and dropping its minus would give 3 instead
    // of -1, so it is wrapped as a whole. Sums get parentheses; the minus inside 1e-3 belongs to
    // the number, so it needs none.
    const std::pair<std::string, const char*> cases[] = {{"-3", "3"},
                                                         {"1e-3", "-1e-3"},
                                                         {"width", "-width"},
                                                         {"1+2", "-(1+2)"},
                                                         {"-3+width", "-(-3+width)"},
                                                         {"-(1+2)", "1+2"},
                                                         {"-(1)+(2)", "-(-(1)+(2))"}};
    for (const auto& [start, end] : cases) {
        UI_do("set Start " + start);
        EXPECT_EQ(side(BLK_PlanarOffset::start_item), start);
        EXPECT_EQ(side(BLK_PlanarOffset::end_item), end);
    }
}

TEST_F(Modelling, AnAssociativeResultKeepsItsInputCurves) {
    const BLK_block<BLK_InputCurves> block;
    {
        const Shown shown(block);
        EXPECT_THAT(shown.text(), HasSubstr("Keep | Hide | Delete | [Replace]\n"));
        UI_do("press Associative");
        // Turning Associative on rules out Delete and Replace, but the open dialog leaves Replace
        // chosen. It is the next dialog that moves the choice to Keep.
        EXPECT_THAT(shown.text(), HasSubstr("Delete (not now) | [Replace] (not now)\n"));
    }
    const Shown shown(block);
    EXPECT_THAT(shown.text(), HasSubstr("[Keep] | Hide | Delete (not now) | Replace (not now)\n"));
    UI_do("set Input Curves Hide");
    EXPECT_EQ(shown.value<int>(), BLK_InputCurves::hide);
    // Associative is still on from the first dialog, so this press turns it off and all four
    // choices are open again.
    UI_do("press Associative");
    EXPECT_THAT(shown.text(), Not(HasSubstr("not now")));
}

TEST_F(Modelling, AnAdvancedFitAndAJoinOfFixedDegreeExcludeEachOther) {
    using T = BLK_CurveFitAndJoin;
    BLK_block<T> block;
    EXPECT_EQ(Shown(block).text(), "== Block ==\n  Curve Fit: [Cubic] | Quintic | Advanced\n");
    // The form decides which of the two menus exist. It is set between dialogs, and each Shown
    // here lives only for its own statement.
    block.set(T::form, T::join);
    EXPECT_EQ(Shown(block).text(), "== Block ==\n  Join Curves: [No] | Cubic | General | Quintic\n");
    block.set(T::form, T::fit_and_join);
    {
        const Shown shown(block);
        // The order of steps matters. Quintic blocks the advanced fit, so General has to be chosen
        // before Advanced is accepted; from then on the exclusion works the other way and blocks
        // Cubic and Quintic.
        UI_do("set Join Curves Quintic");
        EXPECT_TRUE(is_refused("set Curve Fit Advanced"));
        UI_do("set Join Curves General");
        UI_do("set Curve Fit Advanced");
        EXPECT_THAT(shown.text(), HasSubstr("Maximum Degree: 7  (spins from 3 to 24)"));
        EXPECT_TRUE(is_refused("set Join Curves Cubic"));
    }
    EXPECT_THAT(Shown(block).text(), HasSubstr("No | Cubic (not now) | [General] | Quintic (not now)"));
}

TEST_F(Modelling, AFitHasLimits) {
    const BLK_block<BLK_CurveFit> block;
    const Shown shown(block);
    UI_do("set Curve Fit Advanced");
    // The text is checked across the line break, so the two fields must also follow each other
    // directly in this order.
    EXPECT_THAT(shown.text(),
                HasSubstr("Degree: 7  (spins from 3 to 24)\n  Maximum Segments: 1  (spins from 1 to 999)"));
}

TEST_F(Modelling, ALawKnowsTheValuesThatWereEntered) {
    BLK_block<BLK_Law> law;
    const Shown shown(law);
    UI_do("set Value 2");
    // Changing the law type hides the Value field but does not discard its 2, which the block
    // still gives when asked below.
    UI_do("set Law Type Linear");
    UI_do("set Start Value 3");
    // A value set by the program reaches the open dialog too, next to the 3 that the user entered
    // for the start.
    law.set(BLK_Law::end_value, 4);
    EXPECT_EQ(law.ask(BLK_Law::value), 2);
    EXPECT_EQ(law.ask(BLK_Law::start_value), 3);
    EXPECT_THAT(shown.text(), HasSubstr("Start Value: 3\n  End Value: 4\n"));

    UI_do("set Law Type By Equation");
    // The field starts with a sample equation, which the next step replaces.
    EXPECT_THAT(shown.text(), HasSubstr("x + y = z"));
    UI_do("set String y = 2 * x");
    EXPECT_EQ(ERROR_ask_log().back(), "Should append equation 'y = 2 * x' to equations set-list component");
}

TEST_F(Modelling, WhatWasEnteredIsThereWhenABlockIsShownAgain) {
    const struct {
        const char* type;
        std::vector<const char*> steps;
        const char* seen;
    } cases[] = {{"Law", {"set Law Type By Equation", "set String y = 2 * x"}, "String: y = 2 * x"},
                 {"Law", {"set Law Type Value Along Spine - Linear", "set Value 7"}, "Value: 7"},
                 {"CurveFit", {"set Curve Fit Advanced", "set Maximum Degree 9"}, "Maximum Degree: 9 "},
                 {"Tolerance", {"set Tolerance 0.5"}, "Tolerance: 0.5"},
                 {"SmBendRelief", {"set Bend Relief Shape Square", "press Extend Relief"}, "[x] Extend Relief"},
                 {"IntDoubleTable", {"set Row 2 Col 3 7"}, "Row 2 Col 3: 7"},
                 {"Micropositioning",
                  {"press Micro Positioning", "press Enable", "slide Rate 20.4"},
                  "[x] Enable\n  Rate: 20.4"}};
    // The inner scope closes the first dialog before the block is shown again, so what is seen
    // afterwards can come only from the block. The space after 9 in the Maximum Degree case keeps
    // a longer number such as 90 from matching.
    for (const auto& [type, steps, seen] : cases) {
        const BLK_any_block block(BLK_ask_type(type));
        {
            const Shown shown(block);
            for (const char* step : steps) UI_do(step);
        }
        EXPECT_THAT(Shown(block).text(), HasSubstr(seen));
    }
}

TEST_F(Modelling, AToleranceStartsAsTheModellersAndIsAboveZero) {
    BLK_block<BLK_Tolerance> block;
    Shown shown(block);
    // This is the tolerance of the sample part that the fixture made the root part.
    EXPECT_EQ(shown.value<double>(), 0.01);
    EXPECT_THAT(shown.after("set Tolerance 0"), testing::Contains(Rejection(MT_ACTIVATED)));
    // A change of dimensionality starts over with the angular tolerance, even though the field
    // still holds the 0 that was just rejected.
    block.set(BLK_Tolerance::dimensionality, MEASURE_ANGLE);
    EXPECT_EQ(shown.value<double>(), TOLER_ask_angular_tol());
}

TEST_F(Modelling, SheetMetalStartsFromTheCustomerDefaults) {
    CD_set_default("OrvaneSM_BendRadius_EU", "3");
    const BLK_block<BLK_SmBendParams> bend;
    // Customer defaults are read when a block is made and not when it is shown: bend exists
    // already and stays at 0.0, while the new block two lines below gets 0.33.
    CD_set_default("OrvaneSM_NeutralFactor", "0.33");
    EXPECT_THAT(Shown(bend).text(), testing::ContainsRegex("Bend Radius: 3 .mm.*Neutral Factor: 0.0 "));
    EXPECT_THAT(Shown(BLK_block<BLK_SmBendParams>()).text(), HasSubstr("Neutral Factor: 0.33"));

    // Both defaults must be set before relief is made, for the same reason; its fields appear only
    // once a shape is chosen.
    CD_set_default("OrvaneSM_BendReliefDepth_EU", "4");
    CD_set_default("OrvaneSM_BendReliefWidth_EU", "5");
    const BLK_block<BLK_SmBendRelief> relief;
    const Shown shown(relief);
    UI_do("set Bend Relief Shape Square");
    EXPECT_THAT(shown.text(), testing::ContainsRegex("Depth: 4 .*Width: 5 .*Extend Relief"));

    using Corner = BLK_SmCornerRelief;
    EXPECT_EQ(Shown(BLK_block<Corner>()).value<int>(), Corner::none);
    // The text 0 is a real choice, so text that is no number, such as round, must not be read as
    // 0; it gives none, as do 3 and -1.
    const std::pair<const char*, int> corners[] = {{"0", Corner::bend_only},
                                                   {"2", Corner::bend_and_face_chain},
                                                   {"3", Corner::none},
                                                   {"-1", Corner::none},
                                                   {"round", Corner::none}};
    for (const auto& [text, option] : corners) {
        CD_set_default("OrvaneSM_CornerReliefType", text);
        // A new block for each text, since an existing one would keep the default it was made
        // with.
        EXPECT_EQ(Shown(BLK_block<Corner>()).value<int>(), option) << text;
    }
}

}  // namespace
