// Groups of expressions, by their menu and by dragging.
#include "qdutilsint/expressions/exp_groups.h"

#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "qdutilsint/expressions/exp_drafting.h"
#include "tests/expressions/exp_main_dialog.h"
#include "tests/support/automation.h"

namespace {

// Plays the group commands of the "Expressions" dialog, from menus and by dragging, and checks the
// part's groups, the shown tree and the undo marks. The fixture puts Holes inside Body and Other
// beside it, next to the default group of the part. Text steps act as the user, and callable steps
// run between them while the dialog is still open. A check that needs the open dialog must
// therefore be a step, because act cancels at its end and what follows it sees the state after
// Cancel.
struct GroupCommands : ExpressionsDialogTest {
    // The base constructor has already chosen a flat list; only the third toggle differs here, and
    // it brings the group folders into the tree.
    GroupCommands() { EXP__set_dialog_toggles(true, false, true, false, false); }
    // Searches anew at each call, so the result turns null once a group is undone. Case does not
    // matter: "body" finds Body.
    ExpGroup* named(const char* name) const { return QDS::ExpJq::ExpGroupCollection(part).Find(name); }
    static Step refuses(int code) { return says({ERROR_decode(code)}); }
    // The step runs long after this call has returned, hence the captures by value. Only the
    // pointer of the name is copied, so pass a literal. The loop also proves that no second folder
    // is bold.
    Step is_active(const char* name) const {
        return [=, this] {
            EXPECT_EQ(EXP__GetActiveGroup(part), named(name));
            for (ExpGroup* each : EXP__ask_group_collection(part).GetGroups())
                EXPECT_EQ(tree()->GetDisplay(folder(each)).bold, each == named(name)) << each->GetExpGroupName();
        };
    }
    // The order matters: holes takes body as its parent, so body must be initialised first.
    ExpGroup *body = group("Body", nullptr), *holes = group("Holes", body), *other = group("Other", nullptr);
};

TEST_F(GroupCommands, ANewGroupIsMadeInTheSelectedOneOrAtTheTop) {
    // A refused name leaves "New Group" open for another try. OTHER clashes with Other because
    // case is ignored. Once count is selected, the same entry of Body's menu makes a group without
    // a parent.
    run({{"Expressions", {"popup Body New Group"}},
         {"New Group",
          {"set Name a//b", "press OK", refuses(EXP_bad_group_name), "press OK", shows("a//b"), "set Name OTHER",
           "press OK", refuses(EXP_group_exists), "press OK", "set Name Ribs", "press OK"}},
         {"Expressions", {"select count", "popup Body New Group"}},
         {"New Group", {"set Name Top", "press OK"}},
         {"Expressions", {"press OK"}}});
    EXPECT_EQ(named("Ribs")->GetParent(), body);
    EXPECT_EQ(named("Top")->GetParent(), nullptr);
    // OK left an undo mark for the session, so a single undo takes Ribs away again.
    EXPECT_EQ(UNDO_undo_latest(), "Expression");
    EXPECT_EQ(named("Ribs"), nullptr);
}

TEST_F(GroupCommands, WhatTheUpdateRefusesIsTakenBack) {
    // The failure is planted only after the name is set, so that it strikes the update that
    // follows OK in "New Group". The user then has to confirm "Update Expression" before the main
    // dialog goes on.
    run({{"Expressions", {"popup Body New Group"}},
         {"New Group",
          {"set Name Ribs", [] { JAM_fail_next("OrvaneOpen.Update.DoUpdate", EXP_circular); }, "press OK"}},
         {"Update Expression", {"press OK"}},
         {"Expressions", {"press OK"}}});
    EXPECT_EQ(named("Ribs"), nullptr);
    // An empty name means that there was nothing to undo, although the main dialog was left with
    // OK.
    EXPECT_EQ(UNDO_undo_latest(), "");
}

TEST_F(GroupCommands, BeginWithTheUpdateThatALockWaitsFor) {
    // Locking only leaves an update pending. Choosing New Group runs it first and meets the
    // planted failure, so "New Group" never opens and has no act here; the lock is taken back.
    run({{"Expressions",
          {"popup width Lock Formula", [] { JAM_fail_next("OrvaneOpen.Update.DoUpdate", EXP_circular); },
           "popup Body New Group"}},
         {"Update Expression", {"press OK"}},
         {"Expressions", {"press OK"}}});
    EXPECT_FALSE(EXP_is_rhs_locked(width));
}

TEST_F(GroupCommands, ARenamedGroupStaysOpenAndCancelBringsItsNameBack) {
    // BODY differs from the group's own name only in case, so it is no clash, and the row still
    // reads Body. After the refusal of Other the field shows the present name again. The row
    // .Holes in both lists proves that the renamed folder stayed open.
    run({{"Expressions", {"collapse Default Group", "expand Body", "popup Body Rename Group"}},
         {"Rename Group", {"set New Name BODY", "press OK"}},
         {"Expressions", {lists({standard, "Body", ".Holes", "Other"}), "popup Body Rename Group"}},
         {"Rename Group",
          {"set New Name Other", "press OK", refuses(EXP_group_exists), "press OK", shows("Body"), "set New Name Hull",
           "press OK"}},
         {"Expressions", {lists({standard, "Hull", ".Holes", "Other"}), "press Cancel"}}});
    // Comparing pointers shows that Cancel restored the name on the same group instead of making a
    // new one.
    EXPECT_EQ(named("body"), body);
    EXPECT_EQ(named("Hull"), nullptr);
}

static void choose_for_note() {
    const int context = 1;
    EXP_UI_data_ui_t result;
    // Runs a second dialog from within a step of the first; the next act of the script, titled
    // "Expression", answers it.
    EXP_UI_dl_drf_dialog(&context, &result);
    // Both texts belong to the caller, so they are taken over here and freed on return.
    const std::unique_ptr<TEXT_s> filter(result.filter), format(result.format);
}

TEST_F(GroupCommands, TheDefaultGroupStays) {
    body->AddExpression(count);
    // With the default group first in the selection the whole deletion is refused. With Body
    // first, the default group is passed over and the others go: count falls back into the default
    // group and Holes moves up to the top level.
    run({{"Expressions", {"popup Default Group Rename Group"}},
         {"Rename Group", {refuses(EXP_cannot_rename_default_group), "press OK"}},
         {"Expressions", {choose_for_note}},  // in a tree that has a default group, too
         {"Expression", {"press Cancel"}},
         {"Expressions", {"select Default Group and Body", "popup Body Delete Groups"}},
         {"Delete Groups", {refuses(EXP_cannot_remove_default_group), "press OK"}},
         {"Expressions",
          {"select Body and Default Group and Other", offers("Body", {"New Group", "Delete Groups", "[x] Nest Groups"}),
           "popup Other Delete Groups", lists({standard, ".count", ".depth", ".width", "Holes"}),
           [] { EXPECT_EQ(UNDO_QD_ask_mark_name(UNDO_QD_ask_latest_mark(UNDO_hidden)), "Expression"); }, "press OK"}}});
}

TEST_F(GroupCommands, TheActiveGroupTakesNewExpressions) {
    // Opening a folder makes its group active, and opening the active one again hands the role
    // back to the default group. With Active Group Only pressed that second opening changes
    // nothing, so Body is still active at the end.
    act({"popup Body Make Group Active", is_active("Body"), "set Name rib", "set Formula 2", "press Accept",
         [&] { EXPECT_TRUE(body->Holds(EXP_generic_ask_exp_of_var(part, "rib"))); },
         [] { EXPECT_THAT(rows(), testing::Contains(".rib")); }, "open Other", is_active("Other"), "open Other",
         is_active("Default Group"), "open Body", "press Active Group Only", "open Body",
         [&] { EXPECT_EQ(EXP__GetActiveGroup(part), body); }});
}

TEST_F(GroupCommands, RowsAreDraggedIntoGroups) {
    // Dragging a selected row takes the whole selection along, so count follows width into Other.
    // The row of depth is not selected and moves alone.
    act({"select count and width", "drop width on Other", "drop depth on Body",
         lists({standard, "Body", ".depth", ".Holes", "Other", ".count", ".width"}), "drop Other on Holes",
         [&] { EXPECT_EQ(EXP_UI__GetNestedGroupName(count), "Body // Holes // Other"); }, "drop depth on Default Group",
         [&] { EXPECT_TRUE(EXP__GetGroupOfExp(depth)->IsDefault()); }});
    // The drop of Other on Holes was undone by the Cancel that act adds.
    EXPECT_EQ(other->GetParent(), nullptr);
}

TEST_F(GroupCommands, WithoutNestingADropReorders) {
    group("Ribs", body);
    group("Last", nullptr);
    // The menu entry switches nesting off, so drops now place groups among their siblings instead
    // of inside the target. In the last drop the target Body is itself selected: it keeps its
    // place and Last lands right behind it.
    act({"collapse Default Group", "expand Body", "popup Body Nest Groups", "select Last and Other",
         "drop Other before Default Group", lists({"Last", "Other", standard, "Body", ".Holes", ".Ribs"}),
         "drop Holes after Ribs", "select Last and Body",
         "drop Last after Body",  // which is selected too
         lists({"Other", standard, "Body", ".Ribs", ".Holes", "Last"}),
         offers("Body",
                {"New Group", "Delete Groups", "Rename Group", "Make Group Active", "Export Group", "Nest Groups"})});
}

TEST_F(GroupCommands, AReorderLeavesThoseOfAnotherLevel) {
    ExpGroup* ribs = group("Ribs", body);
    // Calls the reorder directly with Holes as the target. Of the two selected groups only Ribs
    // shares its parent, so Ribs moves ahead of Holes, while Other stays at the top level.
    act({"expand Body", "select Ribs and Other", [&] {
             EXP__ReorderGroups(body->GetChildren(), holes, EXP_before_group);
             EXPECT_EQ(other->GetParent(), nullptr);
             EXPECT_EQ(body->GetChildren(), (std::vector{ribs, holes}));
         }});
}

TEST_F(GroupCommands, DevelopersHideGroupsAndMakeOddOnes) {
    RDEBUG_set_enabled(true);
    RDEBUG_set_flag("EXP_group_node_index", 0);
    // Makes Holes active, which shields it and Body, the group around it, from being hidden below;
    // of the three selected groups only Other disappears.
    EXP__SetActiveGroup(part, holes);
    act({"select Body and Holes and Other", "popup Body Make Groups Invisible",
         [&] {
             EXPECT_EQ((std::vector{body->IsVisible(), holes->IsVisible(), other->IsVisible()}),
                       (std::vector{true, true, false}));
         },
         "popup Body Make All Groups Visible", "popup Other Test Group Creation",
         [&] {
             std::vector<ExpGroup*> shown;
             EXP__GetGroupsFromTree(tree(), shown);
             EXPECT_EQ(shown.size(), 16);
             EXPECT_EQ(EXP__GetGroupIndex(named("Sir Face")), 14);
         }});
}

}  // namespace
