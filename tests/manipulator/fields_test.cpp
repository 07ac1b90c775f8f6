#include "application/start.h"
#include "tests/manipulator/manipulator.h"
#include "undoledger/undo.h"
#include "viewkit/wcs_events.h"
#include "widgetry/gestures/git_snap.h"

using namespace testing;

TEST_F(Manipulator, ShowsTheFieldsOfTheCurrentHandle) {
    options.origin = {1, 2, 3};
    create();
    UI_do("pick origin");
    EXPECT_EQ(fields(), "X=1 Y=2 Z=3 ");
    options.SetHasOriginGwif(false);
    EXPECT_EQ(fields(), "");
    UI_do("pick arrow 1");
    EXPECT_THAT(fields(), AllOf(HasSubstr("Distance=0 Snap=0"), HasSubstr("Vector Constructor")));
    UI_do("pick bar 1");
    EXPECT_EQ(fields(), "Vector Constructor ");
    UI_do("pick ball 1");
    EXPECT_EQ(fields(), "Angle=0 Snap=5 ");
    UI_do("set Snap -2");
    EXPECT_EQ(fields(), "Angle=0 Snap=2 ");
    UI_do("set Snap 0.00000001");
    EXPECT_EQ(options.angle_snap_increment, 0);
}

TEST_F(Manipulator, TakesTypedValuesAsFurtherStepsOrAsTheWhole) {
    create();
    run({"pick arrow 2", "set Distance 10", "set Distance 10"});
    EXPECT_THAT(options.origin, IsAt(0, 20, 0));
    options.incremental_distance = false;
    options.negate_distance = true;
    run({"set Distance 10", "set Distance 13"});
    EXPECT_THAT(options.origin, IsAt(0, 17, 0));

    run({"pick ball 1", "set Angle 45", "set Angle 45"});
    EXPECT_THAT(options.matrix.y, PointsTo(0, 0, 1));
    options.incremental_angle = false;
    options.angle_limit_cb = [](double* angle, MANIP_options_s*) { *angle = std::min(*angle, 135.0); };
    UI_do("set Angle 200");
    EXPECT_THAT(options.matrix.y, PointsTo(0, -1, 0));
    EXPECT_EQ(fields(), "Angle=135 Snap=5 ");
}

TEST_F(Manipulator, TheOriginIsTypedInAbsoluteOrWorkCoordinates) {
    create();
    run({"pick origin", "set Y 4"});
    options.SetOriginCoordinatesType(MANIP_options_s::WorkCoordinates);
    wcs = {{1, 0, 0}, from_the_front};
    CALLBACK_call_list(WCS_changed_reason(), nullptr);
    EXPECT_EQ(fields(), "XC=-1 YC=0 ZC=-4 ");
    UI_do("set YC 9");
    EXPECT_THAT(options.origin, IsAt(0, 4, 9));

    options.planar = true;
    MANIP_update_anim_object(&options);
    EXPECT_EQ(fields(), "XC=-1 YC=9 ");
    options.SetOriginCoordinatesType(MANIP_options_s::AbsoluteCoordinates);
    UI_do("set Z 30");
    EXPECT_EQ(fields(), "X=0 Y=4 Z=9 ");
}

TEST_F(Manipulator, FieldsStandBeyondTheirHandlesButInTheView) {
    create();
    const MANIP_data_s& data = *options.manip_data;
    UI_do("pick arrow 2");
    EXPECT_THAT(*data.gwif_anchor, IsAt(0, 1.5 * inch(), 0));
    EXPECT_THAT(data.gwif_offset, ElementsAre(-60, -16));
    UI_do("set Distance 50");  // the view ends at 3.125 inches
    EXPECT_THAT(*data.gwif_anchor, IsAt(0, 50 + objects().csys_geom_data.axis_length * inch(), 0));
    EXPECT_THAT(data.gwif_offset, ElementsAre(-60, -45));
    UI_do("pick origin");
    EXPECT_THAT(*data.gwif_anchor, IsAt(0.13 * inch(), 50 - 0.13 * inch(), 0));

    options.origin = {};
    options.matrix = {{0.8, -0.6, 0}, {0.6, 0.8, 0}, {0, 0, 1}};  // the way down is shorter than that to the right
    MANIP_update_anim_object(&options);
    const double tip = objects().csys_geom_data.axis_length;
    EXPECT_THAT(*data.gwif_anchor, IsAt(0.13 * inch(), -(0.6 * tip + 0.13) * inch(), 0));
}

TEST_F(Manipulator, TheFieldOfTheOriginHangsBelowTheTriadInPictures) {
    create();
    UI_do("pick origin");
    const std::vector<DSS_primitive_s> texts = DSS_ask_overlay(view());
    ASSERT_EQ(texts.size(), 1u);
    double width, height;
    DSS_PRIM_ask_text_size(texts[0].label, texts[0].height, &width, &height);
    EXPECT_NEAR(texts[0].offset[1], -height, 1e-9);
}

