// The trees of the dependency browser, told as stories of its user.
#include <cstring>
#include <filesystem>
#include <set>

#include "browser_fixture.h"
#include "corebase/sm.h"
#include "featureops/modl.h"
#include "modelstore/exp.h"
#include "modelstore/update.h"
#include "qdutilsint/nav/nav.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "tests/support/checks.h"
#include "undoledger/undo.h"

namespace {

struct ForeignNode final : QDS::NAV_shared_node {
    QDS::OM::Object* AskObject() override { return object; }
    QDS::OM::Object* object = nullptr;
};
const QDS::OM::Class<ForeignNode, QDS::NAV_shared_node> foreign_class{"ForeignNode", "Test", 1};

TEST_F(Browser, ShowsWhatAPointStandsOnAndLooksThroughWhatIsInternal) {
    const auto make_smart = [&](const auto& method, const char* name = nullptr) {
        tag_t object;
        EXPECT_EQ(SO_create(part, method, SO_after_modeling, &object), 0);
        SO_set_internal(object, !name);
        if (name) TAG_ask<QDS::RM_entity>(object)->SetName(name);
        return object;
    };
    QDS::RM_entity* rail = RM_create_entity(part, *QDS::Zelt::line({0, 0, 0}, {8, 0, 0}));
    rail->SetName("Rail");
    const tag_t share = make_smart(SCALAR_exp_parms{EXP_create(part, "share", "0.25")->tag()});
    const tag_t stop = make_smart(POINT_extract_parms{make_smart(POINT_on_curve_parms{rail->tag(), share})}, "Stop");
    make_smart(POINT_extract_parms{stop}, "Copy");
    make_smart(POINT_extract_parms{stop});  // a preview
    DBW_create_dbw_dialog(&panel);
    PSCM_tag_selected(stop);
    EVT_finish_event();
    UI_do("open Parents");
    EXPECT_EQ(rows(), R"(
  - Stop
    - Children
        Copy
    - Parents
        Rail
        share
)");
    PSCM_remove_all_objects(-1);
    PSCM_tag_selected(rail->tag());
    EVT_finish_event();
    EXPECT_THAT(rows(), testing::HasSubstr("- Rail\n    - Children\n      + Stop\n"));
}

TEST_F(Browser, ShowsWhatASelectedFeatureIsBuiltOnAndWhatIsBuiltOnIt) {
    auto* sketch = make("Sketch");
    auto* block = make("Block", {sketch});
    auto* hole = make("Hole", {block});
    make("Blend", {block, hole});
    DBW_create_dbw_dialog(&panel);
    EXPECT_EQ(rows(), "\n  (empty)\n");
    pick(block);
    EXPECT_EQ(rows(), R"(
  - Block
    - Children
        Blend
      + Hole
    + Parents
)");
    UI_do("expand Hole"), UI_do("open Parents");
    EXPECT_EQ(rows(), R"(
  - Block
    - Children
        Blend
      - Hole
          Blend
    - Parents
        Sketch
)");
    pick_too(hole);
    EXPECT_EQ(rows(), "\n  (empty)\n") << "more than one is selected";
    unpick(block);
    EXPECT_EQ(rows(), R"(
  - Hole
    - Children
        Blend
    - Parents
      + Block
)") << "folders open as they were left";
}

struct Selector final : QDS::OM::TaggedObject {  // selects one object when another goes
    void on_reference_deleted(Object*, QDS::OM::AttributeId, Object*, int*) override {
        PSCM_tag_selected(selected);
        EVT_finish_event();
    }
    QDS::OM::Ref<Object> watched{1, "watched"};
    tag_t selected = NULL_TAG;
};
const QDS::OM::Class<Selector, QDS::OM::TaggedObject> selector_class{"Selector", "Test", 2};

TEST_F(Browser, MayFollowTheSelectionInTheMiddleOfADeletion) {
    MODL_feature* feature = MODL_create_feature(part, "Point", "Stop");
    ASSERT_EQ(UPDATE_do_update(), 0);
    auto* selector = OM_create_object<Selector>();
    selector->watched = feature;
    selector->selected = RM_ask_entities_of_feature(feature->tag()).at(0)->tag();
    DBW_create_dbw_dialog(&panel);
    UPDATE_log_entity_to_delete(feature->tag());
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(rows(), "\n  (empty)\n");
}

TEST_F(Browser, ABranchEndsWhereAnObjectComesAgain) {
    auto *a = make("A"), *b = make("B", {a});
    a->AddParent(b);
    DBW_create_dbw_dialog(&panel);
    pick(a);
    UI_do("expand B"), UI_do("expand Children > B > A"), UI_do("select parent repeats...");
    EXPECT_EQ(rows(), R"(
  - A
    - Children
      - B
        - A
            parent repeats...
    + Parents
)");
}

TEST_F(Browser, ARowThatIsSelectedIsHighlightedEverywhereAndForwardMakesItTheRoot) {
    auto *block = make("Block"), *hole = make("Hole", {block}), *blend = make("Blend", {block, hole});
    DBW_create_dbw_dialog(&panel), DBW_create_dbw_dialog(&second_panel);
    pick(block);
    UI_do("expand Hole"), UI_do("select Hole > Blend");
    for (const int dialog : {0, 1})
        EXPECT_EQ(rows(dialog), R"(
  - Block
    - Children
        Blend *
      - Hole
          Blend *
      Parents
)") << "both dialogs are open to the same rows";
    EXPECT_TRUE(PSCM_is_on_list(blend->tag()));
    EXPECT_FALSE(PSCM_is_on_list(block->tag()));
    EXPECT_EQ(buttons(), "Forward Expand Next Level ");
    UI_do("press Forward");
    EXPECT_THAT(rows(), testing::StartsWith("\n  - Blend\n"));
    EXPECT_EQ(buttons(), "Back Expand Next Level ");
}

TEST_F(Browser, FindsTheRowsOfAnObjectInAnyTreeWhoeverInsertedThem) {
    auto *block = make("Block"), *hole = make("Hole", {block});
    QDS::TL_tree_list* tree = MT_ask_tree_control(DBW_create_dbw_dialog(&panel), QDS::DBW_dbw::Tree);
    QDS::TL_tree_list* details = MT_ask_tree_control(DBW_create_details_dialog(&second_panel), 0);
    pick(block);
    const auto find = [&](QDS::TL_tree_list* in) {
        int count = -1;
        TL_item_s** items = nullptr;
        DBW_get_current_dbw()->GetItemsOfObject(in, hole, &count, &items);
        EXPECT_EQ(count == 0, items == nullptr);
        const std::vector found(items, items + count);
        SM_free(items);
        return found;
    };
    const auto insert = [&](QDS::TL_tree_list* in, TL_item_s* parent) {
        auto* node = OM_create_object<ForeignNode>();
        node->object = hole;
        return in->InsertItem(node, parent);
    };
    EXPECT_THAT(find(details), testing::IsEmpty());
    TL_item_s* in_details = insert(details, TL_root);
    EXPECT_THAT(find(details), testing::ElementsAre(in_details));
    TL_item_s* below_folder = find(tree).at(0);
    TL_item_s* added = insert(tree, below_folder);
    EXPECT_THAT(find(tree), testing::ElementsAre(below_folder, added));
}

TEST_F(Browser, EachInterestedClientMakesARowUntilOneRefuses) {
    auto* block = make("Block");
    static FEATURE_RECORD *refused = make("Hole", {block}), *taken = make("Slot", {block});
    for (int client = 0; client < 2; ++client)
        DBW_client_register(
            [](QDS::OM::Object* object) { return object == refused || object == taken; },
            [](auto*, auto*, unsigned char, unsigned char) { return false; },
            [](auto*, auto*, unsigned char, unsigned char, int*, auto***) {},
            [](auto* object, auto*, TL_item_s* parent, auto* tree, unsigned char) -> QDS::NAV_shared_node* {
                if (object == refused) return nullptr;
                auto* node = OM_create_object<ForeignNode>();
                tree->SetCellText(tree->InsertItem(node, parent), 0, "Twin");
                return node;
            });
    DBW_create_dbw_dialog(&panel);
    pick(block);
    EXPECT_EQ(rows(), R"(
  - Block
    - Children
        Hole
        Slot
        Twin
        Twin
      Parents
)");
    EXPECT_EQ(take_assertions().size(), 1u) << "the client after the one that refused is not asked";
}

TEST_F(Browser, KeepsTheSetOfItsNodesThroughUndo) {
    auto *block = make("Block"), *hole = make("Hole", {block});
    DBW_create_dbw_dialog(&panel);
    QDS::DBW_dbw* dbw = DBW_get_current_dbw();
    pick(block);
    const auto nodes = dbw->GetAllNodes();
    ASSERT_EQ(nodes.size(), 4u) << "the root, two folders and the hole";
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Look");
    dbw->RemoveNodeFromDBW(nodes[0]);
    EXPECT_THAT(dbw->GetAllNodes(), testing::ElementsAre(nodes[1], nodes[2], nodes[3]));
    pick_too(hole);
    EXPECT_THAT(dbw->GetAllNodes(), testing::IsEmpty());
    UNDO_QD_undo_to_mark(mark);
    EXPECT_EQ(dbw->GetAllNodes(), nodes);
}

TEST_F(Browser, AnswersEachEventOfTheSelection) {
    const struct {
        int reason;
        const char *root, *buttons;
    } cases[] = {{PSCM_all_removed, "", "Back "},    {PSCM_reset, "", "Back "},
                 {PSCM_resumed, "", "Back "},        {PSCM_suspended, "", ""},
                 {PSCM_switched_off, "", ""},        {PSCM_rebuilt, "B", "Back Expand Next Level "},
                 {7, "B", "Back Expand Next Level "}};
    auto *a = make("A"), *b = make("B");
    DBW_create_dbw_dialog(&panel);
    for (const auto& expected : cases) {
        pick(a), pick(b);
        PSCM_notify(expected.reason);
        EXPECT_EQ(OM_ask_user_name(DBW_get_current_dbw()->GetRootEntity()), expected.root) << expected.reason;
        EXPECT_EQ(buttons(), expected.buttons) << expected.reason;
    }
}

TEST_F(Browser, ExpandNextLevelOpensEachObjectOnce) {
    auto *block = make("Block"), *a = make("A", {block}), *b = make("B", {block}), *common = make("Common", {a, b});
    make("Last", {common});
    DBW_create_dbw_dialog(&panel);
    pick(block);
    UI_do("press Expand Next Level"), UI_do("press Expand Next Level");
    EXPECT_EQ(rows(), R"(
  - Block
    - Children
      - A
        - Common
            Last
      - B
        + Common
      Parents
)");
}

TEST_F(Browser, DetailedViewShowsTheSameRootAnew) {
    auto* block = make("Block");
    block->AddExpression(EXP_create(part, "height", "12"));
    DBW_create_dbw_dialog(&panel), DBW_create_dbw_dialog(&second_panel);
    pick(block);
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Look closer");
    UI_do("press Detailed View");
    UI_do("set Detailed View on");  // it is
    EXPECT_THAT(UI_show(), testing::Each(testing::HasSubstr("[x] Detailed View")));
    EXPECT_THAT(rows(), testing::HasSubstr("+ Parents"));
    EXPECT_EQ(buttons(), "Expand Next Level ") << "no new root";
    UNDO_QD_undo_to_mark(mark);
    EVT_finish_event();
    EXPECT_THAT(UI_show(), testing::Each(testing::HasSubstr("[ ] Detailed View")));
    EXPECT_THAT(rows(), testing::Not(testing::HasSubstr("+ Parents")));
}

TEST_F(Browser, ACollapsedPanelFollowsWhenItIsOpenedAgain) {
    auto *block = make("Block"), *hole = make("Hole");
    DBW_create_dbw_dialog(&panel);
    pick(block);
    panel.SetExpanded(false);
    pick(hole), pick(block), pick(hole);
    panel.SetExpanded(true);
    EXPECT_THAT(rows(), testing::StartsWith("\n  - Hole\n"));
    UI_do("press Back");
    EXPECT_THAT(rows(), testing::StartsWith("\n  - Block *\n"));
    EXPECT_EQ(buttons(), "Forward Expand Next Level ");
}

TEST_F(Browser, ADialogMayCloseWithoutAWord) {
    auto *block = make("Block"), *hole = make("Hole", {block});
    DBW_create_dbw_dialog(&panel), DBW_create_dbw_dialog(&second_panel);
    pick(block);
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Close");
    panel.DeleteDialog();
    DBW_delete_dbw_dialog(&second_panel), second_panel.DeleteDialog();
    UNDO_QD_undo_to_mark(mark);
    pick(hole);
    EXPECT_TRUE(DBW_get_current_dbw()->GetAllNodes().empty());
    DBW_create_dbw_dialog(&panel);
    EXPECT_THAT(rows(), testing::StartsWith("\n  - Hole\n"));
}

TEST_F(Browser, TreesCanBeExported) {
    DBW_create_dbw_dialog(&panel), DBW_create_details_dialog(&second_panel);
    pick(make("Block"));
    for (const char* command : {"popup Block Export to Browser", "popup Block Export to Spreadsheet"})
        UI_do(command, "Dependencies");
    UI_do("popup Name Export to Browser", "Details");
    std::multiset<std::string> files;
    for (const auto& file : std::filesystem::directory_iterator(NAV_ask_html_directory()))
        files.insert(file.path().stem());
    EXPECT_THAT(files, testing::ElementsAre("Dependencies", "Dependencies", "Details"));
}

// ---- Changes of the model ----
const char hole_and_its_blend[] = R"(
  - Block
    - Children
      - Hole
          Blend
        Slot
      Parents
)";

