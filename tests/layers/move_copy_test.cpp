/*
 * Moves and copies objects between layers through scripted dialogs and reads their layers back.
 * bui_Layer_Edit asks for the objects, unless some are already selected, and then for the
 * destination, while bui_Layer_MoveCopyObjects is given the layer and asks for objects alone.
 * States that the bracket doesn't have are set up by writing to the facts of its objects. A script
 * must exist before the call it serves and hold its dialogs in the order they appear.
 */
#include "featurecore/feature_display.h"
#include "featurecore/frec_facts.h"
#include "groupwork/group.h"
#include "layerdesk/move_facts.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_facts.h"
#include "occtree/occ.h"
#include "planecurve/sket.h"
#include "prefstore/pman.h"
#include "sheetwork/drafting_facts.h"
#include "tests/layers/layers.h"
#include "tests/support/automation.h"
#include "viewkit/dss_view.h"
#include "viewkit/shown.h"

static const char selection[] = "Class Selection", destination[] = "Layer Move";
// Both functions take the method by address, so it needs a named object.
static const int moving = BUI_LAYER_MOVE, copying = BUI_LAYER_COPY;
static const UI_script::Act pick_body{selection, {"pick Extrude(3) body", "press OK"}};

TEST_F(Layers, EveryWayToNameADestination) {
    make_category("HIGH", {90, 80});
    make_category("EMPTY", {});
    PART_set_layer_state(part, 3, LAYER_work);
    ES_layer_move_entity(find("Point(8) point"), 44);
    // A range or a category stands for its lowest layer: 20-30 gives 20, and HIGH gives 80
    // although 90 was listed first. An empty category falls back to the work layer, here 3, and a
    // picked object lends its own layer, 44.
    const std::pair<const char*, int> cases[] = {{"set Destination Layer or Category 20-30", 20},
                                                 {"set Destination Layer or Category HIGH", 80},
                                                 {"set Destination Layer or Category EMPTY", 3},
                                                 {"set Category HIGH", 80},
                                                 {"set Layer 200 Selectable", 200},
                                                 {"pick Point(8)", 44}};
    for (const auto& [step, layer] : cases) {
        UI_script user{pick_body, {destination, {step, "press OK"}}};
        bui_Layer_Edit(&moving);
        // The body is what was picked, but the layer is read from top, so this also shows that the
        // move takes top along.
        EXPECT_EQ(ES_ask_entity_layer(top), layer) << step;
        // Puts the body back on layer 1 for the next case and checks the name of the undo step.
        EXPECT_EQ(UNDO_undo_latest(), "Move Layer");
        EXPECT_EQ(ES_ask_entity_layer(top), 1);
    }
}

TEST_F(Layers, WrongDestinationsAndFailuresAreTold) {
    // Armed before the dialogs but met by the last attempt: the three wrong destinations are
    // refused before anything is moved, so they don't use up the failure.
    JAM_fail_next("OrvaneOpen.Layer.LayerManager.MoveDisplayableObjects", LAYER_invalid_layer);
    UI_script user{pick_body,
                   {destination, {"press OK"}},
                   message("A destination layer has not been supplied."),
                   {destination, {"set Destination Layer or Category 257", "press OK"}},
                   message("Invalid layer or range."),
                   {destination, {"set Destination Layer or Category NONE", "press Apply"}},
                   message("Category does not exist."),
                   {destination, {"set Destination Layer or Category 5", "press OK"}},
                   {"Move to Layer failed", {"press OK"}}};
    bui_Layer_Edit(&moving);
    EXPECT_EQ(ES_ask_entity_layer(body), 1);
}

TEST_F(Layers, NoLayerIsAskedForWhenNothingIsSelected) {
    // There is no act for a destination dialog, so the call has to end after the empty selection.
    UI_script user{{selection, {"press OK"}}};
    bui_Layer_Edit(&moving);
}

