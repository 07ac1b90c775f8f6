// The "Expressions" dialog on a small part, and what its tree and its items show.
#pragma once
#include <sstream>

#include "application/expressions/expressions_dialog.h"
#include "application/expressions/references.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "qdutilsint/expressions/exp_tree.h"
#include "tests/expressions/exp_dialogs.h"

// Opens the "Expressions" dialog on a part with three expressions and supplies the steps that read
// its tree, items and menus. Tests pass text and callables to run or act, which play them as the
// user while the dialog is up. Checks such as lists are built early but run later, so they copy
// their arguments and remember the line that made them. The helpers that look into the tree need
// the open dialog and belong inside a step.
struct ExpressionsDialogTest : ExpressionDialogs {
    using ExpGroup = QDS::ExpJq::ExpGroup;
    using Names = std::vector<std::string>;
    using Step = UI_script::Step;

    ExpressionsDialogTest() {
        // The registrations must come before the first run, which opens the dialog by way of them.
        DLOG_register_ui_component();
        register_expressions_dialog();
        register_reference_commands();
        EXP__set_dialog_toggles(true, false, false, false, false);  // a flat list
    }
    static void run(std::initializer_list<UI_script::Act> acts) {
        // The script must live until the dialog returns, so it is a named local and not a
        // temporary.
        const UI_script user(acts);
        EXP_cre_dl_exp();
    }
    static void act(std::vector<Step> steps) {  // and cancels
        steps.emplace_back("press Cancel");
        run({{"Expressions", steps}});
    }

    static QDS::TL_tree_list* tree() { return EXP__ask_current_app()->AskTree(); }
    static TL_item_s* row(QDS::EXP_generic* expression) {
        int index = 0;
        return EXP__ask_current_app()->FindExpInTree(expression, &index);
    }
    static Names rows() {  // those in sight, with a dot for each folder above
        Names names;
        for (TL_item_s* item : tree()->GetShownItems()) {
            const QDS::EXP_generic* expression = EXP__ask_exp_of_item(item);
            // Climbs with the same variable, adding a dot for each parent: an expression in a
            // group inside another reads "..name".
            std::string& name =
                names.emplace_back(expression ? expression->GetVarName() : tree()->GetCellText(item, 0));
            while ((item = tree()->GetParentItem(item))) name.insert(0, ".");
        }
        return names;
    }
    // The default argument is evaluated where the step is written, so a failure reports the line
    // of the test.
    static Step lists(Names names, std::source_location place = std::source_location::current()) {
        return [=] { EXPECT_EQ(rows(), names) << "line " << place.line(); };
    }
    // Takes item numbers, those expected to be usable first and the disabled ones second.
    static Step usable(std::vector<int> on, std::vector<int> off,
                       std::source_location place = std::source_location::current()) {
        return [=] {
            DLG_cb_data_s* dialog = EXP__ask_dialog_data()->dialog;
            for (const int item : on) EXPECT_TRUE(dialog->item(item).sensitive) << item << " in line " << place.line();
            for (const int item : off)
                EXPECT_FALSE(dialog->item(item).sensitive) << item << " in line " << place.line();
        };
    }
    // The entries of a row's menu that can be chosen.
    static Step offers(std::string row, Names labels, std::source_location place = std::source_location::current()) {
        return [=] {
            // Throws away earlier output, so that only the text of this menu is read below.
            UI_take_answers();
            UI_do("popup " + row);
            std::istringstream lines(UI_take_answers());
            Names usable;
            // Skips the indentation of each line, then leaves out separators and entries marked as
            // unavailable.
            for (std::string line; std::getline(lines >> std::ws, line);)
                if (!line.starts_with("--") && !line.ends_with("(not now)")) usable.push_back(line);
            EXPECT_EQ(usable, labels) << "line " << place.line();
        };
    }

    ExpGroup* group(const char* name, ExpGroup* parent, std::vector<QDS::EXP_generic*> members = {}) const {
        ExpGroup* made = nullptr;
        EXPECT_EQ(QDS::ExpJq::ExpGroupCollection(part).Create(name, &made), 0);
        // With a null parent the group stays at the top level.
        EXPECT_EQ(made->MoveInto(parent), 0);
        for (EXP_generic* member : members) made->AddExpression(member);
        return made;
    }
    static TL_item_s* folder(ExpGroup* group) {
        int index = 0;
        return EXP__ask_current_app()->FindGroupInTree(group, &index, nullptr);
    }
    const std::string standard = EXP__GetDefaultGroupName(part);

    edit_exp_data_s* const data = EXP__ask_dialog_data();
    // The order matters, because the formula of depth needs width to exist; depth is 40.
    EXP_generic *width = add(part, "width=80 // of the plate", mm), *depth = add(part, "depth=width / 2", mm),
                *count = add(part, "count=3");
};
