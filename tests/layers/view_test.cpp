/*
 * Drives the dialog for layer visibility in a view through scripted button presses, then asks the
 * view layer what is shown or selectable. The first tests follow one dialog at a time: what Back,
 * Apply, Cancel and the reset keep or drop. The last two leave the dialog out and set layer states
 * on nested parts, to pin which part's layers decide about an occurrence. The scripts and the view
 * queries meet in the session's work view and displayed part, so the order of the set calls
 * matters.
 */
#include "viewkit/view.h"
#include "occtree/occ.h"
#include "sheetwork/drafting_facts.h"
#include "tests/layers/layers.h"
#include "viewkit/shown.h"

static const char title[] = "Layer Visible in View";

// Back after entering layer 1 leaves the body painted, while the later OK hides it in the work
// view alone, and Top still paints it. The inner block ends the first script before say picks by
// itself and before the second script begins.
TEST_F(Layers, HiddenInOneViewUntilReset) {
    const tag_t work = DSS_VIEW_ask_work_view(), other = ES_find_existing_view(part, "Top");
    const auto painted = [&](tag_t view) {
        return std::ranges::any_of(DSS_VIEW_ask_shown(view),
                                   [&](const auto& shown) { return shown.object->tag() == body; });
    };
    {
        UI_script user{{title,
                        {"press OK", "set Range or Category 1", "press Back", [&] { EXPECT_TRUE(painted(work)); },
                         "press OK", "set Range or Category 1", "press OK", "press Cancel"}}};
        bui_Layer_View();
    }
    EXPECT_TRUE(!painted(work) && painted(other));
    EXPECT_THAT(say("pick Extrude(3) top"), HasSubstr("it is not shown"));

    UI_script user{{title, {"press Reset to Global", [] { EXPECT_EQ(item("View").shown, "0"); }, "press Cancel"}}};
    bui_Layer_View();
    EXPECT_TRUE(painted(work));
}

// A range takes effect in the view at Apply and not when it is entered. The second entry of 5 is
// never applied, so Cancel has to leave standing what Apply did.
TEST_F(Layers, ViewShowsALayerThatThePartHidesOnceApplied) {
    const tag_t view = DSS_VIEW_ask_work_view();
    ES_layer_move_entity(body, 5);
    PART_set_layer_state(part, 5, LAYER_invisible);
    // The mark comes after the layer changes, so undoing to it takes back the view's change alone.
    // Set earlier, it would also bring the body back to its old layer.
    const int mark = UNDO_QD_set_mark(UNDO_visible, "before");
    UI_script user{{title,
                    {"set Range or Category 5", [&] { EXPECT_FALSE(DSS_VIEW_shows(view, top)); }, "press Apply",
                     [] { EXPECT_FALSE(dialog().buttons[MT_OK_BUTTON]); }, "set Range or Category 5", "press Cancel"}}};
    BUI_LAYER_view_visibility(view);
    EXPECT_TRUE(DSS_VIEW_shows(view, top));
    UNDO_QD_undo_to_mark(mark);
    EXPECT_FALSE(DSS_VIEW_shows(view, top));
}

TEST_F(Layers, OnlyOfferedViewsAreEdited) {
    const tag_t locked = ES_find_existing_view(part, "Top");
    DWG_facts(locked).locked = true;
    EXPECT_THROW(BUI_LAYER_view_visibility(locked), QDS::Error::Exception);
    // From here a bad argument is logged instead of thrown, so the complaint about the body's tag
    // is read from the end of the log.
    ERROR_set_checking_level(0);
    BUI_LAYER_view_visibility(body);
    EXPECT_EQ(ERROR_ask_log().back(),
              "BUI_LAYER_view_visibility: view " + std::to_string(body) + " is not a view, but type 70");
}

TEST_F(Layers, ChooserComesBackWithTheViewLastApplied) {
    const auto chosen = [](const char* name) {
        // The step runs after chosen has returned, so name is captured by copy. The dialog shows
        // the row's index as text, which is turned into the row's name.
        return [=] { EXPECT_EQ(item("View").rows.at(std::stoi(item("View").shown)), name); };
    };
    UI_script user{{title, {chosen("Work"), "double-click Front", "press OK", chosen("Front"), "press Cancel"}}};
    bui_Layer_View();
}

// What lies in a component has its layer's number there, but the displayed part says which layers are shown.
TEST_F(Layers, OfTheDisplayedPartHoldInTheComponentThatOneWorksIn) {
    const tag_t assembly = PART_create("rack", "", PART_metric);
    ASSERT_EQ(OCC_add_instance(assembly, part, {}, "B"), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    PART_set_layer_state(assembly, 9, LAYER_work);
    EXPECT_EQ(ES_ask_entity_layer(RM_create_entity(part, *QDS::Zelt::line({}, {9, 0, 0}))->tag()), 9);

    const tag_t seen = OCC_find_occurrence(CONTEXT_ask_work_occ(), body);
    PART_set_layer_state(part, 1, LAYER_invisible);
    // Layer 1 is hidden in the component's own part, yet the occurrence stays shown because the
    // assembly still shows its layer 1.
    EXPECT_TRUE(DSS_VIEW_shows(DSS_VIEW_ask_work_view(), seen));
    PART_set_layer_state(assembly, 1, LAYER_visible);
    EXPECT_FALSE(DSS_is_on_selectable_layer(seen));
    PART_set_layer_state(assembly, 1, LAYER_invisible);
    EXPECT_FALSE(DSS_VIEW_shows(DSS_VIEW_ask_work_view(), seen));
}

TEST_F(Layers, AComponentTakesToItsLayerWhatItsPartHasOnTheFirst) {
    const tag_t rack = PART_create("rack", "", PART_metric), hall = PART_create("hall", "", PART_metric);
    ASSERT_EQ(OCC_add_instance(rack, part, {}), 0);
    tag_t component = NULL_TAG;
    ASSERT_EQ(OCC_add_instance(hall, rack, {}, "", &component), 0);
    CONTEXT_set_root_part(hall);
    const tag_t seen = OCC_ask_occs_of_entity_in_part(body, hall).at(0), view = DSS_VIEW_ask_work_view();
    PART_set_layer_state(hall, 2, LAYER_work);
    // Makes the listed ones of layers 1, 5 and 7 selectable in hall and hides the others. It
    // answers true when four separate queries agree that the body can be seen and picked.
    const auto is_shown_with = [&](std::initializer_list<int> layers) {
        for (const int layer : {1, 5, 7})
            PART_set_layer_state(hall, layer, std::ranges::count(layers, layer) ? LAYER_selectable : LAYER_invisible);
        return DSS_VIEW_shows(view, seen) && !DSS_VIEW_ask_shown(view).empty() && DSS_is_on_selectable_layer(seen) &&
               PART_ask_shown<QDS::DisplayableObject>(body)->IsSelectable();
    };
    CONTEXT_set_work_occ(OCC_ask_part_occurrence(seen));  // whoever works in it finds the same
    ES_layer_move_entity(component, 5);
    EXPECT_EQ(ES_ask_entity_layer(seen), 5);
    EXPECT_TRUE(is_shown_with({5}));
    EXPECT_FALSE(is_shown_with({1, 7}));
    // Once the body leaves layer 1, its own layer counts beside the component's: 5 alone and 7
    // alone both hide it, and only the two together show it.
    ES_layer_move_entity(body, 7);
    EXPECT_EQ(ES_ask_entity_layer(seen), 7);
    EXPECT_FALSE(is_shown_with({5}));
    EXPECT_FALSE(is_shown_with({7}));
    EXPECT_TRUE(is_shown_with({5, 7}));
}