TEST_F(Layers, RowsShowCountsAndCategoriesAndFollowApply) {
    PMAN_set("QD_layersInList", BUI_LAYER_WITH_OBJECTS);
    PMAN_set("QD_showObjectCount", 1);
    PMAN_set("QD_showCategoryNames", 1);
    // Takes the other objects out of the counts, so that layer 1 shows 1 for the body. Objects
    // that belong to a whole are passed over.
    for (QDS::DisplayableObject* object : RM_ask_displayable_objects(part))
        if (object->tag() != body && !object->GetWhole()) object->SetLayer(LAYER_count + 1);  // in no row
    make_category("B", {1, 5});
    make_category("A", {5});
    // Runs as a step while the destination dialog is open, with a script of its own for the dialog
    // it puts on top. The rows below must then show C in place of A without being asked to.
    const auto rename = [] {
        UI_script inner{{"Layer Category", {"set Categories A", "set Category C", "press Rename", "press Back"}}};
        int result = 0;
        bui_Layer_Category(&result);
    };
    // After Apply layer 1 holds no counted object but stays in the list as the work layer, with
    // its count left blank, and layer 5 comes in. Cancelling the new selection doesn't take back
    // the move already applied.
    UI_script user{pick_body,
                   {destination,
                    {offers("Layer", {"  1 Wrk 1    B"}), "set Destination Layer or Category 5", "press Apply",
                     offers("Layer", {"  1 Wrk      B", "  5 Sel 1    A, B"}), rename,
                     offers("Layer", {"  1 Wrk      B", "  5 Sel 1    B, C"}), "press Select New Objects"}},
                   {selection, {"press Cancel"}}};
    bui_Layer_Edit(&moving);
    EXPECT_EQ(ES_ask_entity_layer(body), 5);
}

TEST_F(Layers, ListOptionComesFromThePreferenceAtTheFirstDialog) {
    PMAN_set("QD_layersInList", 7);
    EXPECT_EQ(BUI_LAYER_ask_layers_option(), BUI_LAYER_ALL);
    // Holds just until the first dialog, which replaces it with the preference. The same call
    // after that dialog is kept.
    BUI_LAYER_set_layers_option(BUI_LAYER_ALL_SELECTABLE);
    EXPECT_EQ(BUI_LAYER_ask_layers_option(), BUI_LAYER_ALL_SELECTABLE);
    // Bit 1 is layer 2, so that layer is spared and the others are made invisible. Layer 1 is
    // still listed below as the work layer.
    ASSERT_EQ(OrvaneOpen::Layer::LayerManager.ChangeStates(part, LAYER_ask_numbers(~LAYER_set(0b10)), LAYER_invisible),
              0);
    PART_set_layer_state(part, 3, LAYER_visible);
    // The rows are compared while the dialog is open, and Cancel leaves the body where it is for
    // the next call.
    const auto expect_rows = [](const MT_rows& rows) {
        UI_script user{pick_body, {destination, {offers("Layer", rows), "press Cancel"}}};
        bui_Layer_Edit(&moving);
    };
    expect_rows({"  1 Work"});
    EXPECT_EQ(BUI_LAYER_ask_layers_option(), 7);
    BUI_LAYER_set_layers_option(BUI_LAYER_ALL_SELECTABLE);
    expect_rows({"  1 Work", "  2 Selectable"});
    BUI_LAYER_set_layers_option(BUI_LAYER_ALL_VISIBLE);
    expect_rows({"  1 Work", "  2 Selectable", "  3 Visible"});
}

TEST_F(Layers, WhatFeaturesDrawIsErasedBeforeTheyMove) {
    std::vector<int> layers;
    // Notes the layer of the body at the moment of erasing. A single 1 means that it was erased
    // once and before the move, whereas a 2 would mean that it had moved first.
    DS_register_display([&](int, DS_action_e action, int, int*) {
        if (action == DS_erase) layers.push_back(TAG_ask<QDS::RM_entity>(body)->GetLayer());
    });
    PSCM_tag_selected(body);
    UI_script user{{destination, {"set Destination Layer or Category 2", "press OK"}}};
    bui_Layer_Edit(&moving);
    // The function refers to a local list, so it must be taken out before the test ends.
    DS_register_display(nullptr);
    EXPECT_THAT(layers, ElementsAre(1));
    EXPECT_EQ(TAG_ask<QDS::RM_entity>(body)->GetLayer(), 2);
}

