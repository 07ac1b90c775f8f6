// The work coordinate system as the user moves it, on the sample shapes.
#include "application/sample_part.h"
#include "modelaid/wcs_set.h"
#include "modelstore/part_file.h"
#include "modelstore/part_unit.h"
#include "occtree/occ.h"
#include "qdutilsint/wcs/ui_wcsdyn.h"
#include "tests/vector/shapes.h"
#include "undoledger/undo_marks.h"
#include "undoledger/undo_storage.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_view.h"
#include "viewkit/layout.h"
#include "viewkit/view.h"
#include "viewkit/wcs_display.h"
#include "viewkit/wcs_events.h"
#include "widgetry/gestures/git_handles.h"
#include "widgetry/menus/mb.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/windows/gwif.h"
#include "widgetry/windows/uipos_grid.h"

using namespace testing;
using QDS::Math::Matrix3, QDS::Math::Point3, QDS::Math::Vector3;

namespace {

constexpr Vector3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1}, minus_X{-1, 0, 0}, minus_Y{0, -1, 0}, minus_Z{0, 0, -1};
// These numbers must stay consecutive and in this order: expect_nothing_left counts from the first
// to the last.
constexpr int distance_field = 100000, angle_field = 100001, options_button = 100002, vector_button = 100003;

// Neither vector is brought to length 1 here, so a wrong length fails as well as a wrong
// direction.
MATCHER_P(Is, vector, "") { return VEC3_mag(arg - vector) < 1e-9; }
auto HasAxes(Vector3 x, Vector3 y, Vector3 z) {
    return AllOf(Field(&Matrix3::x, Is(x)), Field(&Matrix3::y, Is(y)), Field(&Matrix3::z, Is(z)));
}
// A positive angle takes X towards Y: at 90 degrees X lies along Y and Y along -X. With 0 it
// serves as the check that the axes are still those of the part.
auto IsTurnedBy(double degrees) {  // about Z
    const double c = std::cos(degrees * std::numbers::pi / 180), s = std::sin(degrees * std::numbers::pi / 180);
    return HasAxes({c, s, 0}, {-s, c, 0}, Z);
}

// A refused line fails the test without stopping it, so the lines after it are still carried out.
void act(std::initializer_list<std::string> lines) {
    for (const std::string& line : lines) EXPECT_THAT(say(line), Not(StartsWith("Refused"))) << line;
}
std::vector<std::string> steps() {
    std::vector<std::string> names;
    for (const int mark : UNDO_QD_ask_full_mark_list(UNDO_visible)) names.push_back(UNDO_QD_ask_mark_name(mark));
    return names;
}
// Handles count as objects with names too, so a picked arrow appears here as "arrow 1".
std::vector<std::string> lit() {
    std::vector<std::string> names;
    for (const tag_t object : DSS_HILT_ask_highlighted()) names.push_back(OM_ask_user_name(object));
    return names;
}
// The visibility asked for is 0 when the field can be seen, hence the negation.
bool is_shown(int field) { return !MT_ask_dialog_vis(MT_gwif_ask_dialog_data(field)); }
// Item 0 is the distance or angle, item 1 its increment. The number is read from the displayed
// text, so it is as exact as the field shows it.
double shown(int field, int item = 0) { return std::stod(MT_gwif_ask_dialog_data(field)->item(item).shown); }

class WcsDynamics : public Shapes {
protected:
    // The post is parallel to Z and 30 long. Picks near 50 give Z and picks near 20 give -Z, which
    // the tests of directions depend on.
    WcsDynamics() {
        RM_create_entity(part, *QDS::Zelt::line({5, 10, 20}, {5, 10, 50}))->SetName("post");
        EXPECT_EQ(UPDATE_do_update(), 0);
        act({"view isometric"});
    }

    // Returns when the dialog has ended. The script is a local that outlives the dialog, and what
    // the run may leave behind is checked straight afterwards.
    static void run(std::initializer_list<UI_script::Act> acts) {
        const UI_script user(acts);
        UI_WCSDYN_create_dialog();
        expect_nothing_left();
    }
    // Cancel ends the run but takes no move back, so tests can read the moved system afterwards.
    static void run(const std::function<void()>& user) { run({{"WCS Dynamics", {user, "press Cancel"}}}); }
    // The lines are copied because the step is carried out later, when the caller's list may be
    // gone.
    static UI_script::Step doing(std::vector<std::string> lines) {
        return [lines] {
            for (const std::string& line : lines) act({line});
        };
    }

    // Locks, hidden marks and pushed selections are looked for after every test.
    static void expect_nothing_left() {
        EXPECT_THAT(DISP_OBJ_ask_objects(), IsEmpty());
        EXPECT_THAT(lit(), IsEmpty());
        EXPECT_THAT(DSS_ask_picture(), IsEmpty());
        // A field that is gone is looked up as null, so this shows that the dialog has been taken
        // down.
        for (int field = distance_field; field <= vector_button; ++field) EXPECT_FALSE(MT_gwif_ask_dialog_data(field));
    }
};

