// Faces taken off bodies. Volumes are those of the formulas.
#include "zelt/simplify.h"

#include <gmock/gmock.h>

#include <numbers>

#include "zelt/imprint.h"

using namespace QDS::Zelt;
using testing::IsEmpty;

namespace {

constexpr double pi = std::numbers::pi;

class Simplify : public testing::Test {
protected:
    static Body need(Result<Body> body) {
        EXPECT_TRUE(body) << body.error.text;
        return *std::move(body);
    }
    static Frame down(double x, double y, double z) { return {{x, y, z}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}; }
    static std::set<int> faces_of(const Body& body, int feature) {
        std::set<int> faces;
        for (int i = 0; i < std::ssize(body.faces); ++i)
            if (body.faces[i].id.starts_with(std::to_string(feature) + ":")) faces.insert(i);
        return faces;
    }
    static std::set<std::string> ids(const Body& body) {
        std::set<std::string> ids;
        for (const auto* elements : {&body.faces, &body.edges})
            for (const Element& element : *elements) ids.insert(element.id);
        return ids;
    }
    static double volume(const Body& body) { return mass(body.shape)->amount; }
    static Body without(const Body& body, int feature) {
        const auto simplified = without_faces(100, body, faces_of(body, feature));
        EXPECT_TRUE(simplified) << simplified.error.text;
        EXPECT_THAT(simplified->wounds, IsEmpty());
        EXPECT_FALSE(simplified->in_pieces);
        return simplified->body;
    }
    const Body plate = need(block(1, {}, {100, 60, 20}));
};

TEST_F(Simplify, HolesPocketsAndBossesGoWithoutATrace) {
    const Body drilled = need(hole(2, plate, down(20, 30, 20), 5, 20));
    const Body pocket = need(hole(3, drilled, down(60, 30, 20), 10, 8));
    const Body deeper = need(hole(4, pocket, down(60, 30, 12), 3, 4));  // in its floor
    const Body boss = need(combine(unite, deeper, {need(cylinder(5, {{85, 30, 20}}, 6, 10))}));
    EXPECT_NEAR(volume(without(boss, 2)), 120000 - pi * (100 * 8 + 9 * 4 - 36 * 10), 1e-6);
    EXPECT_NEAR(volume(without(boss, 4)), 120000 - pi * (25 * 20 + 100 * 8 - 36 * 10), 1e-6);
    EXPECT_NEAR(volume(without(boss, 5)), 120000 - pi * (25 * 20 + 100 * 8 + 9 * 4), 1e-6);
    std::set<int> all = faces_of(boss, 3);
    all.merge(faces_of(boss, 4));
    all.merge(faces_of(boss, 5));
    const Body plain = without_faces(100, boss, all)->body;
    EXPECT_NEAR(volume(plain), 120000 - pi * 25 * 20, 1e-6);
    EXPECT_EQ(ids(plain), ids(drilled));
}

TEST_F(Simplify, NeighboursGrowOverBlendsWhileHolesElsewhereKeepTheirNames) {
    std::vector<Body> drills;
    for (int i = 0; i < 6; ++i)
        for (int j = 0; j < 4; ++j)
            drills.push_back(need(cylinder(10 + 4 * i + j, {{14.0 * i + 15, 12.0 * j + 12}}, 3, 20, "wall")));
    const Body sieve = need(combine(cut, plate, drills));
    std::vector<std::string> corners;
    for (const Element& edge : sieve.edges)
        if (edge.id.find("side") != edge.id.rfind("side")) corners.push_back(edge.id);
    ASSERT_EQ(corners.size(), 4u);
    const Body round = need(blend(50, sieve, corners, 5));
    EXPECT_LT(volume(round), volume(sieve) - 1);
    const Body plain = without(round, 50);
    EXPECT_NEAR(volume(plain), volume(sieve), 1e-6);
    EXPECT_EQ(ids(plain), ids(sieve));
    EXPECT_NEAR(volume(need(hole(60, plain, down(50, 5, 20), 2, 20))), volume(sieve) - pi * 4 * 20, 1e-6);
}

TEST_F(Simplify, WhatIsCutOffGetsAFlatFaceAndNothingFallsApart) {
    const Body foot = need(cylinder(1, {}, 10, 20)), neck = need(cylinder(2, {{0, 0, 20}}, 5, 20)),
               head = need(cylinder(3, {{0, 0, 40}}, 10, 20));
    const Body dumbbell = need(combine(unite, foot, {neck, head}));
    const Body headless = without(dumbbell, 3);
    EXPECT_NEAR(volume(headless), pi * (100 * 20 + 25 * 20), 1e-6);
    EXPECT_TRUE(find(headless, "100:cap"));
    EXPECT_TRUE(without_faces(100, dumbbell, faces_of(dumbbell, 2))->in_pieces);
}

TEST_F(Simplify, AWoundThatNothingClosesIsToldByItsEdges) {
    const Frame across{{-50, 0, 45}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}};
    const Body saddle = need(combine(cut, need(cylinder(1, {}, 10, 40)), {need(cylinder(2, across, 12, 100))}));
    const auto simplified = without_faces(100, saddle, faces_of(saddle, 2));
    ASSERT_TRUE(simplified) << simplified.error.text;
    EXPECT_THAT(simplified->wounds, testing::Not(IsEmpty()));
    EXPECT_FALSE(simplified->body.shape);
}

