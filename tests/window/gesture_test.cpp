/*
 * Feeds typed commands to say() and checks which gestures reach a selection, what is then selected
 * and lit, and what is answered. The Gestures tests first set the mask, filter or callbacks of one
 * selection, then speak, then read the gesture codes through take_codes(), which also forgets
 * them. The Steps tests work with the session's own selection and with dialogs, whose answers a
 * UI_script must hold ready before the dialog opens. In both groups a refusal is an answer in
 * words, so many tests also check that nothing was changed by it.
 */
#include "occtree/occ.h"
#include "tests/window/window.h"
#include "viewkit/disp_obj.h"
#include "widgetry/menus/dyn_pop.h"
#include "widgetry/session/evt.h"

using namespace testing;

namespace {

// The same words can make different gestures: clicking the centre of the rim is heard as 0 under
// mask 0x1 and as 31 under 0x800000. The rows share one selection and depend on their order:
// hovering over the top gives 13 before the row that picks it and 14 after it, and the unpick
// needs that pick.
TEST_F(Gestures, EachWordMakesTheGesturesThatTheMaskAsksFor) {
    const struct {
        const char* words;
        int mask;
        // Codes in the order heard. A drag begins with 16, sends 17 for each place it passes and
        // ends with 21, so a drag through three places has three 17s between the two.
        std::vector<int> codes;
    } cases[] = {{"click 1,2,3", 0x1, {0}},
                 {"click 1,2,3", 0x800001, {0}},
                 {"click centre of Extrude(3) top / Hole(4) wall", 0x1, {0}},
                 {"click centre of Extrude(3) top / Hole(4) wall", 0x800000, {31}},
                 {"hover 1,2,3", 0x2000, {12}},
                 {"hover on Extrude(3) top at 1,2,3", 0x800400, {29}},
                 {"hover Extrude(3) top", 0x4, {}},
                 {"hover Extrude(3) top", 0x400, {13}},
                 {"pick Extrude(3) top", 0x4, {1}},
                 {"hover Extrude(3) top", 0x400, {14}},
                 {"unpick Extrude(3) top", 0x80, {3}},
                 {"pick box -9,-9,0 99,99,0", 0x10, {5}},
                 {"unpick box -9,-9,0 99,99,0", 0x20, {6}},
                 {"drag Extrude(3) top to 1,2,3", 0x8000, {16, 17, 21}},
                 {"drag Extrude(3) top to on Extrude(3) bottom at 1,2,3", 0x1008000, {16, 30, 32}},
                 {"drag from 0,0,0 to 1,0,0 1,1,0 to 0,1,0", 0x100000, {16, 17, 17, 17, 21}}};
    for (const auto& [words, mask, codes] : cases) {
        SCOPED_TRACE(words);
        // None of the words shakes anything, so under this mask each is refused. As the codes are
        // read only after the second attempt, the exact comparison also proves that the refused
        // one delivered nothing.
        selection->mask = GIT_GCB_SHAKE_GESTURE;
        EXPECT_THAT(say(words), StartsWith("Refused: Nobody waits for"));
        selection->mask = mask;
        EXPECT_THAT(say(words), Not(StartsWith("Refused")));
        EXPECT_EQ(take_codes(), codes);
    }
}

TEST_F(Gestures, WhatIsCalledBoxIsPickedByNameUnlessAPlaceFollows) {
    TAG_ask<FEATURE_RECORD>(find("Hole(4)"))->SetName("BOX");
    TAG_ask<FEATURE_RECORD>(find("Hole(5)"))->SetName("BOX 2");
    selection->mask = GIT_GCB_SINGLE_SELECTION | GIT_GCB_RECTANGLE_SELECTION;
    // The first pair is spelled out to give the list its element type. In "BOX 2" the single
    // number is no place, so the words are still read as a name.
    for (const auto& [words, code] : {std::pair{"pick BOX", SEL_SELECTED},
                                      {"pick BOX 2", SEL_SELECTED},
                                      {"pick box -9,-9,0 99,99,0", SEL_SELECTED_SEVERAL}}) {
        EXPECT_THAT(say(words), StartsWith("Picked ")) << words;
        EXPECT_THAT(take_codes(), ElementsAre(code)) << words;
    }
    // Now two features are called BOX. The bare name becomes ambiguous, but with two corners after
    // it the word still means a rectangle.
    TAG_ask<FEATURE_RECORD>(find("Extrude(3)"))->SetName("BOX");
    EXPECT_THAT(say("pick BOX"), StartsWith("Refused: There is more than one \"BOX\""));
    // The loop's last row left these objects selected, so they are dropped before the same
    // rectangle picks them again.
    EXPECT_THAT(say("unpick box -9,-9,0 99,99,0"), StartsWith("Unpicked "));
    EXPECT_THAT(say("pick box -9,-9,0 99,99,0"), StartsWith("Picked "));
}

// The answers are compared whole, because they must name both the offending word and the verb
// whose help applies. In "zoom 2 3" the 2 is used up as the factor and only the 3 is left over.
TEST_F(Gestures, AMissingOrSurplusWordNamesTheHelpOfItsVerb) {
    EXPECT_EQ(say("drag Extrude(3) top"), "Refused: \"to\" is missing. \"help drag\" tells more.");
    EXPECT_EQ(say("zoom 2 3"), "Refused: \"3\" is too much. \"help zoom\" tells more.");
}

TEST_F(Gestures, APlaceNamesWhatLiesThereAndAFeatureWhatOfItIsMeant) {
    SEL_filter_s flat;
    SEL_enable_named_filter(&flat, "ORVANE_FE_PLANAR_FACE");
    TAG_ask<FEATURE_RECORD>(find("Edge Blend(6)"))->SetName("3,5 mm step");
    // The hole stands at 20,20 with radius 4, so 20,24 lies on its wall: at height 12 that is the
    // rim, at 6 the wall alone. With only flat faces allowed, the rim gives way to the top face. A
    // feature is replaced by its one flat face, as for Hole(5), but refused if several fit. A name
    // such as "3,5 mm step" may begin like a coordinate.
    const struct {
        const char *words, *picked;
        SEL_filter_s filter{};
    } cases[] = {{"pick 20,24,12", "Extrude(3) top / Hole(4) wall"},
                 {"pick 20,24,6", "Hole(4) wall"},
                 {"pick 30,30,12", "Extrude(3) top"},
                 {"pick 30,-1,12", "Extrude(3) side 1 / top"},  // near enough
                 {"pick Hole(4) wall  (hollow cylinder, radius 4, at 20,20,6)", "Hole(4) wall"},
                 {"pick 20,24,12", "Extrude(3) top", flat},
                 {"pick Hole(5)", "Hole(5) bottom", flat},
                 {"pick Extrude(3)", "", flat},  // has five of them
                 {"pick 3,5 mm step", "3,5 mm step"},
                 {"pick 30,30,40", ""}};
    for (const auto& [words, picked, filter] : cases) {
        SCOPED_TRACE(words);
        // Several rows pick the same object, and one that is selected already would be refused.
        selection->selected.clear();
        selection->filter = filter;
        const std::string answer = say(words);
        // An empty name in the table stands for a refusal. The list may be empty then, so front()
        // is reached only after a successful pick.
        EXPECT_EQ(answer.starts_with("Refused") ? "" : OM_ask_user_name(selected().front()), picked) << answer;
    }
}

// A place on the rim is first taken as a pick of the flat face there. Once the filter admits
// nothing, the same words fall back to snapping: the rim serves as a circle, and its centre
// 20,20,12 is delivered instead of the 20,24,12 that was typed.
TEST_F(Gestures, APlaceIsAPointOfWhatIsNotTakenItself) {
    selection->mask |= GIT_GCB_SNAP;
    // Lets snapping use any object, independently of the selection's own filter, which is narrowed
    // below.
    selection->snap_client.filter = [](auto*, auto*) { return 1; };
    selection->snap_methods = INFER_PT_end_points | INFER_PT_centres;
    SEL_enable_named_filter(&selection->filter, "ORVANE_FE_PLANAR_FACE");
    EXPECT_EQ(say("pick 20,24,12"), "Picked Extrude(3) top.\n");
    EXPECT_THAT(take_codes(), ElementsAre(SEL_SELECTED));
    SEL_disable_all_types(&selection->filter);
    EXPECT_EQ(say("pick 20,24,12"), "Picked Extrude(3) top / Hole(4) wall.\n");
    EXPECT_THAT(last_place(), IsAt(20, 20, 12));
}

TEST_F(Gestures, WordsThatCannotBeReadChangeNothing) {
    // With all gestures asked for, a refusal can't be blamed on the mask, only on the words.
    selection->mask = ~0;
    for (const char* words : {"click",
                              "click 1,2",
                              "click 1,2,x",
                              "click 1,2,3,4",
                              "click nan,0,0",
                              "click 1e9,0,0",
                              "click 1,2,3 4,5,6",
                              "click 1,2,3 with force",
                              "click 1,2,3 in Nowhere",
                              "click Extrude(3) top",
                              "click centre of Extrude(3) top",
                              "click end of Hole(4)",
                              "click on Extrude(3) top",
                              "pick Extrude(3) top Nothing",
                              "pick box 1,2,3",
                              "drag Extrude(3) top",
                              "drag Extrude(3) top by 3",
                              "drag from 0,0,0 to 1,1,1 to",
                              "move to 1,2,3",
                              "release"})
        EXPECT_THAT(say(words), StartsWith("Refused")) << words;
    // A command must be read to its end before it acts. "pick Extrude(3) top Nothing" starts with
    // a good name, yet the top must not be selected when the second name turns out to be unknown.
    EXPECT_THAT(take_codes(), IsEmpty());
    EXPECT_THAT(selected(), IsEmpty());
}

TEST_F(Gestures, APickIsHighlightedAndKnowsWhereItWasMade) {
    say("pick Extrude(3) top at 5,6,99 with shift and alt");
    // The typed height of 99 is off the face, so the point is brought onto it, at height 12. The
    // gesture and the entry in the selected list must agree on that point.
    EXPECT_THAT(selection->selected.back().point, IsAt(5, 6, 12));
    EXPECT_THAT(last_place(), IsAt(5, 6, 12));
    EXPECT_EQ(heard.back().modifier, 5);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(top));
    // Both names can be read, so the objects are handled one after the other. The bottom stays
    // selected although the top then fails, and the answer has to say so.
    EXPECT_EQ(say("pick Extrude(3) bottom Extrude(3) top"),
              "Refused: Picked Extrude(3) bottom only. Extrude(3) top: it is selected already.");
    say("unpick");
    EXPECT_THAT(selected(), IsEmpty());
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    EXPECT_FALSE(PSCM_is_on_list(top));
}

