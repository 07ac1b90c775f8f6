// The nodes that other navigators are built from: what they know of their tree, and walks through them.
#include <gmock/gmock.h>

#include "corebase/error.h"
#include "corebase/sm.h"
#include "qdutilsint/nav/Nav_NodeTraversalUtils.h"
#include "qdutilsint/nav/nav_rules.h"
#include "qdutilsint/nav/nav_shared_node.h"
#include "scriptrec/jam.h"
#include "tests/support/automation.h"
#include "tests/support/checks.h"
#include "undoledger/undo.h"

using namespace QDS;
using testing::ElementsAre;

namespace {

class Body : public NAV_node {  // takes what is dropped on it when it is open for drops
public:
    // The base class goes first, as it lets the node know its tree and row. The name must be set
    // before the insertion because it is written into the row here.
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) override {
        NAV_node::OnInsertIntoTree(tree, item);
        tree->SetCellText(item, 0, name);
    }
    int qdIsDropValid(NAV_node*) override { return accepts; }
    // Notes each drop as a text. The cast holds because the tests drag nothing but a Body. The
    // cell must name the row of the receiving node, even if the drop was made on a row below it.
    void qdReceiveDrop(NAV_node* dragged, TL_tree_list*, TL_cell_t, TL_cell_t to) override {
        received.push_back(static_cast<Body*>(dragged)->name + " on " + name + ", column " + std::to_string(to.column));
        EXPECT_EQ(to.item, GetItem());
    }
    std::string name;
    bool accepts = false;
    // Shared by all bodies, so a test has to empty it between two drops.
    static inline std::vector<std::string> received;
};
const OM::Class<Body, NAV_node> body_class{"QDS::Test::Body", "QDS::Test", 1};

// Serves as the owner of a tree and notes which shared nodes ask to be removed.
class Owner : public QDTL_tree_list_application, public NAV_shared_node_owner {
public:
    void RemoveNodeFromDBW(NAV_shared_node* node) override { removed.push_back(node); }
    // The nodes are being deleted when they get here, so these pointers may be compared but not
    // followed.
    std::vector<NAV_shared_node*> removed;
};
const OM::Class<Owner, QDTL_tree_list_application> owner_class{"QDS::Test::Owner", "QDS::Test", 2};

class NavNode : public testing::Test {
protected:
    // Inserts the body at the top or below a parent, which must be in the tree itself. The name is
    // set first because the insertion writes it into the row.
    Body* add(const std::string& name, NAV_node* parent = nullptr) {
        auto* body = OM_create_object<Body>();
        body->name = name;
        tree.InsertItem(body, parent ? parent->GetItem() : TL_root);
        return body;
    }
    TL_tree_list tree;
};

TEST_F(NavNode, AnswersNothingOutsideATree) {
    auto* node = OM_create_object<Body>();
    EXPECT_FALSE(node->GetTreeOwner() || node->GetParentNode() || node->GetPrevNode() || node->GetNextNode() ||
                 node->GetChildNode(false));
    EXPECT_FALSE(node->IsSelected() || node->IsDropHighlighted() || node->IsExpanded() || node->HasBeenExpanded());
    // None of these has a row to work on, so the state image stays 0.
    node->ExpandNode(), node->CollapseNode(), node->SetNodeStateImage(2);
    EXPECT_EQ(node->GetNodeStateImage(), 0);
    int count = -1;
    // Both results start with values that are neither 0 nor null, to show that the call sets them
    // even if there is nothing to return.
    NAV_node** nodes = reinterpret_cast<NAV_node**>(&count);
    node->GetChildNodes(&count, &nodes, false);
    EXPECT_EQ(count, 0);
    EXPECT_EQ(nodes, nullptr);
}

TEST_F(NavNode, KnowsItsNeighboursAndItsState) {
    Body *first = add("First"), *second = add("Second");
    std::vector<NAV_node*> holes;
    for (int i = 1; i <= 41; ++i) holes.push_back(add("Hole " + std::to_string(i), second));
    EXPECT_EQ(first->GetNextNode(), second);
    EXPECT_EQ(second->GetPrevNode(), first);
    EXPECT_EQ(first->GetPrevNode(), nullptr);
    EXPECT_EQ(second->GetChildNode(false), holes[0]);
    EXPECT_EQ(second->GetChildNode(true), nullptr);
    EXPECT_EQ(holes[7]->GetParentNode(), second);
    int count;
    NAV_node** nodes;
    // The array holds the children in the order of their rows and belongs to the caller, who frees
    // it with SM_free.
    second->GetChildNodes(&count, &nodes, false);
    EXPECT_EQ(std::vector(nodes, nodes + count), holes);
    SM_free(nodes);

    second->ExpandNode();
    EXPECT_TRUE(second->IsExpanded());
    second->CollapseNode();
    // Having been expanded once is remembered after the collapse.
    EXPECT_TRUE(!second->IsExpanded() && second->HasBeenExpanded());
    second->SetNodeStateImage(3);
    EXPECT_EQ(second->GetNodeStateImage(), 3);
}