// ---- Dragging ----
TEST_F(WcsDynamics, AnArrowSnapsAtFourFifthsOfItsIncrementUnlessAltIsHeld) {
    run([] {
        // With an increment of 10 the threshold is 8: 7.9 stays at 0 and 8.01 goes to 10. 29 is
        // two increments and 9 more, which makes 30. With Alt the increment is left aside and 5.1
        // becomes 5.
        for (const auto& [words, distance] :
             {std::pair{"by 7.9", 0}, {"by 8.01", 10}, {"by -8.01", -10}, {"by 29", 30}, {"by 5.1 with alt", 5}}) {
            // The origin is put back and the arrow picked anew for each case, because distances
            // add up until the next pick.
            act({"pick arrow 2", "pick origin", "click 0,0,0", "pick arrow 2", "set Snap 10",
                 std::string("drag arrow 2 ") + words});
            EXPECT_THAT(wcs.origin, IsAt(0, distance, 0)) << words;
            EXPECT_EQ(shown(distance_field), distance);
        }
    });
}

TEST_F(WcsDynamics, DragsOfOneHandleAddUpUntilItIsPickedAgain) {
    WCS_set_origin_and_orientation({1, 2, 3}, {Y, Z, X});
    run([] {
        act({"drag arrow 1 by 15", "drag arrow 1 by 10"});
        EXPECT_EQ(shown(distance_field), 25);
        act({"pick arrow 1"});
        EXPECT_EQ(shown(distance_field), 0);
        act({"drag arrow 1 by 25", "drag arrow 3 by 5"});
        EXPECT_EQ(shown(distance_field), 5);
    });
    // Arrow 1 points along Y here and arrow 3 along X. Y gets 15 + 10 before the second pick and
    // 25 after it, so 2 becomes 52, and X goes from 1 to 6.
    EXPECT_THAT(wcs.origin, IsAt(6, 52, 3));
}

TEST_F(WcsDynamics, ABallTurnsInStepsSeenFromEitherSide) {
    // Top and bottom see the ball from opposite sides; the sign of the angle must not change with
    // that.
    for (const char* view : {"view top", "view bottom", "view trimetric"})
        for (const auto& [words, angle] : {std::pair{"by 35", 0},
                                           {"by 37", 45},
                                           {"by -37", -45},
                                           {"by 100", 90},
                                           {"by 12.6 with alt", 13},
                                           {"by -12.6 with alt", -13},
                                           {"by 405", 45}}) {
            WCS_set_origin_and_orientation({}, {});
            run([&, words = words, angle = angle] {
                act({view, std::string("drag ball 3 ") + words});
                EXPECT_THAT(wcs.axes, IsTurnedBy(angle)) << view << " " << words;
                EXPECT_NEAR(shown(angle_field), angle, 1e-9);
            });
        }
}

TEST_F(WcsDynamics, ASlowPointerTurnsItAsFarAsAFastOne) {
    run([] {
        act({"view top", "pick ball 3", "set Snap 0", "hold ball 3"});
        // The ball is taken hold of at 45 degrees and the last move is to 55, so the turn is 10. A
        // quarter of a degree at a time would come to nothing if each move were rounded by itself.
        for (double degrees = 45.25; degrees < 55.1; degrees += 0.25) {
            const double angle = degrees * std::numbers::pi / 180;
            act({"move to " + std::to_string(20 * std::cos(angle)) + "," + std::to_string(20 * std::sin(angle)) +
                 ",0"});
        }
        act({"release"});
    });
    EXPECT_THAT(wcs.axes, IsTurnedBy(10));
}

TEST_F(WcsDynamics, TheOriginGoesWhereItIsPutOrToASnap) {
    // The grid takes 11,19 to 10,20 in the top view and leaves the height of 7 alone. Alt switches
    // it off, and the end of a curve is taken exactly.
    UIPOS_grid().spacing = 5;
    run([] {
        act({"view top", "click 11,19,7"});
        EXPECT_THAT(wcs.origin, IsAt(10, 20, 7));
        act({"view isometric", "drag origin to 3,4,9 with alt"});
        EXPECT_THAT(wcs.origin, IsAt(3, 4, 9));
        act({"drag origin to end of post"});
        EXPECT_THAT(wcs.origin, IsAt(5, 10, 50));
        // From here a ball is picked, which accepts neither a point nor a direction, so the lines
        // that follow must be refused and change nothing.
        act({"click start of post", "pick ball 1"});
        for (const char* words : {"click 0,0,0", "snap", "pick post", "drag bar 1 to 1,1,1"})
            EXPECT_THAT(say(words), StartsWith("Refused")) << words;
    });
    EXPECT_THAT(wcs.origin, IsAt(5, 10, 20));
    EXPECT_THAT(wcs.axes, IsTurnedBy(0));
}

TEST_F(WcsDynamics, ADoubleClickFlipsAnAxisAboutTheOneBeforeIt) {
    // The one before axis 1 is axis 3. So arrow 1 makes a half turn about Z, which reverses X and
    // Y, bar 2 one about X and arrow 3 one about Y. Balls and the origin have no axis to flip, and
    // an empty matrix stands for unturned axes.
    for (const auto& [handle, axes] : {std::pair{"arrow 1", Matrix3{minus_X, minus_Y, Z}},
                                       {"bar 2", {X, minus_Y, minus_Z}},
                                       {"arrow 3", {minus_X, Y, minus_Z}},
                                       {"ball 1", {}},
                                       {"origin", {}}}) {
        WCS_set_origin_and_orientation({}, {});
        run([handle = handle] { act({std::string("double-click ") + handle}); });
        EXPECT_THAT(wcs.axes, HasAxes(axes.x, axes.y, axes.z)) << handle;
    }
}