TEST_F(Gestures, AFilterProcedureReplacesWhatIsPickedAndUnpicked) {
    std::vector<int> seen;
    selection->filter_procedure = [&](SEL_selected_object_s* object, QDUI_selection_s* in) {
        seen.push_back(in->gesture.code);
        // std::exchange puts the bottom in place of the object and returns the old tag, so one
        // expression both replaces and judges. It accepts only what was the top, whichever gesture
        // asks.
        return std::exchange(object->tag, bottom) == top;
    };
    EXPECT_EQ(say("pick Hole(4) wall"), "Refused: Hole(4) wall: it can't be used here.");
    EXPECT_EQ(say("hover Extrude(3) top"), "Pointing at Extrude(3) bottom.\n");
    say("pick Extrude(3) top");
    EXPECT_THAT(selected(), ElementsAre(bottom));
    say("unpick Extrude(3) top");
    // Unpicking runs through the procedure too. Without that, the top would be looked for in a
    // list that holds only the bottom.
    EXPECT_THAT(SEL_ask_tags_in_list(&selection->deselected), ElementsAre(bottom));
    // The refused pick was seen as well, hence the first 1. Then follow the hover, the pick and
    // the unpick.
    EXPECT_THAT(seen, ElementsAre(1, 13, 1, 3));
}