TEST_F(NavNode, LeavesTheTreeWithItsRowAndReturnsByUndo) {
    Body* node = add("Body");
    TL_item_s* item = node->GetItem();
    // The mark must be set before the row is deleted, or undoing to it would not bring the row
    // back.
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Remove");
    tree.DeleteItem(item);
    EXPECT_FALSE(node->GetItem() || node->GetTreeList());
    UNDO_QD_undo_to_mark(mark);
    // It is the same row at the same address, so pointers to it that were kept hold again.
    EXPECT_EQ(node->GetItem(), item);
    EXPECT_EQ(node->GetTreeList(), &tree);
}

TEST_F(NavNode, ADropThatTheTargetRefusesIsOfferedToTheNodeAbove) {
    Body *root = add("Root"), *group = add("Group", root), *hole = add("Hole", group), *dragged = add("Slot");
    // Drops on column 2 of the target, or on no row for null, and returns what was received since,
    // leaving the list empty for the next drop.
    const auto drop_on = [&](Body* target) {
        dragged->OnDrop(&tree, {dragged->GetItem()}, {target ? target->GetItem() : nullptr, 2}, 0, 0, nullptr);
        return std::exchange(Body::received, {});
    };
    root->accepts = true;
    // Hole refuses, and so does Group above it. Root would accept but is two levels up and isn't
    // asked.
    EXPECT_THAT(drop_on(hole), ElementsAre()) << "only one level up";
    EXPECT_THAT(drop_on(group), ElementsAre("Slot on Root, column 2"));
    EXPECT_THAT(drop_on(root), ElementsAre("Slot on Root, column 2"));
    EXPECT_THAT(drop_on(nullptr), ElementsAre());
    // The row lies directly below Root, which accepts, but it has no node that could refuse and
    // pass the drop on.
    dragged->OnDrop(&tree, {dragged->GetItem()}, {tree.InsertItem(nullptr, root->GetItem())}, 0, 0, nullptr);
    EXPECT_THAT(Body::received, ElementsAre()) << "a row without a node passes nothing on";
    // The check asks the row itself and not the one above: Group is no valid site, although a drop
    // on it would end up at Root.
    EXPECT_FALSE(dragged->IsValidDropSite(&tree, {}, {group->GetItem()}));
    EXPECT_TRUE(dragged->IsValidDropSite(&tree, {}, {root->GetItem()}));
}

TEST_F(NavNode, PrintsWhatItsRowShows) {
    Body* node = add("Body");
    // This child is what makes HasChildrenState true below.
    add("Hole", node);
    for (const auto& [title, shown] :
         {std::pair("Name", true), {"Size", true}, {"Hidden", false}, {"", true}, {"Age", true}}) {
        const int column = tree.InsertColumn({.title = title, .shown = shown});
        // Column 0 keeps the name that the insertion has written.
        if (column) tree.SetCellText(node->GetItem(), column, std::string(title) + "!");
    }
    // The empty name of the selected icon is printed as "No Selected Icon".
    tree.SetItemIcons(node->GetItem(), "solid", "");
    node->SetNodeStateImage(2);
    const std::string info =
        "NodeInfo {\n  Name: Body\n  State: 2\n  IconName: solid\n  SelectedIconName: No Selected Icon\n"
        "  Color: No Color\n  HasChildrenState: True\n  IsExpandedState: False\n  IsSelectedState: False\n}\n";
    node->PrintTestData(&tree, node->GetItem());
    EXPECT_EQ(JAM_take_test_print(), info);
    SetColumnValidation(true);
    node->PrintTestData(&tree, node->GetItem());
    // With column validation on, the cells follow. The first column is left out, as are the hidden
    // one and the one without a title. The cells are numbered by what is printed, so Age, which is
    // column 4, becomes Cell2.
    EXPECT_EQ(JAM_take_test_print(), info + "Cell {\n  Cell1: Size!\n}\nCell {\n  Cell2: Age!\n}\n");
}