// ---- What is shown ----
TEST_F(WcsDynamics, EachHandleHasItsFieldsAndHighlights) {
    run([] {
        using Names = std::vector<std::string>;
        // An arrow and the bar of the same axis light up together, whichever is picked, but the
        // distance field belongs to the arrow. The ball comes last because the check of the focus
        // below expects the angle field.
        for (const auto& [handle, fields, highlights] :
             {std::tuple{"arrow 3", std::set{distance_field, vector_button}, Names{"arrow 3", "bar 3"}},
              {"bar 3", {vector_button}, {"arrow 3", "bar 3"}},
              {"origin", {}, {"origin"}},
              {"bar 1", {vector_button}, {"arrow 1", "bar 1"}},
              {"ball 2", {angle_field}, {"ball 2"}}}) {
            act({std::string("pick ") + handle});
            for (const int field : {distance_field, angle_field, vector_button})
                EXPECT_EQ(is_shown(field), fields.contains(field)) << handle << " " << field;
            EXPECT_THAT(lit(), UnorderedElementsAreArray(highlights));
        }
        EXPECT_EQ(MT_gwif_ask_focus().field, MT_gwif_ask_dialog_data(angle_field));
        EXPECT_TRUE(is_shown(options_button));
        EXPECT_THAT(say("show"), HasSubstr("[x] More Options"));
        // The toggle was on, so this press takes the choice of vector methods off the dialog.
        act({"press More Options"});
        EXPECT_THAT(say("show"), Not(HasSubstr("Inferred Vector")));
    });
}

TEST_F(WcsDynamics, ThePointerIsToldWhatAHandleDoes) {
    run([] {
        // The hint is the last of the temporary objects. Its tag is kept, since it is the same
        // object that is shown and hidden as the pointer moves.
        const tag_t hint = DISP_OBJ_ask_objects().back(), view = DSS_VIEW_ask_work_view();
        // Two different picks show that the text goes by the handle under the pointer and not by
        // the picked one.
        for (const char* current : {"pick ball 3", "pick bar 1"}) {
            act({current, "hover ball 1"});
            EXPECT_EQ(MT_ask_status_area(), "Rotate about XC-axis");
            EXPECT_TRUE(DISP_OBJ_is_shown(hint, view));
            act({"hover bar 2"});
            EXPECT_FALSE(DISP_OBJ_is_shown(hint, view));
            EXPECT_EQ(SEL_ask_current_selection_context()->cursor_tip, GIT_axis_tip);
        }
        // Over empty space the prompt of the picked handle returns, and that is bar 1 from the
        // last round of the loop.
        act({"hover 1,1,1"});
        EXPECT_EQ(MT_ask_status_area(), "Align XC-axis or double-click to flip axis");
        // Without hints the cursor still changes its shape over a handle.
        DISPLAY_handle_settings().hints = false;
        act({"hover arrow 2"});
        EXPECT_EQ(SEL_ask_current_selection_context()->cursor_tip, GIT_linear_tip);
        VIEW_set_wcs_visibility_status(view, false);
        EXPECT_EQ(say("handles"), "There are no handles.\n");
    });
}

TEST_F(WcsDynamics, TheDistanceFieldWidensWithTheView) {
    const auto width_at = [](double scale) {
        // The view is copied, changed and handed back as a whole, so the rest of it stays as it
        // was.
        DSS_view_s sight = DSS_VIEW_ask(DSS_VIEW_ask_work_view());
        sight.scale = scale;
        EXPECT_TRUE(DSS_VIEW_change(DSS_VIEW_ask_work_view(), sight));
        return MT_gwif_ask_dialog_data(distance_field)->item(0).attributes.at(0).values.at(0);
    };
    run([&] {
        act({"pick arrow 1", "set Distance 7"});
        // The last number counts digits before the point and the first one decimals. At scale 2
        // the window shows 106 mm, three digits; at 0.01 it shows 21200, five digits; at 50000 it
        // shows 0.00424, one digit and four decimals.
        EXPECT_EQ(width_at(2), 1 + 2 + 3);  // the window is 212 mm wide
        EXPECT_EQ(width_at(0.01), 1 + 2 + 5);
        EXPECT_EQ(width_at(1e5 / 2), 4 + 2 + 1);
        // A new width must neither lose the typed value nor take the focus away.
        EXPECT_EQ(shown(distance_field), 7);
        EXPECT_EQ(MT_gwif_ask_focus().field, MT_gwif_ask_dialog_data(distance_field));
    });

    const tag_t left = DSS_VIEW_ask_work_view();
    DSS_LYT_change_layout(LAYOUT_create_layout({left, VIEW_copy_view(left)}));
    run([&] {
        act({"pick arrow 1", "set Distance 7"});
        // Half of the 212 mm at scale 7 is about 15 and has two digits. The whole is about 30,
        // which calls for two decimals where 106 needed one.
        EXPECT_EQ(width_at(7), 2 + 2 + 2);  // half the window shows 15 mm, but decimals go by the whole
    });
}

