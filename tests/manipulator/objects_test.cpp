/*
 * Checks the life of a manipulator's display objects: which are created, where they are drawn,
 * when they are hidden and what is left once they are gone. MANIP_init_options supplies the
 * manip_data and MANIP_create_anim_object fills it with objects. MANIP_destroy_anim_object with
 * false keeps the data for another creation, and with true releases it too. The later tests let
 * callbacks, undo or the closing of a part interfere, and let two manipulators or a client share
 * one selection.
 */
#include "tests/manipulator/manipulator.h"
#include "undoledger/undo.h"
#include "viewkit/view.h"

using namespace testing;

// Three arrows, three balls, three bars and the origin make ten.
TEST_F(Manipulator, HasTenHandlesAtTheSameSizeAtEveryZoom) {
    options.origin = {1, 2, 3};
    create();
    EXPECT_THAT(DISP_OBJ_ask_handles(), SizeIs(10));
    // Both sizes are read once, before the zoom changes. Only inch() is asked again at each scale,
    // so the handles must follow it.
    const double length = objects().csys_geom_data.axis_length, radius = objects().csys_geom_data.arc_radius;
    for (const double scale : {0.1, 7.0}) {
        look({}, scale);
        // The second ball sits halfway along the arc between Z and X, at 45 degrees, so it is
        // radius / sqrt(2) away from the origin along both.
        const double arm = radius * inch() / std::sqrt(2);
        EXPECT_THAT(DISP_OBJ_ask_location_for_handle(objects().translate_handles[1], view()),
                    IsAt(1, 2 + length * inch(), 3));
        EXPECT_THAT(DISP_OBJ_ask_location_for_handle(objects().rotate_handles[1], view()), IsAt(1 + arm, 2, 3 + arm));
    }
    UI_do("hover ball 3");
    EXPECT_EQ(MT_ask_status_area(), "Rotate about ZC-axis");
    EXPECT_EQ(options.selection->cursor_tip, GIT_rotation_tip);
    UI_do("hover bar 1");
    EXPECT_EQ(MT_ask_prompt_area(), "Select an axis handlebar and a vector to align axis");
}

TEST_F(Manipulator, LabelsItsAxes) {
    // The update comes first, since changed options reach the drawn labels only through it.
    const auto labels = [&] {
        MANIP_update_anim_object(&options);
        std::string all;
        for (const DSS_primitive_s& one : drawn(objects().csys_object)) all += one.label;
        return all;
    };
    create();
    EXPECT_EQ(labels(), "XCYCZC");
    options.planar = true;
    EXPECT_EQ(labels(), "XCYC");
    // The options hold bare pointers to these texts, so the strings must outlive the updates that
    // read them.
    const std::string longest(128, 'y'), too_long(129, 'y');
    options.axis_labels[1] = longest.c_str();
    // One label from the client replaces the whole default set: X is no longer labelled either.
    EXPECT_EQ(labels(), longest);
    options.axis_labels[1] = too_long.c_str();
    EXPECT_THAT(error_of(labels), HasSubstr("exceeds maximum of 128 characters"));
}

// Four handles are hidden by request and arrow 1 goes with its bar, which leaves 10 - 4 - 1 = 5.
// The missing bar is noted in the log once, and a handle that was not created can't be activated.
TEST_F(Manipulator, CreatesOnlyWhatIsVisibleAndHidesTheRestLater) {
    for (const int type : {MANIP_HANDLE_AXIS_X, MANIP_HANDLE_ROTATE_X, MANIP_HANDLE_ROTATE_Y, MANIP_HANDLE_ROTATE_Z})
        options.handle_visible[type] = 0;
    create();
    EXPECT_THAT(DISP_OBJ_ask_handles(), SizeIs(5));
    EXPECT_FALSE(objects().csys_object);
    EXPECT_EQ(logged("Axis object must be visible when translate handle is visible"), 1);
    MANIP_activate_handle(&options, MANIP_HANDLE_TRANSLATE_X);
    EXPECT_EQ(options.current_handle_type, MANIP_HANDLE_NONE);

    // Hiding a bar after creation takes its arrow along as well, but leaves the arrows of the
    // other axes.
    options.handle_visible[MANIP_HANDLE_AXIS_Y] = 0;
    options.UpdateVisibilityOfIndividualHandles();
    EXPECT_FALSE(DISP_OBJ_is_shown(objects().translate_handles[1], view()));
    EXPECT_TRUE(DISP_OBJ_is_shown(objects().translate_handles[2], view()));
}

