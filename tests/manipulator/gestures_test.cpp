/*
 * Plays picks, clicks, drags, double-clicks and typed values on a manipulator and checks what they
 * do to its origin, matrix, active handle and callbacks. A test fills in options, calls create(),
 * then performs gestures written as text through UI_do, run or say. Results are read back from
 * options, from the notes in told() and passed_on, or from the dialog text in fields(). Where a
 * test resets the origin or matrix between gestures, it calls MANIP_update_anim_object so that the
 * handles follow before the next one.
 */
#include <numbers>

#include "occtree/occ.h"
#include "spacework/csystem.h"
#include "spacework/so.h"
#include "spacework/so_method.h"
#include "tests/manipulator/manipulator.h"
#include "widgetry/windows/uipos_grid.h"

using namespace testing;

static constexpr double degree = std::numbers::pi / 180;

// The rows are one continuous session, not separate cases: the handle and origin that a row leaves
// behind are the start of the next, so rows can't be reordered or removed alone.
TEST_F(Manipulator, TellsItsClientOfEachGesture) {
    const struct {
        std::string step;
        std::vector<int> reasons, passed_on;
        int current;
    } steps[] = {
        {"click 5,5,0", {}, {SEL_POSITION}, MANIP_HANDLE_NONE},
        {"pick origin", {MANIP_HANDLE_ACTIVATED}, {}, MANIP_HANDLE_ORIGIN},
        {"click 5,5,0", {MANIP_MOVED}, {SEL_POSITION}, MANIP_HANDLE_ORIGIN},
        {"click end of Extrude(3) bottom / side 1", {MANIP_MOVED}, {SEL_SNAPPED_POSITION}, MANIP_HANDLE_ORIGIN},
        {"unpick origin", {}, {}, MANIP_HANDLE_NONE},
        {"drag arrow 1 by 10", {MANIP_DRAG_BEGUN, MANIP_DRAGGED, MANIP_DRAG_ENDED}, {SEL_DRAG_MOVE, SEL_DRAG_END}, -1},
        {"drag origin to centre of Extrude(3) top / Hole(4) wall",
         {MANIP_DRAG_BEGUN, MANIP_SNAP_DRAGGED, MANIP_SNAP_DRAGGED, MANIP_DRAG_ENDED},
         {SEL_SNAPPED_DRAG_MOVE, SEL_SNAPPED_DRAG_END},
         MANIP_HANDLE_NONE},
        {"double-click bar 2", {MANIP_HANDLE_ACTIVATED, MANIP_MOVED, MANIP_FLIPPED}, {SEL_DOUBLE_CLICK}, 8},
        {"pick Extrude(3) top", {MANIP_MOVED}, {}, MANIP_HANDLE_AXIS_Y},
        {"double-click ball 1", {MANIP_HANDLE_ACTIVATED}, {SEL_DOUBLE_CLICK}, MANIP_HANDLE_ROTATE_X}};
    create();
    for (const auto& one : steps) {
        SCOPED_TRACE(one.step);
        UI_do(one.step);
        // told() and the exchange below empty their lists as they read them, so a row sees only
        // its own callbacks.
        EXPECT_EQ(told(), one.reasons);
        EXPECT_EQ(std::exchange(passed_on, {}), one.passed_on);
        EXPECT_EQ(options.current_handle_type, one.current);
    }
    // The drag to the hole's centre put the origin here. The double-clicks and the alignment that
    // follow turn the axes but must not shift it.
    EXPECT_THAT(options.origin, IsAt(20, 20, 12));
}