// ---- Typing ----
TEST_F(WcsDynamics, TypedValuesCountFromThePickAndAreToldOnce) {
    int told = 0;
    // The counter comes in through the last pointer, the one given at registration.
    const auto count = [](int, void*, void* counter) -> void* { return &++*static_cast<int*>(counter); };
    auto* listening = CALLBACK_add_function(WCS_changed_reason(), count, &told);
    run([] {
        act({"pick arrow 1", "set Distance 25", "set Distance 30", "pick ball 3", "set Angle 10", "set Angle 20"});
    });
    // This has to come before the end of the test, because the callback holds the address of a
    // local variable.
    CALLBACK_remove_function(listening);
    // The second value replaces the first: 30 and not 55, 20 and not 30. Four typed values make
    // four calls, and the picks between them make none.
    EXPECT_THAT(wcs.origin, IsAt(30, 0, 0));
    EXPECT_THAT(wcs.axes, IsTurnedBy(20));
    EXPECT_EQ(told, 4);
}

TEST_F(WcsDynamics, IncrementsAreNeverNegativeAndOutlastTheRun) {
    run([] {
        // An increment too small to show counts as 0, and a negative one loses its sign.
        act({"pick ball 1", "set Snap 0.00000005", "pick arrow 1", "set Snap -5"});
        EXPECT_EQ(shown(distance_field, 1), 5);
    });
    run([] {
        // Other handles of the same kinds are picked here, because arrows share one increment and
        // balls another.
        act({"pick arrow 2", "pick ball 2"});
        EXPECT_EQ(shown(distance_field, 1), 5);
        EXPECT_EQ(shown(angle_field, 1), 0);
    });
    CONTEXT_set_root_part(PART_create("inches", "", PART_english));  // where the increment is as long as before
    run([] {
        act({"pick arrow 1"});
        // 5 mm are about 0.19685 inch. The tolerance allows for the rounding of the displayed
        // text.
        EXPECT_NEAR(shown(distance_field, 1), 5 / PART_inch, 1e-5);
    });
}

// ---- Undo ----
TEST_F(WcsDynamics, AnUndoBringsBackTheHandleAndItsValues) {
    const int earlier = UNDO_QD_set_mark(UNDO_visible, "Earlier");
    run([] {
        act({"drag arrow 1 by 15", "set Snap 5", "view top", "drag ball 3 by 45", "set Snap 10"});
        // Neither a new increment nor a new view makes a step, and the mark set before the run is
        // not listed while it lasts.
        EXPECT_THAT(steps(), ElementsAre("WCS Dynamics initialized", "   Translate XC", "   Rotate About ZC"));
        EXPECT_EQ(say("undo"), "Undone: Rotate About ZC\n");
        EXPECT_THAT(wcs.axes, IsTurnedBy(0));
        // The arrow was current before the ball was dragged, so the undo picks it again with its
        // distance of 15.
        EXPECT_THAT(lit(), UnorderedElementsAre("arrow 1", "bar 1"));
        EXPECT_EQ(shown(distance_field), 15);
        // The distance still counts from the first pick, so this gives 20 and not 35. It joins the
        // step of the drag, so a single undo leads back to 0.
        act({"set Distance 20"});
        EXPECT_THAT(wcs.origin, IsAt(20, 0, 0));
        act({"undo"});
        EXPECT_THAT(say("handles"), HasSubstr("origin at (0, 0, 0)"));
        // The first mark of the run is its floor: undo inside the dialog does not go past it.
        EXPECT_THAT(say("undo"), StartsWith("Refused"));

        act({"pick ball 1"});  // nothing has moved in that step
        EXPECT_THAT(steps(), ElementsAre("WCS Dynamics initialized"));
        EXPECT_THAT(say("undo"), StartsWith("Refused"));
        act({"pick ball 3", "set Angle 90"});
        // The increment of 10 was set after the drag that was undone, so the ball has its 45
        // again.
        EXPECT_EQ(shown(angle_field, 1), 45);
    });
    EXPECT_THAT(wcs.axes, IsTurnedBy(90));
    // The marks of the run are gone once it has ended, and undoing to the mark before it takes the
    // whole run back.
    EXPECT_THAT(steps(), ElementsAre("Earlier"));
    UNDO_QD_undo_to_mark(earlier);
    EXPECT_THAT(wcs.axes, IsTurnedBy(0));
}

TEST_F(WcsDynamics, WhatMakesAStep) {
    using Lines = std::vector<std::string>;
    // Values typed one after another share a step, also with the drag before them. Two flips that
    // cancel out are still two steps. An axis already where it is sent, or a handle held without a
    // move, makes none. A direction picked after a drag is a step of its own, and so are the
    // distances typed after it.
    for (const auto& [lines, count] : {std::pair{Lines{"pick arrow 1", "set Distance 5", "set Distance 6"}, 1},
                                       {{"drag arrow 1 by 15", "set Distance 1", "set Distance 2"}, 1},
                                       {{"double-click bar 1", "double-click bar 1"}, 2},
                                       {{"click 1,2,0", "click 3,4,0"}, 2},
                                       {{"pick bar 1", "set Option XC-axis"}, 0},
                                       {{"drag arrow 1 by 15", "pick post"}, 2},
                                       {{"drag arrow 1 by 15", "pick post", "set Distance 5", "set Distance 6"}, 3},
                                       {{"drag origin to 5,6,0", "click 1,2,0"}, 2},
                                       {{"hold arrow 1", "release"}, 0},
                                       {{"pick bar 1", "set Option YC-axis", "set Option ZC-axis"}, 2}})
        run([&, lines = lines, count = count] {
            // The case before has moved the system, so it is put back first.
            WCS_set_origin_and_orientation({}, {});
            doing(lines).check();
            // The extra 1 is the mark that the run sets when it begins.
            EXPECT_EQ(std::ssize(steps()), 1 + count) << PrintToString(lines);
        });
}