TEST_F(Gestures, WhatIsSelectedIsKnownByBothItsNamesAndDroppedWhateverTheFilterSays) {
    const tag_t assembly = PART_create("rig", "", PART_metric);
    ASSERT_EQ(OCC_add_instance(assembly, part, {{0, 0, 50}}), 0);
    ASSERT_EQ(OCC_add_instance(assembly, part, {{0, 0, 90}}), 0);
    CONTEXT_set_root_part(assembly);
    const std::vector<tag_t> places = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(assembly));
    // With the first component as work occurrence, the part's own face and its occurrence in that
    // component count as one object. The occurrence in the second component remains a different
    // one.
    CONTEXT_set_work_occ(places[0]);
    const tag_t shown = OCC_find_occurrence(places[0], top), elsewhere = OCC_find_occurrence(places[1], top);
    // Delivers a gesture directly, so that the test decides which of the two tags arrives. An
    // empty answer means that it was accepted.
    const auto act = [this](int code, tag_t object) {
        return SEL_deliver(selection, {.code = code, .object = SEL_make_selected_object(object)});
    };
    for (const auto& [first, second] : {std::pair(top, shown), std::pair(shown, top)}) {
        selection->filter = {};
        EXPECT_EQ(act(SEL_SELECTED, first), "");
        EXPECT_THAT(act(SEL_SELECTED, second), HasSubstr("selected already"));
        EXPECT_EQ(act(SEL_SELECTED, elsewhere), "");
        // The filter now admits nothing, yet the object can still be deselected: filters guard
        // what comes in, not what goes out. Otherwise a filter that changed later would trap
        // objects in the list.
        SEL_disable_all_types(&selection->filter);
        EXPECT_EQ(act(SEL_DESELECTED, second), "");
        EXPECT_THAT(selected(), ElementsAre(elsewhere));
        EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(elsewhere));
        EXPECT_THAT(act(SEL_DESELECTED, second), HasSubstr("not selected"));
        // The second component's face is still selected, and the round with the names swapped has
        // to begin with an empty list.
        SEL_free_list(&selection->selected);
    }
}