TEST_F(Manipulator, FieldsTakeNoIdentifierThatIsInUse) {
    DLG_cb_data_s* other = MT_gwif_create({}, {114001}, {}, false);
    options.manip_data->handles_only = true;
    create();
    const MANIP_data_s& data = *options.manip_data;
    EXPECT_THAT((std::array{data.distance_gwif, data.angle_gwif, data.vector_gwif, data.origin_gwif}),
                ElementsAre(114000, 114002, 0, 114003));
    MT_gwif_delete(other);
}

TEST_F(Manipulator, TheConstructorsPlaceAndAlignIt) {
    const Session session;
    const std::size_t entities = count_members();
    options.origin = {1, 2, 3};
    create();
    UI_script user{{"Point", {"press Cancel"}},
                   {"Point", {"set Type Existing Point", "pick Point(8) point", "press OK"}},
                   {"Vector", {"press Cancel"}},
                   {"Vector", {"set Type -ZC-axis", "press OK"}}};
    UI_do("pick origin");
    for (int run = 0; run < 2; ++run) EXPECT_TRUE(GIT_press_snap_button(options.selection));
    EXPECT_THAT(options.origin, IsAt(60, 20, 12));
    run({"pick arrow 1", "press Vector Constructor", "press Vector Constructor"});
    EXPECT_THAT(options.matrix.x, PointsTo(0, 0, -1));
    EXPECT_THAT(told(), ElementsAre(MANIP_HANDLE_ACTIVATED, MANIP_MOVED, MANIP_HANDLE_ACTIVATED, MANIP_MOVED));
    EXPECT_EQ(count_members(), entities);
}

TEST_F(Manipulator, ThePointConstructorTakesCoordinatesAndSnapsAndLeavesNothing) {
    const Session session;
    const std::size_t entities = count_members();
    const int mark = UNDO_QD_ask_latest_mark();
    const auto has_no_fields = [&] { EXPECT_EQ(MT_dialogs_in_reach().size(), 1u); };
    const char* const snap = "click centre of Extrude(3) top / Hole(4) wall";
    wcs.origin = {100, 0, 0};
    options.origin = {1, 2, 3};
    create();
    UI_do("pick origin");
    UI_script user{{"Point", {has_no_fields, "set Y 2*4", "press OK"}},
                   {"Point", {snap, "press Cancel"}},
                   {"Point", {snap, "set Reference WCS", "press OK"}},
                   {"Point", {"set X 5", "press OK"}}};  // the reference is remembered
    for (const char* shown : {"X=1 Y=8 Z=3 ", "X=1 Y=8 Z=3 ", "X=20 Y=20 Z=12 ", "X=105 Y=20 Z=12 "}) {
        MANIP_show_point_dialog(&options);
        EXPECT_EQ(fields(), shown);
    }
    EXPECT_THAT(options.origin, IsAt(105, 20, 12));
    EXPECT_EQ(count_members(), entities);
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), mark);
}

TEST_F(Manipulator, AnErrorInAConstructorLeavesItUsable) {
    const Session session;
    const std::size_t entities = count_members();
    const int mark = UNDO_QD_ask_latest_mark();
    create();
    UI_do("pick bar 1");
    UI_script user{{"Vector", {[] { ERROR_raise(1); }}},
                   {"Point", {"set X 5", [] { ERROR_raise(1); }}},
                   {"Point Constructor", {"press OK"}}};
    error_of([&] { MANIP_show_vector_dialog(&options); });
    EXPECT_FALSE(options.in_vector_dialog);
    EXPECT_TRUE(MT_gwif_ask_dialog_data(options.manip_data->vector_gwif)->item(0).sensitive);

    UI_do("pick origin");
    error_of([&] { MANIP_show_point_dialog(&options); });
    EXPECT_FALSE(options.in_point_dialog);
    EXPECT_EQ(fields(), "X=0 Y=0 Z=0 ");
    EXPECT_EQ(count_members(), entities);
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), mark);
}

TEST_F(Manipulator, AClientMayOpenTheConstructorsItself) {
    options.launch_point_dialog = options.launch_vector_dialog = false;
    create();
    const auto start = [&](DLG_cb_data_s* dialog, auto*) { options.dialog_data = dialog; };
    UI_script user{{"Host", {"pick origin", [&] { GIT_press_snap_button(options.selection); }}},
                   {"Host", {"pick bar 1"}},
                   {"At the axis", {"press Vector Constructor"}}};
    EXPECT_EQ(mtDialogExtended("", "Host", {{MT_START_CB, start}}), 888);
    EXPECT_EQ(mtDialogExtended("", "Host", {{MT_START_CB, start}}), 999);
}