TEST_F(WcsDynamics, AValueThatIsLeftUnconfirmedJoinsADragAndTheNextIsAStep) {
    // Plays leaving the field without Enter: the value is put in directly and the callback is told
    // that the field was left. The result is the number of steps after the first mark.
    const auto leave_with = [](double value) {
        DLG_cb_data_s* field = MT_gwif_ask_dialog_data(distance_field);
        mtSetItemValue(field, 0, &value);
        QDUI_value_cb_s event{.reason = MT_LEFT};
        MT_run_callbacks(field, 0, &event);
        EXPECT_THAT(wcs.origin, IsAt(value, 0, 0));
        return steps().size() - 1;
    };
    run([&] {
        act({"drag arrow 1 by 15"});
        EXPECT_EQ(leave_with(1), 1u);
        EXPECT_EQ(leave_with(2), 2u);
        EXPECT_EQ(leave_with(3), 3u);
        // Two undos remove the values 3 and 2. The drag with its value of 1 is current again, so a
        // new value joins it and the count stays at 1.
        act({"undo", "undo"});
        EXPECT_EQ(shown(distance_field), 1);
        EXPECT_EQ(leave_with(4), 1u);
    });
}

TEST_F(WcsDynamics, ALongDragGivesUndoNoMoreToKeepThanAShortOne) {
    run([] {
        act({"hold arrow 1", "move to 50,0,0"});
        // Measured after the first move, by when the state before the drag has been stored. A
        // hundred further moves must add nothing to it.
        const auto bytes = UNDO_ask_storage().memory_bytes;
        for (int i = 0; i < 100; ++i) act({"move to " + std::to_string(60 + i) + ",0,0"});
        EXPECT_EQ(UNDO_ask_storage().memory_bytes, bytes);
        act({"release"});
    });
}

TEST_F(WcsDynamics, TheRestOfADragThatWasUndoneDoesNothing) {
    // The undo comes while arrow 1 is held and takes back the drag of arrow 3. The move and the
    // release are accepted but have no effect, so the 10 along Y is what remains.
    run([] { act({"drag arrow 2 by 10", "drag arrow 3 by 5", "hold arrow 1", "undo", "move to 30,0,0", "release"}); });
    EXPECT_THAT(wcs.origin, IsAt(0, 10, 0));
}

// ---- Constructors ----
TEST_F(WcsDynamics, AnAxisTakesTheShortestWayToADirection) {
    const int objects = count_objects();
    // X to Z is a quarter turn about Y, which takes Z to -X. Picks at 49 and 21 are near opposite
    // ends of the post and give Z and -Z. For the opposite direction no way is shortest, and the
    // half turn is about the axis that follows: Y for bar 1, X for bar 3.
    for (const auto& [handle, words, axes] : {std::tuple{"arrow 1", "pick post at 5,10,49", Matrix3{Z, Y, minus_X}},
                                              {"bar 2", "pick post at 5,10,21", {X, minus_Z, Y}},
                                              {"bar 1", "set Option -XC-axis", {minus_X, Y, minus_Z}},
                                              {"bar 3", "set Option -ZC-axis", {X, minus_Y, minus_Z}}}) {
        WCS_set_origin_and_orientation({}, {});
        run([&, handle = handle, words = words, axes = axes] {
            act({std::string("pick ") + handle, words});
            EXPECT_THAT(wcs.axes, HasAxes(axes.x, axes.y, axes.z)) << words;
            // The method falls back to the inferred one after use, so the next pick is not taken
            // for the old method.
            EXPECT_THAT(say("show"), HasSubstr("[Inferred Vector]"));
            act({"undo"});
            EXPECT_THAT(wcs.axes, IsTurnedBy(0));
        });
    }
    // Directions made on the way are objects of the part; none may be left in it.
    EXPECT_EQ(count_objects(), objects);
}

TEST_F(WcsDynamics, HandlesStayInReachWhateverTheMenuSays) {
    // These methods wait for more input. The handles picked instead must act as usual: 10 along Y,
    // 5 along Z and a quarter turn.
    for (const char* method : {"Two Points", "Vector Constructor", "At Angle to XC", "Face/Plane Normal"}) {
        WCS_set_origin_and_orientation({}, {});
        run([&] {
            act({std::string("set Option ") + method, "pick bar 1", "drag arrow 2 by 10", "drag arrow 3 by 5",
                 "pick ball 3", "set Angle 90"});
        });
        EXPECT_THAT(wcs.origin, IsAt(0, 10, 5)) << method;
        EXPECT_THAT(wcs.axes, IsTurnedBy(90));
    }
}