TEST_F(Gestures, FiltersTakeTheKindsThatAreEnabled) {
    const tag_t rim = find("Extrude(3) top / Hole(4) wall"), wall = find("Hole(4) wall"), feature = find("Hole(4)");
    // Gives those of the four objects that the filter admits now, in the fixed order top, wall,
    // rim, feature, on which the ElementsAre checks rely.
    const auto admitted = [&] {
        std::vector objects{top, wall, rim, feature};
        std::erase_if(objects, [&](tag_t tag) { return !selection->filter.admits(SEL_make_selected_object(tag)); });
        return objects;
    };
    SEL_filter_s* filter = &selection->filter;
    EXPECT_THAT(admitted(), SizeIs(4));
    SEL_disable_filter_triples(filter, {{RM_feature}});
    EXPECT_THAT(admitted(), ElementsAre(top, wall, rim));
    SEL_disable_all_types(filter);
    EXPECT_THAT(admitted(), IsEmpty());
    // The standard types include none of these four objects, so the filter still admits nothing.
    SEL_enable_all_std_types(filter);
    EXPECT_THAT(admitted(), IsEmpty());
    SEL_enable_filter_triples(filter, {{70, -1, 20}, {70, 0, 3}});
    EXPECT_THAT(admitted(), ElementsAre(top, wall, rim));
    SEL_enable_all_edges(filter, true);
    // Case doesn't matter in the name. It narrows the faces to flat ones, so the round wall drops
    // out, while the rim stays because edges were enabled just before.
    EXPECT_TRUE(SEL_enable_named_filter(filter, "Orvane_FE_PLANAR_FACE"));
    EXPECT_THAT(admitted(), ElementsAre(top, rim));
    // A cleared filter admits nothing, unlike a new one, which admitted all four above. An unknown
    // name is reported by false and doesn't open the filter.
    SEL_clear_filter(filter);
    EXPECT_FALSE(SEL_enable_named_filter(filter, "ORVANE_FE_NOTHING"));
    EXPECT_THAT(admitted(), IsEmpty());
}

