// What a tree shows, as the text that automated tests compare.
#include "qdutilsint/diagnostics/UI_LegacyNavigatorValidatorUtils.h"

#include <gmock/gmock.h>

#include "corebase/sm.h"
#include "qdutilsint/nav/nav_node.h"
#include "scriptrec/jam.h"
#include "widgetry/trees/selective_validation.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Node final : NAV_node {};
// A tree item that is no NAV_node. It takes up a row and a number but gets no lines of its own.
struct Stranger final : TL_tree_list_item {};
const OM::Class<Node, NAV_node> node_class{"Test::Node", "Test", 1};
const OM::Class<Stranger, TL_tree_list_item> stranger_class{"Test::Stranger", "Test", 2};

struct Columns final : UI::ITreeColumnHandler {
    // Gives a fresh copy of a text that carries the tree's own column index, so a test can see
    // which column was asked for. The nameless column gives null.
    char* AskStringOfColumn(long column) override {
        return column == nameless ? nullptr : SM_string_copy(("text " + std::to_string(column)).c_str());
    }
    long nameless = -1;
};

// At namespace scope because the printer is a lambda without captures.
std::vector<std::string> lines;

class Validator : public testing::Test {
protected:
    Validator() {
        JAM_test_printer = [](const std::string& line) { lines.push_back(line); };
        // The middle column is hidden, so indices 0 and 2 are printed as Column1 and Column2.
        for (const bool shown : {true, false, true}) tree.InsertColumn({.title = "Column", .shown = shown});
    }
    // Without the nodes' own data.
    std::vector<std::string> print() {
        lines.clear();
        UI::LegacyNavigatorValidatorUtils::PrintTestData("Parts", &columns, &tree);
        EXPECT_FALSE(MT_is_working_indicator_on());
        std::vector<std::string> outline;
        // Keeps the headings and column lines and drops the rest of what a node prints.
        for (const std::string& line : lines)
            if (line.starts_with("Navigator") || line.starts_with("  Column")) outline.push_back(line);
        return outline;
    }
    TL_tree_list tree;
    Columns columns;
};

TEST_F(Validator, PrintsShownColumnsAndNumbersAllRows) {
    EXPECT_THAT(print(), ElementsAre("NavigatorValidator \"Parts\" {"));
    TL_item_s* first = tree.InsertItem(OM_create_object<Node>());
    // The stranger is the second row, which is why the last node is printed as NavigatorNode3.
    tree.InsertItem(OM_create_object<Stranger>(), first);
    TL_item_s* last = tree.InsertItem(OM_create_object<Node>());
    SetColumnValidation(true);
    EXPECT_THAT(print(), ElementsAre("NavigatorValidator \"Parts\" {", "  Column1: text 0", "  Column2: text 2",
                                     "NavigatorNode \"NavigatorNode1\" {", "NavigatorNode \"NavigatorNode3\" {"));
    columns.nameless = 0;
    EXPECT_EQ(print()[1], "  Column1: ");
    SetColumnValidation(false);
    // From here on unselected nodes are left out, and numbers count the printed nodes: the third
    // row, selected alone, becomes NavigatorNode1.
    SetSelectiveNodeValidation(true);
    EXPECT_THAT(print(), ElementsAre("NavigatorValidator \"Parts\" {"));
    tree.SelectItem(last, true);
    EXPECT_THAT(print(), ElementsAre("NavigatorValidator \"Parts\" {", "NavigatorNode \"NavigatorNode1\" {"));
    lines.clear();
    // Without a column handler or a tree not even the heading is printed.
    UI::LegacyNavigatorValidatorUtils::PrintTestData("Parts", nullptr, &tree);
    UI::LegacyNavigatorValidatorUtils::PrintTestData("Parts", &columns, nullptr);
    EXPECT_THAT(lines, IsEmpty());
}

}  // namespace