TEST_F(WcsDynamics, AnAxisChosenForNoArrowIsToldAndDoesNotWaitForOne) {
    for (const char* method : {"YC-axis", "Vector Constructor"})
        run([=] {
            // The run has just begun and no axis is picked. One method could be applied at once
            // and the other would open a dialog; both must be dropped.
            act({std::string("set Option ") + method});
            EXPECT_THAT(MT_ask_status_area(), StartsWith("Select an arrow or an axis first"));
            EXPECT_THAT(say("show"), HasSubstr("[Inferred Vector]"));
            // Had YC-axis been remembered, this pick would turn X onto Y.
            act({"pick arrow 1"});
            EXPECT_THAT(wcs.axes, IsTurnedBy(0)) << method;
        });
}

TEST_F(WcsDynamics, AHandleThatIsOnlyHeldStaysWhereItIs) {
    UIPOS_grid().spacing = 5;
    run([] {
        // An increment of 10 or a grid of 5 would take 7.123 to another value if the mere release
        // were treated as a move.
        act({"pick arrow 1", "set Distance 7.123", "set Snap 10", "hold arrow 1", "release"});
        EXPECT_THAT(wcs.origin, IsAt(7.123, 0, 0));
        act({"view top", "hold origin", "release"});
        EXPECT_THAT(wcs.origin, IsAt(7.123, 0, 0));
    });
}

TEST_F(WcsDynamics, APointIsAStepOfItsOwn) {
    // The dialogs are answered in this order: the second one opens on top of the first, which goes
    // on when it closes. The undo shows that the point can be taken back while the run lasts.
    run({{"WCS Dynamics", {"snap constructor"}},
         {"Point", {"set X 10", "press OK"}},
         {"WCS Dynamics", {"undo", [] { EXPECT_THAT(wcs.origin, IsAt(0, 0, 0)); }, "press OK"}}});
}

TEST_F(WcsDynamics, TheRunGoesOnBehindTheVectorConstructor) {
    const int objects = count_objects();
    // The cancelled constructor changes nothing and leaves no step. The angle of 90 and the picked
    // direction leave one each, which makes three with the first mark.
    run({{"WCS Dynamics", {doing({"pick bar 1", "press Vector Constructor"})}},
         {"Vector", {"pick post", "press Cancel"}},
         {"WCS Dynamics", {[] { EXPECT_THAT(wcs.axes, IsTurnedBy(0)); }, "set Option At Angle to XC"}},
         {"Enter base angle for vector", {"set Base Angle 90", "press OK"}},
         {"WCS Dynamics", {[] { EXPECT_THAT(wcs.axes, IsTurnedBy(90)); }, "set Option Vector Constructor"}},
         {"Vector", {"pick post at 5,10,49", "press OK"}},
         {"WCS Dynamics", {shows("[Inferred Vector]"), [] { EXPECT_THAT(steps(), SizeIs(3)); }, "press OK"}}});
    EXPECT_THAT(wcs.axes.x, Is(Z));
    EXPECT_EQ(count_objects(), objects);
}

TEST_F(WcsDynamics, TheVectorConstructorBeginsWithTheAxisInTheSystemItself) {
    // The system is turned by 30 degrees, yet its X reads 1,0,0, as the coefficients are those in
    // the system itself. Accepting them unchanged must not turn it again.
    run({{"WCS Dynamics", {doing({"pick ball 3", "set Angle 30", "pick arrow 1", "press Vector Constructor"})}},
         {"Vector", {"set Type By Coefficients", shows("I: 1\n  J: 0\n  K: 0"), "press OK"}},
         {"WCS Dynamics", {"press OK"}}});
    EXPECT_THAT(wcs.axes, IsTurnedBy(30));
}

TEST_F(WcsDynamics, NoDistanceIsTypedBehindAConstructor) {
    // The distance field is hidden while the constructor is open. After Cancel the arrow is still
    // picked, so a typed 5 moves the origin along X.
    run({{"WCS Dynamics", {doing({"pick arrow 1", "press Vector Constructor"})}},
         {"Vector", {[] { EXPECT_FALSE(is_shown(distance_field)); }, "press Cancel"}},
         {"WCS Dynamics", {doing({"set Distance 5"}), "press OK"}}});
    EXPECT_THAT(wcs.origin, IsAt(5, 0, 0));
}

TEST_F(WcsDynamics, ThePointConstructorPlacesTheOrigin) {
    namespace Emphasis = QDS::Display::Emphasis;
    WCS_set_origin_and_orientation({1, 2, 3}, {Y, Z, X});
    // Switched on beforehand to see that the constructor turns it off while open and then restores
    // it.
    Emphasis::SetObjectsOffWorkPlaneNonSelectable(true);
    const int objects = count_objects();
    // The first round places a point and cancels, which must leave the origin alone; the second
    // accepts the same point.
    run({{"WCS Dynamics", {"snap constructor"}},
         {"Point",
          {[] { EXPECT_FALSE(Emphasis::GetObjectsOffWorkPlaneNonSelectable()); }, "set Type Cursor Location",
           "click 1,-32,4", "press Cancel"}},
         {"WCS Dynamics", {[] { EXPECT_THAT(wcs.origin, IsAt(1, 2, 3)); }, "snap constructor"}},
         {"Point", {"set Type Cursor Location", "click 1,-32,4", "press OK"}},
         {"WCS Dynamics", {[] { EXPECT_THAT(say("handles"), HasSubstr("origin at (1, -32, 4)")); }, "press OK"}}});
    EXPECT_THAT(wcs.axes, HasAxes(Y, Z, X));
    EXPECT_TRUE(Emphasis::GetObjectsOffWorkPlaneNonSelectable());
    EXPECT_EQ(count_objects(), objects);
}

