// The list of labels, where they stand, and their shapes.
#include <cmath>

#include "corebase/env.h"
#include "tests/measure/labels.h"
#include "viewkit/cgp.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/dss_xcb.h"

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(Labels, SamePointsGiveTheSameLabelAndIdsAreNeverUsedAgain) {
    const int id = add({}, {10, 0, 0});
    // The points and the style decide, not the text: the label found keeps "1 mm", while the
    // radius style below gets a label of its own.
    EXPECT_EQ(add({}, {10, 0, 0}, "other"), id);
    EXPECT_THAT(texts(), ElementsAre("1 mm"));
    const int radius = add({}, {10, 0, 0}, "R", nullptr, DLOG_radius_style);
    EXPECT_NE(radius, id);

    // A refresh of the views normally clears the labels. While this is set they outlast it.
    DLOG_suppress_feedback_clear(true);
    JAUTL_VIEW_COLLECTION_refresh();
    EXPECT_EQ(texts().size(), 2u);
    DLOG_suppress_feedback_clear(false);
    DLOG_activate_feedback();
    JAUTL_VIEW_COLLECTION_refresh();
    EXPECT_THAT(texts(), IsEmpty());
    EXPECT_THAT(drawn(DSS_primitive_s::arrow), IsEmpty());
    // The list is empty and the points are the old ones, yet the id goes on counting, so an id
    // held from before can't reach a newer label.
    EXPECT_GT(add({}, {10, 0, 0}), radius);
    EXPECT_FALSE(DLOG_remove_feedback(id));
}

TEST_F(Labels, ADeferredOneIsShownWithTheNext) {
    const Point3 from, to{10, 0, 0};
    // The coordinates are passed by the address of the first, so x, y and z must lie one after the
    // other in Point3.
    const int id = DLOG_measure_add_feedback(DLOG_plain_style, &from.x, &to.x, "later", nullptr, true);
    DLOG_allow_remove_button(id);
    EXPECT_THAT(texts(), IsEmpty());
    add({}, {20, 0, 0}, "now");
    EXPECT_THAT(texts(), testing::UnorderedElementsAre("later", "now"));
    // The deferred label was added first, so it is number 1, and it can be closed because its
    // remove button was allowed above.
    UI_do("label 1 close");
    EXPECT_THAT(texts(), ElementsAre("now"));
}

TEST_F(Labels, AnArrowheadSuitsItsLine) {
    const struct {
        int style;
        double length, head;
    } cases[] = {{DLOG_plain_style, 8, 1},  {DLOG_plain_style, 800, 15},  {DLOG_plain_style, 2000, 20},
                 {DLOG_radius_style, 8, 2}, {DLOG_radius_style, 800, 40}, {DLOG_radius_style, 2000, 80}};
    for (const auto& [style, length, head] : cases) {
        const int id = add({}, {length, 0, 0}, "1 mm", nullptr, style);
        const DSS_primitive_s arrow = drawn(DSS_primitive_s::arrow).at(0);
        // head is a share of the arrow's length, so the product is the size of the head. It grows
        // more slowly than the line: from 8 to 800 a plain head goes from 1 to 15 only.
        EXPECT_NEAR(arrow.head * VEC3_mag(arrow.points[1] - arrow.points[0]), head, 1e-9) << style << ", " << length;
        // Removed so that the first arrow found in the next pass is its own.
        DLOG_remove_feedback(id);
    }
}

TEST_F(Labels, ThoseBeyondTheWidgetsAreShownToo) {
    std::vector<int> ids;
    for (int number = 1; number <= 21; ++number) ids.push_back(add({}, {double(number), 0, 0}));
    ASSERT_EQ(texts().size(), 20u);
    // Taking the last id off the list spares the 21st label, which has no widget.
    ids.pop_back();
    for (const int id : ids) DLOG_remove_feedback(id);
    EXPECT_THAT(texts(), IsEmpty());
    // The widgets are empty, but the 21st label is still drawn as graphics and counts as feedback
    // until the refresh clears it.
    EXPECT_TRUE(DLOG__shows_feedback());
    JAUTL_VIEW_COLLECTION_refresh();
    EXPECT_FALSE(DLOG__shows_feedback());
}

