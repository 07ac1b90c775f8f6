/*
 * Looks at how handles, triads and hints are drawn, picked and decorated, mostly by reading back
 * the primitives of an object. The fixture creates a root object, and the tests hang their own
 * objects below it. After a change to the data, the display is brought up to date and its labels,
 * colours or pipe ends are compared. Two tests read pixels of a raster image instead, where size
 * and visibility count. Settings for decorations and hints are shared between the objects, so the
 * tests set them before they draw.
 */
#include "corebase/env.h"
#include "modelstore/color.h"
#include "qdutilsint/handles/DisplayUI_ManipulatorDecorator.h"
#include "qdutilsint/handles/DisplayUI_ManipulatorHandleHint.h"
#include "tests/handles/handles.h"
#include "undoledger/undo.h"
#include "viewkit/cgp.h"
#include "viewkit/dss_dvc.h"

using namespace testing;
using namespace QDS::DisplayUI;
using Hints = HandleHintUtililty;

namespace {
class HandleLooks : public Handles {
protected:
    tag_t make(const DISP_OBJ_object_s& as) const { return DISP_OBJ_create_object(1, root, as); }
    tag_t make_handle(int shape, const DISP_OBJ_offset_point_s& place) const {
        return make({.type = DISP_OBJ_HANDLE_TYPE, .subtype = shape, .place = &place});
    }
    // With decorations off, the decorator leaves objects as they are and picks the plain shapes
    // for origins.
    static void switch_decorations_off() { CSYS_set_default_decorations(false, CSYS_manipulator_style, {}, 0, 0); }

    static std::string labels_of(tag_t object) {
        // Needed because the tests change the triad after the object was made; the geometry has to
        // be built again from it.
        DISP_OBJ_update_object_geometry(object);
        std::string labels;
        for (const DSS_primitive_s& one : drawn(object))
            if (!one.label.empty())
                labels += one.label + (one.style.colour == DISP_OBJ_ask_colour(object) ? " " : "* ");  // * in colour
        return labels;
    }
    // Where each pipe begins and ends along X, in thousandths of an inch.
    std::vector<long> ends_along_x(tag_t object) const {
        std::vector<long> ends;
        for (const DSS_primitive_s& one : drawn(object))
            for (const Point3& end : {one.points.front(), one.points.back()})
                ends.push_back(std::lround(1000 * end.x / inch()));
        return ends;
    }

    const tag_t root = DISP_OBJ_create_object(1, part, {});
    const ManipulatorDecorator decorator;
    const DISP_OBJ_offset_point_s along_x{{}, {1, 0, 0}, 1};
    Point3 origin;
    QDS::Math::Matrix3 axes;
    // Holds pointers to origin and axes, so a test can change those two and the object follows.
    // Both are declared above it and are there when it is set up.
    CSYS_disp_obj_data_s triad{.origin = &origin, .matrix = &axes, .axis_length = 1};
};
}  // namespace

TEST_F(HandleLooks, HandlesHaveOneSizeAndPlaceInPicturesAtEveryZoom) {
    // The body is hidden so that its own pixels do not count.
    TAG_ask<QDS::RM_entity>(ES_solid_ask_body(top))->SetBlanked(true);
    const DISP_OBJ_offset_point_s up{{}, {0, 1, 0}, 1};
    make({.colour = 186, .type = DISP_OBJ_HANDLE_TYPE, .subtype = DISP_OBJ_arrow, .place = &along_x});
    make({.colour = 186, .type = DISP_OBJ_HANDLE_TYPE, .subtype = DISP_OBJ_ball, .place = &up});
    // The same pixels are tested at scales from 0.01 to 500, so a handle that grew with the model
    // would fail.
    for (const double scale : {0.01, 1.0, 500.0}) {
        look({}, scale);
        QDS::Pixelio::Image image;
        ASSERT_EQ(CGP_create_raster_image(DSS_DVC_main_window, {}, &image), 0);
        // Offsets count from the middle of the picture. Rows run downwards, hence the minus, and a
        // dark second channel means the handle's colour.
        const auto is_painted = [&](int right, int above) { return image.at(400 + right, 300 - above)[1] < 40; };
        // Both handles stand an inch out, at 96 pixels. The arrow reaches from there past 110 and
        // gets narrower, while the ball is wider than 4 pixels but not 9.
        EXPECT_TRUE(is_painted(98, 4) && is_painted(110, 0) && is_painted(4, 96)) << scale;
        EXPECT_FALSE(is_painted(93, 4) || is_painted(110, 5) || is_painted(9, 96)) << scale;
    }
}

