// A plate that is measured from a linked edge, and its hole, whose formula counts on what moves that edge in the
// source.
#include "featureops/hole.h"
#include "featureops/moved_twice.h"
#include "featureops/position.h"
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