class BrowserAndModel : public Browser {
protected:
    void SetUp() override {
        Browser::SetUp();
        block = make("Block"), hole = make("Hole", {block}), make("Blend", {hole}), make("Slot", {block});
    }
    void delete_feature(const FEATURE_RECORD* feature) {
        UPDATE_log_entity_to_delete(feature->tag());
        UPDATE_do_update();
        EVT_finish_event();
    }
    FEATURE_RECORD *block, *hole;
};

TEST_F(BrowserAndModel, ADeletedFeatureLeavesTheTreesAndUndoPutsItBackAsItWas) {
    DBW_create_dbw_dialog(&panel), DBW_create_dbw_dialog(&second_panel);
    pick(block);
    UI_do("expand Hole");
    UNDO_QD_set_mark(UNDO_visible, "Delete");
    delete_feature(hole);
    UI_do("select Block");
    EXPECT_EQ(rows(), "\n  - Block *\n    - Children\n        Slot\n      Parents\n");
    UNDO_undo_latest();
    EVT_finish_event();
    for (const char* selected : {"Block", "Hole", "Blend"}) {
        UI_do("select " + std::string(selected));
        std::string expected = hole_and_its_blend;
        expected.insert(expected.find(selected) + std::strlen(selected), " *");
        EXPECT_EQ(rows(0), expected);
        EXPECT_EQ(rows(1), expected);
    }
}