TEST_F(WcsDynamics, ThePointConstructorTakesSnapsAndNumbersInTheSystemItself) {
    const int objects = count_objects();
    // X 10 goes along the part's Y and Y 20 along its Z, so 1,2,3 becomes 1,12,23. The constructor
    // starts at the origin, so OK alone moves nothing.
    for (const auto& [user, origin] : {std::pair{Steps{"press OK"}, Point3{1, 2, 3}},
                                       {{"set X 10", "set Y 2*10", "press OK"}, {1, 12, 23}},
                                       {{"click end of post", "press OK"}, {5, 10, 50}},
                                       {{"click end of post", "press Cancel"}, {1, 2, 3}}}) {
        WCS_set_origin_and_orientation({1, 2, 3}, {Y, Z, X});
        run({{"WCS Dynamics", {"snap constructor"}}, {"Point", user}, {"WCS Dynamics", {"press OK"}}});
        EXPECT_THAT(wcs.origin, IsAt(origin.x, origin.y, origin.z));
        EXPECT_THAT(wcs.axes, HasAxes(Y, Z, X));
        EXPECT_EQ(count_objects(), objects);
    }
}

TEST_F(WcsDynamics, TwoSnappedPointsAlignAnAxisInOneStep) {
    const int objects = count_objects();
    run([&] {
        // From the end to the start of the post the direction is -Z. X turns there about Y, which
        // brings Z to X.
        act({"pick bar 1", "set Option Two Points", "click end of post", "click start of post"});
        // The two points are already gone while the run is still on, not just at its end.
        EXPECT_EQ(count_objects(), objects);
        EXPECT_THAT(wcs.axes, HasAxes(minus_Z, Y, X));
        EXPECT_THAT(wcs.origin, IsAt(0, 0, 0));
        EXPECT_EQ(say("undo"), "Undone: Align XC\n");
        EXPECT_THAT(wcs.axes, IsTurnedBy(0));
        // The point clicked for bar 2 is dropped when bar 3 is picked; otherwise the two clicks
        // together would give a direction.
        act({"pick bar 2", "click end of post", "pick bar 3", "click start of post"});  // the second never comes
        EXPECT_THAT(wcs.axes, IsTurnedBy(0));
    });
    EXPECT_EQ(count_objects(), objects);
}

TEST_F(WcsDynamics, InAComponentDirectionsAndPointsAreTakenAsTheyAreSeen) {
    const tag_t assembly = create_empty_sample("frame", PART_metric);
    tag_t instance = NULL_TAG;
    // The component's X, Y and Z lie along Y, Z and X of the assembly. A point a,b,c is seen at
    // 100+c,a,b, so the post runs from 120,5,10 to 150,5,10 and the pick at 149 gives X.
    ASSERT_EQ(OCC_add_instance(assembly, part, {{100, 0, 0}, {Y, Z, X}}, "", &instance), 0);
    ASSERT_EQ(UPDATE_do_update(), 0);
    CONTEXT_set_root_part(assembly);
    // The results must be the same whether the assembly or the component is the work part.
    for (const tag_t work_part : {assembly, part}) {
        WCS_set_origin_and_orientation({}, {});
        CONTEXT_set_work_part(work_part);
        run({{"WCS Dynamics", {"snap constructor"}},
             {"Point", {"set Type Cursor Location", "click 104,20,0", "press OK"}},
             {"WCS Dynamics",
              {"pick bar 2", "pick SHAPES: post at 149,5,10", [] { EXPECT_THAT(wcs.axes.y, Is(X)); }, "pick bar 1",
               "set Option ZC-axis", [] { EXPECT_THAT(wcs.axes.x, Is(Z)); }, doing({"press Vector Constructor"})}},
             {"Vector", {"pick SHAPES: post at 149,5,10", "press OK"}},
             {"WCS Dynamics", {"press OK"}}});
        EXPECT_THAT(wcs.origin, IsAt(104, 20, 0));
        EXPECT_THAT(wcs.axes.x, Is(X));
    }
}

// ---- Parts ----
TEST_F(WcsDynamics, EachPartHasItsOwnSystemAlsoThroughAnUndo) {
    run([] { act({"drag arrow 1 by 15"}); });
    const tag_t other = create_inch_part();
    CONTEXT_set_root_part(other);
    EXPECT_THAT(wcs.origin, IsAt(0, 0, 0));
    CONTEXT_set_root_part(part);
    EXPECT_THAT(wcs.origin, IsAt(15, 0, 0));

    // One mark covers both parts: undoing to it restores the system of the part on display and
    // that of the other.
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Earlier");
    CONTEXT_set_root_part(other);
    WCS_set_origin_and_orientation({1, 2, 3}, {Y, Z, X});
    CONTEXT_set_root_part(part);
    WCS_set_origin_and_orientation({7, 0, 0}, {});
    UNDO_QD_undo_to_mark(mark);
    EXPECT_THAT(wcs.origin, IsAt(15, 0, 0));
    CONTEXT_set_root_part(other);
    EXPECT_THAT(wcs.origin, IsAt(0, 0, 0));
}

