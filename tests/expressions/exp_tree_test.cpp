// The rows of a tree of expressions: their looks, their order, and groups as folders.
#include "corebase/reg.h"
#include "corebase/sm.h"
#include "modelaid/prod_int_driven.h"
#include "planecurve/sket.h"
#include "qdutilsint/expressions/exp_checks.h"
#include "qdutilsint/expressions/exp_commands.h"
#include "qdutilsint/expressions/exp_filter.h"
#include "tests/expressions/exp_main_dialog.h"
#include "tests/support/automation.h"
#include "tests/support/sketcher.h"
#include "widgetry/session/interlocks.h"

namespace {

using namespace QDS;

// Gives the tests the node behind a row and that node's tooltip.
struct ExpressionTree : ExpressionsDialogTest {
    static QDTL_node* node(TL_item_s* item) { return static_cast<QDTL_node*>(tree()->GetNodeOfItem(item)); }
    static std::string tip(TL_item_s* item, long column) {
        // The caller has to free the tooltip with SM_free. The holder does so on return, after the
        // text has been copied into the string.
        const std::unique_ptr<char, void (*)(void*)> text(node(item)->GetTooltipText(tree(), {item, column}), SM_free);
        return text.get();
    }
};

// Each case marks one expression and then opens the dialog on it. Where several things are true at
// once, the tooltip lists them all while the icon shows just one.
TEST_F(ExpressionTree, ARowShowsWhatDecidesAboutItsExpression) {
    using Change = void (*)(EXP_generic*);
    const struct {
        Change change;
        std::string icon, tip;
        // Being locked and being editable are separate: a formula locked by the user is coloured
        // as locked and still counts as editable. Among these cases only the rule's lock takes
        // that away.
        bool locked, editable;
    } cases[] = {
        {[](EXP_generic*) {}, "", "", false, true},
        {[](EXP_generic* e) { e->SetOrigin(e->by_rule); }, "rulewright", "Defined by JQ Rule", false, true},
        {[](EXP_generic* e) { e->SetLock(e->locked_by_rule); }, "rulewright", "Locked by JQ Rule\nFormula Locked", true,
         false},
        {[](EXP_generic* e) { e->SetOrigin(e->by_measure); }, "measure", "Measurement\nFormula Locked", true, true},
        {[](EXP_generic* e) { e->SetOrigin(e->by_attribute); }, "attribute", "Attribute\nFormula Locked", true, true},
        {[](EXP_generic* e) { edit(e, "wheel::size"); }, "create_single_interpart_expression",
         "Interpart\nFormula Locked", true, true},
        {[](EXP_generic* e) {
             PROD_INT_drives().push_back({e->GetPart()->tag(), NULL_TAG, e->tag(), false});
         },
         "product_interface", "Product Interface\nFormula Locked", true, true},
        {[](EXP_generic* e) { e->SetLock(e->locked_by_user); }, "", "Formula Locked", true, true},
        {[](EXP_generic* e) { e->SetOverrideLock(e->no_override_by_user); }, "lock", "Interpart Override", false, true},
        {[](EXP_generic* e) {
             // Two marks at once: the icon is that of the update lock, and the tooltip names both.
             e->SetOverrideLock(e->no_override_by_system);
             e->SetNoUpdate(true);
         },
         EXP_update_locked_icon, "No Interpart Overrides\nUpdate Locked", false, true},
        {[](EXP_generic* e) {
             // The value 1 is above the limit of 0, so the check fails, and its icon wins over
             // that of the update lock.
             e->SetNoUpdate(true);
             MQC_create_check(e, {.name = "Limit", .most = 0});
         },
         EXP__decode_check_error_level(JA_VALIDATION_failed, 0), "Update Locked\nCheck Result: Failed", false, true}};
    // The interpart case refers to wheel::size, which therefore has to exist before the loop.
    add(create_part("wheel"), "size=5");
    for (const auto& expected : cases) {
        // A fresh expression for each case keeps the marks from adding up.
        EXP_generic* shown = add(part, EXP_ask_next_ustring_name_of_exp(part) + "=1");
        expected.change(shown);
        act({"set Listed Expressions All", [&] {
                 const TL_display_s& looks = tree()->GetDisplay(row(shown));
                 EXPECT_EQ(tip(row(shown), EXP_column_name), expected.tip);
                 EXPECT_EQ(looks.icon, expected.icon) << expected.tip;
                 EXPECT_EQ(looks.colour, expected.locked ? "#77F" : "#000") << expected.tip;
                 EXPECT_EQ(looks.state_image, expected.locked ? 8 : 0) << expected.tip;
                 EXPECT_EQ(static_cast<EXP_UI_node*>(node(row(shown)))->AskIsEditableExpr(), expected.editable);
             }});
    }
    // Once the dialogs are closed, none of their objects may be left under the module root.
    EXPECT_TRUE(EXP__ask_module_root()->GetObjectSet()->empty());
}

TEST_F(ExpressionTree, WhileSketchingOnlyTheSketchsOwnCanBeEdited) {
    static constexpr tag_t sketch = 7, dimension = 8;
    constexpr int sketching = 196;
    struct Sketcher final : IdleSketcher {
        tag_t AskActiveSketch() override { return sketch; }
    } const sketcher;
    // Of the expressions in the part, width alone is tied to the sketch.
    SKET_set_con_of_exp(sketch, width->tag(), dimension);
    // Returns a step that looks at the record when the script reaches it, not when the list of
    // steps is built.
    const auto loads = [&](const char* name) { return [=, this] { EXPECT_EQ(data->name, name); }; };
    act({"select count", loads("count")});
    const smUI_state state(sketching);
    // While the state lasts, selecting count loads nothing and leaves the name empty, though it
    // could be loaded a moment ago.
    act({"select count", loads(""), "select width", loads("width")});
}

TEST_F(ExpressionTree, TheOrderIsRememberedForTheNextDialog) {
    add(part, "label=\"A\"", {}, EXP_generic::String);
    add(part, "big=100");
    group("Beside", nullptr, {width});
    // By value, the string comes ahead of the numbers. By group, width leads because it is the
    // only one in Beside.
    act({"sort Value", lists({"label", "count", "depth", "width", "big"}), "sort Group",
         [] { EXPECT_EQ(rows().front(), "width"); }, "popup Value Sort in Reverse Creation Order"});
    // A second dialog starts with the order chosen last: newest first, so big comes before label,
    // which was created just before it.
    act({lists({"big", "label", "count", "depth", "width"})});
}

TEST_F(ExpressionTree, OnlyTenStoredWidthsCount) {
    act({"resize Formula 250"});
    EXPECT_THAT(EXP_get_column_widths(), testing::ElementsAre(100, 250, 60, 50, 50, 50, 80, 80, 0, 80));
    REG_store_string(EXP_columns_key, EXP_columns_value, "1 2 3 4 5 6 7 8 9 10");
    // The ninth width reads as 0 whatever is stored for it.
    EXPECT_THAT(EXP_get_column_widths(), testing::ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 0, 10));
    // With nine numbers the whole entry is ignored, not just the missing column, so the first
    // width is its default of 100 and not 1.
    REG_store_string(EXP_columns_key, EXP_columns_value, "1 2 3 4 5 6 7 8 9");
    EXPECT_EQ(EXP_get_column_widths()[0], 100);
}

