/*
 * Plays the layer category dialogs from scripts and checks what they leave in the part, the
 * journal and the undo list. A script names the dialogs in the order they come up, with the steps
 * to take in each, and a step that is a function checks the dialog while it is open. The script
 * has to exist before the dialog is run. What the dialog remembers from one run to the next is
 * tested too, so some tests run it twice.
 */
#include "tests/layers/layers.h"

static const char title[] = "Layer Category";

static int run_categories() {
    int result = 0;
    bui_Layer_Category(&result);
    return result;
}

TEST_F(Layers, TypedTextStandsForLayers) {
    make_category("DATUMS", {61, 70});
    // Text that starts like a number or a range is judged as layers, so 3x and -3 are bad layers,
    // while SOLIDS and ? are bad categories. Layers go from 1 to 256, and a falling range such as
    // 9-3 is refused rather than turned round.
    const struct {
        const char* text;
        LAYER_entry_e kind;
        // Stays empty in the rows for bad entries, which thereby also check that a refused text
        // yields no layers.
        std::vector<int> layers{};
    } cases[] = {{"  7", SINGLE_LAYER_ENTERED, {7}},
                 {"254 - 256", LAYER_RANGE_ENTERED, {254, 255, 256}},
                 {"DATUMS", CATEGORY_ENTERED, {61, 70}},
                 {"0", BAD_LAYER_ENTERED},
                 {"257", BAD_LAYER_ENTERED},
                 {"9-3", BAD_LAYER_ENTERED},
                 {"-3", BAD_LAYER_ENTERED},
                 {"3-", BAD_LAYER_ENTERED},
                 {"3x", BAD_LAYER_ENTERED},
                 {"99999999999", BAD_LAYER_ENTERED},
                 {" ", BAD_LAYER_ENTERED},
                 {"SOLIDS", BAD_CATEGORY_ENTERED},
                 {"?", BAD_CATEGORY_ENTERED}};
    for (const auto& [text, kind, layers] : cases) {
        EXPECT_EQ(base_Layer_EvaluateString(text).kind, kind) << text;
        EXPECT_EQ(LAYER_ask_numbers(base_Layer_EvaluateString(text).layers), layers) << text;
    }
}

TEST_F(Layers, NewCategoryNeedsALayerAndComesBackSelected) {
    // The name and the description are typed once. They outlast the refused OK, the way back and
    // the failed rename, so the category made in the last dialog still gets both. Its list then
    // shows row 0, the new category, as selected.
    UI_script user{{title,
                    {[] { EXPECT_FALSE(dialog().buttons[MT_OK_BUTTON]); }, "set Category DATUMS",
                     "set Description Planes", "press Create/Edit", "press OK"}},
                   message("Category must include at least one layer."),
                   {title, {"press Back", "press Rename"}},
                   message("A category name has not been selected."),
                   {title,
                    {"press Create/Edit", "set Range or Category 61-62", "press OK", offers("Categories", {"DATUMS"}),
                     [] { EXPECT_EQ(item("Categories").shown, "0"); }, "press OK"}}};
    EXPECT_EQ(run_categories(), CATEGORY_BACK);
    std::string description;
    EXPECT_THAT(LAYER_ask_numbers(base_Layer_AskCategory("DATUMS", &description)), ElementsAre(61, 62));
    EXPECT_EQ(description, "Planes");
}

TEST_F(Layers, EditingACategoryChangesOnlyWhatWasConfirmed) {
    make_category("A", {5}, "kept");
    {
        // Back drops layer 6 and Cancel drops layer 7. The OK between them confirms an edit in
        // which nothing was changed, and this must not reach the journal either.
        UI_script user{
            {title,
             {"set Category A", "press Create/Edit", "set Range or Category 6", "press Back", "double-click A",
              "press OK", "press Create/Edit", "set Range or Category 7", "press Cancel"}}};
        // Removes earlier entries, so that what is found afterwards comes from the dialog.
        JAM_ask_journal().clear();
        EXPECT_EQ(run_categories(), CATEGORY_DONE);
        EXPECT_THAT(JAM_ask_journal(), IsEmpty());
    }
    // No category is named here because the dialog comes up with A from the run before. The typed
    // 7 joins the stored 5 on OK without a press on Add, and the unchanged description isn't
    // written again.
    UI_script user{{title, {"press Create/Edit", "set Range or Category 7", "press OK", "press Cancel"}}};
    run_categories();
    EXPECT_THAT(JAM_ask_journal(), ElementsAre("OrvaneOpen.Layer.Category.SetMemberLayers(\"A\", [5, 7])"));

    UI_script describing{{title, {"set Description new", "press Create/Edit", "press OK", "press Cancel"}}};
    run_categories();
    std::string description;
    base_Layer_AskCategory("A", &description);
    EXPECT_EQ(description, "new");
}

TEST_F(Layers, WrongCategoryNamesAreRefused) {
    const struct {
        const char *name, *button, *text;
    } cases[] = {{"set Category ALL", "press Create/Edit", "Only user-defined categories can be edited."},
                 {"set Category a*", "press Create/Edit", "Invalid characters in category name."},
                 {"set Category \" ALL\"", "press Delete", "Only user-defined categories can be deleted."},
                 {"set Category B", "press Delete", "Category does not exist."},
                 {"set Category B", "press Rename", "A category name has not been selected."},
                 {"set Category B", "press Apply Description", "Error applying category description."},
                 {"set Category ALL", "press Apply Description", "A description cannot be applied to category ALL."}};
    // A refusal brings the dialog back, so the script needs a third act to cancel it. The same
    // missing category B gets a different message from each button, and the blank before ALL
    // doesn't hide the reserved name.
    for (const auto& [name, button, text] : cases) {
        UI_script user{{title, {name, button}}, message(text), {title, {"press Cancel"}}};
        EXPECT_EQ(run_categories(), CATEGORY_DONE);
    }
    EXPECT_THAT(base_Layer_CreateCategoryList(), ElementsAre("ALL"));
}