// Blanking is not deactivating: the ball stays active and its typed angle of 20 returns with the
// fields.
TEST_F(Manipulator, IsBlankedWithItsFieldsOrKeptToAView) {
    create();
    run({"pick ball 1", "set Angle 20"});
    MANIP_blank_anim_object(&options, true);
    EXPECT_EQ(fields(), "");
    EXPECT_THAT(drawn(objects().origin_handle), IsEmpty());
    MANIP_blank_anim_object(&options, false);
    EXPECT_EQ(fields(), "Angle=20 Snap=5 ");

    MANIP_set_display_view(&options, ES_find_existing_view(part, "Top"));
    EXPECT_FALSE(DISP_OBJ_is_shown(objects().origin_handle, view()));
    // A null view lifts the restriction, and the handles show in the work view again.
    MANIP_set_display_view(&options, NULL_TAG);
    EXPECT_TRUE(DISP_OBJ_is_shown(objects().origin_handle, view()));
}

TEST_F(Manipulator, CanBeCreatedAgainButNotWithoutDataOrSelection) {
    create();
    UI_do("pick arrow 1");
    // False keeps manip_data, which is why the manipulator can be created again below without a
    // new MANIP_init_options.
    MANIP_destroy_anim_object(&options, false);
    EXPECT_THAT(options.selection->selected, IsEmpty());
    EXPECT_EQ(options.current_handle_type, MANIP_HANDLE_NONE);
    // A handle set before the creation is active from the start, so its distance can be typed
    // without a pick.
    options.current_handle_type = MANIP_HANDLE_TRANSLATE_Y;
    MANIP_create_anim_object(&options);
    UI_do("set Distance 4");
    EXPECT_THAT(options.origin, IsAt(0, 4, 0));

    // Left without MANIP_init_options at first, so it has no data. After that call it has data but
    // still no selection.
    MANIP_options_s other;
    EXPECT_THAT(error_of([&] { MANIP_create_anim_object(&other); }), HasSubstr("No manip_data in MANIP_create"));
    MANIP_init_options(&other);
    EXPECT_THAT(error_of([&] { MANIP_init_selection(&other); }), HasSubstr("No selection context in MANIP_init"));
    MANIP_destroy_anim_object(&other, true);
}

// The stories reach the callbacks by dragging, flipping, typing and aligning. The manipulator is
// gone when the callback returns, so the code that called it must not touch manip_data afterwards.
TEST_F(Manipulator, MayBeDestroyedByAnyCallback) {
    const std::vector<std::vector<std::string>> stories{
        {"drag arrow 1 by 10"},   {"drag ball 3 by 30"},          {"drag origin to 5,5,0"},
        {"double-click arrow 1"}, {"pick ball 1", "set Angle 5"}, {"pick bar 1", "pick Extrude(3) top"}};
    QDUI_selection_s* selection = options.selection;
    for (const auto& story : stories) {
        MANIP_destroy_anim_object(&options, true);
        MANIP_init_options(&options);
        // MANIP_init_options starts the options afresh, so the selection pushed by the fixture has
        // to be handed back, or its destructor could not pop it.
        options.selection = selection;
        options.moved_cb = options.drag_cb = [](int, MANIP_options_s* self) { MANIP_destroy_anim_object(self, true); };
        create();
        for (const std::string& step : story) say(step);
        EXPECT_FALSE(options.manip_data) << story.back();
    }
}