TEST_F(ExpressionTree, OnlyWidthsThatTheUserHasChangedAreStored) {
    REG_store_string(EXP_columns_key, EXP_columns_value, "1 2 3 4 5 6 7 8 0 10");
    const auto change = [] { REG_store_string(EXP_columns_key, EXP_columns_value, "11 12 3 4 5 6 7 8 0 10"); };
    // The dialog opened with 1 and 2 in the first two columns. On storing, the untouched first one
    // keeps the other session's 11, while the user's 250 replaces the 12 in the second.
    act({change, "resize Formula 250"});  // while another session has changed two
    EXPECT_THAT(EXP_get_column_widths(), testing::ElementsAre(11, 250, 3, 4, 5, 6, 7, 8, 0, 10));
}

// Body is expanded and the default group collapsed before the refresh, and the rows listed after
// it show both unchanged. The invisible group and its expression never appear among the rows.
TEST_F(ExpressionTree, FoldersStayOpenThroughARefill) {
    ExpGroup* body = group("Body", nullptr, {width, depth});
    // Both groups are given width, but it stays with Body, the first to have it; when Holes is
    // listed alone, bore is its only row.
    ExpGroup* holes = group("Holes", body, {add(part, "bore=8"), width});
    group("Hidden", body, {add(part, "secret=1")})->SetVisible(false);
    const auto is_active = [&](ExpGroup* shown, bool active) {
        // The step runs after this call has returned, so it keeps copies of the group and the
        // flag.
        return [=] {
            EXPECT_EQ(tree()->GetDisplay(folder(shown)).colour, active ? "#00F" : "#666");
            EXPECT_EQ(tree()->GetDisplay(folder(shown)).bold, active);
        };
    };
    // The group column gives the path from the outer group down to the inner one.
    act({[&] { EXPECT_EQ(tree()->GetCellText(row(find(part, "bore")), EXP_column_group), "Body // Holes"); },
         "press Show Groups", lists({standard, ".count", "Body"}), is_active(EXP__GetDefaultGroup(part), true),
         is_active(body, false), "expand Body", [&] { UI_do("collapse " + standard); }, "select depth", "press Refresh",
         lists({standard, "Body", ".depth", ".width", ".Holes"}), shows("*\n"),
         [&] { EXP__SetActiveGroup(part, holes); }, "press Active Group Only", lists({"Holes", ".bore"}),
         is_active(holes, true)});
    act({lists({standard, ".count"})});  // the toggles are stored, while the active group went with Cancel
}