TEST_F(WcsDynamics, ItIsSavedWithThePartWhichOnlyAMoveModifies) {
    const std::string file = std::filesystem::temp_directory_path() / "moved.prt";
    ASSERT_EQ(PART_save_as(part, file), 0);
    // None of this moves the system in the end: the drag is undone, 5 degrees fall short of the
    // first step of 45, and the distance is 0.
    run([] { act({"drag arrow 1 by 15", "undo", "drag ball 3 by 5", "pick arrow 1", "set Distance 0"}); });
    EXPECT_FALSE(PART_ask_modified(part));
    run([] { act({"drag arrow 1 by 15", "pick ball 3", "set Angle 30"}); });
    EXPECT_TRUE(PART_ask_modified(part));

    ASSERT_EQ(PART_save(part), 0);
    PART_close(part);
    // With the part closed the system is back at its default, so the values checked after opening
    // must come from the file.
    EXPECT_THAT(wcs.origin, IsAt(0, 0, 0));
    const tag_t opened = find_sample(file.c_str(), nullptr);
    CONTEXT_set_root_part(opened);
    EXPECT_THAT(wcs.origin, IsAt(15, 0, 0));
    EXPECT_THAT(wcs.axes, IsTurnedBy(30));
    EXPECT_FALSE(PART_ask_modified(opened));
}

// ---- Endings ----
TEST_F(WcsDynamics, WhatWasBeforeComesBack) {
    // This lock is older than the run and has to outlast it, so the run may release no more than
    // its own.
    const UNDO_button_lock lock;
    base_WCS_Display(false);
    const auto is_drawn = [] { return !WCS_draw(DSS_VIEW_ask_work_view()).empty(); };
    // During the run the display counts as on although it was off before, while the usual symbol
    // is not drawn; the handles take its place.
    const auto has_only_handles = [&] { EXPECT_TRUE(WCS_ask_wcs_display() && !is_drawn()); };
    const UI_script user{{"WCS Dynamics", {has_only_handles, "click 1,2,0", "press OK"}}};
    act({"menu WCS Dynamics"});
    // Starts as true, so the check below fails if the state is not written.
    bool on = true;
    EXPECT_EQ(MB_main_ask_toggle_state(UI_WCSDYN_button, &on), 0);
    EXPECT_FALSE(on || smUIinState(MB_ask_main_menubar(), UI_WCSDYN_state) || WCS_ask_wcs_display());
    base_WCS_Display(true);
    EXPECT_TRUE(is_drawn());
    EXPECT_TRUE(is_undo_button_locked());
    // Started from the menu and ended with OK, the run leaves one step under the name of the
    // command.
    EXPECT_THAT(steps(), ElementsAre("WCS Dynamics"));
}

TEST_F(WcsDynamics, ClosingThePartEndsTheRunInTheMiddleOfADrag) {
    run([this] {
        act({"hold arrow 1", "move to 60,0,0"});
        PART_close(part);
        // Checked inside the step that closes the part: the dialog must be gone at once, not just
        // when the script ends.
        expect_nothing_left();
        EXPECT_FALSE(is_undo_button_locked());
        EXPECT_THAT(say("release"), StartsWith("Refused"));
        EXPECT_THAT(wcs.origin, IsAt(0, 0, 0));
    });
}

TEST_F(WcsDynamics, AnotherPartBehindAConstructorEndsTheRunAfterIt) {
    // The part changes while the angle dialog is open. The run ends when that dialog has closed,
    // which the last step finds.
    run({{"WCS Dynamics", {"pick bar 1", "set Option At Angle to XC"}},
         {"Enter base angle for vector", {[] { CONTEXT_set_root_part(create_inch_part()); }, "press Cancel"}},
         {"WCS Dynamics", {expect_nothing_left, "press OK"}}});
}

TEST_F(WcsDynamics, AnErrorInAConstructorIsShownAndEndsIt) {
    constexpr int code_without_text = 987654321;
    UNDO_QD_set_mark(UNDO_visible, "Earlier");
    // The code has no text of its own, so a general message appears. By then the dialog and its
    // handles are already gone.
    run({{"WCS Dynamics", {"drag arrow 1 by 15", doing({"press Vector Constructor"})}},
         {"Vector", {[] { ERROR_raise(code_without_text); }}},
         {"WCS Dynamics", {shows("Unknown error code"), expect_nothing_left, "press OK"}}});
    // The move made before the error stays, though the steps of the run do not.
    EXPECT_THAT(wcs.origin, IsAt(15, 0, 0));
    EXPECT_THAT(steps(), ElementsAre("Earlier"));
}

TEST_F(WcsDynamics, AnErrorInThePointConstructorGivesTheDisplaySettingBack) {
    namespace Emphasis = QDS::Display::Emphasis;
    Emphasis::SetObjectsOffWorkPlaneNonSelectable(true);
    const int objects = count_objects();
    // The click has already given a point when the error comes, and that point must neither move
    // the origin nor stay in the part.
    run({{"WCS Dynamics", {"snap constructor"}},
         {"Point", {"click end of post", [] { ERROR_raise(QDS::OM::damaged_archive); }}},
         {"Point Constructor", {"press OK"}},
         {"WCS Dynamics", {"press OK"}}});
    EXPECT_THAT(wcs.origin, IsAt(0, 0, 0));
    EXPECT_TRUE(Emphasis::GetObjectsOffWorkPlaneNonSelectable());
    EXPECT_EQ(count_objects(), objects);
}

}  // namespace
