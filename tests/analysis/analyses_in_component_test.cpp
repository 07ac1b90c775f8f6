// Analyses in a component in inches that stands askew in a metric assembly: the user picks, types and reads what he
// sees there.
#include <numbers>

#include "modelaid/px.h"
#include "modelstore/color.h"
#include "modelstore/context.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/analysis/launchers.h"
#include "shapeops/ao_draw.h"
#include "tests/support/script.h"
#include "tests/support/two_parts.h"
#include "undoledger/undo.h"

using namespace QDS;
using namespace ModlAOUI;
using Math::Point3, Math::Vector3;
using testing::DoubleNear;
using testing::SizeIs;

namespace {

constexpr double inch = 25.4, pi = std::numbers::pi, degree = pi / 180, exact = 1e-6;
// 50.8 and 12.7 millimetres, so the ring reaches from 38.1 to 63.5 off its axis. The bodies are
// made with these lengths divided by inch, since their part is in inches.
constexpr double R = 2 * inch, r = 0.5 * inch;  // of the torus, as it is seen
constexpr double lean = 30 * degree;            // of its axis off the assembly's Z

class AnalysesInAComponent : public TwoParts {
protected:
    AnalysesInAComponent() {
        inches = part = create("inches", PART_english);
        const double c = std::cos(lean), s = std::sin(lean);
        // The three axes of the component in the assembly: its Z is (s, 0, c), which leans 30
        // degrees from the assembly's Z towards X, and its X is the assembly's Y.
        component = add(inches, {{100, 50, 20}, {{0, 1, 0}, {-c, 0, s}, {s, 0, c}}});
        adopt("Ring", Zelt::torus(1, {}, R / inch, r / inch));
        adopt("Pin", Zelt::cylinder(1, {{10, 0, 0}}, r / inch, 3));
        adopt("Ball", Zelt::sphere(1, {0, 10, 0}, r / inch));
        const auto block = Zelt::block(1, {{10, 10, 0}}, {4, 3, 2});
        adopt("Blend", Zelt::blend(2, *block, {block->edges[0].id}, r / inch));
        CONTEXT_set_root_part(assembly);
        // The component is worked in while the assembly stays displayed, so a result in the part's
        // own inches or axes would differ from what is expected here.
        CONTEXT_set_work_occ(component);
        UI_do("view top");
    }
    void adopt(const char* name, const Zelt::Result<Zelt::Body>& body) const {
        // ASSERT leaves only this function, so the constructor goes on to the next body after a
        // failure.
        ASSERT_TRUE(body) << body.error.text;
        MODL_create_body(part, name, body->shape);
        ASSERT_EQ(UPDATE_do_update(), 0);
    }

    // ---- As the user sees it ----
    Math::Transform seen() const { return PX_ask_seen_transform(component); }
    // From the part's coordinates in inches to the assembly's in millimetres, with the lean and
    // place of the component.
    Point3 see(double x, double y, double z) const { return seen()(Point3{x, y, z}); }
    struct Label {
        std::string name;
        double value;
        Point3 at;
    };
    std::vector<Label> read() const {
        const auto analyses = AO_ask_analyses_of_part(inches);
        // There must be exactly one, so every test undoes an analysis before it makes the next.
        EXPECT_THAT(analyses, SizeIs(1));
        std::vector<Label> labels;
        if (!analyses.empty())
            for (const RM_figure_s::Number& number : analyses[0]->GetFigure().numbers)
                labels.push_back({number.name, number.ask_seen_value(seen()), seen()(number.at)});
        return labels;
    }
    std::vector<double> values() const {
        std::vector<double> values;
        for (const Label& label : read()) values.push_back(label.value);
        return values;
    }
    static void run(void (*launch)(), const char* title, std::vector<UI_script::Step> steps) {
        steps.push_back("press OK");
        // The script has to be there before the launch, because the dialog runs inside it.
        UI_script user{UI_script::Act{title, std::move(steps)}};
        launch();
    }