// Each pair of folders has one answer for nesting and one for reordering. Body gives 0 on its own
// child Holes, and Holes gives 0 on Body, where it already is. Reordering needs folders side by
// side, so Other gets 48 on Body but 0 on Holes. The default group cannot be nested in Body but
// can change places with it.
TEST_F(ExpressionTree, WhereRowsMayBeDropped) {
    ExpGroup *body = group("Body", nullptr), *holes = group("Holes", body), *other = group("Other", nullptr);
    ExpGroup* first = EXP__GetDefaultGroup(part);
    const auto site = [](TL_item_s* from, TL_item_s* to) { return node(from)->IsValidDropSite(tree(), {from}, {to}); };
    act({"press Show Groups", [&] {
             const struct {
                 ExpGroup *from, *to;
                 int nesting, reordering;
             } cases[] = {{other, body, 8, 48}, {other, holes, 8, 0}, {body, holes, 0, 0},
                          {holes, body, 0, 0},  {first, body, 0, 48}, {holes, first, 8, 0}};
             for (const auto& [from, to, nesting, reordering] : cases)
                 for (const bool reorders : {false, true}) {
                     // The switch is changed in the record of the open dialog, so both answers
                     // come from the same rows.
                     data->group_reorder = reorders;
                     EXPECT_EQ(site(folder(from), folder(to)), reorders ? reordering : nesting)
                         << from->GetExpGroupName() << " to " << to->GetExpGroupName();
                 }
             // An expression can be dropped on a folder but not on another expression, and a
             // folder not on an expression. Reordering is still switched on here from the last
             // turn of the loop.
             EXPECT_EQ(site(row(count), folder(body)), TL_drop_on);
             EXPECT_EQ(site(row(count), row(depth)), TL_drop_refused);
             EXPECT_EQ(site(folder(body), row(depth)), TL_drop_refused);
         }});
}

