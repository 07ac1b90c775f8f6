// The tightest places of faces, held against formulas.
#include "qdutilsint/information/min_radius.h"

#include "tests/support/model.h"
#include "tests/support/script.h"
#include "toolshelf/listwin.h"
#include "undoledger/undo.h"
#include "viewkit/dss_prim.h"
#include "zelt/face_facts.h"

using namespace QDS;
using testing::ElementsAre;

namespace {

Zelt::Shape face_of(const Zelt::Result<Zelt::Body>& body, int kind) {
    for (const Zelt::Element& face : body->faces)
        if (Zelt::form(face.shape)->kind == kind) return face.shape;
    ADD_FAILURE() << "The body has no such face.";
    return nullptr;
}
Zelt::Shape saddle(double half, double radius) {  // z = xy / radius
    const double z = half * half / radius;
    return *Zelt::spline_face({{{-half, -half, z}, {-half, half, -z}}, {{half, -half, -z}, {half, half, z}}});
}

class MinimumRadius : public Model {
protected:
    MinimumRadius() { CONTEXT_set_root_part(part); }
    tag_t add(const char* name, const Zelt::Shape& shape) const {
        const tag_t body = MODL_create_body(part, name, shape)->tag();
        EXPECT_EQ(UPDATE_do_update(), 0);
        return body;
    }
    // What is listed for these faces, below the header.
    std::vector<std::string> list(std::vector<UI_script::Step> steps) {
        LISTWIN_clear();
        steps.push_back("press OK");
        UI_script user{{"Minimum Radius", steps}, {"Minimum Radius", {[this] { look(); }, "press Cancel"}}};
        MODL_ui_info_min_radius();
        EXPECT_TRUE(BASE_LISTWIN_is_listdev_closed());
        const std::vector<std::string>& lines = LISTWIN_ask_lines();
        return {lines.begin() + std::min<std::size_t>(2, lines.size()), lines.end()};
    }
    void look() {
        const auto count = [](DSS_primitive_s::Kind kind) {
            return static_cast<int>(std::ranges::count(DSS_ask_picture(), kind, &DSS_primitive_s::kind));
        };
        markers = count(DSS_primitive_s::marker), arrows = count(DSS_primitive_s::arrow);
    }
    int markers = 0, arrows = 0;  // that were seen after the last faces
    static std::string radius(const char* value) { return "Minimum radius value             " + std::string(value); }
    static std::string count(int number) { return "Number of points found =         " + std::to_string(number); }
};

constexpr char solid[] = "Located at coneheads with solid font", dotted[] = "Located at coneheads with dotted font";

}  // namespace

TEST_F(MinimumRadius, OfAFaceIsThatOfTheFormula) {
    const Zelt::Profile ellipse{{"curve", *Zelt::ellipse({}, 15, 8)}};
    const auto dented =
        Zelt::combine(Zelt::cut, *Zelt::block(1, {}, {30, 30, 10}), {*Zelt::sphere(2, {15, 15, 10}, 6)});
    const struct {
        Zelt::Shape face;
        std::vector<double> radii;
    } cases[] = {{face_of(Zelt::block(1, {}, {9, 9, 9}), Zelt::a_plane), {}},
                 {face_of(Zelt::cylinder(1, {}, 5, 9), Zelt::a_cylinder), {-5}},
                 {face_of(Zelt::hole(2, *Zelt::block(1, {}, {9, 9, 9}), {{4, 4, 0}}, 2, 9), Zelt::a_cylinder), {2}},
                 {face_of(dented, Zelt::a_sphere), {6}},
                 {face_of(Zelt::torus(1, {}, 20, 3), Zelt::a_torus), {17, -3}},
                 {face_of(Zelt::cone(1, {}, 10, 4, 6), Zelt::a_cone), {-4 * std::sqrt(2)}},
                 {face_of(Zelt::extrude(1, ellipse, {}, 10), Zelt::an_extrusion), {-64 / 15.0}},
                 {saddle(20, 30), {30, -30}}};
    for (const auto& [face, radii] : cases) {
        const auto bends = Zelt::smallest_radii(face);
        ASSERT_EQ(bends->size(), radii.size());
        for (std::size_t i = 0; i < radii.size(); ++i) {
            EXPECT_NEAR(bends->at(i).radius, radii[i], 1e-9);
            const auto spot = Zelt::project(face, bends->at(i).point);
            EXPECT_LT(length(spot->point - bends->at(i).point), 1e-7);
        }
    }
}

