// Parameter tables bring back formulas that were written when other names and values held.
#include "modelstore/exp_table.h"

#include <filesystem>

#include "featurecore/delete_cm.h"
#include "modelstore/behind.h"
#include "tests/platform/exp_parts.h"

using QDS::Expression::ExpressionParameterTable;

namespace {

struct ParameterTables : ExpressionParts {
    tag_t flange = create_part("flange"), gasket = create_part("gasket");

    static void keep(const char* name, const std::vector<EXP_generic*>& expressions) {
        ExpressionParameterTable* table = nullptr;
        ASSERT_EQ(ExpressionParameterTable::Create(name, expressions, &table), 0);
    }
    static int activate(tag_t part, const std::string& name) {
        const auto tables = ExpressionParameterTable::Of(part);
        const int error = (*std::ranges::find(tables, name, &ExpressionParameterTable::GetUserObjectName))->Activate();
        return error ? error : UPDATE_do_update();
    }
};

TEST_F(ParameterTables, MayTurnRoundWhichSizeFollowsWhich) {
    EXP_generic *circle = add(flange, "circle=125", mm), *outside = add(flange, "outside=circle + 40", mm);
    EXP_generic* ratio = add(flange, "a_ratio=circle / (outside - circle)");
    keep("small", {ratio, circle, outside});
    ASSERT_EQ(edit(outside, "200"), 0);
    ASSERT_EQ(edit(circle, "outside - 35"), 0);
    keep("large", {ratio, circle, outside});
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(activate(flange, "small"), 0);
        EXPECT_EQ(value(outside) + " " + value(ratio), "165 3.125");
        EXPECT_EQ(activate(flange, "large"), 0);
        EXPECT_EQ(value(circle), "165");
    }
}

TEST_F(ParameterTables, FindWhatHasAnotherNameInAnotherPart) {
    EXP_generic* thick = add(flange, "thick=18", mm);
    EXP_generic* length = add(gasket, "length=flange::thick + 10", mm);
    keep("linked", {length});
    ASSERT_EQ(edit(length, "50"), 0);
    ASSERT_EQ(EXP_rename_exp(thick, "thickness"), 0);
    ASSERT_EQ(PART_save_as(flange, file("blind")), 0);
    add(create_part("flange"), "thick=99", mm);  // which is none of its business
    ASSERT_EQ(edit(thick, "20"), 0);
    save_and_close(gasket);
    gasket = open("gasket");
    EXPECT_EQ(activate(gasket, "linked"), 0);
    EXPECT_EQ(EXP_print_expression_and_value(find(gasket, "length")), "length=\"blind\"::thickness + 10  30");
}

TEST_F(ParameterTables, FollowAnotherPartTogetherWithTheOtherFormulas) {
    add(flange, "thick=18", mm);
    create_part("empty");
    const tag_t spare = create_part("spare");
    EXP_generic *thicker = add(spare, "thick=25", mm), *length = add(gasket, "length=flange::thick + 10", mm);
    add(gasket, "width=2 * flange::thick", mm);
    keep("linked", {length});
    ASSERT_EQ(edit(length, "50"), 0);
    EXPECT_EQ(EXP_redirect_references(gasket, file("flange.prt"), "empty"), EXP_not_found);
    ASSERT_EQ(EXP_redirect_references(gasket, file("flange.prt"), "spare"), 0);
    EXPECT_EQ(activate(gasket, "linked"), 0);
    EXPECT_EQ(value(length), "35");

    ASSERT_EQ(EXP_remove_references_to_part(gasket, file("spare.prt")), 0);
    ASSERT_EQ(edit(thicker, "30"), 0);
    EXPECT_EQ(activate(gasket, "linked"), 0);
    EXPECT_EQ(value(length) + " " + value(find(gasket, "width")), "35 50");
}

TEST_F(ParameterTables, TakeFormulasBehindWhatTheyFollowByWayOfOthers) {
    EXP_generic *bolts = add(flange, "bolts=4"), *outside = add(flange, "outside=200");
    add(flange, "ring=outside - 100");
    ASSERT_EQ(edit(bolts, "sqrt(ring - 36)"), 0);
    keep("large", {bolts, outside});
    ASSERT_EQ(edit(bolts, "4"), 0);
    ASSERT_EQ(edit(outside, "120"), 0);
    EXPECT_EQ(activate(flange, "large"), 0);
    EXPECT_EQ(value(bolts), "8");
}

TEST_F(ParameterTables, KnowTheLastValueOfAClosedPart) {
    EXP_generic* thick = add(flange, "thick=18", mm);
    EXP_generic* length = add(gasket, "length=flange::thick + 10", mm);
    keep("linked", {length});
    ASSERT_EQ(edit(thick, "20"), 0);
    save_and_close(gasket);
    save_and_close(flange);
    std::filesystem::remove(file("flange.prt"));  // or it comes with the gasket
    gasket = open("gasket");
    length = find(gasket, "length");
    {
        const UNDO_change taken_back("", UNDO_hidden);
        EXPECT_EQ(EXP_remove_references_to_part(gasket, "flange"), 0);
        EXPECT_EQ(activate(gasket, "linked"), 0);
        EXPECT_EQ(value(length), "30");
    }
    EXPECT_EQ(activate(gasket, "linked"), 0);
    EXPECT_EQ(value(length), "30");
    ExpressionParameterTable::Of(gasket)[0]->Deactivate();
    ASSERT_EQ(edit(length, "50"), 0);
    EXPECT_EQ(activate(gasket, "linked"), 0);
    EXPECT_EQ(value(length), "30");
}

TEST_F(ParameterTables, BringBackWhatIsOnlyTheLastKnown) {
    EXP_generic *thick = add(flange, "thick=18", mm), *length = add(gasket, "length=flange::thick + 10", mm);
    keep("linked", {length});
    ASSERT_EQ(edit(length, "50"), 0);
    save_and_close(gasket);
    ASSERT_EQ(edit(thick, "20"), 0);
    save_and_close(flange);
    std::filesystem::remove(file("flange.prt"));
    gasket = open("gasket");
    length = find(gasket, "length");
    EXPECT_EQ(DUC_describe_state(length->tag()), "");
    EXPECT_THAT(EXP_ask_referenced_parts(gasket), testing::SizeIs(1));  // so that Edit References can change it
    EXPECT_EQ(activate(gasket, "linked"), 0);
    EXPECT_EQ(value(length) + ", " + DUC_describe_state(length->tag()), "28, last known");
}

TEST_F(ParameterTables, AreNamedBeforeTheyLoseAnExpression) {
    EXP_generic* bevel = add(flange, "bevel=3", mm);
    keep("small", {bevel});
    EXPECT_TRUE(DELETE_CM_ask_affected_frecs({bevel->tag()}).contains(ExpressionParameterTable::Of(flange)[0]->tag()));
}

}  // namespace
