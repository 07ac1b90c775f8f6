// The "Columns" tab with a host of two views, and the ready-made dialog around it.
#include "corebase/error.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "qdutilsint/nav/Nav_ConfigureColumnsDialog.h"
#include "tests/nav/navigator_fixture.h"
#include "widgetry/session/interlocks.h"

using namespace navigator_test;

namespace {

// Columns are objects with tags, so one that nobody deletes is still found by count_columns().
NAV_column* column(const char* title, bool shown = true) {
    NAV_column* made = NAV_columnFactory::object();
    made->set_title(title);
    made->set_shown(shown);
    return made;
}
// Puts order and visibility into one text: A shown, C hidden and B shown give "A(C)B".
std::string titles(const std::vector<NAV_column*>& columns) {  // hidden ones in brackets
    std::string text;
    for (NAV_column* one : columns)
        text += one->ask_shown() ? one->ask_title() : "(" + std::string(one->ask_title()) + ")";
    return text;
}
// Makes a new object just to learn the highest tag and tries all tags below it. This relies on
// tags being handed out in rising order.
int count_columns() {
    int count = 0;
    for (tag_t tag = 1, end = OM_create_object<Thing>()->tag(); tag < end; ++tag)
        count += TAG_ask<NAV_column>(tag) != nullptr;
    return count;
}
// Wraps a step that the dialog must not allow; the script goes on after it, as the exception is
// caught here.
auto refused(const char* step) {
    return [step] { EXPECT_THROW(UI_do(step), UI_refused) << step; };
}

// The fixture is its own observer, so the tests see both what was announced and what the
// configuration holds.
class ConfigureColumns : public testing::Test, public IConfigureColumnsObserver {
protected:
    ConfigureColumns() {
        config.SetColumns({column("A"), column("B"), column("C")});
        defaults.SetColumns({column("C", false), column("A", false)});
    }
    bool OnColumnsConfigured(ColumnConfiguration*) override {
        // Reads the configuration and not the argument, which shows that the new columns are
        // already in place when the observer is called.
        heard.push_back(configured());
        return true;
    }
    std::string configured() const {
        std::vector<NAV_column*> columns;
        config.GetColumns(columns);
        return titles(columns);
    }
    ColumnConfiguration config, defaults;
};

TEST_F(ConfigureColumns, OnlyOkAndApplyReachTheConfigurationAndNoCopyIsLeft) {
    // Each story lists the steps and what the observer hears of them, one text for each Apply or
    // OK. The first column is fixed: unchecking it has no effect, it cannot move down and nothing
    // gets above it. That is also why the defaults, which hide both C and A, arrive as "C(A)".
    const struct {
        std::vector<UI_script::Step> steps;
        Texts told;
    } stories[] = {
        {{"select C", "press Move Up", "check B", "press Reset to Default", "press Cancel"}, {}},
        {{"check A", refused("press Move Up"), "select A", refused("press Move Down"), "press OK"}, {"ABC"}},
        {{"select C", refused("press Move Down"), "press Move Up", refused("press Move Up"), "press OK"}, {"ACB"}},
        {{"select B", "press Move Down", "check C", "press Apply", "check B", "press Cancel"}, {"A(C)B"}},
        {{refused("drop C after B"), refused("drop A after B"), "drop C after A", "press Apply", "drop C after B",
          "press OK"},
         {"ACB", "ABC"}},
        {{"press Reset to Default", "press Apply", "press Reset to Default", "press OK"}, {"C(A)", "C(A)"}}};
    for (const auto& [steps, told] : stories) {
        // New columns for each story, since the one before may have reordered or replaced them.
        config.SetColumns({column("A"), column("B"), column("C")});
        UI_script user{{"Columns", steps}};
        // The dialog is a temporary and is gone after this statement, so the count below also
        // covers what its destructor has to delete.
        ConfigureColumnsDialog(this, &config, &defaults).RunModalDialog("", "Columns");
        EXPECT_EQ(take_heard(), told);
        // A story without an announcement was cancelled and must leave "ABC"; otherwise the last
        // announcement is what stays.
        EXPECT_EQ(configured(), told.empty() ? "ABC" : told.back());
        std::vector<NAV_column*> kept;
        config.GetColumns(kept);
        // The two extra columns belong to defaults; any more would be a copy that the dialog left
        // behind.
        EXPECT_EQ(count_columns(), std::ssize(kept) + 2);
    }
}

TEST_F(ConfigureColumns, ADropTakesAllSelectedColumnsAlong) {
    config.SetColumns({column("A"), column("B"), column("C"), column("D"), column("E")});
    // B and C are selected, so dropping C after D moves both and gives ADBCE. E is not part of the
    // later selection and moves alone, which gives AEDBC.
    UI_script user{
        {"Columns", {"select B and C", "drop C after D", "press Apply", "select B", "drop E after A", "press OK"}}};
    ConfigureColumnsDialog(this, &config, nullptr).RunModalDialog("", "Columns");
    EXPECT_THAT(take_heard(), ElementsAre("ADBCE", "AEDBC")) << "or only the one that is held";
}

TEST_F(ConfigureColumns, SelectedColumnsGatherWhereOneOfThemStands) {
    config.SetColumns({column("A"), column("B"), column("C"), column("D"), column("E")});
    // The column that is dropped on stays and the other selected ones follow it: D after B gives
    // ABDCE, and E after itself brings C behind it, ABDEC. Repeating the first drop is refused
    // because it would change nothing. With D unselected only B moves down, giving ADBEC.
    UI_script user{{"Columns",
                    {"select B and D", "drop D after B", "press Apply", refused("drop D after B"), "select C and E",
                     "drop E after E", "press Apply", "select B and D", "unselect D", "press Move Down", "press OK"}}};
    ConfigureColumnsDialog(this, &config, nullptr).RunModalDialog("", "Columns");
    EXPECT_THAT(take_heard(), ElementsAre("ABDCE", "ABDEC", "ADBEC"));
}

TEST_F(ConfigureColumns, UndoIsLockedMeanwhileAndAnErrorLeavesNothingBehind) {
    // Runs as a step while the dialog is up, so it can check both states before it throws.
    const auto fail = [] {
        EXPECT_TRUE(is_undo_button_locked() && NAV_is_property_page_dialog_active());
        throw std::runtime_error("broken");
    };
    ConfigureColumnsDialog dialog(this, &config, nullptr);
    // There are no defaults in this dialog, so the reset is refused.
    UI_script user{{"Columns", {refused("press Reset to Default"), fail, "press Cancel"}}};
    EXPECT_THROW(dialog.RunModalDialog("", "Columns"), Error::Severe);
    // Both states must be taken back on the way out, though the dialog ended by an exception.
    EXPECT_FALSE(is_undo_button_locked() || NAV_is_property_page_dialog_active());
    // Three columns of the configuration and two of the defaults; the dialog's copies are gone.
    EXPECT_EQ(count_columns(), 5);
    // This lock is the caller's own and has to outlast the dialog.
    lock_undo_button();
    dialog.RunModalDialog("", "Columns");
    EXPECT_TRUE(is_undo_button_locked());
    unlock_undo_button();
}

// It lends its own columns to the tab.
class ColumnsTab : public testing::Test {
protected:
    ColumnsTab() {
        // Static because the host keeps the pointer and the callback below uses the names without
        // a capture.
        static const char* const names[] = {"Left", "Right"};
        views[0] = {column("A")};
        views[1] = {column("A"), column("B"), column("C")};
        // B may take the first place, unlike C. C counts as an attribute, which is what lets the
        // user delete it.
        views[1][1]->set_can_be_first(true);
        views[1][2]->set_is_attribute(true);
        host.num_views = 2;
        host.view_names = names;
        host.view_changed_cb = [](int view) { heard.push_back(names[view]); };
        // Hands out the host's own pointers and no copies, so the tab must not delete them when it
        // is cancelled.
        host.load_column_data = [](int view, LL_ptr_s* list) {
            list->assign(views[view].begin(), views[view].end());
            return true;
        };
        host.apply_columns = [](int view, LL_ptr_s* list) {
            // exchange() stores the new columns and returns the old ones. The right side is a
            // reference that is read after the swap, so the result is true just when the columns
            // or their order changed.
            return std::exchange(views[view], list->as<NAV_column>()) != views[view];
        };
        host.create_cb = [](NAV_column** made, int* type, const char* text) {
            *made = column(text);
            (*made)->set_type(*type);
            (*made)->set_is_attribute(true);
        };
        host.validate_cb = [](const char* text, int type, LL_ptr_s* list, std::vector<UString>& messages) {
            messages = {"It is there already."};
            // False refuses the new column, and the message is then shown in a dialog of its own.
            return !NAV_has_user_specified_column_of_type(list, text, type);
        };
        host.select_attributes_cb = [](std::vector<Attr::Desc>& chosen, void*) {
            chosen = {{"X"}, {"Y"}};
            return true;
        };
    }
    // Plays the part of a dialog that contains the tab: it prepares the page data, adds the tab's
    // items and passes start and OK on to the callbacks that the tab has put into the page data.
    void run() {
        NAV_page_data_s tab;
        NAV_init_page_data(&tab);
        tab.column_page_data = &host;
        // The items are written through a plain pointer, so the vector needs its full size
        // beforehand. It is cut to the real count before the two callbacks are added.
        MT_items items(NAV_most_column_props_items);
        int count = 0;
        NAV_add_column_props(items.data(), &count, &tab);
        items.resize(count);
        items.push_back({MT_START_CB, [&](auto* dialog, auto* value) { tab.show_cb(dialog, tab.client_data, value); }});
        items.push_back({MT_OK_CB, [&](auto* dialog, auto* value) { tab.apply_cb(dialog, tab.client_data, value); }});
        mtDialogExtended("", "Properties", items);
        // Called after OK and Cancel alike, closing before destroying; the columns can be counted
        // correctly only after both.
        tab.close_cb(nullptr, tab.client_data, nullptr);
        tab.destroy_cb(tab.client_data);
    }
    // Static so that the host's callbacks, which capture nothing, can reach it; the constructor
    // fills both views anew for each test.
    static inline std::vector<NAV_column*> views[2];
    NAV_column_page_data_s host;
};

TEST_F(ColumnsTab, ColumnsAreCreatedDeletedAndChosenInEitherView) {
    // B is no attribute and cannot be deleted, but it may move to the front. The "d" is turned
    // down because it differs from the existing D only in case. E is merely typed into the left
    // view, and OK creates it.
    UI_script user{{"Properties",
                    {"select B", refused("press Delete"), "press Move Up", "select C", "press Delete",
                     "press Attribute Column Selector", "set Attribute D", refused("press Create"), "set Attribute d"}},
                   {"Input Validation", {"press OK"}},
                   {"Properties", {"set View Left", "type Attribute E", "press OK"}}};
    run();
    EXPECT_EQ(titles(views[1]), "BAYDX");
    EXPECT_EQ(titles(views[0]), "AE");
    EXPECT_THAT(take_heard(), ElementsAre("Left"));
    // Five columns on the right and two on the left, so the deleted C is really gone.
    EXPECT_EQ(count_columns(), 7);
}

TEST_F(ColumnsTab, CancelKeepsTheHostsColumnsAndDeletesTheNewOnes) {
    UI_script user{
        {"Properties",
         {"select C", "press Delete", "set Attribute D", "set Attribute E", "press Delete", "press Cancel"}}};
    run();
    EXPECT_EQ(titles(views[1]), "ABC");
    // The three and the one the host began with: C was not deleted after all, and neither D nor E
    // is left.
    EXPECT_EQ(count_columns(), 4);
}

TEST_F(ColumnsTab, TheChosenTypeAndTheTextOfTheCompletingFieldMakeTheColumn) {
    DLOG_register_ui_component();
    NAV_user_column_type_s types[] = {{0, "a", "Attribute"}, {1, "b", "Expression"}};
    host.user_column_types = {&types[0], &types[1]};
    // The text is only typed into the completing field, so it takes the press on Create to make
    // the column.
    UI_script user{{"Properties", {"set User Specified Expression", "type Value D", "press Create", "press OK"}}};
    run();
    ASSERT_EQ(titles(views[1]), "ABCD");
    // 1 is the number given for "Expression" above, so the chosen type has reached create_cb.
    EXPECT_EQ(views[1].back()->ask_type(), 1);
}

}  // namespace
