// A place on a face stays where it was put, whatever is cut off elsewhere, and
// goes along as the face itself grows.
#include <numbers>

#include "featureops/hole.h"
#include "modelstore/duc.h"
#include "occtree/occ.h"
#include "spacework/dirr.h"
#include "spacework/point_methods.h"
#include "tests/support/model.h"
#include "tests/support/save_and_open.h"

using namespace QDS;
using Math::Point3;

namespace {

MATCHER_P(IsAt, place, "") { return VEC3_mag(ES_ask_coordinates_of_point(arg) - place) < 1e-6; }

class FacePlaces : public Model {
protected:
    tag_t fixed(double value) const {
        tag_t scalar = NULL_TAG;
        EXPECT_EQ(SO_create_fixed(part, value, &scalar), 0);
        return scalar;
    }
    template <class Method> tag_t create(const Method& method) const {
        tag_t made = NULL_TAG;
        EXPECT_EQ(SO_create(part, method, SO_after_modeling, &made), 0);
        SO_set_internal(made, false);
        return made;
    }
    tag_t put(const char* face, double u, double v) const {
        return create(POINT_on_surface_parms(find(face)->tag(), fixed(u), fixed(v)));
    }
    MODL_feature* cut(MODL_feature* body, const Parameters& parameters) {
        MODL_feature* hole = make("Hole", {body}, parameters);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return hole;
    }

    MODL_feature* sketch = make("Sketch", {make("Datum Plane", {})}, {{"width", 80}, {"depth", 40}});
    MODL_feature* plate = make("Extrude", {sketch}, {{"height", 12}});
    const int updated = UPDATE_do_update();
};

TEST_F(FacePlaces, StayWhenTheFarEndIsCutOff) {
    const tag_t on_top = put("Extrude top", 0.25, 0.25), on_side = put("Extrude side 1", 0.25, 0.5);
    const tag_t up = create(DIRR_on_surf_parms(find("Extrude top")->tag(), fixed(0.25), fixed(0.25), false));
    MODL_feature* end = cut(plate, {{"depth", 20}, {"diameter", 59}, {"x", 80}, {"y", 20}});
    EXPECT_THAT(on_top, IsAt(Point3(20, 10, 12)));
    EXPECT_THAT(on_side, IsAt(Point3(20, 0, 6)));
    EXPECT_LT(VEC3_mag(DIRR_ask_value(up).origin - Point3(20, 10, 12)), 1e-6);

    ASSERT_EQ(set(plate, 0, "30"), 0);  // half the way up is still that
    EXPECT_THAT(on_side, IsAt(Point3(20, 0, 15)));
    ASSERT_EQ(set(end, 2, "50"), 0);  // which leaves two pieces
    EXPECT_THAT(on_top, IsAt(Point3(20, 10, 30)));
    ASSERT_EQ(set(sketch, 1, "120"), 0);
    EXPECT_THAT(on_top, IsAt(Point3(30, 10, 30)));
}

TEST_F(FacePlaces, AreToldByTheFaceAsItIsWhenTheyArePutThere) {
    MODL_feature* end = cut(plate, {{"depth", 20}, {"diameter", 50}, {"x", 80}, {"y", 20}});
    const tag_t first = put("Extrude top", 1, 0.5);
    EXPECT_THAT(first, IsAt(Point3(65, 20, 12)));
    ASSERT_EQ(set(end, 1, "60"), 0);
    EXPECT_THAT(first, IsAt(Point3(65, 20, 12)));
    const tag_t second = put("Extrude top", 1, 0.5);
    EXPECT_THAT(second, IsAt(Point3(80 - std::sqrt(500), 20, 12)));

    const auto shares = SO_ask_parms<POINT_on_surface_parms>(first)->ask_present_shares();
    EXPECT_THAT(shares, testing::ElementsAre(1, 0.5));  // the nearest: its own place is cut off
    ASSERT_EQ(set(end, 1, "50"), 0);
    EXPECT_NEAR(SO_ask_parms<POINT_on_surface_parms>(second)->ask_present_shares()[0], (80 - std::sqrt(500)) / 65,
                1e-9);
}

TEST_F(FacePlaces, StayWhenTheFaceGrowsIntoAnother) {
    const tag_t on_top = put("Extrude top", 0.25, 0.25);
    MODL_feature* longer = make("Sketch", {make("Datum Plane", {})}, {{"width", 100}, {"depth", 20}});
    make("Unite", {plate, make("Extrude", {longer}, {{"height", 12}}, "Bar")});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(on_top, IsAt(Point3(20, 10, 12)));
    EXPECT_THAT(put("Extrude top", 1, 0.25), IsAt(Point3(100, 10, 12)));
}

TEST_F(FacePlaces, StayInAFile) {
    const tag_t point = put("Extrude top", 0.25, 0.25);
    const int number = TAG_ask<PART_member>(point)->GetNumber();
    cut(plate, {{"depth", 20}, {"diameter", 59}, {"x", 80}, {"y", 20}});
    save_and_open(&part);
    const tag_t opened = PART_ask_member(part, number);
    EXPECT_THAT(opened, IsAt(Point3(20, 10, 12)));
    ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "p5"), "62"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(opened, IsAt(Point3(20, 10, 12)));
}

