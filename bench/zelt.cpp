// The geometric kernel: building a body with many holes, and measuring it.
#include "zelt/geometry.h"

#include <benchmark/benchmark.h>

using namespace QDS::Zelt;

// Cuts a hundred holes into one plate, either one after the other or all in one operation, and
// then measures bodies made in the second way. All cases share this constant plate, which is built
// before main: each cut gives a new body and leaves the plate as it is. The measured shapes are
// made ahead of the loop, so cutting is not part of their time.
static const Body plate = *block(1, {}, {1000, 1000, 20});
// Ten to a row, 99 apart, starting at 50: hole 0 is at (50, 50), hole 99 at (941, 941). The frame
// is on the top face at height 20, and its last direction points down into the plate.
static Frame place(int hole) { return {{hole % 10 * 99. + 50, hole / 10 * 99. + 50, 20}, {1, 0, 0}, {}, {0, 0, -1}}; }

static Body drilled_together() {
    std::vector<Body> drills;
    // The plate is number 1, so the cylinders are 2 to 101. Number and name together make the name
    // of a face, as in "9:wall".
    for (int i = 0; i < 100; ++i) drills.push_back(*cylinder(i + 2, place(i), 20, 9, "wall"));
    return *combine(cut, plate, drills);
}

static void hundred_holes_one_by_one(benchmark::State& state) {
    for (auto _ : state) {
        Body body = plate;
        // Each hole is cut into the result of the one before, so the body has more faces with
        // every step.
        for (int i = 0; i < 100; ++i) body = *hole(i + 2, body, place(i), 20, 9);
        benchmark::DoNotOptimize(body);
    }
}
BENCHMARK(hundred_holes_one_by_one)->Unit(benchmark::kMillisecond);

static void hundred_holes_together(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(drilled_together());
}
BENCHMARK(hundred_holes_together)->Unit(benchmark::kMillisecond);

static void distance_of_two_faces(benchmark::State& state) {
    // The wall of the cylinder numbered 9. The shape is copied in the same statement, before the
    // temporary body that find points into is gone.
    const Shape wall = find(drilled_together(), "9:wall")->shape;
    // Raised by 90 and with its axes exchanged, so the two walls are not parallel.
    const Shape other = *moved(wall, {{0, 0, 90}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}});
    for (auto _ : state) benchmark::DoNotOptimize(distance(wall, other));
}
BENCHMARK(distance_of_two_faces)->Unit(benchmark::kMicrosecond);

static void distance_of_two_bodies(benchmark::State& state) {  // with 100 holes each
    // Raised by 90 and tilted about the x axis. As 0.8² + 0.6² = 1, the directions have length 1,
    // and they are at right angles to each other.
    const Shape body = drilled_together().shape,
                other = *moved(body, {{0, 0, 90}, {0, 0.8, 0.6}, {0, -0.6, 0.8}, {1, 0, 0}});
    for (auto _ : state) benchmark::DoNotOptimize(distance(body, other));
}
BENCHMARK(distance_of_two_bodies)->Unit(benchmark::kMillisecond);

static void mass_of_a_body(benchmark::State& state) {  // with 100 holes
    const Shape body = drilled_together().shape;
    for (auto _ : state) benchmark::DoNotOptimize(mass(body));
}
BENCHMARK(mass_of_a_body)->Unit(benchmark::kMillisecond);