TEST_F(Layers, CopyLiesOnTheLayerAndIsUndone) {
    // Counts solid bodies, so a copy shows as one on each layer, and undoing it leaves the
    // original on layer 1.
    const auto bodies_on = [&](int layer) {
        return std::ranges::count_if(RM_ask_entities_of_part(part), [&](const QDS::RM_entity* entity) {
            return ES_solid_is_a_solid_body(entity->tag()) && entity->GetLayer() == layer;
        });
    };
    PSCM_tag_selected(body);  // so nobody is asked for objects
    UI_script user{{"Layer Copy", {"set Destination Layer or Category 2", "press OK"}}};
    bui_Layer_Edit(&copying);
    EXPECT_TRUE(bodies_on(1) == 1 && bodies_on(2) == 1);
    EXPECT_EQ(UNDO_undo_latest(), "Copy Layer");
    EXPECT_TRUE(bodies_on(1) == 1 && bodies_on(2) == 0);
}

TEST_F(Layers, WhatMayBeSelected) {
    const tag_t point = find("Point(8) point"), axis = find("Datum Axis(7) axis");
    const tag_t group = GROUP_create(part, "G", {body, point});
    // The rules belong to the selection context, so they are asked from a step while the selection
    // dialog is up. An empty refusal means that the object is accepted. Cancel then ends the call,
    // so nothing moves and the rows don't affect each other.
    const auto is_taken = [](tag_t tag, int method) {
        bool taken = false;
        SEL_selected_object_s object = SEL_make_selected_object(tag);
        UI_script user{
            {selection,
             {[&] { taken = SEL_ask_refusal(SEL_ask_current_selection_context(), &object).empty(); }, "press Cancel"}}};
        bui_Layer_MoveCopyObjects(&method, 2, false, nullptr, 0);
        return taken;
    };
    // A row without a fact tests the object as it is. The group is judged by its members: it may
    // be copied at first, but no longer once its point is smart, though it may still be moved.
    const struct {
        tag_t object;
        bool* fact;
        bool moves, copies;
    } cases[] = {{group, nullptr, true, true},
                 {top, nullptr, false, false},
                 {axis, nullptr, true, false},
                 {group, &RM_facts(point).smart, true, false},
                 {point, &LAYER_facts(point).cutting_plane_symbol, true, false},
                 {point, &LAYER_facts(point).viewing_direction_arrow, true, false},
                 {point, &LAYER_facts(point).drafting_view_curve, false, false},
                 {point, &LAYER_facts(point).held_by_pmi, false, false},
                 {point, &LAYER_facts(point).feature_dimension, false, false},
                 {point, &LAYER_facts(point).mirrored_annotation, false, false},
                 {point, &DWG_facts(point).drafting_edge, false, false}};
    for (const auto& row : cases) {
        // The fact holds for one row and is cleared at its end, or later rows would be refused for
        // the wrong reason.
        if (row.fact) *row.fact = true;
        EXPECT_EQ(is_taken(row.object, moving), row.moves) << &row - cases;
        EXPECT_EQ(is_taken(row.object, copying), row.copies) << &row - cases;
        if (row.fact) *row.fact = false;
    }

    const tag_t csys = find("Datum Axis(7)");
    FREC_edit_facts(csys).components = {axis};
    EXPECT_FALSE(is_taken(axis, moving));  // a datum coordinate system moves as a whole,
    LAYER_facts(csys).globally_selectable = false;
    EXPECT_TRUE(is_taken(axis, moving));  // unless it can't be picked
    DWG_facts(point).abstract_line = group;
    EXPECT_FALSE(is_taken(point, moving));
}

