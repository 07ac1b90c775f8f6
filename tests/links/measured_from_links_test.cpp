// A plate that is measured from a linked edge, and its hole, whose formula counts on what moves that edge in the
// source.
#include "featureops/datum_axis.h"
#include "featureops/hole.h"
#include "featureops/moved_twice.h"
#include "featureops/position.h"
#include "modelstore/solid_pieces.h"
#include "numerix/to_zelt.h"
#include "tests/support/two_parts.h"

using namespace QDS;

namespace {

class MeasuredFromLinks : public TwoParts {
protected:
    using TwoParts::TwoParts;
    // The source's x is the target's y.
    void measure_from(const char* edge) {
        RM_entity* end = TAG_ask<RM_entity>(link(edge)->GetOutputs().front());
        part = target;
        plate = make("Sketch", {}, {{"depth", 10}, {"width", 10}}, "Plate base");
        make("Extrude", {plate}, {{"height", 3}}, "Plate");
        ASSERT_EQ(UPDATE_do_update(), 0);
        RPO_dimension::Create(plate, RPO_parallel_at_distance, {end}, {find("Plate base side 1")})
            ->Drive(EXP_create(target, "gap", "2"));
        ASSERT_EQ(UPDATE_do_update(), 0);
        const Math::Point3 middle = Math::to_point(mass(find("Plate top")->GetShape())->axes.origin);
        ASSERT_EQ(MODL_create_hole({find("Plate top"), middle, "1", "1", false}), "");
        ASSERT_EQ(UPDATE_do_update(), 0);
        hole = static_cast<MODL_feature*>(FREC_ask_features_of_part(target).back());
    }
    double from_plate() const { return MODL_ask_own_start(hole)->origin.y - MODL_ask_own_start(plate)->origin.y; }
    // The hole counts on the number, and says where it is now.
    void count_on(const std::string& number, double value) const {
        const std::string rest = std::to_string(MODL_ask_own_start(hole)->origin.y - value);
        ASSERT_TRUE(EXP_edit(hole->GetExpression("y"), number + " + " + rest));
        ASSERT_EQ(UPDATE_do_update(), 0);
    }
    static bool tells_of_moving_twice(const MODL_feature* body, int parameter, const std::string& value) {
        bool told = false;
        const Connection heard = MODL_when_moved_twice().connect([&](tag_t) { told = true; });
        EXPECT_EQ(set(body, parameter, value), 0);
        return told;
    }
    static std::string name_of(const MODL_feature* body, const char* role) {
        return "source::" + body->GetExpression(role)->GetVarName();
    }