TEST_F(BrowserAndModel, AnUpdateRenamesTheRowsItConcernsAndMakesNoneAnew) {
    DBW_create_dbw_dialog(&panel), DBW_create_dbw_dialog(&second_panel);
    pick(block);
    UI_do("expand Hole");
    const auto nodes = DBW_get_current_dbw()->GetAllNodes();
    const int before = UNDO_QD_set_mark(UNDO_visible, "Rename");
    hole->SetName("Vent");
    UPDATE_do_update();
    for (const int dialog : {0, 1})
        EXPECT_EQ(rows(dialog), R"(
  - Block
    - Children
        Slot
      - Vent
          Blend
      Parents
)");
    EXPECT_EQ(DBW_get_current_dbw()->GetAllNodes(), nodes);
    UNDO_QD_undo_to_mark(before);
    EVT_finish_event();
    EXPECT_EQ(rows(), hole_and_its_blend);
    EXPECT_EQ(DBW_get_current_dbw()->GetAllNodes(), nodes);
}

TEST_F(BrowserAndModel, AfterUndoTheRootIsWhatIsSelectedNotWhatWasShownAtTheMark) {
    DBW_create_dbw_dialog(&panel);
    pick(make("Sketch"));
    UNDO_QD_set_mark(UNDO_visible, "Delete");
    delete_feature(make("Other"));
    pick(block);
    UI_do("select Hole");
    UNDO_undo_latest();
    EVT_finish_event();
    EXPECT_THAT(rows(), testing::StartsWith("\n  - Hole\n"));
}