TEST_F(Labels, DefaultsHoldForLaterLabelsOnly) {
    const int first = add({}, {10, 0, 0});
    // DLOG_no_label sets the defaults, whereas an id that doesn't exist is refused.
    EXPECT_TRUE(DLOG_set_feedback_attributes(DLOG_no_label, 0.114, 1, 5, 216, 181));
    EXPECT_FALSE(DLOG_set_feedback_attributes(first + 1, 0.1, 0, 1, 1, 1));
    EXPECT_EQ(look(), "black on white");
    // With the old label still there, the same points would give it back with its old look.
    DLOG_remove_feedback(first);
    const int later = add({}, {10, 0, 0});
    EXPECT_EQ(look(), "huge, bold, white on red");
    for (const auto& [size, word] : {std::pair{0.068, "tiny"}, {0.069, "small"}, {0.0839, "small"}, {0.099, "large"}}) {
        DLOG_set_feedback_attributes(later, size, 0, 1, 1, 216);
        EXPECT_THAT(look(), testing::StartsWith(word)) << size;
    }
}

TEST_F(Labels, TheValueIsReadPastAnyPrefix) {
    FEATURE_RECORD* feature = show_height();
    const auto* expression = SCALAR_ask(feature->tag())->GetExpressions()[0];
    const std::pair<const char*, double> cases[] = {{"~12.5 mm", 12.5}, {"R 4 mm", 4},        {"7.25 mm", 7.25},
                                                    {"D 25 mm", 25},    {"R ~12.3 mm", 12.3}, {"none", 0}};
    for (const auto& [text, expected] : cases) {
        add({}, {1, 0, 0}, text, feature);
        // Starts at -1 so that the last case shows the value being set to 0 even when no number is
        // found and the result is false.
        double value = -1;
        EXPECT_EQ(DLOG__ask_feedback_value_of_expression(expression, &value), expected != 0) << text;
        EXPECT_EQ(value, expected);
        EXPECT_EQ(DLOG__ask_feedback_value(feature), expected);
    }
}

// ---- Placing ----
namespace {
class LabelDrags : public Labels {
protected:
    // selection and hint are declared further down but initialised before this body runs, so both
    // can be used here. The filter writes the hint that the tests read, and feedback is made
    // active because the handles exist only then.
    LabelDrags() {
        selection->mask = GIT_GCB_HANDLE_DRAG;
        selection->drag_filter = [this](SEL_selected_object_s* object, QDUI_selection_s* from) {
            return DLOG__feedback_drag_filter_cb(object, from, nullptr, &hint);
        };
        selection->callback = [](auto*, QDUI_DIALOG_PICK_CB_s* pick) { DLOG__process_drag_position(pick->selection); };
        DLOG_activate_feedback();
    }
    // Takes back the push made when the member was initialised.
    ~LabelDrags() override { SEL_pop_current_selection(selection); }
    static Point3 dimension() {
        return DISP_OBJ_ask_location_for_handle(DISP_OBJ_ask_handles().back(), DSS_VIEW_ask_work_view());
    }
    QDUI_selection_s* const selection = SEL_push_current_selection();
    GIT_presel_csr_hint_t hint = GIT_no_hint;
};
}  // namespace

TEST_F(LabelDrags, TheLineSlidesAndTakesTheTextAlongUntilThatIsMovedAway) {
    const int id = add({}, {40, 0, 0});
    EXPECT_THAT(leader(id), IsAt(20 + 5 * pixel, 0, 0));
    UI_do("drag Dimension to 33,15,7");
    EXPECT_EQ(hint, GIT_draggable);
    // Only the part of the drag across the line counts: 33 along it is ignored and 7 in depth is
    // dropped, leaving the middle at 20 and a shift of 15.
    EXPECT_THAT(dimension(), IsAt(20, 15, 0));
    EXPECT_THAT(leader(id), IsAt(20 + 5 * pixel, 15, 0));
    const auto arrows = drawn(DSS_primitive_s::arrow);
    ASSERT_EQ(arrows.size(), 2u);
    EXPECT_THAT(arrows[0].points[1], IsAt(0, 15, 0));
    EXPECT_THAT(arrows[1].points[1], IsAt(40, 15, 0));

    UI_do("label 1 to -30,40,5");  // to the left, so that the leader meets its right edge
    Point3 at;
    int leader_xy[2], label_xy[2], box[4];
    ASSERT_TRUE(DLOG_ask_inspection_info(id, &at.x, leader_xy, label_xy, box));
    // The leader ends halfway up the right edge, at x plus width and y plus half the height,
    // converted from pixels.
    EXPECT_THAT(at, IsAt((box[0] + box[2]) * pixel, (box[1] + box[3] / 2) * pixel, 0));
    EXPECT_NEAR(at.y, 40, pixel);
    UI_do("drag Dimension to 0,-10,0");
    // Once the text has been moved by itself, dragging the line no longer takes it along.
    EXPECT_EQ(leader(id), at);

    const Point3 from{0, 4, 0}, to{60, 4, 0};
    DLOG_set_feedback_points(id, &from.x, &to.x);
    // The line stood 10 below its points and keeps that distance: 4 - 10 = -6, above the new
    // middle at 30.
    EXPECT_THAT(dimension(), IsAt(30, -6, 0));
    EXPECT_THAT(texts(), ElementsAre("60.000 mm"));

    DLOG_disable_feedback();
    EXPECT_EQ(say("handles"), "There are no handles.\n");
}

