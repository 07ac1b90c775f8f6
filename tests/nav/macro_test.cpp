/*
 * Checks how macros name the rows of a tree and how recorded steps come back when played. The
 * first half calls the path handler directly on a small tree built by hand: a row is turned into a
 * path such as "Model>>Bodies>>Block(1)", and a path is turned back into a row. The second half
 * drives a real part navigator through typed commands, recording to a file, playing it and
 * comparing the columns or the selection afterwards. Dialogs that open on the way are answered by
 * a UI_script, which has to exist before the command that opens them.
 */
#include <unistd.h>

#include "application/nav/part_navigator.h"
#include "corebase/cfi.h"
#include "corebase/sm.h"
#include "qdutilsint/nav/UI_TreeTextPathMacroHandler.h"
#include "tests/nav/navigator_fixture.h"
#include "tests/support/bracket.h"

using namespace navigator_test;
using UI::TreeTextPathMacroHandler;

namespace {

// Takes over a text from SM memory: it is copied first and freed afterwards. Null is shown as
// "(null)", since a std::string must not be built from a null pointer.
std::string taken(char* text) {
    const std::string copy = text ? text : "(null)";
    SM_free(text);
    return copy;
}

// Gives the same identifier for whatever row it is asked about, so a path shows "Named" where the
// cell says something else.
struct NamedNode final : QDTL_node, UI::ITreeItemHandler {
    char* AskIdentifierOfItem(TL_tree_list*, TL_item_s*) override { return SM_string_copy("Named"); }
};
// Implements the column interface by name alone and overrides none of its methods, which the last
// test of TextPaths relies on.
struct TreeOwner final : OM::MethodicObject, UI::ITreeColumnHandler {};
const OM::Class<NamedNode, QDTL_node> node_class{"NamedNode", "MacroTest", 1};
const OM::Class<TreeOwner, OM::MethodicObject> owner_class{"TreeOwner", "MacroTest", 2};

class TextPaths : public testing::Test {
protected:
    TL_item_s* add(TL_item_s* parent, const char* text, QDTL_node* node = nullptr) {
        TL_item_s* row = tree.InsertItem(node, parent);
        tree.SetCellText(row, 0, text);
        return row;
    }
    TL_tree_list tree;
    // The members depend on their order of declaration: the tree must exist before its rows, and a
    // parent before its children.
    TL_item_s *model = add(TL_root, "Model"), *empty = add(model, "Empty"), *bodies = add(model, "Bodies");
    TL_item_s* block = add(bodies, "Block(1)");
    TreeTextPathMacroHandler* handler = UI::TreeTextPathMacroHandlerFactory::Create(nullptr);
};

TEST_F(TextPaths, ARowIsFoundByThePathThatItWasGiven) {
    // The texts are chosen to collide. "Bodies>Block(1)" differs from the path to block by a
    // single mark, "a>>b>" contains the separator itself, and the second "Empty" stands beside an
    // earlier one without children. So a lookup can neither simply split at ">>" nor give up at
    // the first row with a fitting name.
    const std::pair<TL_item_s*, const char*> cases[] = {
        {block, "Model>>Bodies>>Block(1)"},
        {add(model, "Bodies>Block(1)"), "Model>>Bodies>Block(1)"},
        {add(add(model, "Empty"), "a>>b>"), "Model>>Empty>>a>>b>"},
        {add(add(model, "Cell", OM_create_object<NamedNode>()), "x"), "Model>>Named>>x"}};
    for (const auto& [row, path] : cases) {
        EXPECT_EQ(taken(handler->AskPathOfItem(&tree, row)), path);
        EXPECT_EQ(handler->AskItemOfPath(&tree, path), row) << path;
    }
    // A carelessly written path, with separators at both ends, three marks in one place and one in
    // another. It leads to block and not to the sibling whose own text is "Bodies>Block(1)".
    EXPECT_EQ(handler->AskItemOfPath(&tree, ">>Model>>>Bodies>Block(1)>>"), block);
    // The cell text still leads to the row although its path now says "Named", so a path written
    // with the cell text can be played too.
    EXPECT_EQ(handler->AskItemOfPath(&tree, "Model>>Cell>>x"), cases[3].first)
        << "as it was before it was called Named";
    // A row without text gets no path at all, rather than one that ends in a separator.
    EXPECT_EQ(handler->AskPathOfItem(&tree, add(model, "")), nullptr);
}

TEST_F(TextPaths, APathThatLeadsNowhereHaltsThePlayback) {
    // "Bodies" exists but not below "Empty", "model" differs from "Model" in case, and ">>" names
    // no row.
    for (const char* path : {"Model>>Empty>>Bodies", "model", ">>"}) {
        UI_script user{{"Macro playback halted.", {"press OK"}}};
        EXPECT_EQ(handler->AskItemOfPath(&tree, path), nullptr) << path;
    }
}

TEST_F(TextPaths, OnlyAnOwnerThatNamesColumnsGivesItsTreeAHandlerAndOnlyOne) {
    // NamedNode handles items but not columns, so the tree stays without a handler.
    TreeTextPathMacroHandler::SetMacroHandlerToTree(OM_create_object<NamedNode>(), "Tree", &tree);
    EXPECT_EQ(tree.GetMacroHandler(), nullptr);
    TreeTextPathMacroHandler::SetMacroHandlerToTree(OM_create_object<TreeOwner>(), "Tree", &tree);
    // The tree has a handler by now, so this call changes nothing: the name asked for below is
    // still "Tree".
    TreeTextPathMacroHandler::SetMacroHandlerToTree(OM_create_object<TreeOwner>(), "Other", &tree);
    EXPECT_EQ(tree.GetMacroHandler()->AskTreeName(), "Tree");
    // Column -1 is answered with null without reaching the owner, whereas column 0 is passed on to
    // it and throws.
    EXPECT_EQ(tree.GetMacroHandler()->AskStringOfColumn(-1), nullptr);
    EXPECT_THROW(tree.GetMacroHandler()->AskStringOfColumn(0), Error::Exception) << "the owner has left it abstract";
    TreeTextPathMacroHandler::DeleteMacroHandlerOfTree("Tree", &tree);
    EXPECT_EQ(tree.GetMacroHandler(), nullptr);
    TreeTextPathMacroHandler::DeleteMacroHandlerOfTree("Tree", nullptr);
    // Nothing has taken the assertions before, so this one is the sum of the whole test.
    EXPECT_EQ(take_assertions().size(), 1u);
}

class Macros : public Bracket {
protected:
    // Closes the navigator that the initializer of tree has opened, before the destructor of
    // Bracket runs.
    ~Macros() override { close_part_navigator(); }
    TL_tree_list* tree = open_part_navigator()->GetActiveView()->GetTreeList();
    // The process number keeps test runs side by side from writing to the same file.
    const std::string file = testing::TempDir() + "/" + std::to_string(getpid()) + ".macro";
};

TEST_F(Macros, StepsInADialogAreRecordedAndPlayedButNotRefusedOnes) {
    UI_do("macro record " + file);
    EXPECT_THROW(UI_do("rename Hole(4) in Type to Slot"), UI_refused);
    {
        // The script lives just for this block, as the dialog is to be answered by hand now and by
        // the macro later.
        UI_script user{{"Configure Columns", {"check Type", "select Status", "press Move Up", "press OK"}}};
        UI_do("popup Name Configure");
    }
    EXPECT_TRUE(MT_is_macro_in_action());
    UI_do("macro stop");
    EXPECT_FALSE(MT_is_macro_in_action());
    // Undoing brings back the columns from before the dialog, so that what the playback does can
    // be told from what the recording did.
    EXPECT_EQ(UNDO_undo_latest(), "Configure Columns");
    EXPECT_THAT(header_of(tree), ElementsAre("Name", "Type", "Timestamp", "Status"));
    UI_do("macro play " + file);
    // The recorded answers have been given again: "check Type" has taken Type away and "press Move
    // Up" has put Status before Timestamp.
    EXPECT_THAT(header_of(tree), ElementsAre("Name", "Status", "Timestamp"));
}

TEST_F(Macros, ARefusedStepGoesWithTheAnswersInItsDialog) {
    // A command that opens a dialog and is refused only after the dialog has been answered.
    const UI_verb wonder{{.name = "wonder", .help = "", .run = [](auto&, auto&) {
                              mtDialogExtended("", "Question", {});
                              throw UI_refused("Nothing came of it.");
                          }}};
    UI_do("macro record " + file);
    UI_do("select Hole(4)");
    {
        UI_script user{{"Question", {"press OK"}}};
        EXPECT_THROW(UI_do("wonder"), UI_refused);
    }
    UI_do("macro stop");
    std::string steps;
    ASSERT_EQ(CFI_read_file(file, &steps), 0);
    // Neither "wonder" nor its "press OK" is left in the file. An answer without its command would
    // meet no dialog when played.
    EXPECT_EQ(steps, "@version 2\n@ \"PartNavigator\" select \"Name\" \"FALSE\" \"\" \"Part>>Hole(4)\"\n");
}

TEST_F(Macros, PlayingHaltsAtARowThatIsGone) {
    // After the renaming the first recorded step has no row to go to, while the second one still
    // has.
    for (const std::string& step : Texts{"macro record " + file, "select Hole(4)", "select Hole(5)", "macro stop",
                                         "unselect", "rename Hole(4) to Bolt"})
        UI_do(step);
    UI_script user{{"Macro playback halted.", {"press OK"}}};
    EXPECT_THROW(UI_do("macro play " + file), UI_refused);
    // Hole(5) is not selected either, so the playback has ended at the first failure instead of
    // skipping it.
    EXPECT_THAT(tree->GetSelectedItems(), IsEmpty());
}

TEST_F(Macros, WhoeverGetsTheDialogWhereItHaltsIsToldWhyAtOnce) {
    ASSERT_EQ(CFI_replace_file(file, "popup Name Configure\ncheck Gone\npress OK\n"), 0);
    // Runs as a step of the script, while the dialog is still open. The reason must be there by
    // then and not just when the command has returned.
    const auto read = [] { EXPECT_THAT(UI_take_answers(), testing::HasSubstr("halted at line 2. ")); };
    UI_script user{{"Configure Columns", {read, "press Cancel"}}};
    EXPECT_THROW(UI_do("macro play " + file), UI_refused);
}

TEST_F(Macros, InTheDialogThatOneLeavesOpenAnotherCanBePlayedButNoneInItself) {
    const std::string answers = file + "2";
    ASSERT_EQ(CFI_replace_file(file, "popup Name Configure\n"), 0);
    ASSERT_EQ(CFI_replace_file(answers, "check Type\npress OK\n"), 0);
    // The first macro ends with its dialog open, so the script goes on from there and plays the
    // second one inside it.
    UI_script user{{"Configure Columns", {("macro play " + answers).c_str()}}};
    UI_do("macro play " + file);
    EXPECT_THAT(header_of(tree), ElementsAre("Name", "Timestamp", "Status"));
    // The file now plays itself, which has to be refused or it would go on without end.
    ASSERT_EQ(CFI_replace_file(file, "macro play " + file), 0);
    EXPECT_THROW(UI_do("macro play " + file), UI_refused);
}

TEST_F(Macros, DamagedLinesAreRefused) {
    // In turn: nothing after the mark, an expansion with an empty row path, an unknown column, a
    // flag in lower case and an unknown action.
    for (const char* line : {"@", "@ PartNavigator expand Name FALSE \"\"", "@ PartNavigator sort Gone FALSE \"\"",
                             "@ PartNavigator sort Name true \"\"", "@ PartNavigator fly Name TRUE \"\""}) {
        ASSERT_EQ(CFI_replace_file(file, line), 0);
        EXPECT_THROW(UI_do("macro play " + file), UI_refused) << line;
    }
}

}  // namespace