TEST_F(BrowserAndModel, ToFollowTheSelectionAloneIsNoStepToUndo) {
    DBW_create_dbw_dialog(&panel);
    UNDO_QD_set_mark(UNDO_visible, "New");
    make("Later");
    pick(block);
    UNDO_QD_set_mark(UNDO_visible, "Cancelled");
    unpick(block);
    EXPECT_EQ(UNDO_undo_latest(), "New");
}

TEST_F(BrowserAndModel, UndoMayTakeTheRootAway) {
    DBW_create_dbw_dialog(&panel);
    pick(block);
    const int mark = UNDO_QD_set_mark(UNDO_visible, "New");
    pick(make("Later"));
    UNDO_QD_undo_to_mark(mark);
    EVT_finish_event();
    EXPECT_EQ(rows(), "\n  (empty)\n");
    EXPECT_EQ(DBW_get_current_dbw()->GetNumHistoryItems(), 1);
    UI_do("press Back");
    EXPECT_THAT(rows(), testing::StartsWith("\n  - Block *\n"));
}

TEST_F(BrowserAndModel, TheRestOfTheSelectionIsShownWhenAllDeletionsAreOver) {
    DBW_create_dbw_dialog(&panel);
    pick(block), pick_too(hole);
    delete_feature(hole);
    EXPECT_EQ(rows(), "\n  - Block\n    - Children\n        Slot\n      Parents\n");
    delete_feature(block);
    EXPECT_EQ(rows(), "\n  (empty)\n");
    EXPECT_EQ(buttons(), "");
}

