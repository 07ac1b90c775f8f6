// What dialogs about geometry share: sliders, and pickers of planes and lines.
#include "occtree/occ.h"
#include "shapeaid/pickers.h"
#include "shapeaid/smrt_sld.h"
#include "tests/window/window.h"
#include "viewkit/wcs_events.h"

using namespace QDS;
using Math::Point3, Math::Vector3;

namespace {

TEST(Sliders, KeepNumberFieldAndScaleTogether) {
    double position = 5;
    int density = 50;
    SMRT_SLD_s along, dense;
    // Update and slider are captured by value, since the callback runs after this lambda has
    // returned. The slider itself isn't copied, so along and dense must outlive the dialog.
    const auto call = [](auto update, SMRT_SLD_s* slider) {
        return MT_on(MT_CHANGED, [=](auto*, auto*) { update(slider); });
    };
    const MT_items items{
        {MT_REAL, "Position", &position, call(SMRT_SLD_update_from_numeric, &along)},
        {MT_SCALE, "Slide", &along.on_scale, MT_scale_options_s{-20, 35, 1}, call(SMRT_SLD_update_from_slider, &along)},
        {MT_INTEGER, "Density", &density, call(SMRT_SLD_update_from_numeric, &dense)},
        {MT_SCALE, "Thin", &dense.on_scale, call(SMRT_SLD_update_from_slider, &dense)},
        {MT_START_CB, [&](DLG_cb_data_s* dialog, auto*) {
             // The pairs 0, 1 and 2, 3 are places in items: the number field first, then its
             // scale. An item put in between would shift them.
             SMRT_SLD_init(&along, dialog, 0, 1, &position, {-20, 35}, SMRT_SLD_no_limits);
             SMRT_SLD_init(&dense, dialog, 2, 3, &density, {10, 400});
         }}};
    const auto shown = [&] {
        std::string text;
        for (int item = 0; item < 4; ++item) text += MT_dialogs_in_reach()[0]->item(item).shown + " ";
        return text;
    };
    DLG_cb_data_s* dialog = MT_create_persistent_dialog("", "Section", items);
    MT_manage_persistent_dialog(dialog);
    EXPECT_EQ(shown(), "5 5 50 50 ");
    // The slide passes on one decimal, so 12.52 becomes 12.5, while the one bound to an int rounds
    // 99.6 to 100.
    UI_do("set Slide 12.52");
    UI_do("set Thin 99.6");
    EXPECT_EQ(position, 12.5);
    EXPECT_EQ(shown(), "12.5 12.5 100 100 ");
    UI_do("set Position 40");
    UI_do("set Density 7");
    EXPECT_EQ(shown(), "40 40 10 10 ") << "the one widens its range, the other keeps it";
    // 39 lies beyond the first limit of 35 and gets through because typing 40 has widened the
    // range.
    UI_do("set Slide 39");
    EXPECT_EQ(position, 39);
    MT_delete_persistent_dialog(dialog);
}

class Pickers : public Bracket {};

TEST_F(Pickers, AnswerInTheWorkPartWhereverItIsShown) {
    const auto ask = [](std::vector<UI_script::Step> steps) {
        Math::Transform plane;
        steps.push_back("press OK");
        UI_script user{{"Plane", steps}};
        EXPECT_EQ(UI_DPLANE_CONSTR_ask_plane("Select a Plane", "Plane", &plane), MT_OK);
        return plane;
    };
    const double height = ask({"pick Extrude(3) top"}).origin.z;
    EXPECT_GT(height, 0);

    const tag_t assembly = PART_create("turned", "", PART_english);
    // The rows are the part's axes seen from the assembly: its y points up and its z along -y.
    // With the component turned as well as moved, an answer left in assembly coordinates would
    // show.
    const Math::Matrix3 upright{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}};
    ASSERT_EQ(OCC_add_instance(assembly, part, {{1, 2, 0}, upright}), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    const Math::Transform plane = ask({"pick Extrude(3) top", "set Distance 1"});  // an inch, as it is seen
    EXPECT_NEAR(plane.origin.z, height + 25.4, 1e-9);
    EXPECT_NEAR(plane.axes.z.z, 1, 1e-12);
    EXPECT_NEAR(plane.axes.x.x, 1, 1e-12);

    Point3 from, to;
    // Pressing OK with nothing chosen brings a message, and the dialog then asks again. ZC points
    // up in the assembly, which is the part's y.
    UI_script user{{"Line", {"press OK"}}, {"Message", {"press OK"}}, {"Line", {"set Type ZC Axis", "press OK"}}};
    EXPECT_EQ(UI_ask_line("", "Line", &from, &to), MT_OK);
    EXPECT_NEAR((to - from).y, 1, 1e-12) << "what is up in the assembly";
}

TEST(WcsMoves, AreToldAsSingleSteps) {
    // The x axis points along absolute y, so adding 4 to origin.y is a move along x by 4. With 4
    // more in z no single axis fits, and the vector is told in absolute coordinates: 0,4,4 and not
    // 4,0,4.
    const WCS_s start{{1, 2, 3}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}};
    WCS_s moved = start;
    EXPECT_EQ(WCS_ask_move(start, moved).kind, WCS_move_s::by_vector);
    moved.origin.y += 4;
    EXPECT_EQ(WCS_ask_move(start, moved).kind, WCS_move_s::along_x);
    EXPECT_EQ(WCS_ask_move(start, moved).distance, 4);
    moved.origin.z += 4;
    EXPECT_EQ(WCS_ask_move(start, moved).kind, WCS_move_s::by_vector);
    EXPECT_EQ(WCS_ask_move(start, moved).vector, (Vector3{0, 4, 4}));

    const double c = std::cos(0.5), s = std::sin(0.5);
    // Keeps x and turns y towards z by half a radian. The move tells it in degrees, about 28.65.
    const WCS_s turned{start.origin,
                       {start.axes.x, c * start.axes.y + s * start.axes.z, c * start.axes.z - s * start.axes.y}};
    EXPECT_EQ(WCS_ask_move(start, turned).kind, WCS_move_s::about_x);
    EXPECT_NEAR(WCS_ask_move(start, turned).angle, 0.5 * 180 / 3.14159265358979, 1e-9);
    EXPECT_EQ(WCS_ask_move(start, {moved.origin, turned.axes}).kind, WCS_move_s::otherwise);
}

}  // namespace
