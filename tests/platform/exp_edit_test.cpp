// Expressions as a user changes them: types, comments, locks, deleting, attributes and groups.
#include "modelstore/exp_attribute.h"
#include "modelstore/exp_group.h"
#include "proofline/check.h"
#include "scriptrec/expression.h"
#include "tests/platform/exp_parts.h"

using QDS::Formula;
using QDS::ExpJq::ExpGroup;
using testing::ElementsAre;

namespace {

struct ExpressionEdits : ExpressionParts {
    tag_t part = create_part("shelf");
    EXP_generic* width = add(part, "width = 80 // of a board", mm);
    EXP_generic* depth = add(part, "depth=width / 2", mm);

    ExpGroup* group(const char* name, ExpGroup* parent = nullptr) {
        ExpGroup* made = nullptr;
        EXPECT_EQ(groups().Create(name, &made), 0);
        EXPECT_EQ(made->MoveInto(parent), 0);
        return made;
    }
    QDS::ExpJq::ExpGroupCollection groups() const { return QDS::ExpJq::ExpGroupCollection(part); }
};

TEST_F(ExpressionEdits, CalculateWithPointsVectorsAndLists) {
    const std::pair<const char*, const char*> cases[] = {
        {"Point(width, 1[in], 0) + 2 * Vector(1, 0, -1)", "Point(82,25.4,-2)"},
        {"Point(1, 2, 3) - Point(1, 1, 1)", "Vector(0,1,2)"},
        {"-Vector(2, 4, 0) / 2", "Vector(-1,-2,0)"},
        {"length(Vector(3, 4, 0)) + orvane_y(Point(0, depth, 0))", "45"},
        {"{1, \"a\", {true}, {}}", "{1,\"a\",{TRUE},{}}"},
        {"nth(2, {1, width}) * length({1, 2})", "160"},
        {"{Point(1[in], 0, 0)} = {Point(25.4, 0, 0)}", "TRUE"},
        {"Vector(0, 0, 1) != Vector(0, 0, 2)", "TRUE"},
        {"Point(0, 0, 0) + Point(1, 1, 1)", "\"Point(0,0,0)\" is not a number."},
        {"Point(1[kg], 0, 0)", "The dimensions differ: Mass and Length."},
        {"nth(3, {1, 2})", "The list has no item 3."},
        {"{1, 2", "This bracket is not closed."},
    };
    for (const auto& [formula, expected] : cases)
        EXPECT_EQ(Formula::to_text(EXP_ask_value_of_exp_str(part, formula)), expected) << formula;
}

TEST_F(ExpressionEdits, AStepThatIsUndoneAndDoneAgainGivesTheSameNames) {
    for (int turn = 0; turn < 2; ++turn) {
        const UNDO_change undone("Make");
        for (const char* name : {"p0", "p1", "p2", "p3", "p4"}) {
            EXPECT_EQ(EXP_ask_next_ustring_name_of_exp(part), name);
            EXP_create(part, name, "1");
        }
    }
}

TEST_F(ExpressionEdits, AnotherNumberDoesNotTakeTheNameThatAFormulaHasLost) {
    EXP_generic* lost = add(part, "p0=120", mm);
    add(part, "hook=p0 + 40", mm);
    OM_delete_object(lost);
    EXPECT_EQ(EXP_ask_next_ustring_name_of_exp(part), "p1");
    save_and_close(part);
    part = open("shelf");
    EXPECT_EQ(EXP_ask_next_ustring_name_of_exp(part), "p1");
    EXPECT_EQ(edit(find(part, "hook"), "160"), 0);
    EXPECT_EQ(EXP_ask_next_ustring_name_of_exp(part), "p0");
}

TEST_F(ExpressionEdits, ConstantsGiveTheirValuesBack) {
    for (const char* formula : {"1/3", "-2[in]", "20[F]", "3[mm] * 2[kg] * 1[s]^3", "\"a \\\"b\\\"\"",
                                "{1[in], Point(1, 2, 3), Vector(1[N], 0, 0)}"}) {
        const Formula::Value value = EXP_ask_value_of_exp_str(part, formula);
        ASSERT_FALSE(std::holds_alternative<Formula::Error>(value)) << formula;
        const std::string constant = Formula::to_formula(value);
        EXPECT_TRUE(Formula::are_same(EXP_ask_value_of_exp_str(part, constant), value)) << constant;
    }
}

TEST_F(ExpressionEdits, AllTypesFollowAfterSavingAndOpening) {
    add(part, "corner=Point(width, 0, 0)", inch, EXP_generic::Point);
    add(part, "sizes={width, {corner}}", {}, EXP_generic::List);
    save_and_close(part);
    part = open("shelf");
    EXPECT_EQ(edit(find(part, "width"), "254"), 0);
    EXPECT_EQ(value(find(part, "corner")), "Point(10,0,0)");
    EXPECT_EQ(value(find(part, "sizes")), "{254[mm],{Point(10[in],0[in],0[in])}}");
}

TEST_F(ExpressionEdits, AnAngleCountsAsItWasWrittenAfterOpeningToo) {
    add(part, "speed=100[rad/s]", QDS::Part::Unit::GetType("degrees/s"));
    save_and_close(part);
    part = open("shelf");
    EXPECT_EQ(value(add(part, "power=10[N-m] * speed", QDS::Part::Unit::GetType("W"))), "1000");
    EXPECT_EQ(edit(find(part, "speed"), "200[rad/s]"), 0);
    EXPECT_EQ(value(find(part, "power")), "2000");
}

TEST_F(ExpressionEdits, EachRefusalHasItsCode) {
    const std::pair<const char*, int> cases[] = {{"width=1", EXP_name_in_use},    {"my width=1", EXP_bad_name},
                                                 {"1 + 2", EXP_bad_name},         {"this_param=1", EXP_bad_name},
                                                 {"a= // no", EXP_empty_formula}, {"a=1[kg]", EXP_bad_formula},
                                                 {"a={1}", EXP_bad_formula}};
    EXP_generic* made = nullptr;
    for (const auto& [assignment, code] : cases)
        EXPECT_EQ(EXP_create_from_assignment(part, assignment, EXP_generic::Number, mm, &made), code) << assignment;
    EXPECT_EQ(edit(width, "depth"), EXP_circular);
    EXPECT_EQ(EXP_ask_error_data().detail, "\"width\" would depend on itself.");
    EXPECT_THAT(EXP_ask_sorted_exps(part), ElementsAre(depth, width));
}

TEST_F(ExpressionEdits, WhoKnowsTheNameNeedsNoTag) {
    using OrvaneOpen::ExpressionCollection;
    EXPECT_EQ(ExpressionCollection.CreateNumber(part, "height=depth", NULL_TAG, nullptr), 0);
    EXPECT_EQ(ExpressionCollection.CreateNumber(part, "height=1", NULL_TAG, nullptr), EXP_name_in_use);
    EXPECT_TRUE(EXP_generic_ask_exp_of_var(part, "height"));
}

TEST_F(ExpressionEdits, CommentsOutlastEditsAndLocks) {
    EXPECT_EQ(edit(width, "100"), 0);
    EXPECT_EQ(EXP_get_assignment(width), "width=100 // of a board");
    ASSERT_EQ(OrvaneOpen::Expression.SetFormulaLocked(width->tag(), true), 0);
    EXPECT_EQ(edit(width, "120"), EXP_locked);
    EXP_set_comment(width, "  \"two\"\n// lines");
    EXPECT_EQ(QDS::ExpJq::ExtractComment(width), "  \"two\"\n// lines");
    EXPECT_EQ(EXP_GetRhsString(width), "100");
    ASSERT_EQ(OrvaneOpen::Expression.SetFormulaLocked(width->tag(), false), 0);
    EXPECT_EQ(edit(width, "120"), 0);
}

TEST_F(ExpressionEdits, ALockedUpdateKeepsTheValue) {
    depth->SetNoUpdate(true);
    EXPECT_EQ(edit(width, "100"), 0);
    EXPECT_EQ(value(depth), "40");
    EXPECT_FALSE(depth->IsUpToDate());
    depth->SetNoUpdate(false);
    UPDATE_do_update();
    EXPECT_EQ(value(depth), "50");
    EXPECT_TRUE(depth->IsUpToDate());
}

TEST_F(ExpressionEdits, WhatIsInUseIsNotDeleted) {
    MQC_create_check(depth, {"shallow"});
    group("Boards")->AddExpression(depth);
    EXPECT_THAT(EXP__make_unused_exp_list(part), ElementsAre(depth));
    EXPECT_EQ(EXP_delete_exp(width), EXP_referenced);
    EXPECT_EQ(EXP_delete_exp(depth), 0);
    EXPECT_EQ(EXP_delete_exp(width), 0);
}

TEST_F(ExpressionEdits, FollowAnAttribute) {
    TAG_ask<PART_part>(part)->SetUserAttribute("Boards", 3);
    EXP_generic* boards = nullptr;
    ASSERT_EQ(EXP_create_attribute_exp(part, "boards", &boards), 0);
    add(part, "height=" + boards->GetVarName() + " * 10");
    EXPECT_TRUE(EXP_jq_is_part_attribute_exp(boards));
    EXPECT_EQ(edit(boards, "4"), EXP_locked);
    save_and_close(part);
    part = open("shelf");
    TAG_ask<PART_part>(part)->SetUserAttribute("Boards", 5);
    UPDATE_do_update();
    EXPECT_EQ(value(find(part, "height")), "50");

    UNDO_change change("Text");
    TAG_ask<PART_part>(part)->SetUserAttribute("Boards", "five");
    EXPECT_EQ(UPDATE_do_update(change.mark()), EXP_bad_formula);  // and its caller takes the text back
    UPDATE_log_entity_to_update(part, UPDATE_name_change);
    EXPECT_EQ(UPDATE_do_update(), 0);  // other changes go through where a file holds such a text
}

TEST_F(ExpressionEdits, AskingForTheDefaultGroupIsNoChange) {
    ASSERT_EQ(PART_save(part), 0);
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Ask");
    const tag_t usual = EXP__GetGroupOfExp(width)->tag();
    EXPECT_FALSE(PART_ask_modified(part));
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(EXP__GetActiveGroup(part)->tag(), usual);
    EXPECT_THAT(EXP__GetDefaultGroup(part)->GetExpressions(), ElementsAre(width, depth));
}

TEST_F(ExpressionEdits, GroupsAreSavedWithTheirOrderAndMembers) {
    ExpGroup *frame = group("Frame"), *legs = group("Legs", frame), *feet = group("Feet", frame);
    group("Spare", groups().GetDefault())->SetVisible(false);
    frame->SetChildOrder({feet});
    groups().SetTopLevelOrder({frame, groups().GetDefault()});
    groups().SetActive(legs);
    add(part, "count=4");
    save_and_close(part);

    part = open("shelf");
    frame = groups().Find("FRAME");
    EXPECT_THAT(groups().GetTopLevelGroups(), ElementsAre(frame, groups().GetDefault()));
    EXPECT_THAT(frame->GetChildren(), ElementsAre(groups().Find("Feet"), groups().GetActive()));
    EXPECT_THAT(groups().GetActive()->GetExpressions(), ElementsAre(find(part, "count")));
    EXPECT_FALSE(groups().GetDefault()->GetChildren().at(0)->IsVisible());
}

TEST_F(ExpressionEdits, GroupsLoseNothing) {
    ExpGroup *frame = group("Frame"), *legs = group("Legs", frame), *feet = group("Feet", legs), *made = nullptr;
    legs->AddExpression(width);
    groups().SetActive(legs);
    EXPECT_EQ(frame->MoveInto(feet), EXP_group_in_itself);
    EXPECT_EQ(feet->Rename("legs"), EXP_group_exists);
    EXPECT_EQ(groups().Create("a // b", &made), EXP_bad_group_name);
    EXPECT_EQ(groups().Delete(groups().GetDefault()), EXP_cannot_remove_default_group);

    const int mark = UNDO_QD_set_mark(UNDO_visible, "Delete");
    ASSERT_EQ(groups().Delete(legs), 0);
    EXPECT_EQ(EXP__GetGroupOfExp(width), frame);
    EXPECT_EQ(feet->GetParent(), frame);
    EXPECT_EQ(groups().GetActive(), groups().GetDefault());
    UNDO_QD_undo_to_mark(mark);
    EXPECT_THAT(groups().GetGroupsOf(width), ElementsAre(groups().GetActive()));
    EXPECT_THAT(EXP__GetExpGroupAncestors(feet), ElementsAre(legs, frame));
}

}  // namespace