TEST_F(BrowserAndModel, UndoToBeforeTheBrowserWasOpenedShowsWhatIsLeft) {
    const int before = UNDO_QD_set_mark(UNDO_visible, "Slot");
    auto* later = make("Later", {block});
    DBW_create_dbw_dialog(&panel);
    pick(later), pick(block);
    UI_do("expand Hole");
    EXPECT_THAT(rows(), testing::HasSubstr("Later"));
    UNDO_QD_undo_to_mark(before);
    EVT_finish_event();
    EXPECT_EQ(rows(), "\n  - Block\n    - Children\n      + Hole\n        Slot\n      Parents\n");
    EXPECT_EQ(buttons(), "Expand Next Level ") << "the feature before it is gone";
}

TEST_F(BrowserAndModel, UndoToBeforeASecondDialogWasOpenedKeepsTheTwoInStep) {
    DBW_create_dbw_dialog(&panel);
    pick(block);
    const int before = UNDO_QD_set_mark(UNDO_visible, "Open");
    pick(hole);
    DBW_create_dbw_dialog(&second_panel);
    UI_do("expand Parents"), UI_do("select Block");
    UNDO_QD_undo_to_mark(before);
    EVT_finish_event();
    EXPECT_THAT(rows(0), testing::StartsWith("\n  - Block\n"));
    EXPECT_EQ(rows(0), rows(1));
}

}  // namespace