// The step is taken late, not at the halfway point: with an increment of 10, a drag of 7.9 stays
// at 0, 8.1 goes to 10 and -18.1 to -20. With alt the increment is ignored and 7.9 becomes 8.
// Without an increment 15.2 becomes 15, but 0.2 is kept rather than lost to 0.
TEST_F(Manipulator, ArrowsGoInSteps) {
    const struct {
        double increment;
        std::string drag;
        double moved;
    } cases[] = {{10, "7.9", 0},          {10, "8.1", 10}, {10, "-18.1", -20},
                 {10, "7.9 with alt", 8}, {0, "15.2", 15}, {0, "0.2", 0.2}};
    // Points the manipulator's X axis along world Y, so that arrow 1 has to change y. A drag along
    // world X would go unnoticed with the identity matrix.
    options.matrix = {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}};
    create();
    for (const auto& [increment, drag, moved] : cases) {
        options.origin = {1, 2, 3};
        options.distance_snap_increment = increment;
        MANIP_update_anim_object(&options);
        UI_do("drag arrow 1 by " + drag);
        EXPECT_THAT(options.origin, IsAt(1, 2 + moved, 3)) << drag;
        // The distance is not reset between cases, yet it must equal this drag alone and not a
        // running total.
        EXPECT_NEAR(options.distance, moved, 1e-9) << drag;
    }
}

// Negation counts against the movement from the initial 100: 5 forward gives 100 - 5 = 95, and 5
// back from the start gives 100 + 5 = 105.
TEST_F(Manipulator, CountsADistanceFromWhereTheClientSays) {
    options.negate_distance = true;
    options.begin_drag_cb = [](int, MANIP_options_s* self) { MANIP_set_initial_distance(self, 100); };
    create();
    // The pointer takes hold at the arrow's tip, so positions are given relative to it to make the
    // movement exactly 5 either way.
    const double tip = objects().csys_geom_data.axis_length * inch();
    run({"hold arrow 1", "move to " + std::to_string(tip + 5) + ",0,0"});
    EXPECT_EQ(fields(), "Distance=95 Snap=0 ");
    run({"move to " + std::to_string(tip - 5) + ",0,0", "release"});
    EXPECT_EQ(options.distance, 105);
    EXPECT_THAT(options.origin, IsAt(-5, 0, 0));
}

// The step of 5 degrees is also taken late: 3.9 stays at 0 and 4.1 goes to 5. Full turns are
// dropped, so 450 shows as 90, while 270 is kept and not turned into -90.
TEST_F(Manipulator, BallsTurnInStepsFromEitherSide) {
    const struct {
        std::string drag;
        double shown;
    } cases[] = {{"3.9", 0}, {"4.1", 5}, {"-32", -30}, {"270", 270}, {"450", 90}, {"100.2 with alt", 100}};
    create();
    // The second sight looks at the same plane from behind. The sense of the rotation must stay
    // the same there, although it runs the other way on the screen.
    for (const QDS::Math::Matrix3& sight : {QDS::Math::Matrix3(), {{1, 0, 0}, {0, -1, 0}, {0, 0, -1}}})
        for (const auto& [drag, shown] : cases) {
            look(sight);
            options.matrix = {};
            MANIP_update_anim_object(&options);
            UI_do("drag ball 3 by " + drag);
            EXPECT_NEAR(options.rotate_angle, shown, 1e-9) << drag;
            EXPECT_THAT(options.matrix.x, PointsTo(std::cos(shown * degree), std::sin(shown * degree), 0)) << drag;
        }
}

// After the second drag the origin is active because the client asked for it, but bar 1 was active
// before. Deactivating the origin must therefore bring back the X axis, and the pick of a face
// proves that the bar really works again.
TEST_F(Manipulator, KeepsTheHandleThatTheClientWantsAfterADrag) {
    options.handle_after_drag = MANIP_HANDLE_ORIGIN;
    options.reactivate_previous_handle = true;
    create();
    UI_do("drag arrow 1 by 10");
    EXPECT_EQ(options.current_handle_type, MANIP_HANDLE_ORIGIN);
    run({"pick bar 1", "drag arrow 2 by 10"});
    MANIP_deactivate_handle(&options, MANIP_HANDLE_ORIGIN);
    EXPECT_EQ(options.current_handle_type, MANIP_HANDLE_AXIS_X);
    UI_do("pick Extrude(3) top");
    EXPECT_THAT(options.matrix.x, PointsTo(0, 0, 1));
}