TEST_F(LabelDrags, CoincidingPointsLetTheLabelGoAnywhere) {
    add({1, 1, 1}, {1, 1, 1});
    UI_do("drag Dimension to 33,15,7");
    // Without a direction between the points no part of the drag is held back, except that the
    // label stays in their plane at a height of 1.
    EXPECT_THAT(dimension(), IsAt(33, 15, 1));
}

TEST_F(LabelDrags, AnArcGrowsAlongItsBisectorAndKeepsItsRadius) {
    FEATURE_RECORD* feature = TAG_ask<FEATURE_RECORD>(find("Extrude(3)"));
    const int id = add_angle(0, {10, 0, 0}, {}, {0, 10, 0}, feature);
    EXPECT_THAT(dimension(), IsAt(50 * M_SQRT1_2, 50 * M_SQRT1_2, 0));
    UI_do("drag Dimension to 30,10,0");
    // The drag is projected onto the bisector: (30 + 10) / 2 = 20 in both X and Y.
    EXPECT_THAT(dimension(), IsAt(20, 20, 0));
    UI_do("drag Dimension to -30,10,0");
    // This drag would project to -10, behind the vertex, so the arc stays as it was.
    EXPECT_THAT(dimension(), IsAt(20, 20, 0));
    EXPECT_EQ(add_angle(1, {15, 0, 0}, {5, 0, 0}, {5, 10, 0}, feature), id);
    DLOG_activate_feedback();
    // The other sense turns the bisector round. The radius is still 20 * sqrt(2), so the handle
    // stands 20 to the left of and 20 below the vertex at (5, 0).
    EXPECT_THAT(dimension(), IsAt(-15, -20, 0));

    add_angle(0, {10, 0, 0}, {}, {-10, 0, 0});
    // The legs point in opposite directions and cancel out, so they give no bisector. A
    // perpendicular takes its place, at the radius of 50 of a new arc.
    EXPECT_THAT(dimension(), IsAt(0, -50, 0));
}

TEST_F(LabelDrags, WithoutWidgetsTheTextIsGraphicsWithAHandle) {
    ENV_set_variable("QDII_DLOG_GWIFS_OFF", "");
    const Point3 at{1, 2, 3};
    const char* const lines[] = {"Total", "12"};
    const int id = DLOG_measure_add_feedback(&at.x, 7, 1, &at.x, 2, lines, nullptr, false);
    EXPECT_THAT(texts(), IsEmpty());
    UI_do("drag Text to -20,5,0");
    EXPECT_EQ(hint, GIT_hint_leader);
    EXPECT_THAT(leader(id), IsAt(-20, 5, 3));
    const auto written = drawn(DSS_primitive_s::text);
    ASSERT_EQ(written.size(), 3u);
    EXPECT_EQ(written[1].label, "12    ");
    // The line is padded to 6 characters, each 0.6 of the text height 0.14 wide. On the left it
    // starts that whole width before the leader, at -0.504, and the second line lies 1.5 heights
    // down, at -0.21.
    EXPECT_NEAR(written[1].offset[0], -6 * 0.6 * 0.14, 1e-9);
    EXPECT_NEAR(written[1].offset[1], -1.5 * 0.14, 1e-9);
    EXPECT_EQ(written[2].label, "1");
    double point[3];
    int unused[4];
    // There is no widget whose box could be told.
    EXPECT_FALSE(DLOG_ask_inspection_info(id, point, unused, unused, unused));
}