TEST_F(HandleLooks, AHandleInsideABodyIsSeen) {
    // Z 5 lies below the top of the plate at 12, so the ball would be hidden if the body covered
    // it.
    const DISP_OBJ_offset_point_s inside{{40, 20, 5}};
    make({.colour = 186, .type = DISP_OBJ_HANDLE_TYPE, .subtype = DISP_OBJ_ball, .place = &inside});
    look({}, 1);
    QDS::Pixelio::Image image;
    ASSERT_EQ(CGP_create_raster_image(DSS_DVC_main_window, {}, &image), 0);
    // 40 mm make 40 / 25.4 * 96 = 151 pixels to the right, and 20 mm make 76 upwards. The second
    // place, 20 pixels further, shows that the ball is no wider.
    EXPECT_LT(image.at(400 + 151, 300 - 76)[1], 40);  // 96 pixels to the inch
    EXPECT_GT(image.at(400 + 171, 300 - 76)[1], 40);
}

TEST_F(HandleLooks, WithoutDecorationsAllStaysPlainAndNothingIsChecked) {
    EXPECT_EQ(decorator.GetOriginHandleShape(false), DISP_OBJ_origin);
    EXPECT_THAT(error_of([&] { decorator.DecorateHandle(root); }),
                AllOf(StartsWith("925053"), HasSubstr("not a handle")));
    EXPECT_THAT(error_of([&] { decorator.DecorateDynamicCsysAxisBar(root); }), HasSubstr("not a manipulator axis"));
    EXPECT_THAT(
        error_of([&] { decorator.DecorateCSYSDisplayObject(root, triad.decorations, triad.decorations_style); }),
        HasSubstr("not a CSYS"));

    // From here on the root passes without an error, though it is no CSYS: nothing is checked when
    // there is nothing to decorate. The datum style is turned into the object's own style, and the
    // axis length comes back unchanged.
    switch_decorations_off();
    triad.decorations_style = CSYS_datum_style;
    decorator.DecorateCSYSDisplayObject(root, triad.decorations, triad.decorations_style);
    EXPECT_EQ(triad.decorations_style, CSYS_own_style);
    EXPECT_EQ(decorator.GetOriginHandleShape(true), DISP_OBJ_cube);
    EXPECT_EQ(decorator.GetOriginHandleShape(false), DISP_OBJ_dot);
    EXPECT_EQ(decorator.OverrideAxisLength(7), 7);
}

TEST_F(HandleLooks, ADecoratedBarIsAPipeUnlessSomeoneElseDrawsIt) {
    CSYS_set_default_decorations(true, CSYS_manipulator_style, {.shaft_diameters{0.2, 0.1}}, 1, 1);
    // Axes without a bar are passed as NULL_TAG and left out.
    const tag_t bars[3] = {NULL_TAG, make({.type = DISP_OBJ_BAR_TYPE, .place = &along_x}), NULL_TAG};
    decorator.DecorateManipulatorAnimationObjects(NULL_TAG, nullptr, nullptr, bars);
    // Decorated for the second time, the bar must still draw a single pipe. Its radii are half the
    // diameters given above.
    decorator.DecorateAxisAnimationObject(bars[1]);
    EXPECT_THAT(ends_along_x(bars[1]), ElementsAre(0, 1000));
    EXPECT_THAT(drawn(bars[1]).at(0).radii, ElementsAre(0.1, 0.05));
    EXPECT_EQ(drawn(bars[1]).at(0).style.colour, COLOR_ask_closest_color_in_displayed_part(214));

    // An object with a draw method of its own cannot take the pipe, so decorating it raises an
    // error.
    const tag_t foreign = make(
        {.methods{.draw = [](tag_t, void*, const DISP_OBJ_context_s&) { return true; }}, .type = DISP_OBJ_LINE_TYPE});
    EXPECT_THAT(error_of([&] { decorator.DecorateAxisAnimationObject(foreign); }), HasSubstr("Unable to decorate"));
}

TEST_F(HandleLooks, ATriadHasColouredAxesWhereItHasLabelsOfItsOwn) {
    const tag_t plain = make({.data = &triad, .type = DISP_OBJ_CSYS_TYPE}),
                labelled = make({.data = &triad, .type = DISP_OBJ_LABELLED_CSYS_TYPE});
    EXPECT_EQ(OM_ask_user_name(plain), "Coordinate System");
    // The plain triad takes no notice of this label. The labelled one shows it in a colour of its
    // own and leaves out the axes that have none.
    triad.axis_labels[1] = "Up";
    EXPECT_EQ(labels_of(plain), "X Y Z ");
    EXPECT_EQ(labels_of(labelled), "Up* ");
    // A label for the whole triad is added to the axis letters, takes the place of "Up" and
    // colours both kinds.
    triad.label = "C";
    // An axis of length zero is left out, together with its label.
    axes.z = {};
    EXPECT_EQ(labels_of(plain), "XC* YC* ");
    EXPECT_EQ(labels_of(labelled), "XC* YC* ");
    // Highlighting gives the labels the colour of the object, so the stars disappear.
    DSS_HILT_highlight_object(plain);
    EXPECT_EQ(labels_of(plain), "XC YC ");
}

