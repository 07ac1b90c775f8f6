// The menu of an expression's row, and the buttons that do the same.
#include "qdutilsint/expressions/exp_commands.h"

#include "corebase/libraries.h"
#include "modelaid/prod_int.h"
#include "modelstore/duc.h"
#include "occtree/occ.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "rulebase/rule_link.h"
#include "tests/expressions/exp_main_dialog.h"
#include "tests/support/automation.h"
#include "tests/support/checks.h"

namespace {

using namespace QDS;

struct ExpressionCommands : ExpressionsDialogTest {
    // Gives a step that runs later, hence the copies of the strings. The fields are read into
    // `data` first, as the comparison would otherwise see what was read before.
    Step holds(std::string name, std::string formula) const {
        return [=, this] {
            EXP__read_fields(data);
            EXPECT_EQ(std::pair(data->name, data->formula), std::pair(name, formula));
        };
    }
    const std::string override_lock = "Toggle Interpart Override Lock";
};

// For several rows the menu keeps what makes sense for all of them. With width free and count
// locked, both Lock Formula and Unlock Formula are offered; for count alone only the latter. The
// insert entries build the formula piece by piece: orvane_y(corner), a plus, count by opening its
// row, another plus, and then the formula of depth, not its name.
TEST_F(ExpressionCommands, TheMenuFollowsTheSelectionAndTheFields) {
    add(part, "corner=Point(1, 2, 3)", mm, EXP_generic::Point);
    count->SetLock(EXP_generic::locked_by_user);
    act({"select width",
         offers("width", {"Insert Name", "Insert Formula", "Delete", override_lock, "Edit Comment", "List References",
                          "Add a Check", "Create New Requirement", "Choose Existing Requirement", "Lock Formula"}),
         "select width and count", offers("count", {"Delete", override_lock, "Lock Formula", "Unlock Formula"}),
         "select count",
         offers("count", {"Delete", override_lock, "Edit Comment", "List References", "Add a Check",
                          "Create New Requirement", "Choose Existing Requirement", "Unlock Formula"}),
         "press Reject", "set Name sum",
         offers("corner", {"Insert Name", "Insert Formula", "Insert X Formula", "Insert Y Formula", "Insert Z Formula",
                           "List References"}),
         "popup corner Insert Y Formula", "type Formula +", "open count", "type Formula +",
         "popup depth Insert Formula", holds("sum", "orvane_y(corner)+count+width / 2"), [] {
             // Sent straight to the root item, past the menu. The command must answer with exactly
             // one assertion, which is collected here.
             EXP__node_menu_command(static_cast<EXP_UI_node*>(tree()->GetNodeOfItem(tree()->GetRootItem())), tree(),
                                    tree()->GetRootItem(), EXP_add_check);
             EXPECT_EQ(take_assertions().size(), 1);
         }});
}

// A measured expression can't be deleted, so gap alone makes Delete unusable for the whole
// selection. The fields follow too: count while all are selected, width once it is the last one
// left, and nothing when the selection is empty.
TEST_F(ExpressionCommands, TheFieldsFollowAGestureOnManyRows) {
    add(part, "gap=1")->SetOrigin(EXP_generic::by_measure);
    act({"set Listed Expressions All", "select all", holds("count", "3"), usable({}, {EXP_item_delete}), "unselect gap",
         usable({EXP_item_delete}, {}), "unselect count and depth", holds("width", "80"), "select all", "select depth",
         holds("depth", "width / 2"), "select all", "unselect", holds("", "")});
}

// Of the two selected, count goes, but width stays because depth uses it. The popup then acts on
// its own row, depth, though width is selected. One undo has to bring back both deletions, which
// makes three expressions again.
TEST_F(ExpressionCommands, WhatIsInUseIsNotDeleted) {
    run({{"Expressions",
          {"select width and count", "press Delete", lists({"depth", "width"}), "select width",
           "popup depth Delete",  // not the selected one
           lists({"width"}), "press OK"}}});
    EXPECT_TRUE(data->deleted_any);
    EXPECT_EQ(UNDO_undo_latest(), "Expression");
    EXPECT_EQ(EXP_ask_sorted_exps(part).size(), 3);
}

// Here the only user of width is deleted along with it, so neither is held back.
TEST_F(ExpressionCommands, WhatIsUsedGoesTogetherWithItsUsers) {
    act({"select width and depth", "press Delete", lists({"count"})});
}

// A link whose has_instance can be set at will. The using declaration lets the test put it into a
// part itself.
struct RuleLink final : PART_member, ExpJq::IRuleLink {
    using PART_member::SetPart;
    bool HasInstance() const override { return has_instance; }
    OM::Ref<EXP_generic> expression{1, "expression"};
    bool has_instance = false;
};
// Defined at namespace scope, so the class is registered before a test creates a RuleLink.
const OM::Class<RuleLink, PART_member> link_class{"RuleLink", "ExpressionCommands", 1};

// Both expressions have a link, but only that of depth has an instance. So count is deleted in
// spite of its link, and depth stays.
TEST_F(ExpressionCommands, LeftOverLinksGoWithTheirExpression) {
    for (EXP_generic* linked : {count, depth}) {
        auto* link = OM_create_object<RuleLink>();
        link->SetPart(TAG_ask<PART_part>(part));
        link->expression = linked;
        link->has_instance = linked == depth;
    }
    act({"select count and depth", "press Delete", lists({"depth", "width"})});
}

TEST_F(ExpressionCommands, LocksAreSetAndTakenBack) {
    // Expects whether count and depth, in this order, may be overridden, which is the opposite of
    // their lock.
    const auto overridable = [&](std::vector<bool> expected) {
        return [=, this] {
            EXPECT_EQ((std::vector<bool>{!count->GetOverrideLock(), !depth->GetOverrideLock()}), expected);
        };
    };
    // The first toggle reaches depth alone, as nothing is selected. The second finds one locked
    // and one free and locks both rather than flipping each. A locked formula leaves the fields
    // empty until it is unlocked. At the end depth and width are locked and out of the list, which
    // leaves count.
    act({"popup depth Toggle Interpart Override Lock", overridable({true, false}), "select count and depth",
         "popup depth Toggle Interpart Override Lock", overridable({false, false}), "popup depth Lock Formula",
         holds("", ""), shows("[lock] count"), "popup count Unlock Formula", holds("count", "3"),
         usable({EXP_item_formula}, {}), "press Show Locked Formulas", "popup width Lock Formula", lists({"count"})});
    // The lock that act() set on width must not outlast it. The run below ends with OK, so there
    // the lock becomes a step that can be undone.
    EXPECT_FALSE(EXP_is_rhs_locked(width));
    run({{"Expressions", {"popup width Lock Formula", "press OK"}}});
    EXPECT_EQ(UNDO_undo_latest(), "Expression");
    EXPECT_FALSE(EXP_is_rhs_locked(width));
}

// With size at 5, twice is 10, and it must stay so when size becomes 6. Unlocking alone doesn't
// bring 12 either: that takes one of the two ways in the loop, or OK on the dialog. The lock is
// asked for two selected rows, but count uses no other part and doesn't get it.
TEST_F(ExpressionCommands, ALockedUpdateWaitsUntilItIsMadeUpToDate) {
    EXP_generic* size = add(create_part("wheel"), "size=5");
    EXP_generic* twice = add(part, "twice=2 * wheel::size");
    run({{"Expressions", {"select twice and count", "popup twice Lock Update", "press OK"}}});
    EXPECT_FALSE(count->IsNoUpdate());
    ASSERT_EQ(edit(size, "6"), 0);
    const auto is = [&](std::string expected) { return [=] { EXPECT_EQ(value(twice), expected); }; };
    // Each pass expects 10 again at its start, so it relies on act() leaving the part as it found
    // it.
    for (const char* step : {"popup twice Make Up to Date", "open twice in Up to Date"})
        act({"open twice in Up to Date", is("10"), "popup twice Unlock Update", is("10"), step, is("12")});
    run({{"Expressions", {"popup twice Unlock Update", "press OK"}}});
    is("12")();
}

// count and depth are unused, as width serves depth. Locking depth takes it off this list although
// still nothing uses it.
TEST_F(ExpressionCommands, ALockedOneLeavesTheListOfTheUnused) {
    act({"set Listed Expressions Unused Expressions", lists({"count", "depth"}), "popup depth Lock Formula",
         lists({"count"})});
}

// twice is behind, with 10 instead of 12, but count is not. The menu for both therefore lacks Make
// Up to Date.
TEST_F(ExpressionCommands, OnlyRowsThatAreAllBehindCanBeMadeUpToDate) {
    EXP_generic* size = add(create_part("wheel"), "size=5");
    add(part, "twice=2 * wheel::size");
    run({{"Expressions", {"popup twice Lock Update", "press OK"}}});
    ASSERT_EQ(edit(size, "6"), 0);
    act({"popup twice Unlock Update", "select twice and count",
         offers("twice", {"Delete", override_lock, "Lock Formula", "Lock Update"})});
}

// The comment is read from the expression after both dialogs have been closed by OK, so it must
// have been stored and not merely shown.
TEST_F(ExpressionCommands, ACommentIsEditedInItsDialog) {
    run({{"Expressions", {"open count in Comment"}},
         {"Comment", {"set Comment of holes", "press OK"}},
         {"Expressions", {"press OK"}}});
    EXPECT_EQ(ExpJq::ExtractComment(count), "of holes");
}

// Choosing size puts a reference behind the typed 2*, which makes 2 * 5 = 10. Redirecting that
// reference to hub changes rim to 2 * 2 = 4 without touching its formula.
TEST_F(ExpressionCommands, AReferenceIsInsertedAndLedToAnotherSource) {
    const tag_t wheel = create_part("wheel");
    add(wheel, "size=5", mm);
    add(wheel, "hub=2", mm);
    const auto choose = [](const char* step) {
        return UI_script::Act{"Create Single Interpart Expression", {step, "press OK"}};
    };
    const UI_script::Act part_choice{"Select Part", {"set Part Name wheel", "press OK"}};
    run({{"Expressions", {"set Name rim", "set Formula 2*", "set Interpart Create Reference"}},
         part_choice,
         choose("set Expressions size=5"),
         {"Expressions", {"press OK"}}});
    EXP_generic* rim = find(part, "rim");
    ASSERT_EQ(value(rim), "10");
    // The name of the reference is made by the program, so it is asked from what rim uses. The
    // string must outlive the run, which is given its characters.
    const std::string popup = "popup " + rim->GetUsed().at(0)->GetVarName() + " Create Single Interpart Expression";
    run({{"Expressions", {"set Listed Expressions All", popup.c_str()}},
         part_choice,
         choose("set Expressions hub=2"),
         {"Expressions", {holds("", ""), "press OK"}}});
    EXPECT_EQ(value(rim), "4");
}

TEST_F(ExpressionCommands, ARefusedReferenceIsNotInserted) {
    add(create_part("wheel"), "size=5", mm);
    const std::size_t before = EXP_ask_sorted_exps(part).size();
    // The failure is armed inside the script, just before the OK that makes the reference, so that
    // an earlier update can't use it up. The fields must still hold 2* afterwards, and the number
    // of expressions shows that no half-made reference remains.
    run({{"Expressions", {"set Name rim", "set Formula 2*", "set Interpart Create Reference"}},
         {"Select Part", {"set Part Name wheel", "press OK"}},
         {"Create Single Interpart Expression",
          {"set Expressions size=5", [] { JAM_fail_next("OrvaneOpen.Update.DoUpdate", EXP_circular); }, "press OK"}},
         {"Update Expression", {"press OK"}},
         {"Expressions", {holds("rim", "2*"), "press Reject", "press OK"}}});
    EXPECT_EQ(EXP_ask_sorted_exps(part).size(), before);
}

// The wheel is added as a component first, since the override is made in a component part. The
// next formula typed then belongs to size: 2 * count is 6, in the inches that the dialog shows.
TEST_F(ExpressionCommands, AnOverrideIsEditedOnceItIsMade) {
    const tag_t wheel = create_part("wheel");
    EXP_generic* size = add(wheel, "size=5", inch);
    ASSERT_EQ(OCC_add_instance(part, wheel, {}), 0);
    run({{"Expressions", {"set Interpart Create Reference"}},
         {"Select Part", {"set Part Name wheel", "press OK"}},
         {"Create Single Interpart Expression",
          {"set Expressions size=5", "press Override Expression in Component Part", "press OK"}},
         {"Expressions", {shows("[in]"), "set Formula 2 * count", "press OK"}}});
    EXPECT_EQ(value(size), "6");
}

// Overriding replaces rim / 2 by its value, 5, and Reject must bring the formula back. Both ways
// into the dialog are tried, the second from an existing reference, which is why one to rim is
// made beforehand and counted in `before`.
TEST_F(ExpressionCommands, RejectGivesAnOverriddenFormulaBack) {
    const tag_t wheel = create_part("wheel");
    add(wheel, "rim=10", mm);
    EXP_generic *size = add(wheel, "size=rim / 2", mm), *reference = nullptr;
    ASSERT_EQ(OCC_add_instance(part, wheel, {}), 0);
    ASSERT_EQ(EXP_create_interpart_exp(part, find(wheel, "rim"), &reference), 0);
    const std::size_t before = EXP_ask_sorted_exps(part).size();
    for (const std::string& road : {std::string("set Interpart Create Reference"),
                                    "popup " + reference->GetVarName() + " Create Single Interpart Expression"}) {
        run({{"Expressions", {"set Listed Expressions All", road.c_str()}},
             {"Select Part", {"set Part Name wheel", "press OK"}},
             {"Create Single Interpart Expression",
              {"set Expressions size=rim / 2", "press Override Expression in Component Part", "press OK"}},
             {"Expressions", {[&] { EXPECT_EQ(size->GetFormula(), "5"); }, "press Reject", "press OK"}}});
        EXPECT_EQ(size->GetFormula(), "rim / 2") << road;
        EXPECT_EQ(EXP_ask_sorted_exps(part).size(), before) << road;
    }
}

// The constant -30 is replaced as a whole, giving count. With 30 marked, only that part is
// replaced and the minus stays, giving -count.
TEST_F(ExpressionCommands, AReferenceReplacesAConstantOrWhatIsMarkedInIt) {
    act({[] { EXPECT_THROW(UI_do("double-click count"), UI_refused) << "while there is no formula for it"; },
         "set Name sum", "set Formula -30", "double-click count", holds("sum", "count"), "set Formula -30",
         "mark Formula 30", "open count", holds("sum", "-count")});
}

TEST_F(ExpressionCommands, ACheckIsMadeOnlyOfARequirement) {
    Names calls;
    bool gives = false;
    // Writes down each call with its text and whether a unit came with it, and gives a result only
    // once `gives` is set. It refers to variables of this test, so the entries below can be called
    // only while it runs.
    const auto note = [&](const char* what, DLOG__requirement_s* exchange) {
        calls.push_back(what + std::string(exchange->requirement_text) + (exchange->requirement_unit ? " mm" : ""));
        exchange->requirement_result = gives ? &calls : nullptr;
        return int{MT_OK};
    };
    act({"select width", "popup width Create New Requirement"});  // there is no such library yet
    SYS_offer_entry<int(DLOG__requirement_s*)>("Reqdeskint", "REQT_launch_AdHocRequirement_dialog",
                                               std::bind_front(note, "define "));
    SYS_offer_entry<int(DLOG__requirement_s*)>("Reqdeskint", "REQT_create_check_from_outside_gadget",
                                               std::bind_front(note, "create "));
    SYS_offer_entry<int(DLOG__requirement_s*, int)>("Reqdeskint", "REQT_select_existing_requirement",
                                                    [&](auto* exchange, int) { return note("select ", exchange); });
    act({"select width", "popup width Create New Requirement", [&] { gives = true; }, "select width",
         "popup depth Create New Requirement", "set Add a Check Existing Requirement"});
    // The attempt without the library leaves no entry. "define width" has no "create" after it,
    // because it gave no result. Once there is one, a check follows for depth, whose row was
    // clicked while width was selected. An existing requirement is chosen and checked without a
    // unit.
    EXPECT_EQ(calls, (Names{"define width mm", "define depth mm", "create depth mm", "select depth", "create depth"}));
}

// Cancel keeps count. OK for width is not enough, since depth uses it, so it must stay both in the
// list and in the interface: still two offered. Deleting count leaves one, and undoing that makes
// two again.
TEST_F(ExpressionCommands, WhatAnInterfaceOffersIsDeletedOnlyAfterAQuestion) {
    const char* const question = "Objects in Product Interface";
    const auto offered = [&] { return PROD_INT_ask_interface_orvane_tags_of_part(part).size(); };
    for (const EXP_generic* exp : {count, width}) PROD_INT_add(exp->tag());
    run({{"Expressions", {"popup count Delete"}},
         {question, {"press Cancel"}},
         {"Expressions", {lists({"count", "depth", "width"}), "popup width Delete"}},  // which depth uses
         {question, {"press OK"}},
         {"Expressions", {[&] { EXPECT_EQ(offered(), 2); }, "popup count Delete"}},
         {question, {"press OK"}},
         {"Expressions", {lists({"depth", "width"}), "press OK"}}});
    EXPECT_EQ(offered(), 1);
    EXPECT_EQ(UNDO_undo_latest(), "Expression");
    EXPECT_EQ(offered(), 2);
}

// The wheel uses count, so Delete does nothing. No question is scripted, and the interface entry
// must be the same one as before.
TEST_F(ExpressionCommands, WhatAnotherPartTakesFromAnInterfaceStays) {
    const tag_t entry = PROD_INT_add(count->tag());
    add(create_part("wheel"), "spokes=2 * cart::count");
    act({"popup count Delete", lists({"count", "depth", "width"}),
         [&] { EXPECT_EQ(PROD_INT_get_product_interface_of_tag(count->tag()), entry); }});
}

// The update fails once, and twice stays at 10. The latest mark must be the dialog's own
// "Expression", not one left by the failed attempt. As the failure is used up by then, the second
// attempt gives 12.
TEST_F(ExpressionCommands, AFailedMakeUpToDateLeavesNoMark) {
    EXP_generic* size = add(create_part("wheel"), "size=5");
    EXP_generic* twice = add(part, "twice=2 * wheel::size");
    run({{"Expressions", {"popup twice Lock Update", "press OK"}}});
    ASSERT_EQ(edit(size, "6"), 0);
    JAM_fail_next("OrvaneOpen.Update.UpdateObjects", EXP_circular);
    run({{"Expressions", {"popup twice Unlock Update", "popup twice Make Up to Date"}},
         {"Make Up to Date", {"press OK"}},
         {"Expressions",
          {[&] {
               EXPECT_EQ(value(twice), "10");
               EXPECT_EQ(UNDO_QD_ask_mark_name(UNDO_QD_ask_latest_mark()), "Expression");
           },
           "popup twice Make Up to Date", [&] { EXPECT_EQ(value(twice), "12"); }, "press OK"}}});
}

// The delay is still on when the command runs: the edit alone leaves twice at 10, and the command
// must reach 12 all the same.
TEST_F(ExpressionCommands, MakeUpToDateDoesNotWaitForDelayedParts) {
    EXP_generic* size = add(create_part("wheel"), "size=5");
    EXP_generic* twice = add(part, "twice=2 * wheel::size");
    DUC_set_interpart_delay(true);
    ASSERT_EQ(edit(size, "6"), 0);
    ASSERT_EQ(value(twice), "10");
    act({"popup twice Make Up to Date", [&] { EXPECT_EQ(value(twice), "12"); }});
}

// Both parts have a hub and a size, so the references can move from wheel to spare by name: 2 and
// 5 become 3 and 7. Making and redirecting form one step, and a single undo removes the references
// altogether.
TEST_F(ExpressionCommands, SeveralReferencesAreMadeAndRedirectedInOneStep) {
    const tag_t wheel = create_part("wheel"), spare = create_part("spare");
    for (const char* assignment : {"hub=2", "size=5"}) add(wheel, assignment);
    for (const char* assignment : {"hub=3", "size=7"}) add(spare, assignment);
    run({{"Expressions", {"set Listed Expressions All", "set Interpart Create Several"}},
         {"Interpart Expressions", {"set Source Part wheel", "set Expressions hub=2 and size=5", "press OK"}},
         {"Expressions", {lists({"count", "depth", "hub", "size", "width"}), "set Interpart Edit References"}},
         {"Edit Multiple Interpart Expressions", {"set Parts wheel", "press Change Referenced Part"}},
         {"Select Part", {"set Part Name spare", "press OK"}},
         {"Expressions", {[&] { EXPECT_EQ(value(find(part, "size")), "7"); }, "press OK"}}});
    EXPECT_EQ(value(find(part, "hub")), "3");
    EXPECT_EQ(UNDO_undo_latest(), "Expression");
    EXPECT_EQ(find(part, "hub"), nullptr);
}

// The typed 7 * 7 must survive a cancelled import, a finished one and the making of references,
// and becomes 49 only with the last OK. The wheel has no size, so the 5 can come from the file
// alone, while rim comes from the wheel.
TEST_F(ExpressionCommands, WhatIsTypedOutlastsOtherDialogs) {
    const tag_t wheel = create_part("wheel");
    for (const char* assignment : {"hub=2", "rim=3"}) add(wheel, assignment);
    // The directory is set so that the dialog finds the file by the short name "in".
    CFI_set_default_directory(file(""));
    CFI_replace_file(file("in.expr"), "size=5");
    run({{"Expressions", {"set Listed Expressions All", "set Name rib", "set Formula 7 * 7", "press Import"}},
         {"Import Expressions File", {"press Cancel"}},
         {"Expressions", {holds("rib", "7 * 7"), "press Import"}},
         {"Import Expressions File", {"set File Name in", "press OK"}},
         {"Expressions", {holds("rib", "7 * 7"), "set Interpart Create Several"}},
         {"Interpart Expressions", {"set Source Part wheel", "set Expressions hub, rim", "press OK"}},
         {"Expressions", {holds("rib", "7 * 7"), "press OK"}}});
    EXPECT_EQ(value(find(part, "rib")), "49");
    EXPECT_EQ(value(find(part, "size")), "5");
    EXPECT_EQ(value(find(part, "rim")), "3");
}

}  // namespace
