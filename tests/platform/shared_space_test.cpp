// What solids share whose faces lie on each other, or nearly so.
#include "zelt/shared_space.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

#include "zelt/heal.h"

using namespace QDS::Zelt;
using std::numbers::pi;

namespace {

constexpr double radius = 27.5;  // of a disc, and of the bore that it lies beside

double outside_of_bore(double aside) {  // the area of the disc that isn't over the bore
    const double half = aside / 2;
    return pi * radius * radius -
           2 * (radius * radius * std::acos(half / radius) - half * std::sqrt(radius * radius - half * half));
}

Frame ask_leaning(Vec3 origin) {
    const double lean = pi / 6;
    const Frame turned{{}, {std::cos(lean), 0, -std::sin(lean)}, {0, 1, 0}, {std::sin(lean), 0, std::cos(lean)}};
    return {turned(origin), turned.x, turned.y, turned.z};
}

// Places typed with six decimals leave faces some ten-millionths apart that are meant to be one.
TEST(SharedSpace, IsTheSameWhereFacesLieNearlyOnEachOther) {
    constexpr double thickness = 12;
    const auto plate = cylinder(1, ask_leaning({}), 60, thickness);
    const auto bored = hole(2, *plate, ask_leaning({}), radius, thickness);
    ASSERT_TRUE(bored);
    for (const double step : {0.0, 3.7e-7, -3e-7, -4.1e-7, -3.3e-6, 0.01})
        for (const double aside : {4.748, 13.413}) {
            const auto disc = cylinder(3, ask_leaning({0.6 * aside, 0.8 * aside, step}), radius, thickness + 1);
            const auto shared = shared_space(bored->shape, disc->shape);
            const double height = thickness - std::max(step, 0.0);
            ASSERT_TRUE(shared) << step << ", " << aside << ": " << shared.error.text;
            EXPECT_NEAR(shared->volume, height * outside_of_bore(aside), 1e-2) << step << ", " << aside;
        }
}

// Places typed with four or five decimals are farther off, and each side by another step.
TEST(SharedSpace, IsTheSameWhereEachSideIsOffByAnotherStep) {
    const auto plate = block(1, ask_leaning({}), {40, 30, 20});
    const auto bored = hole(2, *plate, ask_leaning({20, 15, 0}), 6, 20);
    ASSERT_TRUE(bored);
    for (const double below : {3.3e-6, -3.6e-6})
        for (const double aside : {1.6e-5, -1.8e-5}) {
            const auto half = block(3, ask_leaning({10, aside, below}), {30, 15, 20});
            const auto shared = shared_space(bored->shape, half->shape);
            ASSERT_TRUE(shared) << below << ", " << aside << ": " << shared.error.text;
            EXPECT_NEAR(shared->volume, 20 * (30 * 15 - pi * 18), 0.05) << below << ", " << aside;
        }
}

TEST(SharedSpace, IsNothingWhereTheyTouchAndASkinWhereTheyHardlyDont) {
    const auto lower = block(1, ask_leaning({}), {20, 20, 5});
    for (const double depth : {-1e-3, -4e-7, 0.0, 1e-4, 1e-3, 0.01}) {
        const auto upper = block(2, ask_leaning({5, 5, 5 - depth}), {10, 10, 5});
        const auto shared = shared_space(lower->shape, upper->shape);
        ASSERT_TRUE(shared) << depth << ": " << shared.error.text;
        EXPECT_NEAR(shared->volume, 100 * std::max(depth, 0.0), 1e-6) << depth;
    }
}

// The first rods go by a pole or close to it, the last one begins where the ball is widest.
TEST(SharedSpace, IsThereWhereverARodEntersABall) {
    const struct {
        double ball, rod, aside, volume;
    } table[] = {{8, 5, 5, 364.561}, {8, 5, 5.0001, 364.554}, {13, 7, 9.24, 1062.186}};
    for (const auto& [ball_radius, rod_radius, aside, volume] : table) {
        SCOPED_TRACE(aside);
        const auto rod = cylinder(1, {{0, aside, 0}}, rod_radius, 40), ball = sphere(2, {}, ball_radius);
        const auto shared = shared_space(rod->shape, ball->shape);
        ASSERT_TRUE(shared) << shared.error.text;
        EXPECT_NEAR(shared->volume, volume, 0.02);
        const auto bored = hole(3, *ball, {{-20, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}}, 1, 40);
        const auto less = shared_space(rod->shape, bored->shape);
        EXPECT_TRUE(!less || less->volume > 0.9 * volume) << "it may be unknown, but not nothing";
    }
}

// The second takes off only what the first has left.
TEST(Bores, FromBothSidesMeetWhereTheirPlacesAreNearlyOne) {
    const auto plate = cylinder(1, ask_leaning({}), 60, 12);
    for (const double step : {0.0, 1.5e-7, 4.2e-7, -5.4e-7, 1.3e-6}) {
        const Frame top = ask_leaning({9, 4, 12}), bottom = ask_leaning({9 + step, 4, 0});
        const auto half = hole(2, *plate, {top.origin, top.x, -1 * top.y, -1 * top.z}, 10, 7);
        const auto through = hole(3, *half, bottom, 10, 7);
        ASSERT_TRUE(through) << step << ": " << through.error.text;
        EXPECT_NEAR(mass(through->shape)->amount, 12 * pi * (60 * 60 - 10 * 10), 1e-2) << step;
    }
}

// Such bores leave slivers, which bar the kernel's larger tolerances.
TEST(Bores, FromBothSidesLeaveAPlateThatCanBeCutFurther) {
    const auto plate = cylinder(1, ask_leaning({}), 60, 12);
    for (const double step : {4.2e-7, 7e-7, 9e-7}) {
        const Frame top = ask_leaning({9, 4, 12});
        const auto half = hole(2, *plate, {top.origin, top.x, -1 * top.y, -1 * top.z}, 10, 7);
        const auto through = hole(3, *half, ask_leaning({9 + step, 4, 0}), 10, 7);
        ASSERT_TRUE(through) << step << ": " << through.error.text;
        const auto pocketed = combine(cut, *through, {*block(4, ask_leaning({9, 4, 7 + step}), {20, 20, 5})});
        ASSERT_TRUE(pocketed) << step << ": " << pocketed.error.text;
        const double bored = 12 * pi * (60 * 60 - 10 * 10), pocket = 5 * (20 * 20 - pi * 10 * 10 / 4);
        EXPECT_NEAR(mass(pocketed->shape)->amount, bored - pocket, 1e-2) << step;
    }
}

// Their walls share an edge, at which the kernel can't tell one side from the other.
TEST(Bores, ThatTouchInALineAreEmptyOnceABossStandsBesideThem) {
    const auto once = hole(2, *block(1, {}, {60, 40, 12}), {{36, 20, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, 5, 7);
    const auto twice = combine(cut, *once, {*cylinder(3, {{36, 30, 5}}, 5, 7)});
    const auto bossed = combine(unite, *twice, {*cylinder(4, {{36, 10, 12}}, 6, 5)});
    ASSERT_TRUE(bossed) << bossed.error.text;
    EXPECT_NEAR(mass(bossed->shape)->amount, 60 * 40 * 12 - 2 * 7 * pi * 25 + 5 * pi * 36, 1e-3);
}

// The seam of the last one lies in that line, in two pieces: the second bore ends there.
TEST(Bores, ThatTouchInALineKeepTheirWallsWhole) {
    const auto up = [](double y) { return Frame{{0, y, 6}, {0, -1, 0}, {0, 0, 1}, {1, 0, 0}}; };
    const auto once = hole(2, *block(1, {}, {3, 19, 8}), up(5), 4, 3);
    const auto twice = hole(3, *once, up(6), 3, 1);
    const auto bored = hole(4, *twice, up(12), 3, 3);
    ASSERT_TRUE(bored) << bored.error.text;
    EXPECT_TRUE(is_sound(bored->shape));
}

}  // namespace