TEST_F(Layers, WhatMovesInAScenarioTakesItsOwnerAlong) {
    const tag_t link = find("Point(8) point"), owner = find("Datum Axis(7) axis");
    RM_facts(link).kind = {87};
    LAYER_facts(link).scenario_owner = owner;
    // The pick is the same in both rounds and the kind of the part alone differs. In a model the
    // owner stays on layer 1, in a scenario it follows the link to layer 9.
    for (const auto& [kind, layer] : {std::pair{PART_kind::model, 1}, {PART_kind::scenario, 9}}) {
        PART_facts(part).kind = kind;
        UI_script user{{selection, {"pick Point(8)", "press OK"}}};
        bui_Layer_MoveCopyObjects(&moving, 9, false, nullptr, 0);
        EXPECT_EQ(ES_ask_entity_layer(owner), layer);
    }
}

TEST_F(Layers, ClassMayVetoAndSketchMembersWarn) {
    const tag_t point = find("Point(8) point");
    // The rule refuses solids for the whole class, so of the two selected objects the point goes
    // to layer 9 and the body stays on 1.
    QDS::Display::LayerManager::SetMoveRule(QDS::OM::class_of(typeid(QDS::DisplayableObject)),
                                            [](tag_t object, int) { return RM_ask_entity_type(object) != RM_solid; });
    SKET_curve_facts(point).sketch = find("Sketch(2)");
    // Puts the body into the selection beforehand, and the script adds the point to it.
    QDUI_selection_s seed{.selected = {SEL_make_selected_object(body)}};
    UI_script user{{selection, {"pick Point(8)", "press OK"}}, {"Sketch Object Layer", {"press OK"}}};
    bui_Layer_MoveCopyObjects(&moving, 9, false, &seed, 0);
    EXPECT_EQ(ES_ask_entity_layer(point), 9);
    EXPECT_EQ(ES_ask_entity_layer(body), 1);
}

TEST_F(Layers, AnObjectOfAComponentMovesInTheAssemblyOrInItsOwningPart) {
    const tag_t assembly = PART_create("assembly", "", PART_metric);
    ASSERT_EQ(OCC_add_instance(assembly, part, {}), 0);
    CONTEXT_set_root_part(assembly);
    const tag_t own = RM_create_entity(assembly, TAG_ask<QDS::RM_entity>(find("Point(8) point"))->GetShape())->tag();
    const tag_t seen = OCC_ask_occs_of_entity_in_part(body, assembly).at(0);
    // The order is the assembly's own object, the body as seen in the assembly, and the body in
    // its part.
    const auto layers = [&] {
        return std::vector{ES_ask_entity_layer(own), ES_ask_entity_layer(seen), ES_ask_entity_layer(body)};
    };
    QDUI_selection_s seed{.selected = {SEL_make_selected_object(own), SEL_make_selected_object(seen)}};
    UI_script user{{selection, {"press OK"}}, {selection, {"press OK"}}};
    // With false the occurrence gets layer 9 for itself, and the body in its part stays on layer
    // 1.
    bui_Layer_MoveCopyObjects(&moving, 9, false, &seed, 0);
    EXPECT_THAT(layers(), ElementsAre(9, 9, 1));
    const tag_t view = DSS_VIEW_ask_work_view();
    EXPECT_TRUE(DSS_VIEW_shows(view, seen));
    // What the view shows follows layer 9 of the occurrence, not layer 1 of the body it stands
    // for.
    PART_set_layer_state(assembly, 9, LAYER_invisible);
    EXPECT_FALSE(DSS_VIEW_shows(view, seen));
    PART_set_layer_state(assembly, 9, LAYER_selectable);
    // With true the move reaches the owning part: the body goes to layer 8 and its occurrence is
    // found there too.
    bui_Layer_MoveCopyObjects(&moving, 8, true, &seed, 0);
    EXPECT_THAT(layers(), ElementsAre(8, 8, 8));
}

TEST_F(Layers, APickedFeatureStandsForItsBodyAndALayerForItsRow) {
    // The feature is selected before the call, so the script begins with the destination dialog.
    PSCM_tag_selected(find("Extrude(3)"));
    UI_script user{{"Layer Move", {"set Layer 7", "press OK"}}};
    const int method = BUI_LAYER_MOVE;
    bui_Layer_Edit(&method);
    EXPECT_EQ(ES_ask_entity_layer(body), 7);
}