// Neither the increment of 10 nor the grid of 5 may round a position without a movement. The typed
// 7.1 is taken as it is, 1.234 + 7.1 = 8.334, and holding and releasing the arrow or the origin
// leaves it there.
TEST_F(Manipulator, StaysWhereItIsWhileThePointerHasNotMoved) {
    options.origin = {1.234, 2, 3};
    options.distance_snap_increment = 10;
    UIPOS_grid().spacing = 5;
    create();
    run({"pick arrow 1", "set Distance 7.1", "hold arrow 1", "release", "hold origin", "release"});
    EXPECT_THAT(options.origin, IsAt(8.334, 2, 3));
}

// The refused drag must also leave the active handle alone.
TEST_F(Manipulator, ABarIsNoHandleToDragUnlessTheClientSaysSo) {
    create();
    UI_do("pick arrow 1");
    EXPECT_THAT(say("drag bar 2 by 10"), HasSubstr("can't be dragged"));
    EXPECT_EQ(options.current_handle_type, MANIP_HANDLE_TRANSLATE_X);
}

TEST_F(Manipulator, TheOriginGoesWhereItIsPutOrStaysInItsPlane) {
    options.origin = {0, 7, 3};
    create();
    look(from_the_front);
    UI_do("drag origin to 11,8,22");
    EXPECT_THAT(options.origin, IsAt(11, 8, 22));
    UIPOS_grid().spacing = 5;
    UI_do("drag origin to 14,8,22");
    // The grid of 5 rounds 14 to 15 and 8 to 10 but leaves the height at 22. Alt switches the
    // rounding off.
    EXPECT_THAT(options.origin, IsAt(15, 10, 22));
    UI_do("drag origin to 14,8,22 with alt");
    EXPECT_THAT(options.origin, IsAt(14, 8, 22));

    options.planar = true;
    // A planar origin keeps its height of 22: the target's 7 is dropped, and so is the 12 of the
    // hole's centre below.
    EXPECT_THAT(say("drag origin to 10,5,7"), HasSubstr("origin went to 10,5,22."));
    UI_do("drag origin to centre of Extrude(3) top / Hole(4) wall");
    EXPECT_THAT(options.origin, IsAt(20, 20, 22));
    options.origin_fixed = true;
    run({"drag origin to 0,0,0", "pick origin", "click 0,0,0", "click end of Extrude(3) bottom / side 1"});
    EXPECT_THAT(options.origin, IsAt(20, 20, 22));
    options.snap_filter_cb = [](tag_t, MANIP_options_s*) { return false; };
    EXPECT_THAT(say("click end of Extrude(3) bottom / side 1"), StartsWith("Refused"));
}

// A flip reverses two axes at once, which keeps the system right-handed. Arrow 1 keeps Z, while
// bar 2 keeps X. In the planar case arrow 2 must keep Z, the normal of the plane.
TEST_F(Manipulator, ADoubleClickFlipsAnAxis) {
    const struct {
        std::string handle;
        bool planar;
        Vector3 signs;
    } cases[] = {{"arrow 1", false, {-1, -1, 1}},
                 {"bar 2", false, {1, -1, -1}},
                 {"arrow 2", true, {-1, -1, 1}},
                 {"bar 3", false, {-1, 1, -1}}};
    create();
    for (const auto& [handle, planar, signs] : cases) {
        options.matrix = {};
        options.planar = planar;
        MANIP_update_anim_object(&options);
        UI_do("double-click " + handle);
        // The diagonal is enough to read the signs, as the matrix starts as the identity and its
        // axes only change direction.
        EXPECT_THAT((Vector3{options.matrix.x.x, options.matrix.y.y, options.matrix.z.z}),
                    PointsTo(signs.x, signs.y, signs.z));
    }
    // With a distance that is kept between gestures, the same place seen along the reversed axis
    // reads -6. Once flipping is forbidden, another double-click must not turn it back to 6.
    options.incremental_distance = false;
    run({"pick arrow 2", "set Distance 6", "double-click arrow 2"});
    EXPECT_EQ(options.distance, -6);
    options.allow_flip = false;
    UI_do("double-click arrow 2");
    EXPECT_EQ(options.distance, -6);
}