// The part takes the display objects with it while a handle is active. Updating and deactivating
// must cope with that, and no field may stay behind.
TEST_F(Manipulator, OutlivesItsPart) {
    create();
    UI_do("pick arrow 1");
    PART_close(part);
    MANIP_update_anim_object(&options);
    MANIP_deactivate_current_handle(&options);
    EXPECT_EQ(fields(), "");
}

TEST_F(Manipulator, DoesNotComeBackWithAnUndo) {
    const int before = UNDO_QD_set_mark(UNDO_visible, "Before");
    create();
    const int during = UNDO_QD_set_mark(UNDO_visible, "During");
    UI_do("pick arrow 1");
    MANIP_destroy_anim_object(&options, false);
    // The objects existed at this mark and were deleted after it, so a plain undo would bring them
    // back.
    UNDO_QD_undo_to_mark(during);
    EXPECT_THAT(DISP_OBJ_ask_objects(), IsEmpty());

    create();
    UI_do("pick arrow 1");
    // Here it is the other way round: the objects are younger than the mark, so undo removes them
    // while the options still refer to them.
    UNDO_QD_undo_to_mark(before);  // and the fixture finds nothing left
    MANIP_update_anim_object(&options);
}

// Handles are numbered through both manipulators: arrows 1 to 3 belong to the first, so arrow 5 is
// the second's Y and arrow 4 its X. Activating a handle of one releases the handle of the other.
TEST_F(Manipulator, SharesASelectionWithLinkedOnes) {
    MANIP_options_s second;
    MANIP_init_options(&second);
    second.origin = {50, 0, 0};
    second.selection = options.selection;
    second.selection_mode = MANIP_LINKED_SELECTION;
    second.origin_draggable = false;
    // The link must be set in both directions before either is created.
    options.next = &second;
    second.prev = &options;
    create();
    MANIP_create_anim_object(&second);

    run({"pick arrow 1", "pick arrow 5", "set Distance 7"});
    EXPECT_EQ(options.current_handle_type, MANIP_HANDLE_NONE);
    EXPECT_THAT(second.origin, IsAt(50, 7, 0));
    run({"drag arrow 1 by 10", "drag arrow 4 by 20"});
    EXPECT_THAT(options.origin, IsAt(10, 0, 0));
    EXPECT_THAT(second.origin, IsAt(70, 7, 0));
    EXPECT_THAT(say("drag origin 2 to 0,0,0"), HasSubstr("can't be dragged"));
    // The second one is a local and dies before the fixture does, so it is destroyed and unlinked
    // here.
    MANIP_destroy_anim_object(&second, true);
    options.next = nullptr;
}

TEST_F(Manipulator, GivesTheSelectionBack) {
    options.extended_object_selection = true;
    options.filter_cb = [](SEL_selected_object_s* object, auto*) { return object->subtype == RM_face; };
    create();
    MANIP_set_client_gesture_mask(&options, GIT_GCB_SINGLE_SELECTION);
    EXPECT_THAT(say("pick Extrude(3) bottom / side 1"), StartsWith("Refused"));
    run({"pick Extrude(3) top", "pick ball 1"});
    // The face was accepted a moment ago, but an active ball has no use for it. Neither this
    // refusal nor the pick of the ball reaches the client.
    EXPECT_THAT(say("pick Extrude(3) bottom"), StartsWith("Refused"));
    EXPECT_THAT(passed_on, ElementsAre(SEL_SELECTED));

    MANIP_deactivate_selection(&options, options.client_gesture_cb);
    EXPECT_EQ(options.selection->mask, GIT_GCB_SINGLE_SELECTION);
    EXPECT_EQ(fields(), "");
    // The edge that the filter refused is now accepted, since the selection is back in the
    // client's hands. The list was not emptied, so this is its second entry.
    UI_do("pick Extrude(3) bottom / side 1");
    EXPECT_THAT(passed_on, SizeIs(2));
    MANIP_activate_selection(&options);
    UI_do("drag arrow 1 by 10");
    EXPECT_THAT(options.origin, IsAt(10, 0, 0));
}