    MODL_feature *plate = nullptr, *hole = nullptr;
};

TEST_F(MeasuredFromLinks, TheSizeThatMovesTheirEndMovesNoHoleTwice) {
    measure_from("Block side 2 / top");
    count_on(name_of(block, "width"), 40);
    const double before = from_plate();
    EXPECT_FALSE(tells_of_moving_twice(block, width, "55"));
    EXPECT_NEAR(from_plate(), before, 1e-6);
}

TEST_F(MeasuredFromLinks, NorDoesThatOfATurnedBody) {
    MODL_feature* turned = make("Block", {}, {{"angle", 90}, {"depth", 20}, {"height", 10}, {"width", 40}}, "Turned");
    ASSERT_EQ(UPDATE_do_update(), 0);
    measure_from("Turned side 3 / top");
    count_on("-" + name_of(turned, "depth"), -20);
    const double before = from_plate();
    EXPECT_FALSE(tells_of_moving_twice(turned, 1, "35"));
    EXPECT_NEAR(from_plate(), before, 1e-6);
}

// The body also moves by a number that the formula leaves out, so it takes the hole along.
TEST_F(MeasuredFromLinks, OrThatIsTold) {
    MODL_feature* moved = make("Block", {}, {{"depth", 20}, {"height", 10}, {"width", 40}, {"x", 200}}, "Moved");
    ASSERT_EQ(UPDATE_do_update(), 0);
    measure_from("Moved side 2 / top");
    count_on(name_of(moved, "width"), 40);
    EXPECT_TRUE(tells_of_moving_twice(moved, width, "55"));
    count_on("gap + " + name_of(moved, "width"), 57);  // which moves the plate itself
    EXPECT_TRUE(tells_of_moving_twice(moved, width, "40"));
    count_on(name_of(moved, "x") + " + " + name_of(moved, "width"), 240);
    const double before = from_plate();
    EXPECT_FALSE(tells_of_moving_twice(moved, width, "45"));
    EXPECT_NEAR(from_plate(), before, 1e-6);
}

// The next file may have the bore from its other end.
TEST_F(MeasuredFromLinks, NothingChangesSidesWhenASuppliedBoreRunsTheOtherWay) {
    const Zelt::Frame left{{0, 20, 5}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}},
        right{{60, 20, 5}, {0, 1, 0}, {0, 0, -1}, {-1, 0, 0}};
    const auto supply = [&](const Zelt::Frame& end) {
        const Zelt::Body plate = *Zelt::hole(2, *Zelt::block(1, {}, {60, 40, 10}), end, 2, 60);
        MODL_feature* supplied = MODL_create_body(source, "Supplied", plate.shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return picked(supplied->GetBody()->tag());
    };
    EXTRACT_link* body = link({.sources = {supply(left)}});
    part = target;  // where the bore runs along y, at x = 80, and the top lies at z = -40
    RM_entity *wall = nullptr, *top = nullptr;
    for (const tag_t tag : ES_solid_ask_faces(body->GetOutputs()[0])) {
        auto* face = TAG_ask<RM_entity>(tag);
        if (Zelt::form(face->GetShape())->kind == Zelt::a_cylinder) wall = face;
        if (Zelt::box(face->GetShape())->a.z > -41) top = face;
    }
    const auto drill = [&](double x, double y) {
        EXPECT_EQ(MODL_create_hole({top, {x, y, -40}, "2", "3"}), "");
        EXPECT_EQ(UPDATE_do_update(), 0);
        return static_cast<MODL_feature*>(FREC_ask_features_of_part(target).back());
    };
    const auto rim_of = [&](const MODL_feature* drilled) {
        const tag_t drilled_wall = find(drilled->GetUserObjectName() + " wall")->tag();
        return RPO_reference_s{TAG_ask<RM_entity>(ES_ask_edges_of_face(drilled_wall).front()), RPO_centre};
    };
    MODL_feature *beside = drill(65, 20), *along = drill(70, 28);
    RPO_dimension::Create(beside, RPO_perpendicular, {wall}, rim_of(beside))->Drive(EXP_create(target, "across", "15"));
    auto* horizontal = RPO_dimension::Create(along, RPO_horizontal, rim_of(beside), rim_of(along));
    horizontal->SetHorizontal({0, 1, 0}, wall);
    horizontal->Drive(EXP_create(target, "way", "8"));
    std::string reason;
    const auto* axis = DATUM_following_axis::Create(wall, {80, 0, -45}, {0, 1, 0}, nullptr, &reason);
    ASSERT_TRUE(axis) << reason;
    for (const Zelt::Frame& end : {left, right, left, right}) {
        ASSERT_EQ(body->Redefine({.sources = {supply(end)}}), 0);
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_NEAR(MODL_ask_own_start(beside)->origin.x, 80 - 15, 1e-6);
        EXPECT_NEAR(MODL_ask_own_start(along)->origin.y, 20 + 8, 1e-6);
        EXPECT_NEAR(axis->GetGiven()->place.z.y, 1, 1e-6);
    }
}

struct MeasuredInInches : MeasuredFromLinks {
    MeasuredInInches() : MeasuredFromLinks(PART_english) {}
};

// The width doesn't move the near end, whatever the unit there.
TEST_F(MeasuredInInches, ASizeThatMovesTheFarEndIsNotTold) {
    MODL_feature* moved = make("Block", {}, {{"depth", 20}, {"height", 10}, {"width", 40}, {"x", 200}}, "Moved");
    ASSERT_EQ(UPDATE_do_update(), 0);
    measure_from("Moved side 4 / top");
    count_on(name_of(moved, "width"), 40);
    const double before = from_plate();
    ASSERT_TRUE(EXP_edit(moved->GetExpression("x"), "230"));
    EXPECT_FALSE(tells_of_moving_twice(moved, width, "41"));
    EXPECT_NEAR(from_plate(), before + 1, 1e-6);
}

}  // namespace