TEST_F(Manipulator, APickAlignsAnAxisAndLeavesNothingInThePart) {
    // Runs along (0, 0.6, 0.8), out of the plane on purpose. It is created before the count, so
    // that only what the picks add would show.
    const tag_t slope = RM_create_entity(part, *QDS::Zelt::line({0, 0, 0}, {0, 30, 40}))->tag();
    const std::size_t entities = count_members();
    create();
    run({"pick arrow 3", "pick Extrude(3) bottom"});
    EXPECT_THAT(options.matrix.z, PointsTo(0, 0, -1));
    EXPECT_THAT(options.matrix.x, PointsTo(1, 0, 0));
    options.planar = true;
    run({"pick bar 1", "pick " + OM_ask_user_name(slope) + " at 0,27,36"});
    // A planar manipulator can't tilt, so the line's direction is flattened into its plane: (0,
    // 0.6, 0.8) loses its z and becomes (0, 1, 0).
    EXPECT_THAT(options.matrix.x, PointsTo(0, 1, 0));
    EXPECT_THAT(options.matrix.z, PointsTo(0, 0, -1));
    EXPECT_THAT(options.selection->selected, SizeIs(1));
    EXPECT_EQ(count_members(), entities);
}

// The position passes through both the units and the instance: 25.4 mm in the part is 1 inch in
// the assembly, and the instance adds 10, hence 11.
TEST_F(Manipulator, SnapsToACoordinateSystemOfTheWorkPartInAnAssembly) {
    tag_t csys;
    ASSERT_EQ(SO_create_fixed(part, CSYSTEM_value_s{{25.4, 0, 0}, from_the_front}, &csys), 0);
    SO_set_internal(csys, false);
    const tag_t assembly = PART_create("rack", "", PART_english);
    ASSERT_EQ(OCC_add_instance(assembly, part, {{10, 0, 0}}, "B"), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    create();
    const SEL_selected_object_s picked = SEL_make_selected_object(csys);
    // The second round picks the same coordinate system again, which must succeed but tell the
    // client nothing.
    for (const std::vector<int>& reasons : {std::vector<int>{MANIP_SNAPPED_TO_CSYS, MANIP_HANDLE_ACTIVATED}, {}}) {
        MANIP_SetCsysSelection(&options);
        ASSERT_TRUE(GIT_select_single(options.selection, DSS_VIEW_ask_work_vseq(), &picked));
        EXPECT_EQ(told(), reasons);
    }
    EXPECT_THAT(options.origin, IsAt(11, 0, 0));
    EXPECT_THAT(options.matrix.y, PointsTo(0, 0, 1));
    EXPECT_EQ(options.current_handle_type, MANIP_HANDLE_ORIGIN);
}

// The callback lowers the angle in the options during the drag, and the manipulator must take 20
// instead of its own 90. Keeping the ball active afterwards leaves the angle's field on show to be
// read.
TEST_F(Manipulator, TheClientMayChangeTheAngleOfADrag) {
    options.drag_cb = [](int, MANIP_options_s* self) { self->rotate_angle = std::min(self->rotate_angle, 20.0); };
    options.handle_after_drag = MANIP_HANDLE_ROTATE_Z;
    create();
    UI_do("drag ball 3 by 90");
    EXPECT_EQ(fields(), "Angle=20 Snap=5 ");
}

TEST_F(Manipulator, TheClientMayKeepPositionsAndItsTypesToItself) {
    options.gesture_flags = MANIP_IGNORE_POSITIONS;
    options.extended_object_selection = true;
    create();
    // The client accepts no types at all. The face can still be picked while bar 1 needs a
    // direction, but is refused as soon as no handle is active.
    SEL_disable_all_types(&options.selection->filter);
    run({"pick origin", "click 5,5,0"});
    EXPECT_THAT(options.origin, IsAt(0, 0, 0));
    run({"pick bar 1", "pick Extrude(3) top"});
    MANIP_deactivate_current_handle(&options);
    EXPECT_THAT(say("pick Extrude(3) top"), StartsWith("Refused"));
}