TEST_F(Layers, CategoriesAreRenamedAndDeletedAndUndone) {
    make_category("A", {5});
    make_category("B", {6});
    // Set before the dialog opens, so that one undo takes back the rename and the deletion
    // together.
    const int mark = UNDO_QD_set_mark(UNDO_visible, "before");
    // Renaming A to B is refused, as B exists. A then becomes C, and the filter B* leaves just B
    // in the list, so deleting it empties the list although C is still there.
    UI_script user{
        {title, {"set Categories A", "set Category B", "press Rename"}},
        message("exists already"),
        {title,
         {"set Category C", "press Rename", offers("Categories", {"B", "C"}), "set Filter B*",
          offers("Categories", {"B"}), "set Categories B", "press Delete", offers("Categories", {}), "press OK"}}};
    EXPECT_EQ(run_categories(), CATEGORY_BACK);
    EXPECT_THAT(base_Layer_CreateCategoryList(), ElementsAre("ALL", "C"));
    UNDO_QD_undo_to_mark(mark);
    EXPECT_THAT(layers_of("A"), ElementsAre(5));
    EXPECT_THAT(layers_of("B"), ElementsAre(6));
}

TEST_F(Layers, RenameMeansTheCategoryThatIsShown) {
    make_category("A", {5});
    make_category("B", {6});
    // One script serves both runs. In the first, B is edited and A is then selected, but Cancel
    // discards that selection. The second run therefore shows B, and the rename turns B into C and
    // leaves A alone.
    UI_script user{{title,
                    {"set Categories B", "press Create/Edit", "set Range or Category 7", "press OK", "set Categories A",
                     "press Cancel", [] { EXPECT_EQ(item("Category").shown, "B"); }, "set Category C", "press Rename",
                     "press Cancel"}}};
    run_categories();
    run_categories();
    EXPECT_THAT(base_Layer_CreateCategoryList(), ElementsAre("ALL", "A", "C"));
}

TEST_F(Layers, PickingTogglesWhatSharesAStateAndElseSelects) {
    make_category("EMPTY", {});
    make_category("PAIR", {30, 31});
    // Gives the body a layer of its own, so that picking it selects one known row: layer 40 is row
    // 39, as rows count from 0.
    ES_layer_move_entity(body, 40);
    const tag_t edited = make_category("X", {10});
    const auto selected = [](std::set<int> rows) { return [=] { EXPECT_EQ(item("Layers").selected_rows, rows); }; };
    // X holds 10 but not 11 and 12, so 10-12 is merely selected until Add puts it in. Layer 11
    // alone, PAIR and layer 2 are each in one state and change at once: 11 goes out, 30, 31 and 2
    // come in. The invalid 300 stays in the field, but the next OK is accepted.
    UI_script user{{title,
                    {offers("Category", {"ALL", "PAIR", "X"}), "set Range or Category 10-12", selected({9, 10, 11}),
                     "press Add", selected({}), [] { EXPECT_FALSE(item("Remove").sensitive); },
                     "set Range or Category 11", "double-click PAIR", "double-click 2", "set Layers \"\"",
                     "pick Extrude(3) body", selected({39}), "press Add", "set Range or Category 300"}},
                   message("Invalid layer or range."),
                   {title, {[] { EXPECT_EQ(item("Range or Category").shown, "300"); }, "press OK"}}};
    // Not initialized, so the function has to fill in every layer, which the loop below checks.
    bool layers[LAYER_count];
    EXPECT_EQ(bui_layer_CategoryEdit(edited, layers), MT_OK);
    for (int layer = 1; layer <= LAYER_count; ++layer)
        EXPECT_EQ(layers[layer - 1], (std::set{2, 10, 12, 30, 31, 40}.contains(layer))) << layer;
    // The edit answers through the array and leaves the stored category as it was.
    EXPECT_THAT(layers_of("X"), ElementsAre(10));
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
}

TEST_F(Layers, ChooserOffersSelectableLayersAndAnswersAfterOkOnly) {
    // Bit 0 is layer 1, so 0b101 spares layers 1 and 3 and the rest become invisible. Layer 9 is
    // then made visible but not selectable, which is what tells the two calls below apart.
    ASSERT_EQ(OrvaneOpen::Layer::LayerManager.ChangeStates(part, LAYER_ask_numbers(~LAYER_set(0b101)), LAYER_invisible),
              0);
    PART_set_layer_state(part, 9, LAYER_visible);
    // Sets the first element and no other, a mark that must survive the cancelled dialog and be
    // overwritten after OK.
    bool layers[LAYER_count] = {true};
    {
        UI_script user{{"Choose", {offers("Layers", {"1", "3"}), "set Layers \"\"", "press OK"}},
                       message("Must choose at least one layer."),
                       {"Choose", {"press Cancel"}}};
        EXPECT_EQ(bui_Layer_ClassSelection("", "Choose", false, layers), MT_CANCEL);
        EXPECT_TRUE(layers[0]);
    }
    UI_script user{{"Choose", {offers("Layers", {"1", "3", "9"}), "set Range or Category 2-9", "press OK"}}};
    // Of the range 2-9 just 3 and 9 are offered, so these two are set, at the indexes 2 and 8.
    EXPECT_EQ(bui_Layer_ClassSelection("", "Choose", true, layers), MT_OK);
    EXPECT_TRUE(!layers[0] && layers[2] && layers[8] && std::ranges::count(layers, true) == 2);
}