// What isn't built yet would be as the values will have it.
TEST_F(FacePlaces, StayOnTheFaceAsItIsWhileItsModelWaits) {
    const tag_t point = put("Extrude side 1", 0.25, 0.5);
    const int number = TAG_ask<PART_member>(point)->GetNumber();
    save_and_open(&part);
    DUC_delay_model(part, true);
    ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "p3"), "30"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t opened = PART_ask_member(part, number);
    const auto parms = SO_ask_parms<POINT_on_surface_parms>(opened);
    EXPECT_LT(VEC3_mag(parms->compute() - Point3(20, 0, 6)), 1e-6);
    DUC_delay_model(part, false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(opened, IsAt(Point3(20, 0, 15)));
}

// What is cut off shortens the face.
TEST_F(FacePlaces, StayOnRoundAndFreeFormFaces) {
    ASSERT_TRUE(MODL_create_hole({find("Extrude top"), {20, 20, 12}, "10", "20", true}));
    const auto bow = Zelt::spline({{110, 0, 0}, {114, 0, 50}, {110, 0, 100}});
    const Zelt::Profile profile{{"bow", *bow},
                                {"end", *Zelt::line({110, 0, 100}, {100, 0, 100})},
                                {"axis", *Zelt::line({100, 0, 100}, {100, 0, 0})},
                                {"start", *Zelt::line({100, 0, 0}, {110, 0, 0})}};
    const auto barrel = Zelt::revolve(1, profile, {100, 0, 0}, {0, 0, 1});
    ASSERT_TRUE(barrel) << barrel.error.text;
    MODL_create_body(part, "Barrel", barrel->shape);
    MODL_create_body(part, "Ball", Zelt::sphere(1, {200, 0, 0}, 10)->shape);
    EXPECT_EQ(UPDATE_do_update(), 0);
    const tag_t on_boss = put("Boss(4) side", 0, 0.5), on_barrel = put("Barrel face 1", 0, 0.25),
                on_ball = put("Ball face 1", 0.25, 0.25);
    const Point3 below = ES_ask_coordinates_of_point(on_ball);
    const Point3 on_bow = ES_ask_coordinates_of_point(on_barrel);
    EXPECT_THAT(on_boss, IsAt(Point3(25, 20, 22)));

    EXPECT_TRUE(MODL_create_hole({find("Boss(4) top"), {20, 20, 32}, "30", "5"}));
    EXPECT_TRUE(MODL_create_hole({find("Barrel face 2"), {100, 0, 100}, "30", "5"}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(on_boss, IsAt(Point3(25, 20, 22)));
    EXPECT_THAT(on_barrel, IsAt(on_bow));

    auto* ball = dynamic_cast<MODL_feature*>(find("Ball face 1")->GetFeature());
    MODL_create_body(part, "Lid", Zelt::block(1, {{180, -20, 5}}, {40, 40, 40})->shape);
    EXPECT_EQ(UPDATE_do_update(), 0);
    make("Subtract", {ball, dynamic_cast<MODL_feature*>(find("Lid face 1")->GetFeature())});
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(on_ball, IsAt(below));
    EXPECT_THAT(put("Ball face 1", 0.25, 1), IsAt(Point3(200, std::sqrt(75), 5)));
}

// They are cut together.
TEST_F(FacePlaces, StayOnTheWallOfAHoleAmongOthers) {
    const auto hole = [&](double depth, double x) {
        return cut(plate, {{"depth", depth}, {"diameter", 10}, {"x", x}, {"y", 20}});
    };
    hole(5, 20);
    const tag_t point = put("Hole wall", 0.5, 0.5);
    EXPECT_THAT(point, IsAt(Point3(15, 20, 9.5)));
    hole(5, 27);
    EXPECT_THAT(point, IsAt(Point3(15, 20, 9.5)));
    hole(20, 20);  // which goes into it
    EXPECT_THAT(point, IsAt(Point3(15, 20, 9.5)));
    ASSERT_EQ(set(plate, 0, "30"), 0);
    EXPECT_THAT(point, IsAt(Point3(15, 20, 27.5)));
}

// It reaches over the plate's edge and comes back. One place is put there while it does.
TEST_F(FacePlaces, StayOnTheirSideOfAHoleThatIsOpenForAWhile) {
    MODL_feature* hole = cut(plate, {{"depth", 20}, {"diameter", 10}, {"x", 40}, {"y", 20}});
    const tag_t point = put("Hole wall", 0.3, 0.5);
    const tag_t out = create(DIRR_on_surf_parms(find("Hole wall")->tag(), fixed(0.3), fixed(0.5), false));
    const double angle = 0.3 * 2 * std::numbers::pi;
    std::optional<Math::Vector3> from_centre;
    tag_t later = NULL_TAG;
    for (const double x : {78, 79, 40, 76, 2, 40}) {
        ASSERT_EQ(set(hole, 2, std::to_string(x)), 0);
        const Point3 centre(x, 20, 6), place = centre + Math::Vector3(5 * std::cos(angle), 5 * std::sin(angle), 0);
        EXPECT_THAT(point, IsAt(place)) << x;
        EXPECT_LT(VEC3_mag(DIRR_ask_value(out).origin - place), 1e-6) << x;
        const auto shares = SO_ask_parms<POINT_on_surface_parms>(point)->ask_present_shares();
        EXPECT_THAT(put("Hole wall", shares[0], shares[1]), IsAt(place)) << x;
        if (!later) later = put("Hole wall", 0.3, 0.5);
        if (!from_centre) from_centre = ES_ask_coordinates_of_point(later) - centre;
        EXPECT_THAT(later, IsAt(centre + *from_centre)) << x;
    }
}

TEST_F(FacePlaces, AreToldAtTheNearerEndWhereTheHoleIsOpen) {
    MODL_feature* hole = cut(plate, {{"depth", 20}, {"diameter", 10}, {"x", 40}, {"y", 20}});
    const tag_t left = put("Hole wall", 0.1, 0.5), right = put("Hole wall", 0.9, 0.5);
    ASSERT_EQ(set(hole, 2, "78"), 0);
    for (const auto& [point, y] : {std::pair(left, 20 + std::sqrt(21)), {right, 20 - std::sqrt(21)}}) {
        const auto shares = SO_ask_parms<POINT_on_surface_parms>(point)->ask_present_shares();
        EXPECT_THAT(put("Hole wall", shares[0], shares[1]), IsAt(Point3(80, y, 6)));
    }
}

// Where that is by now is known but for some rounding.
TEST_F(FacePlaces, AreToldAtTheStartOfAnOpenHoleThatIsBoredWider) {
    cut(plate, {{"depth", 5}, {"diameter", 10}, {"x", 77.7}, {"y", 20}});
    const tag_t point = put("Hole wall", 0, 0.5);
    cut(plate, {{"depth", 2}, {"diameter", 14}, {"x", 77.7}, {"y", 20}});
    const auto shares = SO_ask_parms<POINT_on_surface_parms>(point)->ask_present_shares();
    EXPECT_NEAR(shares[0], 0, 1e-6);
    EXPECT_NEAR(shares[1], 0.5 / 3, 1e-6);
}

// It counts the other way round.
TEST_F(FacePlaces, AreToldOnTheWallOfAHoleThatAnotherMeetsFromBelow) {
    cut(plate, {{"depth", 5}, {"diameter", 10}, {"x", 40}, {"y", 20}});
    const tag_t point = put("Hole wall", 0.3, 0.5);
    const Point3 place = ES_ask_coordinates_of_point(point);
    ASSERT_TRUE(MODL_create_hole({find("Extrude bottom"), {40, 20, 0}, "10", "9"}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(point, IsAt(place));
    const auto shares = SO_ask_parms<POINT_on_surface_parms>(point)->ask_present_shares();
    EXPECT_THAT(put("Hole wall", shares[0], shares[1]), IsAt(place));
}

// Its axis runs the other way.
TEST_F(FacePlaces, LeaveAVectorAlongAHoleThatAnotherMeetsAsItWas) {
    struct Side {
        const char* face;
        double z;
    };
    const auto drill = [&](const Side& side, double x, const char* length) {
        const auto made = MODL_create_hole({find(side.face), {x, 20, side.z}, "8", length});
        EXPECT_TRUE(made);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return *made;
    };
    const Side top{"Extrude top", 12}, bottom{"Extrude bottom", 0};
    for (const auto& [first, second, x] : {std::tuple(top, bottom, 20), {bottom, top, 60}}) {
        const std::string wall = drill(first, x, "5")->GetUserObjectName() + " wall";
        const tag_t along = create(DIRR_axis_of_surface_parms(find(wall)->tag(), false));
        const Math::Vector3 before = DIRR_ask_direction(along);
        MODL_feature* other = drill(second, x, "9");
        EXPECT_LT(VEC3_mag(DIRR_ask_direction(along) - before), 1e-6) << "from " << second.face;
        other->SetSuppressed(true);
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_LT(VEC3_mag(DIRR_ask_direction(along) - before), 1e-6) << "left out again";
    }
}

// Each boss has parameters of its own.
TEST_F(FacePlaces, StayWhenABossIsLengthenedByAnother) {
    ASSERT_TRUE(MODL_create_hole({find("Extrude top"), {50, 20, 12}, "10", "20", true}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t point = put("Boss(4) side", 0.25, 0.5);
    const Point3 place(50, 25, 22);
    EXPECT_THAT(point, IsAt(place));
    ASSERT_TRUE(MODL_create_hole({find("Boss(4) top"), {50, 20, 32}, "10", "20", true}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(point, IsAt(place));
    const auto parms = SO_ask_parms<POINT_on_surface_parms>(point);
    const auto shares = parms->ask_present_shares();
    EXPECT_THAT(put("Boss(4) side", shares[0], shares[1]), IsAt(place));

    // On the second one.
    const tag_t above = put("Boss(4) side", shares[0], shares[1] > 0.5 ? 0.25 : 0.75);
    EXPECT_THAT(above, IsAt(Point3(50, 25, 42)));
    ASSERT_EQ(set(plate, 0, "30"), 0);
    EXPECT_THAT(point, IsAt(Point3(50, 25, 40)));
    EXPECT_THAT(above, IsAt(Point3(50, 25, 60)));
}

// ---- Put there in an assembly ----
constexpr Math::Vector3 X(1, 0, 0), Y(0, 1, 0), Z(0, 0, 1);

class PlacesOnComponents : public FacePlaces {
protected:
    tag_t add_to(tag_t assembly, const Math::Transform& place) const {  // answers the component
        tag_t instance = NULL_TAG;
        EXPECT_EQ(OCC_add_instance(assembly, part, place, "", &instance), 0);
        return OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(assembly), instance);
    }
    tag_t side_of(tag_t component) const { return OCC_find_occurrence(component, find("Extrude side 1")->tag()); }
    template <class Method> static tag_t put_into(tag_t assembly, const Method& method) {
        tag_t made = NULL_TAG;
        EXPECT_EQ(SO_create(assembly, method, SO_after_modeling, &made), 0);
        return made;
    }
};

TEST_F(PlacesOnComponents, StayAsInTheComponentsOwnPart) {
    struct Placed {
        Math::Transform at;
        tag_t component, point, direction;
    };
    std::vector<Placed> all;
    const tag_t quarter = fixed(0.25), half = fixed(0.5);
    for (const PART_units_t units : {PART_metric, PART_english}) {
        const tag_t assembly = PART_create("assembly", "", units);
        for (Math::Transform at : {Math::Transform{{20, 0, 0}},  // along the side
                                   {{20, 0, 0}, {-X, -Y, Z}},    // which then runs the other way
                                   {{0, 0, 0}, {Z, X, Y}},       // elsewhere
                                   {{-7, 11, 13}, {Y, -X, Z}}}) {
            const tag_t component = add_to(assembly, at), side = side_of(component);
            if (units == PART_english) at.scale = 1 / 25.4;
            all.push_back({at, component, put_into(assembly, POINT_on_surface_parms(side, quarter, half)),
                           put_into(assembly, DIRR_on_surf_parms(side, quarter, half, false))});
        }
    }
    const auto expect_at = [&all](const Point3& own) {
        for (const auto& [at, component, point, direction] : all) {
            EXPECT_THAT(point, IsAt(at(own)));
            EXPECT_LT(VEC3_mag(DIRR_ask_value(direction).origin - at(own)), 1e-6);
            EXPECT_LT(VEC3_mag(DIRR_ask_value(direction).vector - at(-Y)), 1e-6);
        }
    };
    expect_at({20, 0, 6});
    ASSERT_EQ(set(sketch, 1, "120"), 0);
    expect_at({30, 0, 6});
    cut(plate, {{"depth", 20}, {"diameter", 59}, {"x", 120}, {"y", 20}});
    expect_at({30, 0, 6});
    for (Placed& one : all) {
        OCC_set_place(one.component, {{50, 60, 70}, {Y, Z, X}});
        one.at = {{50, 60, 70}, {Y, Z, X}, one.at.scale};
    }
    ASSERT_EQ(UPDATE_do_update(), 0);
    expect_at({30, 0, 6});
}

TEST_F(PlacesOnComponents, PointOutOfWhatAToolHasCut) {
    MODL_feature* small = make("Sketch", {make("Datum Plane", {})}, {{"width", 10}, {"depth", 20}});
    MODL_feature* tool = make("Extrude", {small}, {{"height", 6}}, "Tool");
    ASSERT_EQ(UPDATE_do_update(), 0);
    make("Subtract", {plate, tool});
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t assembly = PART_create("assembly", "", PART_metric), component = add_to(assembly, {{5, 6, 7}});
    const tag_t top = find("Tool top")->tag();
    for (const tag_t face : {top, OCC_find_occurrence(component, top)}) {
        const DIRR_on_surf_parms method(face, fixed(0.5), fixed(0.5), false);
        EXPECT_LT(VEC3_mag(method.compute().vector + Z), 1e-6);
    }
}

}  // namespace