TEST_F(Gestures, SnapsAreExact) {
    // The expected centre and radius are read from the hole's geometry, so the snaps are compared
    // with the model itself and not with rounded numbers.
    const QDS::Zelt::Form hole = *QDS::Zelt::form(TAG_ask<QDS::RM_entity>(find("Hole(4) wall"))->GetShape());
    const double x = hole.at.origin.x, y = hole.at.origin.y;
    // Typed places only guide the snap. "near 20,500,0" chooses the quadrant on the +y side, at y
    // + radius, and "at 30,7,7" drops to 30,0,12 on the edge but to 30,7,12 on the face.
    const struct {
        const char* place;
        int type;
        QDS::Math::Point3 point;
    } cases[] = {{"middle of Extrude(3) side 1 / top", 3, {40, 0, 12}},
                 {"centre of Extrude(3) top / Hole(4) wall", 5, {x, y, 12}},
                 {"quadrant of Extrude(3) top / Hole(4) wall near 20,500,0", 7, {x, y + hole.radius, 12}},
                 {"on Extrude(3) side 1 / top at 30,7,7", 9, {30, 0, 12}},
                 {"on Extrude(3) top at 30,7,7", 10, {30, 7, 12}}};
    selection->mask = GIT_GCB_SNAP;
    for (const auto& [place, type, point] : cases) {
        ASSERT_EQ(say(std::string("click ") + place), "") << place;
        EXPECT_EQ(INFER_PT_ask_snap_type(GIT_ask_snap_data(selection)), type);
        EXPECT_THAT(last_place(), IsAt(point.x, point.y, point.z)) << place;
    }
    // Only centres are left, so asking for an end is refused even though the edge has one.
    selection->snap_methods = INFER_PT_centres;
    EXPECT_THAT(say("click end of Extrude(3) side 1 / top"), HasSubstr("switched off"));
}

TEST_F(Gestures, OnlyTheCandidateIsDoubleClicked) {
    selection->mask |= GIT_GCB_DBCLICK;
    EXPECT_THAT(say("double-click Extrude(3) bottom"), HasSubstr("does nothing"));
    // Replaces the callback that fed take_codes(), so it has to record the gestures itself. It
    // names the object just heard as the candidate and asks to be told if no second click follows,
    // but only after a pick.
    selection->callback = [&](auto*, auto*) {
        heard.push_back(selection->gesture);
        selection->double_click_candidate = selection->gesture.object.tag;
        selection->tell_of_no_double_click = selection->gesture.code == SEL_SELECTED;
    };
    heard.clear();
    say("double-click Extrude(3) top");
    say("pick Hole(4) wall");
    // The top is picked and then double-clicked, 1 and 33. The wall is picked and no second click
    // comes, 1 and 34.
    EXPECT_THAT(take_codes(), ElementsAre(1, 33, 1, 34));
}