    tag_t inches, component;
};

TEST_F(AnalysesInAComponent, MeasureWhatTheUserSees) {
    const double c = std::cos(lean);
    // The centre is 10 inches along the component's Y, which rises by sin 30 degrees: 20 + 254 *
    // 0.5 = 147. The distances expected below are thus 134.3 and 159.7.
    const double ball = see(0, 10, 0).z;
    // Expected values follow from the shapes. Across the ring the curvature is 1 / r everywhere,
    // and around its axis it runs from 1 / (R + r) outside to 1 / (R - r) inside with the other
    // sign, so their product lies between -1 / (r * (R - r)) and 1 / (r * (R + r)). The least is
    // -1 / r all over, which leaves one label instead of two. A section at 30 degrees to the pin's
    // circle has cos² = 0.75 of its curvature, and the pin's lean makes the slopes 60 and 120
    // degrees.
    const struct {
        void (*launch)();
        const char* title;
        std::vector<UI_script::Step> steps;
        std::vector<double> expected;
    } cases[] = {
        {FCAO_ui_main_dialog, "Face Curvature", {"pick Ring face 1"}, {-1 / (r * (R - r)), 1 / (r * (R + r))}},
        {FCAO_ui_main_dialog,
         "Face Curvature",
         {"pick Ring face 1", "set Curvature Mean"},
         {-(1 / r + 1 / (R + r)) / 2, -(1 / r - 1 / (R - r)) / 2}},
        {FCAO_ui_main_dialog,
         "Face Curvature",
         {"pick Ring face 1", "set Curvature Greatest"},
         {-1 / (R + r), 1 / (R - r)}},
        {FCAO_ui_main_dialog, "Face Curvature", {"pick Ring face 1", "set Curvature Least"}, {-1 / r}},
        {FCAO_ui_main_dialog, "Face Curvature", {"pick Pin face 1", "set Curvature In Sections"}, {-1 / r, -c * c / r}},
        {SlopeAO_ui_main_dialog, "Slope Analysis", {"pick Pin face 1"}, {90 - lean / degree, 90 + lean / degree}},
        {DistanceAO_ui_main_dialog, "Distance Analysis", {"pick Ball face 1"}, {ball - r, ball + r}},
        {RadiusAO_ui_main_dialog, "Radius Analysis", {"pick Ring face 1"}, {r}},
        {RadiusAO_ui_main_dialog, "Radius Analysis", {"pick Ball face 1", "set Radius Mean"}, {r}},
        {CAAO_ui_main_dialog,
         "Curve Curvature",
         {"pick Pin face 1 / face 2", "press Least Curvature", "press Greatest Curvature"},
         {1 / r, 1 / r}},
    };
    for (const auto& [launch, title, steps, expected] : cases) {
        SCOPED_TRACE(std::string(title) + ", " + steps.back().words);
        run(launch, title, steps);
        std::vector<testing::Matcher<double>> matchers;
        for (const double value : expected) matchers.push_back(DoubleNear(value, exact));
        EXPECT_THAT(values(), testing::ElementsAreArray(matchers));
        // Takes the analysis away again, so that the next case finds only its own.
        UNDO_undo_latest();
    }
}

// What is said of a place stands there, also after the component has been moved.
TEST_F(AnalysesInAComponent, ShowPlacesWhereTheyAre) {
    // 2.5 inches along the component's X, which is the assembly's Y: (100, 113.5, 20).
    const Point3 place = see(R / inch + r / inch, 0, 0);  // outside on the ring
    // to_string keeps six decimals, so the picked place is slightly rounded, and the comparisons
    // below allow 1e-4 instead of exact.
    const std::string pick =
        "pick " + std::to_string(place.x) + "," + std::to_string(place.y) + "," + std::to_string(place.z);
    run(LRAO_ui_main_dialog, "Local Radius", {pick.c_str(), "press Coordinates"});
    const auto check = [&](const Point3& at) {
        const std::vector<Label> labels = read();
        ASSERT_THAT(labels, SizeIs(5));
        // The three coordinates come first, then the smaller and the larger radius: 12.7 across
        // the ring and 63.5 around its outside.
        const double expected[] = {at.x, at.y, at.z, r, R + r};
        for (int i = 0; i < 5; ++i) {
            EXPECT_NEAR(labels[i].value, expected[i], 1e-4) << labels[i].name;
            EXPECT_NEAR(VEC3_mag(labels[i].at - at), 0, 1e-4);
        }
    };
    check(place);
    // A mark of its own lets the first undo take back the move alone and the second the analysis.
    UNDO_QD_set_mark(UNDO_visible, "Move");
    OCC_set_place(component, {{-30, 5, 7}, {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The expected place is worked out anew from the moved component: its X now points along the
    // assembly's Z, which gives (-30, 5, 70.5).
    check(see(R / inch + r / inch, 0, 0));
    UNDO_undo_latest();
    check(place);
    UNDO_undo_latest();

    run(FCAO_ui_main_dialog, "Face Curvature", {"pick Ring face 1"});
    const Point3 centre = see(0, 0, 0);
    const Vector3 axis = seen().axes.z;
    // The length of the cross product with the unit axis is the distance from that axis, wherever
    // around the ring the label stands.
    const auto off_axis = [&](const Point3& at) { return VEC3_mag(VEC3_cross(at - centre, axis)); };
    // The lowest value must stand on the inside of the ring and the highest on the outside, as the
    // signs of the curvature demand.
    EXPECT_NEAR(off_axis(read()[0].at), R - r, 1e-4);
    EXPECT_NEAR(off_axis(read()[1].at), R + r, 1e-4);
}

// Seen from above, a ball reflects rings, and is lit by lines across its top; a mould opens upwards.
TEST_F(AnalysesInAComponent, ColourWhatTheUserSees) {
    const Point3 centre = see(0, 10, 0);
    const auto ask_height = [&](const Point3& seen_at) {  // in degrees above the ball's equator
        // Rounding can push the quotient just past 1 at the poles, where asin would give no
        // number.
        return std::asin(std::clamp((seen_at - centre).z / VEC3_mag(seen_at - centre), -1., 1.)) / degree;
    };
    const auto for_all_corners = [&](double near, std::initializer_list<double> limits, auto check) {
        int checked = 0;
        for (const RM_figure_s::Area& area : AO_ask_analyses_of_part(inches).at(0)->GetFigure().areas)
            for (const RM_figure_s::Area::Corner& corner : area.corners) {
                const double height = ask_height(seen()(corner.at));
                // Corners close to a limit may fall on either side of it by rounding, so they are
                // left out.
                if (std::ranges::any_of(limits, [&](double limit) { return std::abs(height - limit) < near; }))
                    continue;
                check(height, corner.color);
                ++checked;
            }
        // Guards against a test that passes because there were no corners to look at.
        EXPECT_GT(checked, 100);
    };
    run(DAO_ui_main_dialog, "Draft Analysis", {"pick Ball body", "set Limit Angle 20"});
    for_all_corners(1, {-20, 0, 20}, [](double height, const Vector3& color) {
        // On a ball the normal points away from the centre, so the height of a corner is also the
        // angle of its face against the upward direction of the mould: four bands, parted at 20, 0
        // and -20 degrees.
        const int expected = height > 20 ? 25 : height > 0 ? 211 : height > -20 ? 199 : 181;
        double rgb[3];
        COLOR_ask_color_value(expected, rgb);
        ASSERT_EQ(color, (Vector3{rgb[0], rgb[1], rgb[2]})) << height;
    });
    UNDO_undo_latest();

    run(ReflectionAO_ui_main_dialog, "Reflection Analysis", {"pick Ball body", "set Number Of Stripes 2"});
    for_all_corners(2, {-67.5, -45, -22.5, 0, 22.5, 45, 67.5}, [](double height, const Vector3& color) {
        // The normal is tilted from the line of sight by 90 - |height|, and the colour changes
        // with every 22.5 degrees of that: at height 80 it is 10 / 22.5, band 0 and dark; at 60 it
        // is 30 / 22.5, band 1 and bright.
        const bool is_bright = static_cast<int>((90 - std::abs(height)) / 22.5) % 2;  // the reflection turns twice
        ASSERT_EQ(color.x > 0.5, is_bright) << height;
    });
    UNDO_undo_latest();

    run(HPAO_ui_main_dialog, "Highlight Lines", {"pick Ball body", "set Number Of Lights 5"});
    const AO* lit = AO_ask_analyses_of_part(inches).at(0);
    // The lights lie in a plane 25.4 above the centre, side by side in Y, a eleventh of that
    // apart.
    const double above = 2 * r, spacing = 2 * r / 11;  // that eleven began with
    EXPECT_GT(lit->GetFigure().lines.size(), 50u);
    for (const RM_figure_s::Line& line : lit->GetFigure().lines) {
        const Vector3 off = seen()(line.points[0]) - centre;
        if (std::abs(off.z) < r / 2) continue;  // where little light comes, the lines are coarse
        // The normal from the centre through the point is carried on to the plane of the lights.
        // Where it arrives, measured in spacings, must be a whole number, that of a light: a slope
        // y / z of 1 / 11 gives 1.
        const double light = off.y / off.z * above / spacing;
        ASSERT_NEAR(light, std::round(light), 0.1) << "where the light from there stands";
    }
}

}  // namespace