// ---- Drawing ----
TEST_F(Labels, ArcsGoTheWayOfTheirSenseAndHaveArrowsWhereThereIsRoom) {
    const int reflex = add_angle(1, {100, 0, 0}, {}, {0, 100, 0});
    const auto arrows = drawn(DSS_primitive_s::arrow);
    ASSERT_EQ(arrows.size(), 2u);
    EXPECT_THAT(arrows[0].points[1], IsAt(50, 0, 0));
    EXPECT_LT(arrows[0].points[0].y, 0);
    EXPECT_THAT(arrows[1].points[1], IsAt(0, 50, 0));
    // An arrow of 10 at a radius of 50 covers 0.2 radians, or 11.46 degrees. The arc has one piece
    // per degree, so each arrow replaces 11 whole pieces of the 270.
    constexpr int legs_and_leader = 3, under_an_arrow = 11;  // 10 mm at a radius of 50
    EXPECT_EQ(drawn(DSS_primitive_s::line).size(), legs_and_leader + 270u - 2 * under_an_arrow);

    DLOG_remove_feedback(reflex);
    // One degree at a radius of 50 is less than 1 mm, too short for two arrows of 10, so a single
    // piece is left.
    add_angle(0, {100, 0, 0}, {}, {100, 100 * std::tan(M_PI / 180), 0});
    EXPECT_THAT(drawn(DSS_primitive_s::arrow), IsEmpty());
    EXPECT_EQ(drawn(DSS_primitive_s::line).size(), legs_and_leader + 1u);
}

TEST_F(Labels, TwentyHaveWidgetsAndAFreeOneIsUsedAgain) {
    const int first = add({}, {1, 0, 0});
    DLOG_allow_remove_button(first);
    for (int i = 2; i <= 21; ++i) add({}, {double(i), 0, 0}, "more");
    EXPECT_EQ(texts().size(), 20u);
    ASSERT_EQ(drawn(DSS_primitive_s::text).size(), 1u);
    EXPECT_EQ(drawn(DSS_primitive_s::text)[0].label, " more");

    UI_do("label 1 close");
    EXPECT_FALSE(DLOG_remove_feedback(first));
    const Point3 at;
    const char* const inspection[] = {"flatness", "Top", "Flatness", "0.02", "passed"};
    // The closed label has freed its widget, so this one becomes label 1 while the 21st stays
    // graphics.
    DLOG_measure_add_inspection_feedback(&at.x, 1, inspection, 25);
    EXPECT_THAT(UI_show(),
                testing::Contains(testing::HasSubstr(
                    "== Label 1 ==\n  flatness\n  Top\n  Flatness\n  0.02\n      (bold, black on green)\n")));
    // Its remove button was never allowed, unlike that of the first.
    EXPECT_THAT(say("label 2 close"), testing::StartsWith("Refused"));
}

TEST_F(Labels, EachFindsAFreePlace) {
    // The lines share their middle, so all five labels would stand at the same place.
    for (const int half : {10, 20, 30, 40, 50}) add({-1.0 * half, 0, 0}, {1.0 * half, 0, 0});
    std::vector<MT_gwif_geometry_s> boxes;
    for (const auto& label : MT_gwif_ask_labels()) boxes.push_back(MT_gwif_ask_geometry(label.get()));
    // The places needn't follow the order in which the labels were added, so they are sorted
    // before neighbours are compared.
    std::ranges::sort(boxes, {}, &MT_gwif_geometry_s::y);
    ASSERT_EQ(boxes.size(), 5u);
    for (std::size_t i = 1; i < boxes.size(); ++i)
        EXPECT_EQ(boxes[i].y, boxes[i - 1].y + boxes[i - 1].height) << "side by side, around the middle";
}

TEST_F(Labels, PicturesShowTheWidgetAtItsLeaderAlsoAfterAZoom) {
    // The text is blank so that the pixel read below can only show the background.
    const int id = add({-20, -40, 0}, {-60, -40, 0}, "     ");
    DLOG_set_feedback_attributes(id, 0.085, 0, 1, 1, 181);
    DSS_VIEW_change(DSS_VIEW_ask_work_view(), {.scale = 1.5});
    QDS::Pixelio::Image image;
    ASSERT_EQ(CGP_create_raster_image(DSS_DVC_main_window, {}, &image), 0);
    const Point3 seen = MAP_abs_to_vdc(0, leader(id));
    // The centre of the view lies at 400, 300 in the image, whose rows count downwards. 20 pixels
    // to the right of the leader is inside the widget.
    const auto colour = image.at(400 + static_cast<int>(seen.x) + 20, 300 - static_cast<int>(seen.y));
    EXPECT_THAT(colour, ElementsAre(255, 0, 0));
}