TEST_F(Simplify, AWoundThatCantBeGrownOverDoesNotSpoilTheOthers) {
    const Body neck = need(cylinder(2, {{50, 30, 20}}, 5, 20)), head = need(cylinder(3, {{50, 30, 40}}, 10, 20));
    const Body figure = need(combine(unite, plate, {neck, head}));
    const Body round = need(blend(50, figure, {"1:side 1/1:side 2"}, 5));
    std::set<int> faces = faces_of(round, 50);
    faces.merge(faces_of(round, 3));
    const auto simplified = without_faces(100, round, faces);
    ASSERT_TRUE(simplified) << simplified.error.text;
    EXPECT_THAT(simplified->wounds, IsEmpty());
    EXPECT_NEAR(volume(simplified->body), 120000 + pi * 25 * 20, 1e-6);
    EXPECT_TRUE(find(simplified->body, "100:cap"));
}

TEST_F(Simplify, OnlyWallsThatGoAllTheWayAroundAreHoles) {
    const Body drilled = need(hole(2, plate, down(20, 30, 20), 5, 20));
    const Body pocket = need(hole(3, drilled, down(60, 30, 20), 10, 8));
    const Body notched = need(hole(4, pocket, down(100, 30, 20), 4, 20));  // half of it lies beside the plate
    EXPECT_THAT(rims_of_holes(notched, 5), IsEmpty());
    EXPECT_EQ(rims_of_holes(notched, 5.1).size(), 2u);
    EXPECT_EQ(rims_of_holes(notched, 11).size(), 4u);
}

// ---- Imprints ----
std::set<int> beyond(const Body& body, double x) {  // the faces that lie on that side
    std::set<int> faces;
    for (int i = 0; i < std::ssize(body.faces); ++i)
        if (box(body.faces[i].shape)->a.x > x - 1e-6) faces.insert(i);
    return faces;
}

TEST_F(Simplify, AnImprintPartsFacesForGood) {
    const Frame across{{30, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}};
    const auto loop = imprint(9, plate, {5}, across, around_the_body),
               line = imprint(9, plate, {5}, across, on_faces_alone);
    ASSERT_TRUE(loop && line) << loop.error.text << line.error.text;
    EXPECT_EQ(line->body.faces.size(), 7u);
    EXPECT_EQ(loop->body.faces.size(), 10u);
    EXPECT_EQ(loop->loop.size(), 4u);
    EXPECT_NEAR(volume(loop->body), 120000, 1e-6);

    const Body drilled = need(hole(10, loop->body, down(30, 30, 20), 5, 20));  // through the loop,
    const Body sieve = need(hole(11, drilled, down(70, 30, 20), 5, 20));       // and beside it
    EXPECT_TRUE(find(sieve, "9:(1:top)@1:side 1"));
    EXPECT_EQ(ids(without(sieve, 11)), ids(drilled));
    EXPECT_NEAR(volume(without(drilled, 10)), 120000, 1e-6);
}

TEST_F(Simplify, WhatLiesBeyondAnImprintCanBeCutOff) {
    const Frame across{{30, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}};
    const Body drilled = need(hole(2, plate, down(30, 30, 20), 5, 20));
    const auto split = imprint(9, drilled, {5}, across, around_the_body);
    ASSERT_TRUE(split) << split.error.text;
    EXPECT_EQ(split->loop.size(), 8u);  // two loops
    const auto cut_off = without_faces(100, split->body, beyond(split->body, 30));
    ASSERT_TRUE(cut_off) << cut_off.error.text;
    EXPECT_NEAR(volume(cut_off->body), 20 * (30 * 60 - pi * 25 / 2), 1e-6);
}

TEST_F(Simplify, ATubeIsCutOffBetweenItsEnds) {
    const Frame along{{}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}}, back{{20, 0, 0}, {0, 0, 1}, {0, 1, 0}, {-1, 0, 0}};
    const Body tube = need(hole(2, need(cylinder(1, along, 10, 20)), back, 4, 20));
    const auto split = imprint(9, tube, {0, 1, 2, 3}, {{12, 0, 0}, along.x, along.y, along.z}, on_faces_alone);
    ASSERT_TRUE(split) << split.error.text;
    const auto cut_off = without_faces(100, split->body, beyond(split->body, 12));
    ASSERT_TRUE(cut_off) << cut_off.error.text;
    EXPECT_NEAR(volume(cut_off->body), 12 * pi * (100 - 16), 1e-6);
}

// Above its middle the rod has lost its back, so that its seam ends in the middle of the imprinted arc.
TEST_F(Simplify, AnImprintAcrossASeamIsOneEdgeForGood) {
    const Body back = need(block(2, {{-20, -20, 10}}, {15, 40, 12}));
    const Body rod = need(combine(cut, need(cylinder(1, {}, 10, 20)), {back}));
    const Frame across{{0, 0, 15}};
    Body body = imprint(9, rod, faces_of(rod, 1), across, on_faces_alone)->body;
    for (int i = 0; i < 2; ++i) body = need(hole(10 + i, body, down(5 * i, 0, 20), 2 - i, 20));
    ASSERT_TRUE(find(body, "9:(1:side)"));
    EXPECT_NEAR(mass(find(body, "9:(1:side)")->shape)->amount, 10 * 4 * pi / 3, 1e-6);
    EXPECT_EQ(imprint(12, body, faces_of(body, 2), across, around_the_body)->loop.size(), 2u);
}

TEST_F(Simplify, AnImprintNeedsAFaceToSplit) {
    const Frame beside{{200, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}},
        flush{{100, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}};
    for (const Frame& plane : {beside, flush})
        EXPECT_EQ(imprint(9, plate, {5}, plane, around_the_body).error.code, nothing_there);
}

}  // namespace