TEST_F(HandleLooks, ATriadIsBoundedAndHitByItsShaftsAndHeads) {
    axes.y = axes.z = {};
    // Gap and head ask for 1 + 3 = 4 inches on an axis of 1. Both shrink to a quarter, so the head
    // runs from 0.25 to 1 and leaves no room for a shaft.
    triad.decorations = {.head_length = 3, .gap = 1, .labelled = 0};
    const tag_t csys = make({.data = &triad, .type = DISP_OBJ_CSYS_TYPE});
    EXPECT_THAT(ends_along_x(csys), ElementsAre(250, 1000)) << "gap and head share what there is";
    DISP_OBJ_box_s box;
    ASSERT_TRUE(DISP_OBJ_ask_extents(csys, &box));
    EXPECT_THAT(box.low, IsAt(0, 0, 0));
    EXPECT_THAT(box.high, IsAt(inch(), 0, 0));

    axes.y = {0, 1, 0};
    const DISP_OBJ_object_methods_s methods = DISP_OBJ_ask_object_methods(csys);
    DISP_OBJ_fit_s fit{view()};
    methods.add_screen_points_to_fit(csys, &triad, &fit);
    EXPECT_THAT(fit.points, AllOf(Contains(IsAt(inch(), 0, 0)), Contains(IsAt(0, inch(), 0))));
    // Two millimetres beside the axis is a hit and three is not. The point reported lies on the
    // axis itself, not under the pointer.
    DISP_OBJ_pick_s near{view(), {20, 2, 0}, 5}, far{view(), {20, 3, 0}, 5};
    EXPECT_FALSE(methods.ask_distance_squared(csys, &triad, &far));
    ASSERT_TRUE(methods.ask_distance_squared(csys, &triad, &near));
    EXPECT_THAT(near.nearest->model_point, IsAt(20, 0, 0));
    // The narrow box holds the X axis but cuts through the Y axis, so the triad touches it without
    // being inside. The wide one holds both, as they end at 25.4.
    const DISP_OBJ_box_s around_x{{-1, -1, 0}, {30, 1, 0}}, around_all{{-1, -1, 0}, {30, 30, 0}};
    EXPECT_TRUE(methods.test_selection_region(csys, &triad, {view(), around_all, DISP_OBJ_inside}));
    EXPECT_FALSE(methods.test_selection_region(csys, &triad, {view(), around_x, DISP_OBJ_inside}));
    EXPECT_TRUE(methods.test_selection_region(csys, &triad, {view(), around_x, DISP_OBJ_touching}));
}

TEST_F(HandleLooks, AHintShowsTheGlyphOfItsHandleUntilItIsHidden) {
    // Without this variable the settings may not be changed, and ResetHintSettings at the end
    // would raise an error.
    ENV_set_variable("QDII_DISPLAY_DEBUG", "1");
    Hints::HandleHintSettings_s settings;
    settings.scale = 1;
    Hints::SetHintSettings(settings);
    const tag_t hint = ManipulatorHandleHint::CreateHintDisplayObject(root), ball = make_handle(DISP_OBJ_ball, along_x);
    const auto show = [&](MANIP_handle_type_t type) {
        return ManipulatorHandleHint::ShowHint(-1, hint, NULL_TAG, {}, type, axes, ball);
    };
    EXPECT_THAT(drawn(hint), IsEmpty());

    ASSERT_TRUE(show(MANIP_HANDLE_TRANSLATE_X));  // the ball ends at 1070
    // Two arrows of two pipes point away from each other, with their middle at 1570. The nearer
    // one ends at 1170, which leaves 100 to the ball.
    EXPECT_THAT(ends_along_x(hint), ElementsAre(1370, 1170, 1520, 1370, 1620, 1770, 1770, 1970));
    EXPECT_EQ(drawn(hint).at(0).style.colour, Hints::GetHintColor());
    // The axis now leads away from the viewer, but the hint keeps its full length on the screen
    // instead of shrinking to 0.6.
    axes.x = {0.6, 0, -0.8};
    show(MANIP_HANDLE_TRANSLATE_X);
    EXPECT_THAT(ends_along_x(hint), ElementsAre(1770, 1970, 1620, 1770, 1520, 1370, 1370, 1170)) << "the far end first";
    show(MANIP_HANDLE_ORIGIN);
    // Four arrows of two pipes make 16 numbers; the two arrows across X give zeros.
    EXPECT_THAT(ends_along_x(hint), ElementsAre(-295, -475, -160, -295, 0, 0, 0, 0, 160, 295, 295, 475, 0, 0, 0, 0));
    show(MANIP_HANDLE_ROTATE_Z);
    // Lengths of 0.1, 0.15 and 0.2 inch are turned into angles at a radius of one inch: 5.7 + 8.5
    // + 11.3, about 25.6 degrees. The arcs end at this angle on either side of the ball.
    const double tip = std::atan(0.1) + std::atan(0.15) + std::atan(0.2);
    EXPECT_THAT(drawn(hint).at(0).points.back(), IsAt(inch() * std::cos(tip), -inch() * std::sin(tip), 0));
    EXPECT_THAT(drawn(hint).at(3).points.back(), IsAt(inch() * std::cos(tip), inch() * std::sin(tip), 0));
    show(MANIP_HANDLE_ROTATE_Y);
    EXPECT_NEAR(drawn(hint).at(0).points.back().y, -0.2 * inch(), 1e-9) << "seen from the side, the arcs step aside";
    // This type has no glyph, and the one shown before must go.
    show(MANIP_HANDLE_AXIS_X);
    EXPECT_THAT(drawn(hint), IsEmpty());

    show(MANIP_HANDLE_ORIGIN);
    ManipulatorHandleHint::HideHint(hint);
    // With hints switched off ShowHint returns false and draws nothing.
    DISPLAY_handle_settings().hints = false;
    EXPECT_FALSE(show(MANIP_HANDLE_ORIGIN));
    EXPECT_THAT(drawn(hint), IsEmpty());
    DISP_OBJ_delete_objects(1, &root);
    ManipulatorHandleHint::DestroyHintDisplayObject(hint);  // with no complaint that it has gone before
    Hints::ResetHintSettings();
}