TEST_F(Gestures, ADragOutlivesTheSelectionThatItBeganIn) {
    selection->mask = GIT_GCB_OBJECT_DRAG;
    QDUI_selection_s* brief = SEL_push_current_selection();
    brief->mask = GIT_GCB_OBJECT_DRAG;
    // Drops its own selection in the middle of the gesture that began the drag. The dragged object
    // must still be known afterwards, and the rest of the drag goes to the selection underneath.
    brief->callback = [&](auto*, QDUI_DIALOG_PICK_CB_s* pick) {
        SEL_pop_current_selection(brief);
        EXPECT_EQ(GIT_ask_drag_object(pick->selection), top);
    };
    say("hold Extrude(3) top at 7,7,12");
    EXPECT_THAT(say("hold Extrude(3) top"), HasSubstr("still holds"));
    say("move to 5,5,12 with alt");
    say("release");
    // The selection underneath never heard the beginning, but each later gesture carries the place
    // where the drag started. The refused second hold must not have moved it.
    EXPECT_THAT(UIPOS_in_view(heard.back().start, heard.back().vseq), IsAt(7, 7, 12));
    EXPECT_THAT(last_place(), IsAt(5, 5, 12));
    EXPECT_EQ(heard.back().modifier, GIT_alt);
    // The opening 16 went to the brief selection, so only the move and the release are heard.
    EXPECT_THAT(take_codes(), ElementsAre(17, 21));
}

TEST_F(Gestures, HandlesAreNamedByShapeOrPurposeAndDraggedAlongTheirWay) {
    const DISP_OBJ_offset_point_s along_x{{10, 0, 0}, {1, 0, 0}, 1}, along_y{{10, 0, 0}, {0, 1, 0}, 1};
    const tag_t root = DISP_OBJ_create_object(1, part, {});
    const auto make = [&](int shape, const char* purpose, const DISP_OBJ_offset_point_s& place) {
        return DISP_OBJ_create_object(
            1, root, {.type = DISP_OBJ_HANDLE_TYPE, .subtype = shape, .type_name = purpose, .place = &place});
    };
    // The first two handles share a shape and the start of their purpose. They are told apart by
    // number, and "Move along" alone is ambiguous, while "rotate" fits only the ball.
    make(DISP_OBJ_arrow, "Move along XC", along_x);
    const tag_t second = make(DISP_OBJ_arrow, "Move along YC", along_y);
    make(DISP_OBJ_ball, "Rotate about ZC", along_x);
    // The distance from a handle's origin at which a drag takes hold of it. The expected places
    // below are counted from there.
    const double inch = DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(DSS_VIEW_ask_work_view()), 1);
    selection->mask = GIT_GCB_HANDLE_DRAG | GIT_GCB_SINGLE_SELECTION;

    EXPECT_THAT(say("handles"), HasSubstr("ball 1 at"));
    EXPECT_THAT(say("pick arrow 2"), HasSubstr("handles can't be picked"));
    EXPECT_THAT(say("drag Move along by 5"), HasSubstr("may mean arrow 1 and arrow 2"));
    say("drag arrow 2 by 15");
    EXPECT_EQ(GIT_ask_drag_handle(selection), second);
    // Arrow 2 starts at 10,0,0 and points along y. It is held at y = inch, and 15 further along
    // its way is inch + 15.
    EXPECT_THAT(last_place(), IsAt(10, inch + 15, 0));
    heard.clear();
    say("drag rotate by 90");
    // The ball is held at inch along x from 10,0,0. A quarter turn about z brings that point to
    // 10,inch,0, by way of one more place, hence the two 17s below.
    EXPECT_THAT(last_place(), IsAt(10, inch, 0));
    EXPECT_THAT(take_codes(), ElementsAre(16, 17, 17, 21));

    // Hiding the root is enough to put the handles created under it out of reach.
    DISP_OBJ_set_object(root, {.hidden = true});
    EXPECT_THAT(say("drag arrow 2 by 15"), StartsWith("Refused"));
}