// The walk to the tightest place has to end at least as high as any of 40,000 samples.
TEST_F(MinimumRadius, OfAFreeFormIsNoLargerThanAnySampleSays) {
    constexpr double heights[4][4] = {{0, 3, 3, 0}, {2, 8, 7, 1}, {1, 4, 6, 4}, {0, 1, 2, 6}};
    std::vector<std::vector<Zelt::Vec3>> points(4);
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j) points[i].push_back({12.0 * i, 10.0 * j, heights[i][j]});
    const Zelt::Shape face = *Zelt::spline_face(points);
    const auto bends = Zelt::smallest_radii(face);
    ASSERT_EQ(bends->size(), 2u);

    // A normal section's curvature is the turn of the normal along a short way.
    const Zelt::Form form = *Zelt::form(face);
    constexpr int samples = 200;
    double most[2] = {};
    for (int i = 0; i < samples; ++i)
        for (int j = 0; j < samples; ++j) {
            const double u = std::lerp(form.u0, form.u1, (i + 0.5) / samples),
                         v = std::lerp(form.v0, form.v1, (j + 0.5) / samples), step = 1e-5;
            const Zelt::Spot here = *Zelt::evaluate(face, u, v), there = *Zelt::evaluate(face, u + step, v);
            const Zelt::Vec3 way = there.point - here.point;
            const double bend = -dot(there.normal - here.normal, way) / dot(way, way);
            most[0] = std::max(most[0], bend), most[1] = std::max(most[1], -bend);
        }
    EXPECT_LT(bends->at(0).radius, 1 / most[0] * (1 + 1e-4));
    EXPECT_LT(-bends->at(1).radius, 1 / most[1] * (1 + 1e-4));
}

TEST_F(MinimumRadius, IsListedForSolidsWhereAToolHasToFitIn) {
    const auto plate = Zelt::block(1, {}, {60, 30, 5});
    const auto one = Zelt::hole(2, *plate, {{15, 15, 0}}, 4, 5);
    const auto two = Zelt::hole(3, *one, {{40, 15, 0}}, 4, 5);
    add("Plate", Zelt::hole(4, *two, {{50, 5, 0}}, 3, 5)->shape);
    add("Peg", Zelt::cylinder(1, {}, 2, 9)->shape);
    EXPECT_THAT(list({"pick Plate face 8", "pick Plate face 9"}), ElementsAre(radius("4.00000 mm"), count(2), solid));
    EXPECT_THAT(list({"pick Plate face 8", "pick Plate face 7", "pick Plate face 9"}),
                ElementsAre(radius("3.00000 mm"), count(1), solid));
    EXPECT_THAT(list({"pick Peg face 1", "pick Peg face 2", "pick Peg face 3"}),
                ElementsAre("No minimum radius found"));
    EXPECT_THAT(list({}), ElementsAre());
}

TEST_F(MinimumRadius, IsListedForEachSideOfASheet) {
    add("Saddle", saddle(20, 30));
    add("Peg", Zelt::hole(2, *Zelt::block(1, {}, {9, 9, 9}), {{4, 4, 0}}, 2, 9)->shape);
    EXPECT_THAT(list({"pick Saddle face 1", "pick Peg face 1"}),  // which is flat and doesn't matter
                ElementsAre(radius("30.00000 mm"), count(1), solid, radius("30.00000 mm"), count(1), dotted));
    EXPECT_THAT(
        list({"pick Saddle face 1", "pick Peg face 7"}),
        ElementsAre("All faces must belong to either sheets or solids for valid analysis", "No minimum radius found"));
}

TEST_F(MinimumRadius, IsMarkedOrGetsPoints) {
    add("Saddle", saddle(20, 30));
    list({"pick Saddle face 1"});
    EXPECT_EQ(std::pair(markers, arrows), std::pair(2, 2));
    list({"set \"Create Points at Minima\" on", "pick Saddle face 1"});
    EXPECT_EQ(std::pair(markers, arrows), std::pair(0, 2));
    look();
    EXPECT_EQ(arrows, 0) << "The marks go with the command.";
    const auto ask_points = [this] {
        return std::ranges::count(RM_ask_entities_of_part(part), int{RM_point}, &RM_entity::GetType);
    };
    EXPECT_EQ(ask_points(), 2);
    EXPECT_EQ(UNDO_undo_latest(), "Minimum Radius Points");
    EXPECT_EQ(ask_points(), 0);
    list({"pick Saddle face 1"});
    EXPECT_EQ(ask_points(), 2) << "The choice holds for the session.";
}