TEST_F(ExpressionTree, AGroupsExpressionsAreSortedAsAsked) {
    ExpGroup* body = group("Body", nullptr, {count, width, depth});
    EXPECT_EQ(EXP_sort_group_exps(part, EXP_generic_c, EXP_by_name, body), (std::vector{count, depth, width}));
    // Oldest first follows the creation of the expressions, not the order in which they were given
    // to the group.
    EXPECT_EQ(EXP_sort_group_exps(part, EXP_generic_c, EXP_oldest_first, body), (std::vector{width, depth, count}));
}

TEST_F(ExpressionTree, ACommandInAPanelIsAStepOfItsOwnUnlessItIsRefused) {
    edit_exp_data_s record;
    record.part = part;
    record.show_locked = true;
    TL_tree_list panel;
    EXP_UI_app* app = nullptr;
    EXP__create_tree_app(&panel, nullptr, &record, true, &app);
    EXP__add_node(app, 0, false, width, nullptr, nullptr);
    TL_item_s* item = panel.GetRootItem();
    // Sends the command straight to the node in the panel, with no dialog around it.
    const auto lock = [&] {
        static_cast<QDTL_node*>(panel.GetNodeOfItem(item))->OnMenuCommand(&panel, {item}, EXP_lock_formula, nullptr);
    };
    const UI_script user{{"Update Expression", {"press OK"}}};
    // The update that follows the first lock fails, so the lock is taken back after one message
    // and no step is left to undo. The second attempt succeeds and leaves a single step, named
    // Expression.
    JAM_fail_next("OrvaneOpen.Update.DoUpdate", EXP_circular);
    lock();
    EXPECT_FALSE(EXP_is_rhs_locked(width));
    EXPECT_EQ(UNDO_undo_latest(), "");
    lock();
    EXPECT_TRUE(EXP_is_rhs_locked(width));
    EXPECT_EQ(UNDO_undo_latest(), "Expression");
}

TEST_F(ExpressionTree, TheDraftingTreeGivesAReference) {
    const tag_t wheel = create_part("wheel");
    EXP_generic* size = add(wheel, "size=5");
    edit_exp_data_s record;
    EXP__init_drafting_record(&record);
    TL_tree_list list;
    EXP_UI_app* app = nullptr;
    EXP__create_tree_app(&list, nullptr, &record, false, &app);
    EXP_drafting_s& drafting = EXP__ask_drafting();
    // Fields that are not named here return to their defaults, so nothing chosen earlier remains.
    drafting = {.running = true, .app = app->tag(), .part = part, .filter = "*th"};
    EXP__refill_expression_list({EXP_refill_drafting, &record});
    // The filter lets through names that end in th, which leaves out count.
    EXPECT_EQ(rows(), (Names{"depth", "width"}));
    EXPECT_EQ(node(row(depth))->GetContextMenu(&list, {row(depth)}, {}), nullptr);
    list.UserSelects({row(depth)}, true, false);
    EXPECT_EQ(drafting.chosen, "depth");

    drafting.linked = true;
    drafting.linked_part = wheel;
    // The rows of the work part have to go first, since the nodes of the linked part are added to
    // the same tree.
    EXP__clear_tree(app);
    EXP__add_nodes(wheel, app, true, 1, &size, nullptr, EXP__GetDefaultGroup(wheel));
    list.UserSelects({row(size)}, true, false);
    // Choosing from a linked part does not give the bare name size: a linking expression exists in
    // the work part afterwards, and its name is the reference.
    EXPECT_TRUE(EXP_jq_is_rhs_interpart_exp(find(part, drafting.chosen.value())));
    // With the option off, the same row gives the direct reference and no linking expression
    // stands in between.
    EXP_interpart_options().as_expressions = false;
    list.UserSelects({row(size)}, true, false);
    EXPECT_EQ(drafting.chosen, "wheel::size");
}

}  // namespace