TEST_F(Gestures, HandlesAndObjectsHaveTheMenusThatTheSelectionGivesThem) {
    const DISP_OBJ_offset_point_s place;
    const tag_t anchor =
        DISP_OBJ_create_object(1, part, {.type = DISP_OBJ_HANDLE_TYPE, .subtype = DISP_OBJ_origin, .place = &place});
    EXPECT_EQ(say("popup origin"), "Refused: origin has no menu now.");
    tag_t centred = NULL_TAG;
    // Called for each object whose menu is wanted. A null menu means that the object has none, as
    // for the bottom face.
    selection->popup_callback = [&](const SEL_selected_object_s& object) {
        DYN_POP_manager_list_s* menu = object.tag == bottom ? nullptr : DYN_POP_init_list();
        // The item's callback runs after this function has returned, so it keeps its own copy of
        // the object. A reference to the parameter could be dangling by then.
        if (menu) DYN_POP_add_item(menu, {.label = "Centre", .callback = [&, object](int) { centred = object.tag; }});
        return menu;
    };
    // Without an item's name the menu is only listed. The check for NULL_TAG below proves that
    // listing it chose nothing.
    EXPECT_THAT(say("popup origin"), HasSubstr("Centre"));
    EXPECT_THAT(say("popup Extrude(3) bottom Centre"), HasSubstr("has no menu"));
    EXPECT_EQ(centred, NULL_TAG);
    say("popup origin Centre");
    EXPECT_EQ(centred, anchor);
    say("popup Extrude(3) top Centre");
    EXPECT_EQ(centred, top);
}

TEST_F(Gestures, WhatIsBlankedIsNeitherSnappedToNorDragged) {
    selection->mask = ~0;
    // Blanking the body also hides its faces and edges, though none of them is blanked itself.
    TAG_ask<QDS::RM_entity>(ES_solid_ask_body(top))->SetBlanked(true);
    for (const char* words : {"click end of Extrude(3) side 1 / top", "drag Extrude(3) top to 1,2,3",
                              "drag from 0,0,0 to 1,1,0 on Extrude(3) top at 1,2,3"})
        EXPECT_THAT(say(words), HasSubstr("it is not shown")) << words;
    // The last drag starts at a free point and meets the hidden face only as its target. It must
    // be refused before it begins, so not even a 16 is heard.
    EXPECT_THAT(take_codes(), IsEmpty());
}

using Steps = Bracket;

TEST_F(Steps, AMessageGoesFirstAndKeepsTheSessionsSelectionFromBeingDropped) {
    say("pick Hole(4)");
    // Tries commands that would alter the selection or the model if they got past the message.
    // Each must be refused with the message's title, and the pick made before must survive.
    const auto try_others = [] {
        const std::string part = OM_ask_user_name(CONTEXT_ask_root_part());
        for (const std::string& words :
             std::vector<std::string>{"unpick", "pick " + part, "set Depth 5", "select Hole(4)", "sort Name"})
            EXPECT_THAT(say(words), HasSubstr("\"Sure?\" waits for an answer")) << words;
    };
    // mtMessage() returns only when it has been answered, so the script with its steps has to
    // exist before the call.
    UI_script user{{"Sure?", {try_others, "press OK"}}};
    mtMessage("Sure?", {"It can't be undone."});
    EXPECT_TRUE(PSCM_is_on_list(find("Hole(4)")));
}