TEST_F(NavNode, ASharedNodeLeavesItsOwnersSetWhenItIsDeleted) {
    auto* owner = OM_create_object<Owner>();
    tree.SetTreeOwner(owner);
    std::vector<NAV_shared_node*> nodes;
    // Of these locations just 1 and 3 make the node report to the owner, which is why nodes[1] and
    // nodes[2] are expected. The nodes are deleted while their rows are still in the tree.
    for (const int location : {0, 1, 3, 4}) {
        auto* node = nodes.emplace_back(OM_create_object<NAV_shared_node>());
        node->SetLocation(location);
        tree.InsertItem(node);
        OM_delete_object(node);
    }
    EXPECT_THAT(owner->removed, ElementsAre(nodes[1], nodes[2]));

    // This owner doesn't implement NAV_shared_node_owner, so the node finds nobody to report to
    // and asserts.
    tree.SetTreeOwner(OM_create_object<QDTL_tree_list_application>());
    auto* stray = OM_create_object<NAV_shared_node>();
    stray->SetLocation(1);
    tree.InsertItem(stray);
    OM_delete_object(stray);
    EXPECT_THAT(take_assertions(), ElementsAre("dbw != 0"));
}

TEST_F(NavNode, RulesOfNoNavigatorAnswerWithAnError) {
    auto* rules = OM_create_object<NAV_rules>();
    // Caught by hand instead of by EXPECT_THROW, since code and text are checked as well. The
    // address in the text changes from run to run and is matched by a pattern.
    try {
        rules->HasChildren(rules, nullptr, 1);
        FAIL();
    } catch (const Error::Exception& error) {
        EXPECT_EQ(error.GetCode(), 580203);
        EXPECT_THAT(error.what(), testing::MatchesRegex("Attempt to invoke abstract method NAV_rules::HasChildren on "
                                                        "&0x[0-9a-f]+ of class QDS::NAV_rules"));
    }
}

// ---- Walks ----
struct Visitor : Nav::INodeVisitor {
    // Returns false, which ends the walk, once limit names are noted. The name is added before the
    // comparison, so a limit of 0 is never met and the walk runs to its end.
    bool VisitNode(NAV_node* node) override {
        names.push_back(static_cast<Body*>(node)->name);
        return static_cast<int>(names.size()) != limit;
    }
    std::vector<std::string> names;
    int limit = 0;
};

class NavWalk : public NavNode {
protected:
    std::vector<std::string> children(NAV_node* node, int limit = 0) {
        Visitor visitor;
        visitor.limit = limit;
        Nav::NodeTraversalUtils::TraverseImmediateChildNodes(node, &visitor);
        return visitor.names;
    }
    std::vector<std::string> branch(NAV_node* node, bool with_node, int limit = 0) {
        Visitor visitor;
        visitor.limit = limit;
        Nav::NodeTraversalUtils::TraverseNodesInBranch(node, &visitor, with_node);
        return visitor.names;
    }
    // Built in this order, as a parent must have its row before a child is added. The second root
    // b shows whether a walk leaves the branch of a.
    Body *a = add("a"), *a1 = add("a1", a), *a11 = add("a11", a1), *a2 = add("a2", a), *b = add("b"),
         *b1 = add("b1", b);
};

TEST_F(NavWalk, StaysInTheBranchAndEndsWhenTheVisitorSaysSo) {
    EXPECT_THAT(children(a), ElementsAre("a1", "a2"));
    // The node at which the visitor says stop has been visited and is in the list.
    EXPECT_THAT(children(a, 1), ElementsAre("a1"));
    EXPECT_THAT(children(b1), ElementsAre());
    EXPECT_THAT(branch(a, true), ElementsAre("a", "a1", "a11", "a2"));
    EXPECT_THAT(branch(a, false), ElementsAre("a1", "a11", "a2"));
    EXPECT_THAT(branch(a, true, 1), ElementsAre("a"));
    // Stopping at a11, deep in the branch, ends the whole walk and not just that level, so a2 is
    // not reached.
    EXPECT_THAT(branch(a, true, 3), ElementsAre("a", "a1", "a11"));
    EXPECT_THAT(branch(a11, true), ElementsAre("a11"));
    EXPECT_THAT(branch(a11, false), ElementsAre());
    EXPECT_THAT(branch(b, false), ElementsAre("b1"));
}

TEST_F(NavWalk, EndsAtWhatIsNoNodeOfANavigator) {
    // A plain tree node that comes after a11 and before a2. The walk asserts and ends there
    // instead of stepping over it, so a2 is missing.
    tree.InsertItem(OM_create_object<QDTL_node>(), a1->GetItem());
    EXPECT_THAT(branch(a, false), ElementsAre("a1", "a11"));
    EXPECT_THAT(take_assertions(), ElementsAre(testing::EndsWith("is not a subclass of NAV_node")));
    // A node that is in no tree is not visited even when the start is to be included.
    EXPECT_THAT(branch(OM_create_object<Body>(), true), ElementsAre());
    EXPECT_THAT(take_assertions(), ElementsAre("false"));
}

}  // namespace