TEST_F(HandleLooks, APathHasArrowsToBothSidesAndAVectorAHook) {
    const tag_t path = make({.methods{.draw = [](tag_t, void*, const DISP_OBJ_context_s& context) {
                                 return Hints::DrawPointOnPathHint(context, nullptr, {}, {1, 0, 0}, 0.0251);
                             }}});
    // Each side has a pipe from 100 to 213 and one from 213 to 363, mirrored about the point.
    EXPECT_THAT(ends_along_x(path), ElementsAre(-213, -363, -100, -213, 100, 213, 213, 363));
    const tag_t vector = make({.methods{.draw = [](tag_t, void*, const DISP_OBJ_context_s& context) {
                                   return Hints::DrawVectorHint(context, nullptr, {}, {1, 0, 0}, 0.0351);
                               }}});
    // The last two pipes start at 328, the far end, and turn off there; they form the hook.
    EXPECT_THAT(ends_along_x(vector), ElementsAre(230, 100, 328, 230, 328, 328, 328, 289));
}

TEST_F(HandleLooks, TheScaleOfHintsIsClampedAndUndone) {
    ENV_set_variable("QDII_DISPLAY_DEBUG", "1");
    Hints::HandleHintSettings_s settings;
    {
        // Leaving this block undoes the change, so the scale is back at 0.75 below.
        const UNDO_change taken_back("Hints");
        // Values outside 0.25 to 2 are moved to the nearer limit: 0.2 becomes 0.25 and 3.0 becomes
        // 2.0, while 1.5 is kept.
        for (const auto [given, kept] : {std::array{0.2, 0.25}, {1.5, 1.5}, {3.0, 2.0}}) {
            settings.scale = given;
            Hints::SetHintSettings(settings);
            Hints::GetHintSettings(settings);
            EXPECT_EQ(settings.scale, kept);
        }
    }
    Hints::GetHintSettings(settings);
    EXPECT_EQ(settings.scale, 0.75);
}

TEST_F(HandleLooks, OnlyDevelopersSetTheScaleOfHints) {
    // The variable is not set in this test, so even going back to the defaults is refused.
    EXPECT_THAT(error_of(Hints::ResetHintSettings), StartsWith("925054"));
}

TEST_F(HandleLooks, AHandleCanBeDoubleClickedAndItsOwnerHearsWhenThePointerLeavesIt) {
    make_handle(DISP_OBJ_arrow, along_x);
    QDUI_selection_s* selection = SEL_push_current_selection();
    int left = 0;
    // The owner has to ask for double clicks and for news of the pointer leaving, besides single
    // selection.
    selection->mask = GIT_GCB_SINGLE_SELECTION | GIT_GCB_DBCLICK | GIT_GCB_PRESEL_NOTIFY;
    selection->objects = SEL_SELECT_DISPLAY_OBJECTS_ONLY;
    // Called when the handle loses its highlight: not while the pointer rests on it, but once in
    // the course of the double click.
    selection->unprehighlight_cb = [&] { ++left; };
    say("hover arrow 1");
    EXPECT_EQ(left, 0);
    say("double-click arrow 1");
    EXPECT_EQ(left, 1);
    EXPECT_EQ(selection->gesture.code, SEL_DOUBLE_CLICK);
    SEL_pop_current_selection(selection);
}