TEST_F(Steps, WhatLeavesTheModelIsNotLitWhenItComesBack) {
    const auto suppress = [this](bool on) {
        TAG_ask<FEATURE_RECORD>(find("Hole(4)"))->SetSuppressed(on);
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    const tag_t wall = find("Hole(4) wall");
    TAG_ask<QDS::RM_entity>(wall)->SetColor(7);  // so that it only sleeps
    say("pick Hole(4) wall");
    suppress(true);
    ASSERT_TRUE(RM_ask_sleep_state(wall));
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    EXPECT_FALSE(PSCM_find_next_in_list(0, nullptr));
    suppress(false);
    // The wall comes back under the same tag. A highlight or list entry that was merely kept while
    // it slept would light it again, so both had to go when it left the model.
    EXPECT_EQ(find("Hole(4) wall"), wall);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
}

TEST_F(Steps, WhatStaysSelectedThroughACommandIsLitAfterIt) {
    say("pick Extrude(3) top");
    QDUI_selection_s faces;
    // Empties the command's list, which holds the same face as the session's. That puts out the
    // shared highlight, and the session's must be restored afterwards.
    const auto drop = [&] { SEL_free_list(&faces.selected); };
    UI_script user{{"Paint", {"pick Extrude(3) top", drop, "press Cancel"}}};
    mtDialogExtended("", "Paint", {{MT_SELECTION, "", &faces}});
    // Ends the event, after which the session's selection has to be lit again.
    EVT_finish_event();
    EXPECT_TRUE(PSCM_is_on_list(top));
    EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(top));
}

TEST_F(Steps, PicksGoToTheActiveStep) {
    QDUI_selection_s locked, faces, tools;
    // The first step can't be entered, so picking starts at Faces. Pressing Tools moves the active
    // step, and the second pick goes there without disturbing the first.
    const MT_items items{{MT_SELECTION, "Locked", &locked, MT_attribute(MT_SENSITIVE, false)},
                         {MT_SELECTION, "Faces", &faces},
                         {MT_SELECTION, "Tools", &tools}};
    UI_script user{{"Trim", {"pick Extrude(3) top", "press Tools", "pick Extrude(3) bottom", "press OK"}}};
    mtDialogExtended("", "Trim", items);
    EXPECT_TRUE(locked.selected.empty());
    EXPECT_THAT(SEL_ask_tags_in_list(&faces.selected), ElementsAre(top));
    EXPECT_THAT(SEL_ask_tags_in_list(&tools.selected), ElementsAre(bottom));
}

// The selection pushed at the dialog's start takes the first pick, ahead of the dialog's own step.
// A message on top of both still refuses picks. Once the pushed selection is popped, the next pick
// reaches the step again.
TEST_F(Steps, APushedSelectionGoesFirstButNotPastAMessage) {
    QDUI_selection_s faces;
    QDUI_selection_s* pushed = nullptr;
    const MT_items items{{MT_SELECTION, "", &faces}, {MT_START_CB, [&](DLG_cb_data_s* dialog, auto*) {
                                                          pushed = SEL_push_current_selection(dialog);
                                                      }}};
    const auto ask = [] {
        UI_script inner{
            {"Sure?", {[] { EXPECT_THAT(say("pick Hole(4)"), HasSubstr("waits for an answer")); }, "press OK"}}};
        mtMessage("Sure?", {});
    };
    const auto pop = [&] {
        // Its list is read before the pop, which ends the pushed selection.
        EXPECT_THAT(SEL_ask_tags_in_list(&pushed->selected), ElementsAre(top));
        SEL_pop_current_selection(pushed);
    };
    UI_script user{{"Trim", {"pick Extrude(3) top", ask, pop, "pick Extrude(3) bottom", "press OK"}}};
    mtDialogExtended("", "Trim", items);
    // The top's highlight went with the pushed selection. The bottom's remains, because it belongs
    // to faces, which outlives the dialog.
    EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(bottom));
}

TEST_F(Steps, ACommandInheritsWhatItTakesOfTheSessionsSelection) {
    say("pick Hole(4) Extrude(3) top Hole(4)");
    QDUI_selection_s faces;
    SEL_enable_all_faces(&faces.filter);
    // The session's list also holds the feature, which the face filter turns away, so one object
    // is taken over and counted.
    EXPECT_EQ(SEL_inherit_persistent_list(&faces), 1);
    EXPECT_THAT(SEL_ask_tags_in_list(&faces.selected), ElementsAre(top));
}

}  // namespace
